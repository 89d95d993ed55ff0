import { isUndo } from '../channel/message-kinds';
import type { CommentRecord } from '../comments/records';
import { CanvasTileLayer } from '../document/canvas-tile-layer';
import { readInvalidArea } from '../document/invalid-area';
import { readSetPart } from '../document/part-message';
import type { DocumentMap } from '../map/map';
import { findPart, findParts } from '../pages/find-part';
import { WayToPart } from '../pages/way-to-part';
import { showSlidesInPanel } from './panel-strip';
import { SlideScrolling } from './slide-scrolling';
import { SlideStrip } from './strip/strip';

/**
 * Shows a presentation or a drawing: one slide, or for those who only read it all of them below each other
 * (`fileBasedView`).
 */
export class SlideLayer extends CanvasTileLayer {
  override readonly slides: this = this;

  /** What the core calls the slides, in their order. */
  slideIds: string[] = [];
  selectedSlides: number[] = [];
  strip!: SlideStrip;
  scrolling!: SlideScrolling;
  way!: WayToPart;
  /** The last slide that has changed while it was shown. */
  private lastChangedPart = -1;

  override onAdd(map: DocumentMap): void {
    app.file.fileBasedView = app.file.readOnly;
    app.file.partBasedView = !app.file.readOnly;
    // First, since the document has the room that the strip leaves.
    this.strip = new SlideStrip(map, this, this.ended.signal);
    this.scrolling = new SlideScrolling(map, this);
    const look = () => ({ part: this.selectedPart, selected: this.selectedSlides });
    this.way = new WayToPart(map, look, this.ended.signal, () => this.followCore());
    // Who writes on a phone needs a larger slide than who reads.
    map.on('updatepermission', () => this.fitZoom(), this.ended.signal);
    if (mode.isMobile()) {
      document.getElementById('mobile-edit-button')?.classList.add('slidra');
      showSlidesInPanel(map, this.ended.signal);
    }
    super.onAdd(map);
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  override onStatusMessage(message: string): void {
    const status = app.socket!.parseServerCmd(message);
    const { width, height, viewid, type, selectedPart = 0, parts = 1 } = status;
    const payload = message.replace(/^status(update)?: /, '');
    if (!width || !height || (payload === this.lastStatusMessage && !this.way.isLost)) {
      if (app.file.fileBasedView) this.fileBasedView.update();
      return;
    }
    if (type === 'presentation' || type === 'drawing') this.docType = type;
    document.getElementById('presentation-controls-wrapper')?.classList.toggle('drawing', type === 'drawing');
    this.takeViewId(viewid);
    this.partCount = parts;
    this.partWidthTwips = width;
    this.partHeightTwips = height;
    const viewBefore = app.sectionContainer!.getDocumentTopLeft();
    const documentHeight = app.file.fileBasedView ? parts * (height + this.spaceBetweenPartsTwips) : height;
    if (this.setDocumentSize(width, documentHeight)) this.updateMaxBounds(true);

    const isFirst = !this.lastStatusMessage;
    const shownBefore = this.shownSlide();
    this.lastStatusMessage = payload;
    const names = payload
      .split(/[\r\n]+/)
      .filter(Boolean)
      .slice(1)
      .slice(-parts);
    // Where all slides lie below each other, the user is where the view is, whichever slide the core works on.
    const isScrolled = app.file.fileBasedView && !isFirst;
    const partBefore = this.selectedPart;
    // Not every core names them.
    const numbers = Array.from({ length: parts }, (_, number) => String(number));
    const part = this.way.onList(names.length > 0 ? names : numbers, selectedPart);
    this.selectedPart = isScrolled
      ? (findPart(partBefore, this.slideIds, names) ?? Math.min(partBefore, parts - 1))
      : part;
    this.takeNames(names);
    if (isScrolled) this.scrolling.follow(viewBefore, this.selectedPart - partBefore);
    this.selectedSlides = this.way.selected ??
      status.selectedParts?.filter((part) => part < parts) ?? [selectedPart];
    // The first tiles are those of the level at which the whole slide is seen.
    if (isFirst) this.fitZoom();
    this.tilePrefetch.restart(true);
    this.tileRequests.update();
    this.tellParts(this.slideIds);
    if (isFirst || app.file.fileBasedView) return;
    const isOther = this.shownSlide() !== shownBefore;
    if (isOther) this.textSelections.clear();
    // The core has gone there by itself, as to a slide that one has made by keyboard, or the user has moved it.
    if (isOther || (part !== partBefore && this.isUserMoving)) this.map.fire('scrolltopart');
  }

  /** Also by taking that back. All else that changes the numbers of slides comes of others. */
  private get isUserMoving(): boolean {
    return this.way.isUnderWay || app.socket!.delivery.hasJustDone(isUndo);
  }

  /** The core has gone to another slide. */
  override onSetPartMessage(message: string): void {
    const part = readSetPart(message);
    if (part === undefined) return;
    this.way.onCoreAt(part);
    this.followCore();
  }

  /** While the user is on the way to a slide, they see that one. */
  private followCore(): void {
    const { corePart, isUnderWay } = this.way;
    if (corePart === this.selectedPart || isUnderWay) return;
    this.map.setPart(corePart, { isFromCore: true });
    this.map.fire('setpart', { selectedPart: this.selectedPart });
  }

  override onInvalidateTilesMessage(message: string): void {
    const { part, area } = readInvalidArea(message, this.selectedPart);
    for (const preview of Object.values(this.map.previews)) if (preview.part === part) preview.invalid = true;
    this.tileRequests.invalidate(part, area, message);
    if (part !== this.selectedPart) return;
    const { min, max } = area;
    this.map.fire('repainted', { top: min.y, bottom: max.y, left: min.x, right: max.x });
    if (part === this.lastChangedPart) return;
    const { docType } = this;
    this.map.fire('updatepart', { part: this.lastChangedPart, docType });
    this.lastChangedPart = part;
    this.map.fire('updatepart', { part, docType });
  }

  override newAnnotation(comment: CommentRecord): void {
    const corner = this.latLngToTwips(this.map.getBounds().getNorthWest());
    const { x, y } = corner.subtract(this.fileBasedView.startOfPart(this.selectedPart));
    // As large as the core makes the marker.
    comment.rectangle = [Math.max(0, x), Math.max(0, y), 566, 566];
    comment.anchorPos = [...comment.rectangle];
    comment.parthash = this.slideIds[this.selectedPart];
  }

  // ---- What the user does -----------------------------------------------------------------------------------

  /** The core is told by whoever calls this, unless it is there already. */
  selectSlide(part: number, isCoreThere = false): void {
    this.previousPart = this.selectedPart;
    this.selectedPart = part;
    this.selectedSlides = [part];
    if (!isCoreThere) this.way.follow();
    this.map.fire('scrolltopart');
    this.tellParts();
    this.textSelections.clear();
    this.tileRequests.showPart();
    this.previousPartNeedsUpdate = true;
    this.previewRefresh.refresh();
  }

  /** The core is told by whoever calls this. */
  markSlide(part: number, isSelected: boolean): void {
    if (isSelected !== this.selectedSlides.includes(part)) {
      const others = this.selectedSlides.filter((selected) => selected !== part);
      this.selectedSlides = isSelected ? [...others, part] : others;
    }
    // If the number waits for a new list, it may mean another slide then.
    this.way.follow();
    this.tellParts();
  }

  private takeNames(names: string[]): void {
    const partNow = findParts(this.slideIds, names);
    if (partNow) this.tileRequests.renumberParts(partNow);
    this.slideIds = names;
  }

  smallPictureOf(part: number): HTMLImageElement | undefined {
    return this.strip.pictureOf(part);
  }

  /** Slides of others may come and go before it. */
  private shownSlide(): string | number {
    return this.slideIds[this.selectedPart] || this.selectedPart;
  }

  private tellParts(partNames?: string[]): void {
    const { selectedPart, selectedSlides: selectedParts, partCount: parts, docType } = this;
    const names = partNames && { partNames };
    this.map.fire('updateparts', { selectedPart, selectedParts, parts, docType, ...names });
  }
}
