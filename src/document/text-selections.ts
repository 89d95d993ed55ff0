import type { LatLng } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { CSelections } from '../overlay/selections';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** What this user has selected. Make it when the layer has its canvas overlay and its style elements. */
export class TextSelections {
  /** `_textCSelections`, `_cellCSelections` and `_oleCSelections` of the layer. */
  declare readonly text: CSelections;
  declare readonly cells: CSelections;
  declare readonly ole: CSelections;
  /** `_textSelectionStart` and `_textSelectionEnd` of the layer. */
  start: LatLngBounds | undefined;
  end: LatLngBounds | undefined;
  /** `_selectedTextContent` of the layer. */
  content = '';

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onTextSelectionMsg(_message: string): void {}
  onTextSelectionStartMsg(_message: string): void {}
  onTextSelectionEndMsg(_message: string): void {}
  onUpdateTextSelection(): void {}
  removeSelection(): void {}
  clearSelections(_calledFromSetPartHandler?: boolean): void {}
  containsSelection(_position: LatLng): boolean {
    return false;
  }
  postSelectTextEvent(_type: string, _xTwips: number, _yTwips: number): void {}
  /** A selected shape has no text to ask for. */
  cancelContentRequest(): void {}
  /** For when the layer goes. */
  remove(): void {}
}
