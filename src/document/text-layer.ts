import type { Point, Rectangle } from '../base/geometry';
import type { CommentRecord } from '../comments/records';
import type { DocumentMap } from '../map/map';
import { CanvasTileLayer } from './canvas-tile-layer';
import { readInvalidArea } from './invalid-area';
import { readSetPart } from './part-message';

/** Shows a text: one part that is made of pages. */
export class TextLayer extends CanvasTileLayer {
  override readonly pages: this = this;

  /** The page that the user is on, from 0. */
  currentPage = 0;
  pageCount = 0;

  override onAdd(map: DocumentMap): void {
    // The phone may have been turned while one was editing.
    if (mode.isMobile()) map.on('updatepermission', () => this.fitZoom(), this.ended.signal);
    super.onAdd(map);
  }

  override onStatusMessage(message: string): void {
    if (message === this.lastStatusMessage) return;
    const status = app.socket!.parseServerCmd(message);
    const { width, height, type, viewid, selectedPart = 0, parts = 0, pageRectangleList = [] } = status;
    if (!width || !height) return;
    // After a reconnection this view has another id, while its document is as large as before.
    this.takeViewId(viewid);
    if (type) this.docType = type as typeof this.docType;
    if (this.setDocumentSize(width, height)) this.updateMaxBounds(true);
    const isFirst = !this.lastStatusMessage;
    this.lastStatusMessage = message;
    this.currentPage = selectedPart;
    this.pageCount = parts;
    app.file.prosel.pageRectangleList = [...pageRectangleList];
    // Phones open a text as wide as their view. Its first tiles are those of that level, and nothing jumps later.
    if (isFirst && mode.isMobile()) this.fitZoom();
    this.tellPage();
    this.tilePrefetch.restart(true);
    this.tileRequests.update();
  }

  /** The caret has come to another page. */
  override onSetPartMessage(message: string): void {
    const page = readSetPart(message);
    if (page !== undefined) this.followPage(page);
  }

  /** A text is one part, whatever the message says. */
  override onInvalidateTilesMessage(message: string): void {
    const { area } = readInvalidArea(message, 0);
    const { min, max } = area;
    this.tileRequests.invalidate(0, area, message);
    this.map.fire('repainted', { top: min.y, bottom: max.y, left: min.x, right: max.x });
  }

  override newAnnotation(comment: CommentRecord): void {
    const caret = this.ownCaret.bounds;
    if (this.map.isCursorVisible && caret) {
      const { x, y } = this.latLngToTwips(caret.getNorthEast());
      comment.anchorPos = [x, y, 0, this.latLngToTwips(caret.getSouthEast()).y - y];
    } else if (this.graphicSelection.isAny) {
      const { x, y } = this.latLngToTwips(this.graphicSelection.bounds.getSouthWest());
      comment.anchorPos = [x, y, 0, 0];
    }
  }

  /** The page in the middle of the view, or the one next to it. */
  protected override updateCurrentPage(): void {
    const middle = this.latLngToTwips(this.map.getCenter());
    let nearest = { page: this.currentPage, distance: Infinity };
    for (const [page, rectangle] of app.file.prosel.pageRectangleList.entries()) {
      const distance = distanceTo(rectangle, middle);
      if (distance < nearest.distance) nearest = { page, distance };
    }
    this.followPage(nearest.page);
  }

  turnToPage(page: number): void {
    this.currentPage = page;
    this.tellPage();
  }

  private followPage(page: number): void {
    if (page !== this.currentPage) this.turnToPage(page);
  }

  private tellPage(): void {
    const { currentPage, pageCount: pages, docType } = this;
    this.map.fire('pagenumberchanged', { currentPage, pages, docType });
  }
}

function distanceTo([x, y, width, height]: Rectangle, point: Point): number {
  const across = Math.max(x - point.x, 0, point.x - x - width);
  const down = Math.max(y - point.y, 0, point.y - y - height);
  return Math.hypot(across, down);
}
