import { VYNKey, VYNModifier } from '../channel/key-codes';
import type { SlideLayer } from '../slides/slide-layer';
import { keyCodes, modifiersOf, toCoreKey } from './browser-keys';
import { keyForCore } from './mac-keys';
import type { DocumentMap } from './map';

const directions: Record<number, [x: number, y: number]> = {
  [keyCodes.LEFT]: [-1, 0],
  [keyCodes.RIGHT]: [1, 0],
  [keyCodes.UP]: [0, -1],
  [keyCodes.DOWN]: [0, 1],
};
// Plus and minus, also on the number pad, with the codes of all browsers.
const zoomInKeys = [187, 107, 61, 171];
const zoomOutKeys = [189, 109, 173];

const pagingKeys = new Set<number>([keyCodes.pageUp, keyCodes.pageDown, keyCodes.HOME, keyCodes.END]);
/** A line or two stay in sight when one turns over. */
const turnOfView = 0.9;

/** Readers have no line to go along: with Ctrl, these two lead them where they lead without it. */
const endKeys = new Map<number, number>([
  [VYNModifier.CTRL | VYNKey.HOME, keyCodes.HOME],
  [VYNModifier.CTRL | VYNKey.END, keyCodes.END],
]);

function endKeyOf(event: KeyboardEvent): number | undefined {
  return endKeys.get(keyForCore(toCoreKey(event.keyCode) | modifiersOf(event)));
}

/** The keys that only move the view, and ask nothing of the core. */
export function isReadingKey(event: KeyboardEvent): boolean {
  const { keyCode, ctrlKey, metaKey, altKey, shiftKey } = event;
  if (ctrlKey || metaKey || altKey || shiftKey) return endKeyOf(event) !== undefined;
  return (
    keyCode in directions || pagingKeys.has(keyCode) || [...zoomInKeys, ...zoomOutKeys].includes(keyCode)
  );
}

/** For readers, the keys of the caret move through the document. */
export function onReadingKey(map: DocumentMap, event: KeyboardEvent, key: number): void {
  const { shiftKey } = event;
  const endKey = endKeyOf(event);
  // That is in the first column, too.
  if (endKey === keyCodes.HOME && map.docLayer?.sheets) {
    map.fire('scrollto', { x: 0, y: 0 });
    return;
  }
  const keyCode = endKey ?? event.keyCode;
  const [x, y] = directions[keyCode] ?? [0, 0];
  const step = map.options.keyboardPanOffset;
  if (!shiftKey && turnPages(map, keyCode)) return;
  if ((x || y) && shiftKey) extendSelection(map, key);
  else if ((x || y) && !map.isPanning()) map.fire('scrollby', { x: x * step, y: y * step });
  else if (zoomInKeys.includes(keyCode)) zoom(map, event, shiftKey ? 3 : 1);
  else if (zoomOutKeys.includes(keyCode)) zoom(map, event, shiftKey ? -3 : -1);
}

function zoom(map: DocumentMap, { repeat }: KeyboardEvent, steps: number): void {
  // Held keys come faster than anybody could let go at the right level.
  if (repeat && map.painter?.zoomTarget !== undefined) return;
  map.zoomIn(steps * map.options.keyboardZoomOffset, { animate: true });
}

/** With Shift, these keys extend what the mouse has selected. */
function extendSelection(map: DocumentMap, key: number): void {
  if (map.docLayer?.textSelections.text.empty() === false)
    map.docLayer.inputForwarding.postKey('input', 0, key);
}

/** True for the keys that go from page to page: in texts and sheets from view to view, else from slide to slide. */
function turnPages(map: DocumentMap, keyCode: number): boolean {
  if (!pagingKeys.has(keyCode)) return false;
  const { slides } = map.docLayer ?? {};
  if (slides) turnSlides(slides, keyCode);
  // The document may still be on its way.
  else if (map.isViewSet) map.fire('scrollby', { x: 0, y: distanceOf(map, keyCode) });
  return true;
}

function distanceOf(map: DocumentMap, keyCode: number): number {
  const { min, max } = map.getPixelBounds();
  if (keyCode === keyCodes.HOME) return -min.y;
  if (keyCode === keyCodes.END) return Math.max(0, app.file.size.pixels[1] / app.dpiScale - max.y);
  const frozen = map.getSplitPanesContext()?.getSplitPos().y ?? 0;
  const turn = Math.round((map.getSize().y - frozen) * turnOfView);
  return keyCode === keyCodes.pageDown ? turn : -turn;
}

function turnSlides(slides: SlideLayer, keyCode: number): void {
  const { fileBasedView } = app.file;
  if (keyCode === keyCodes.pageUp) slides.scrolling.goOn('prev');
  else if (keyCode === keyCodes.pageDown) slides.scrolling.goOn('next');
  else if (fileBasedView) slides.scrolling.goTo(keyCode === keyCodes.HOME ? 0 : slides.partCount - 1);
  if (fileBasedView) slides.fileBasedView.checkSelectedPart();
}
