import { keyCodes } from './browser-keys';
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

/** The keys that only move the view, and ask nothing of the core. */
export function isReadingKey({ keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (ctrlKey || metaKey || altKey || shiftKey) return false;
  return (
    keyCode in directions || pagingKeys.has(keyCode) || [...zoomInKeys, ...zoomOutKeys].includes(keyCode)
  );
}

/** For readers, the keys of the caret move through the document. */
export function onReadingKey(map: DocumentMap, event: KeyboardEvent, key: number): void {
  const { keyCode, shiftKey } = event;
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

/** True for the keys that turn the pages of a text, and go from slide to slide or from one drawing to the next. */
function turnPages(map: DocumentMap, keyCode: number): boolean {
  const layer = map.docLayer;
  if (layer?.docType === 'text' && pagingKeys.has(keyCode)) {
    const isForward = keyCode === keyCodes.pageDown || keyCode === keyCodes.END;
    const isWholeWay = keyCode === keyCodes.HOME || keyCode === keyCodes.END;
    const way = isWholeWay ? app.file.size.pixels[1] : Math.round(map.getSize().y * turnOfView);
    map.fire('scrollby', { x: 0, y: isForward ? way : -way });
    return true;
  }
  const isDrawing = layer?.docType === 'drawing';
  const { fileBasedView } = app.file;
  if (keyCode === keyCodes.pageUp || keyCode === keyCodes.pageDown) {
    if (!isDrawing && layer?.docType !== 'presentation') return true;
    layer.slides?.scrolling.goOn(keyCode === keyCodes.pageUp ? 'prev' : 'next');
  } else if (keyCode === keyCodes.HOME || keyCode === keyCodes.END) {
    if (!isDrawing || !fileBasedView) return true;
    layer.slides?.scrolling.goTo(keyCode === keyCodes.HOME ? 0 : layer.partCount - 1);
  } else return false;
  if (fileBasedView) layer.fileBasedView.checkSelectedPart();
  return true;
}
