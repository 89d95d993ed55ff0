import { CanvasTileLayer } from '../document/canvas-tile-layer';
import { readInvalidArea } from '../document/invalid-area';
import { readSetPart } from '../document/part-message';
import type { Map } from '../map/map';
import { ValidityButton } from './validity-button';

/** Shows the selected sheet of a spreadsheet. */
export class TabuloTileLayer extends CanvasTileLayer {
  /** What the cell with the cell cursor holds. */
  _lastFormula: string | undefined;
  validityButton!: ValidityButton;

  override onAdd(map: Map): void {
    map._isCursorVisible = false;
    this.validityButton = new ValidityButton(map);
    super.onAdd(map);
    const { signal } = this.ended;
    map.on('zoomend', () => this._onCellCursorShift(), signal);
    map.on('dropdownmarkertapped', this.validityButton.openList, signal);
    map.on('statusindicator', ({ statusType }) => this.onProgress(statusType), signal);
    this.requestCellCursor();
  }

  override _viewReset(isHard: boolean): void {
    super._viewReset(isHard);
    app.socket?.sendMessage('commandvalues command=.vyn:ViewAnnotationsPosition');
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  override _onStatusMsg(message: string): void {
    if (message === this._documentInfo) return;
    const { width, height, viewid, selectedPart = 0, parts = 1 } = app.socket!.parseServerCmd(message);
    if (!width || !height) return;
    if (viewid !== undefined) this._viewId = Number(viewid);
    if (this.setDocumentSize(width, height)) this._updateMaxBounds(true);
    this._documentInfo = message;
    this._selectedPart = selectedPart;
    this._parts = parts;
    const partNames = message
      .split(/[\r\n]+/)
      .slice(1)
      .filter(Boolean);
    this._map.fire('updateparts', { selectedPart, parts, docType: this._docType, partNames });
    this._checkSpreadSheetBounds(this._map.getZoom());
    this._resetPreFetching(true);
    this._update();
  }

  override _onSetPartMsg(message: string): void {
    const part = readSetPart(message);
    if (part === undefined || part === this._selectedPart) return;
    this._selectedPart = part;
    this._updateOnChangePart();
  }

  override _onInvalidateTilesMsg(message: string): void {
    const { part, area } = readInvalidArea(message, this._selectedPart);
    this.tileRequests.invalidate(part, area, message);
  }

  /** Nothing is drawn before the first one, since only then we know what the view is to show. */
  override _onCellCursorMsg(message: string): void {
    if (this._gotFirstCellCursor || message.includes('EMPTY')) return;
    this._gotFirstCellCursor = true;
    this._update();
    this.enableDrawing();
  }

  override _onCellFormulaMsg(formula: string): void {
    this._lastFormula = formula;
    this._map.fire('cellformula', { formula });
  }

  override _onCellAddressMsg(address: string): void {
    const { _clip: clip, wopi } = this._map;
    if (!wopi.DisableCopy && this._lastFormula !== undefined) clip?.setTextSelectionText(this._lastFormula);
    this._map.fire('celladdress', { address });
  }

  // ---- What we ask of the core ------------------------------------------------------------------------------

  requestCellCursor(): void {
    const { _tileSize: pixels, _tileWidthTwips: width, _tileHeightTwips: height } = this;
    app.socket?.sendMessage(
      `commandvalues command=.vyn:CellCursor?outputHeight=${pixels}&outputWidth=${pixels}` +
        `&tileHeight=${height}&tileWidth=${width}`,
    );
  }

  /** Cells have other places at another zoom level; with the sheet's geometry we know them without asking. */
  _onCellCursorShift(isForced = false): void {
    if (isForced || !this.options.sheetGeometryDataEnabled) this.requestCellCursor();
  }

  /** Changes the cells that the formula which is being edited refers to. */
  _sendReferenceRangeCommand(startColumn: number, startRow: number, endColumn: number, endRow: number): void {
    this._map.sendVynCommand(
      `.vyn:CurrentFormulaRange?StartCol=${startColumn}&StartRow=${startRow}` +
        `&EndCol=${endColumn}&EndRow=${endRow}&Table=${this._selectedPart}`,
    );
  }

  /** The core does not send the cursor of the cell that is selected from the start. */
  private onProgress(statusType: string): void {
    if (statusType === 'alltilesloaded' && !this._map.dialogs.isAnyDialogActive())
      this._onCellCursorShift(true);
  }
}
