/*
 * Keeps the view of a presentation in step with the core. A status message sets size, slide count
 * and current slide, and a set-part message changes the current slide alone. Both end in
 * tellParts, which fires updateparts for the rest of the interface. The two view flags set in
 * onAdd decide how tall the document is and whether a change of slide needs new tiles.
 */
import { CanvasTileLayer } from '../document/canvas-tile-layer';
import { readInvalidArea } from '../document/invalid-area';
import { readSetPart } from '../document/part-message';
import type { Map } from '../map/map';
import { SlideScrolling } from './slide-scrolling';

/**
 * Shows a presentation or a drawing: one slide, or for those who only read it all of them below each other
 * (`fileBasedView`).
 */
export class SlidraTileLayer extends CanvasTileLayer {
  /** What the core calls the slides, in their order. */
  _partHashes: string[] | undefined;
  _preview: SlideScrolling | undefined;

  override onAdd(map: Map): void {
    app.file.fileBasedView = app.file.readOnly;
    app.file.partBasedView = !app.file.readOnly;
    super.onAdd(map);
    this._preview = new SlideScrolling(map, this);
  }

  override _onStatusMsg(message: string): void {
    const status = app.socket!.parseServerCmd(message);
    const { width, height, viewid, type, selectedPart = 0, parts = 1 } = status;
    // Without the prefix, a status and a statusupdate of the same content count as equal, and the
    // second is skipped.
    const payload = message.replace(/^status(update)?: /, '');
    if (!width || !height || payload === this._documentInfo) return;
    if (type === 'presentation' || type === 'drawing') this._docType = type;
    if (viewid !== undefined) this._viewId = Number(viewid);
    this._parts = parts;
    this._partWidthTwips = width;
    this._partHeightTwips = height;
    // Three slides of height 9000 with a gap of 300 make 3 * 9300 = 27900. Otherwise the document
    // is as tall as one slide.
    const documentHeight = app.file.fileBasedView ? parts * (height + this._spaceBetweenParts) : height;
    if (this.setDocumentSize(width, documentHeight)) this._updateMaxBounds(true);
    this._documentInfo = payload;
    this._selectedPart = selectedPart;
    this._resetPreFetching(true);
    this._update();
    // The names are the last lines of the message, one for each slide.
    this._partHashes = payload
      .split(/[\r\n]+/)
      .filter(Boolean)
      .slice(-parts);
    this.tellParts();
  }

  /** The core has gone to another slide. */
  override _onSetPartMsg(message: string): void {
    const part = readSetPart(message);
    if (part === undefined || part === this._selectedPart) return;
    this._selectedPart = part;
    this.tellParts();
    // With all slides below each other, nothing has to be swapped, but the listeners above are
    // told all the same.
    if (app.file.fileBasedView) return;
    this._updateOnChangePart();
    this._clearSelections(true);
  }

  override _onInvalidateTilesMsg(message: string): void {
    const { part, area } = readInvalidArea(message, this._selectedPart);
    this.tileRequests.invalidate(part, area, message);
  }

  private tellParts(): void {
    const { _selectedPart: selectedPart, _parts: parts, _docType: docType, _partHashes: partNames } = this;
    this._map.fire('updateparts', { selectedPart, parts, docType, partNames });
  }
}
