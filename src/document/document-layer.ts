import type { Bounds } from '../base/geometry';
import type { Map } from '../map/map';

export type DocumentType = 'text' | 'spreadsheet' | 'presentation' | 'drawing';

export interface DocumentLayerOptions {
  permission: string;
  tileWidthTwips: number;
  tileHeightTwips: number;
  docType: DocumentType;
}

export type DocumentLayerClass = new (tileAddress: string, options: DocumentLayerOptions) => DocumentLayer;

/** What the channel and the map need of the layer that shows a document. */
export interface DocumentLayer {
  readonly options: DocumentLayerOptions;
  readonly _docType: DocumentType;
  /** The last status text that was handled; an equal one is ignored. */
  _documentInfo: string;
  /** The selected graphic's bounds; empty when there is none. */
  _graphicSelection: Bounds;
  /** The part that is shown, from 0. */
  readonly _selectedPart: number;
  readonly _viewId: number;

  onAdd(map: Map): void;
  onRemove(map: Map): void;
  /** Handles a message from the core, or one that somebody replays as if it came from there. */
  _onMessage(textMsg: string, image?: ImageBitmap): void;
  pauseDrawing(): void;
  resumeDrawing(topLevel?: boolean): void;
  _requestNewTiles(): void;
  _resetClientVisArea(): void;
  _getToolbarCommandsValues(): void;
  removeAllViews(): void;
  _onUpdateGraphicSelection(): void;
  _setCursorVisible(): void;
  hideCaret(): void;
  _updateCursorAndOverlay(): void;
  _updateCursorPos(): void;

  /** Spreadsheets only. */
  refreshViewData?(): void;
  requestSheetGeometryData?(): void;

  /** Tile debugging: on while `_debug` is true. */
  _debug?: boolean;
  _debugSetPostMessage?(direction: string, message: string): void;
  _debugPINGQueue?: number[];
  _debugTimePING?: unknown;
  _debugSetTimes?(statistics: unknown, durationMs: number): string;
  _debugData?: Record<string, { setPrefix(text: string): void }>;
  _debugRenderCount?: number;
}
