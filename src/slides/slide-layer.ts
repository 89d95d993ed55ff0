import type { CommentRecord } from '../comments/records';
import { CanvasTileLayer } from '../document/canvas-tile-layer';
import { readInvalidArea } from '../document/invalid-area';
import { readSetPart } from '../document/part-message';
import type { Map } from '../map/map';
import { PartWish } from '../pages/part-wish';
import { showSlidesInPanel } from './panel-strip';
import { Selecting } from './selected-slides';
import { SlideActions } from './slide-actions';
import { SlideScrolling } from './slide-scrolling';
import { SlideStrip } from './strip/strip';

/**
 * Shows a presentation or a drawing: one slide, or for those who only read it all of them below each other
 * (`fileBasedView`).
 */
export class SlideLayer extends CanvasTileLayer {
  override readonly slides: this = this;

  /** What the core calls the slides, in their order; "" for those that it has not told of yet. */
  slideIds: string[] = [];
  selectedSlides: number[] = [];
  strip!: SlideStrip;
  scrolling!: SlideScrolling;
  actions!: SlideActions;
  /** The last slide that has changed while it was shown. */
  private lastValidPart = -1;
  /** The user has added or removed a slide, and the core may have refused. */
  private isPartListOutdated = false;
  private wish: PartWish | undefined;
  /** The same after an outage, while what the user did meanwhile waits until the core is there. */
  private wayBack: PartWish | undefined;
  /** The connection was lost. Cores that do not know the page again open the document at the number of the slide. */
  private isReturning = false;

  override onAdd(map: Map): void {
    app.file.fileBasedView = app.file.readOnly;
    app.file.partBasedView = !app.file.readOnly;
    // First, since the document has the room that the strip leaves.
    this.strip = new SlideStrip(map, this, this.ended.signal);
    this.scrolling = new SlideScrolling(map, this);
    this.actions = new SlideActions(map, this);
    if (mode.isMobile()) {
      document.getElementById('mobile-edit-button')?.classList.add('slidra');
      showSlidesInPanel(map, this.ended.signal);
    }
    map.on('docloaded', ({ status }) => (this.isReturning ||= !status), this.ended.signal);
    super.onAdd(map);
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  override onStatusMessage(message: string): void {
    const status = app.socket!.parseServerCmd(message);
    const { width, height, viewid, type, selectedPart = 0, parts = 1 } = status;
    const payload = message.replace(/^status(update)?: /, '');
    const isBack = this.isReturning && app.file.partBasedView;
    this.isReturning = false;
    if (!width || !height || (payload === this.lastStatusMessage && !this.isPartListOutdated)) {
      if (app.file.fileBasedView) this.fileBasedView.update();
      return;
    }
    const isRefused = payload === this.lastStatusMessage;
    this.isPartListOutdated = false;
    if (type === 'presentation' || type === 'drawing') this.docType = type;
    document.getElementById('presentation-controls-wrapper')?.classList.toggle('drawing', type === 'drawing');
    const knownPart = this.takeViewId(viewid) ? selectedPart : undefined;
    this.partCount = parts;
    this.partWidthTwips = width;
    this.partHeightTwips = height;
    const documentHeight = app.file.fileBasedView ? parts * (height + this.spaceBetweenPartsTwips) : height;
    if (this.setDocumentSize(width, documentHeight)) this.updateMaxBounds(true);

    const isFirst = !this.lastStatusMessage;
    const shownBefore = this.shownSlide();
    const namesBefore = this.slideIds;
    this.lastStatusMessage = payload;
    this.slideIds = payload
      .split(/[\r\n]+/)
      .filter(Boolean)
      .slice(1)
      .slice(-parts);
    if (this.wish?.isOver) this.wish = undefined;
    if (isBack) this.wayBack = this.wish ??= PartWish.for(this.selectedPart, namesBefore, false);
    if (isBack || this.slideIds.join() !== namesBefore.join()) {
      const followed = isRefused ? undefined : this.wish?.among(this.slideIds, namesBefore, knownPart);
      this.renewWish(selectedPart, namesBefore, followed);
    }
    this.selectedPart = this.shownAfter(selectedPart, isFirst);
    if (!this.wish)
      this.selectedSlides = status.selectedParts?.filter((part) => part < parts) ?? [selectedPart];
    // The first tiles are those of the level at which the whole slide is seen.
    if (isFirst) this.fitWidthZoom();
    this.tilePrefetch.restart(true);
    this.tileRequests.update();
    this.tellParts(this.slideIds);
    if (isFirst || app.file.fileBasedView || this.shownSlide() === shownBefore) return;
    this.textSelections.clear();
    // The core has gone there by itself, as to a slide that one has made by keyboard.
    this.map.fire('scrolltopart');
  }

  /** The core has gone to another slide. */
  override onSetPartMessage(message: string): void {
    const part = readSetPart(message);
    if (part === undefined || part === this.selectedPart) return;
    this.map.setPart(part, { isFromCore: true });
    this.map.fire('setpart', { selectedPart: this.selectedPart });
  }

  override onInvalidateTilesMessage(message: string): void {
    const { part, area } = readInvalidArea(message, this.selectedPart);
    for (const preview of Object.values(this.map.previews)) if (preview.part === part) preview.invalid = true;
    this.tileRequests.invalidate(part, area, message);
    if (part !== this.selectedPart || part === this.lastValidPart) return;
    const { docType } = this;
    this.map.fire('updatepart', { part: this.lastValidPart, docType });
    this.lastValidPart = part;
    this.map.fire('updatepart', { part, docType });
  }

  override newAnnotation(comment: CommentRecord): void {
    const [x, y] = comment.anchorPos;
    // As large as the core makes the marker.
    comment.rectangle = [x, y, 566, 566];
    comment.parthash = this.slideIds[this.selectedPart];
  }

  // ---- What the user does -----------------------------------------------------------------------------------

  /** The core may still be at another slide than the user. */
  get isGoingToSlide(): boolean {
    return this.wish?.isOver === false;
  }

  /** The core is told by whoever calls this, unless it is there already. */
  selectSlide(part: number, isCoreThere = false): void {
    this.previousPart = this.selectedPart;
    this.selectedPart = part;
    this.selectedSlides = [part];
    this.wish = undefined;
    if (!isCoreThere) this.expectArrival(PartWish.for(part, this.slideIds));
    this.map.fire('scrolltopart');
    this.tellParts();
    this.textSelections.clear();
    this.tileRequests.showPart();
    this.previousPartNeedsUpdate = true;
    this.previewRefresh.refresh();
  }

  markSlide(part: number, isSelected: boolean): void {
    if (isSelected !== this.selectedSlides.includes(part)) {
      const others = this.selectedSlides.filter((selected) => selected !== part);
      this.selectedSlides = isSelected ? [...others, part] : others;
      this.expectArrival(PartWish.for(this.selectedPart, this.slideIds));
    }
    this.tellParts();
  }

  /** Until the core lists the slides anew. */
  expectSlide(at: number): void {
    this.expectNames(this.slideIds.toSpliced(at, 0, ''), 1);
  }

  /** The same for slides that go. The one behind them is shown next, or else the last one. */
  expectWithout(parts: readonly number[]): void {
    const before = parts.filter((part) => part < this.selectedPart).length;
    this.selectedPart = Math.min(this.selectedPart - before, this.partCount - parts.length - 1);
    const names = this.slideIds.filter((_name, part) => !parts.includes(part));
    this.expectNames(names, -parts.length);
  }

  private expectNames(names: string[], growth: number): void {
    this.partCount += growth;
    this.slideIds = names;
    this.isPartListOutdated = true;
    this.tellParts(names);
  }

  /** Where all slides lie below each other, the user is where the view is, whichever slide the core works on. */
  private shownAfter(toldPart: number, isFirst: boolean): number {
    const isScrolled = app.file.fileBasedView && !isFirst;
    return isScrolled ? Math.min(this.selectedPart, this.partCount - 1) : this.followWish(toldPart);
  }

  /** Who leafs quickly is ahead of the core, which still names the slides on the way. */
  private followWish(toldPart: number): number {
    const { wish } = this;
    if (wish && (wish.isAmbiguous || wish.part !== toldPart))
      // The core has yet to make a slide behind the last one.
      return wish.part < this.partCount ? wish.part : toldPart;
    this.wish = undefined;
    return toldPart;
  }

  private expectArrival(wish: PartWish): void {
    this.wish = wish;
    // Several messages may lead there.
    queueMicrotask(() => {
      if (this.wish === wish) wish.awaitNews();
    });
  }

  /** What is on its way to the core has numbers from before, so it hears the right ones behind that. */
  private renewWish(toldPart: number, namesBefore: readonly string[], followed: PartWish | undefined): void {
    const { wish, slideIds, selectedPart: partBefore } = this;
    const renewed = followed ?? PartWish.for(toldPart, slideIds);
    if (!wish || leadsElsewhere() || (followed?.part === toldPart && !wish.isAmbiguous)) {
      this.wish = undefined;
      return;
    }
    const { part } = renewed;
    const others = this.selectedSlides
      .filter((selected) => selected !== partBefore)
      .map((selected) => slideIds.indexOf(namesBefore[selected]!))
      .filter((selected) => selected >= 0 && selected !== part);
    const isMarked = this.selectedSlides.includes(partBefore);
    this.selectedSlides = isMarked ? [part, ...others] : others;
    const way = `setclientpart part=${part}`;
    if (wish === this.wayBack) {
      this.wayBack = renewed;
      app.socket?.delivery.lead(way);
    } else app.socket?.sendMessage(way);
    for (const other of others)
      app.socket?.sendMessage(`selectclientpart part=${other} how=${Selecting.add}`);
    if (!isMarked) app.socket?.sendMessage(`selectclientpart part=${part} how=${Selecting.remove}`);
    this.expectArrival(renewed);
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

/** After what is undone, redone or pasted, the core shows that, wherever the user was. */
function leadsElsewhere(): boolean {
  const last = app.socket?.delivery.findLast(/^setclientpart |^paste |^vyn \.vyn:(Undo|Redo|Paste)/);
  return last !== undefined && !last.startsWith('setclientpart ');
}
