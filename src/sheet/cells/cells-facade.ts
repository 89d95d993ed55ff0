/*
 * Gives a tile layer flat names for what the objects under one field do: messages go down to them,
 * and places and distances are read back from them. No cell state is kept here, so a getter tells
 * what holds at that moment. Where an override calls the base class, that comes first.
 */
import type { Bounds, Point } from '../../base/geometry';
import type { DecodedImage } from '../../channel/incoming-message';
import type { LatLngBounds } from '../../base/lat-lng-bounds';
import { CanvasTileLayer } from '../../document/canvas-tile-layer';
import type { CellCursor } from './cell-cursor';
import type { CornerHandle } from './corner-handle';
import type { SheetCells } from './sheet-cells';

/** The names under which messages, and the rest of the page, reach what `sheet-cells.ts` puts together. */
export abstract class CellsFacade extends CanvasTileLayer {
  /**
   * Nothing here sets it, and the members below read it without a check, so it must be there
   * before the first message arrives.
   */
  cells!: SheetCells;

  // ---- Cell cursor ------------------------------------------------------------------------------------------

  get cellCursor(): CellCursor {
    return this.cells.cursor;
  }

  /**
   * Never absent: whether there is a cursor at all is told by the pixels below.
   */
  get _cellCursor(): LatLngBounds {
    return this.cells.cursor.bounds;
  }

  get _cellCursorXY(): Point {
    return this.cells.cursor.cell;
  }

  get _cellCursorPixels(): Bounds | undefined {
    return this.cells.cursor.corePixels;
  }

  override _onCellCursorMsg(message: string): void {
    this.cells.cursor.onMessage(message);
  }

  /**
   * For a user who may edit, the next cell that the core tells counts as a move, even if it is the
   * same one.
   */
  _forgetCellCursor(): void {
    this.cells.cursor.forget();
  }

  /** In core pixels; 0 where the cursor is in sight. */
  _calculateScrollForNewCellCursor(): Point {
    // With a pane from 0 to 800 and a cell from 780 to 860, x is 860 - 800 + 80 / 4 = 80, so a
    // quarter of the cell's width stays free beside it.
    return this.cells.view.distanceToCell(this.cells.cursor.corePixels);
  }

  showCellCursor(): void {
    this.cells.view.scrollBy(this._calculateScrollForNewCellCursor());
  }

  // ---- Selected cells ---------------------------------------------------------------------------------------

  override _onCellSelectionAreaMsg(message: string): void {
    this.cells.range.onSelectionMessage(message);
  }

  override _onCellAutoFillAreaMsg(message: string): void {
    // Without permission to edit, this clears the place instead of setting it.
    this.cells.range.onAutoFillMessage(message);
  }

  _updateScrollOnCellSelection(before: LatLngBounds | undefined, after: LatLngBounds): void {
    this.cells.range.follow(before, after);
  }

  override _onMessage(message: string, image?: DecodedImage): void {
    // The base class goes first, so the handles are updated after whatever this message changes
    // there.
    super._onMessage(message, image);
    if (message.startsWith('cursorvisible:')) this.cells.handles.update();
  }

  _onUpdateCellResizeMarkers(): void {
    this.cells.handles.update();
  }

  // ---- Formulas and validity --------------------------------------------------------------------------------

  get _referenceMarkerStart(): CornerHandle {
    return this.cells.references.start;
  }

  get _referenceMarkerEnd(): CornerHandle {
    return this.cells.references.end;
  }

  override _onReferencesMsg(message: string): void {
    this.cells.references.onMessage(message);
  }

  override _clearReferences(): void {
    super._clearReferences();
    this.cells.references.removeHandles();
  }

  override _onValidityListButtonMsg(message: string): void {
    this.cells.validity.onMessage(message);
  }

  override _onValidityInputHelpMsg(message: string): void {
    this.cells.inputHelp.onMessage(message);
  }

  // ---- Other users ------------------------------------------------------------------------------------------

  override _onCellViewCursorMsg(message: string): void {
    this.cells.others.onMessage(message);
  }

  goToCellViewCursor(viewId: number): void {
    this.cells.others.goTo(viewId);
  }
}
