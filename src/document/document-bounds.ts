import { findFittingZoom, fullSizeZoom } from '../base/fitting-zoom';
import { Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { DocumentUnits } from './document-units';

/** How large the document is, where one can scroll in it, and the zoom level at which it first opens. */
export abstract class DocumentBounds extends DocumentUnits {
  /** The last status text that was handled; empty until the document's size is known. */
  lastStatusMessage = '';
  docWidthTwips = 0;
  docHeightTwips = 0;
  /** The level that the last fit has found. */
  private fittedZoom = fullSizeZoom;
  /** So wide was the view when it last showed the document at full size. */
  private fullSizeWidth = Infinity;
  private pixelRatio = app.dpiScale;

  /** Also tells everybody else how many twips a pixel is at the current zoom level. */
  protected updateTileTwips(): void {
    const { width, height } = this.tileTwipsAt(this.tileZoom ?? fullSizeZoom);
    this.tileWidthTwips = width;
    this.tileHeightTwips = height;
    app.tile.size = { pixels: [this.tileSize, this.tileSize], twips: [width, height] };
    app.twipsToPixels = this.tileSize / width;
    app.pixelsToTwips = width / this.tileSize;
    this.updateDocumentPixels();
  }

  /** Sharper displays show less of the document in a tile. */
  protected updatePixelRatio(): void {
    const change = this.pixelRatio / app.dpiScale;
    this.options.tileWidthTwips *= change;
    this.options.tileHeightTwips *= change;
    this.pixelRatio = app.dpiScale;
  }

  /** Takes the size that the core reported; true when it is another one. */
  protected setDocumentSize(widthTwips: number, heightTwips: number): boolean {
    if (widthTwips === this.docWidthTwips && heightTwips === this.docHeightTwips) return false;
    this.docWidthTwips = widthTwips;
    this.docHeightTwips = heightTwips;
    app.file.size.twips = [widthTwips, heightTwips];
    this.updateDocumentPixels();
    return true;
  }

  /** This also resets the view's size. The comments, which make it larger, do so again afterwards. */
  private updateDocumentPixels(): void {
    const [width, height] = app.file.size.twips;
    app.file.size.pixels = [
      Math.round((width * this.tileSize) / this.tileWidthTwips),
      Math.round((height * this.tileSize) / this.tileHeightTwips),
    ];
    app.view.size.pixels = [...app.file.size.pixels];
  }

  updateMaxBounds(isNewSize = false): void {
    if (!this.docWidthTwips || !this.docHeightTwips) return;
    const scrollEnd = this.withRoomForView(this.corePixelsToCss(new Point(...app.view.size.pixels)));
    if (isNewSize || !this.lastStatusMessage) this.map.setMaxBounds(this.boundsTo(scrollEnd));
    this.map.fire('scrolllimits', { x: scrollEnd.x, y: scrollEnd.y });
  }

  /** Right before the view is set at this level. */
  checkSpreadSheetBounds(zoom: number): void {
    if (!this.docWidthTwips) return;
    const sheet = this.twipsToCssPixels(new Point(this.docWidthTwips, this.docHeightTwips));
    const end = this.withRoomForView(sheet._multiplyBy(this.map.getZoomScale(zoom)));
    this.map.setMaxBounds(this.boundsTo(end, zoom));
  }

  /** A sheet that is smaller than the view stays at its headers instead of going to the middle. */
  private withRoomForView(end: Point): Point {
    if (!this.isSpreadsheet()) return end;
    const view = this.map.getSize();
    return new Point(Math.max(end.x, view.x), Math.max(end.y, view.y));
  }

  readonly updateScrollOffset = (): void => {
    const { x, y } = this.map.scrollOffset();
    this.map.fire('updatescrolloffset', { x, y: Math.max(0, y), updateHeaders: true });
  };

  /** Zooms so that the document is as wide as the view, or seen as a whole, as long as nobody has chosen another level. */
  fitZoom(widthBefore = 0): void {
    const { map } = this;
    const size = map.getSize();
    // A frame that the host page hides would need the smallest zoom level there is.
    const hasRoom = this.docWidthTwips > 0 && size.x > 0;
    if (!hasRoom || this.isSpreadsheet() || this.isInOwnSize() || map.getZoom() !== this.fittedZoom) return;
    const documentTwips = new Point(this.docWidthTwips, this.docHeightTwips);
    const options = { isWhole: this.isSeenAsWhole(), fromZoom: this.tileZoom };
    const fitting = findFittingZoom(this.cssPixelsToTwips(size), documentTwips, options);
    // Texts open at full size, also on a tablet that is slightly narrower. With its sidebar closed, it shows them so again.
    const isAsBefore = size.x >= this.fullSizeWidth;
    if (this.fittedZoom === fullSizeZoom) this.fullSizeWidth = widthBefore || Infinity;
    map.setZoom(isAsBefore ? fullSizeZoom : fitting);
    this.fittedZoom = map.getZoom();
  }

  /** On a phone, nobody could write in a text as narrow as the screen. */
  private isInOwnSize(): boolean {
    return this.isText() && mode.isMobile() && this.map.isPermissionEdit();
  }

  /** On its side, a phone would show half a slide. Who writes needs it that large. */
  private isSeenAsWhole(): boolean {
    const isSlide = this.docType === 'presentation' && !app.file.fileBasedView;
    return isSlide && mode.isMobile() && !this.map.isPermissionEdit();
  }

  /** From the document's corner to a CSS pixel. */
  private boundsTo(end: Point, zoom?: number): LatLngBounds {
    return new LatLngBounds(this.map.unproject([0, 0], zoom), this.map.unproject(end, zoom));
  }
}
