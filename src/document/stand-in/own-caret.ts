import { readRectangles, type Rectangle } from '../../base/geometry';
import type { LatLngBounds } from '../../base/lat-lng-bounds';
import type { Map } from '../../map/map';
import type { Caret, CaretOverlay } from './caret-overlay';
import { cssPixelsPerTwip, toLatLngBounds } from './units';

const marginPixels = 40;

/** What the core tells of a caret. */
export interface CaretMessage {
  /** Whose action moved the caret. */
  viewId?: unknown;
  rectangle?: unknown;
  mispelledWord?: unknown;
}

/** Where this user types. */
export class OwnCaret {
  bounds: LatLngBounds | undefined;
  isAtMisspelledWord = false;
  private readonly caret: Caret;

  constructor(
    private readonly map: Map,
    overlay: CaretOverlay,
  ) {
    this.caret = overlay.add('text-caret');
    this.isVisible = false;
  }

  get isVisible(): boolean {
    return !this.caret.element.hidden;
  }

  set isVisible(isVisible: boolean) {
    this.caret.element.hidden = !isVisible;
  }

  /** Shows the caret to those who can type now. */
  update(): void {
    const { map } = this;
    this.isVisible =
      this.bounds !== undefined && map._isCursorVisible && map._docLoaded && map.isPermissionEdit();
  }

  follow({ viewId, rectangle, mispelledWord }: CaretMessage, ownViewId: number): void {
    const [area] = readRectangles(String(rectangle));
    if (!area) return;
    const isFirst = !this.bounds;
    const before = this.caret.area;
    this.bounds = toLatLngBounds(area);
    this.isAtMisspelledWord = Number(mispelledWord) === 1;
    this.caret.moveTo(area);
    this.update();
    if (isFirst || this.map._ignoreCursorUpdate || String(before) === String(area)) return;
    if (Number(viewId) === ownViewId) this.scrollIntoView();
    else this.stayOnScreen(before, area);
  }

  scrollIntoView(): void {
    if (this.isVisible) scrollIntoView(this.map, this.caret.area);
  }

  /** When others type above, the text around the caret moves, but not under the eyes of who reads it. */
  private stayOnScreen([, from]: Rectangle, [, to]: Rectangle): void {
    this.map.fire('scrollby', { x: 0, y: (to - from) * cssPixelsPerTwip(this.map.getZoom()) });
  }
}

/** Moves the view as little as it takes, and leaves some room around. */
export function scrollIntoView(map: Map, area: Rectangle): void {
  const scale = cssPixelsPerTwip(map.getZoom());
  const [x, y, width, height] = area.map((twips) => twips * scale) as Rectangle;
  const { min, max } = map.getPixelBounds();
  const distance = (start: number, end: number, viewStart: number, viewEnd: number): number => {
    if (start < viewStart) return start - marginPixels - viewStart;
    return end > viewEnd ? end + marginPixels - viewEnd : 0;
  };
  map.fire('scrollby', {
    x: distance(x, x + width, min.x, max.x),
    y: distance(y, y + height, min.y, max.y),
  });
}
