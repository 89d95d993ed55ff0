import type { Bounds, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { Cursor } from '../overlay/cursor';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Where this user types. Make it before the layer handles its first message. */
export class OwnCaret {
  /** `_visibleCursor` of the layer. */
  bounds = new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 });
  /** `_cursorCorePixels` of the layer; absent before the first message. */
  corePixels: Bounds | undefined;
  /** `lastCursorPos` of the layer. */
  lastPositionTwips: Point | undefined;
  /** `_cursorAtMispelledWord` of the layer. */
  isAtMisspelledWord = false;
  /** `_cursorMarker` of the layer; absent until the caret is first shown. */
  marker: Cursor | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** Takes the whole message, like all operations that are named after one. */
  onInvalidateCursorMsg(_message: string): void {}
  onCursorVisibleMsg(_message: string): void {}
  /** A `scroll` of false and a missing one differ. */
  onUpdateCursor(_scroll?: boolean, _zoom?: boolean, _keepCaretPositionRelativeToScreen?: boolean): void {}
  updateCursorAndOverlay(): void {}
  updateCursorPos(): void {}
  allowViewJump(): boolean {
    return true;
  }
  /** `isCursorVisible` of the layer. */
  isVisible(): boolean {
    return this.marker?.isDomAttached() ?? false;
  }
  /** For when the layer goes. */
  remove(): void {}
}
