/*
 * Keeps a row of small slides in step with the document's slides and gets their pictures as they
 * come near the view. A new list arrives with 'updateparts': thumbnails are matched to the names,
 * their frames put in order and missing pictures requested, while the marks of the selection wait
 * for the next animation frame. A request carries both the thumbnail's id, which stays, and its
 * number, which may change before the picture comes, and the two are compared on arrival. Clicks,
 * keys and drags share one SlideSelection, which reads the current thumbnails.
 */
import { bars } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { SlideLayer } from '../slide-layer';
import { findMissing } from './missing-pictures';
import { matchSlides } from './matching';
import { dragByFinger } from './finger-dragging';
import { listenToKeys } from './keys';
import { offerNewSlides } from './new-slide-button';
import { dragByMouse } from './mouse-dragging';
import { type Axis, followOrientation, isPortrait, stretchOf, stripAxis } from './orientation';
import { findFrame, framesIn } from './reordering';
import { SlideSelection } from './selection';
import { markOrientation, Thumbnail } from './thumbnail';

/** The small slides beside the document. Those near the view get their pictures first. */
export class SlideStrip {
  /**
   * Where the page has no such element, a detached one stands in, so that nothing below has to
   * check for it.
   */
  private readonly list = document.getElementById('slide-sorter') ?? document.createElement('div');
  private readonly firstPlace = document.createElement('div');
  /** The empty place of a slide that one has just added. */
  private readonly nextPlace = document.createElement('div');
  /**
   * The index is the number of the slide. Clicks, requests and the selection rely on that.
   */
  private thumbnails: Thumbnail[] = [];
  /**
   * Gives the ids. It only counts up, so a new slide does not get the id of a deleted one.
   */
  private created = 0;
  private axis: Axis = 'y';
  private scrolled = 0;
  private scrollTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * 0 as long as no marking is due.
   */
  private frameRequest = 0;
  private readonly selection: SlideSelection;
  private parts: MapEvents['updateparts'] | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SlideLayer,
    signal: AbortSignal,
  ) {
    const { list, firstPlace } = this;
    list.role = 'listbox';
    list.ariaLabel = _('Slides');
    list.ariaMultiSelectable = 'true';
    firstPlace.id = 'first-drop-site';
    firstPlace.className = 'preview-frame';
    firstPlace.role = 'none';
    list.prepend(firstPlace);
    this.nextPlace.className = 'preview-frame';
    this.nextPlace.ariaHidden = 'true';
    this.nextPlace.innerHTML = '<div class="preview-img"></div>';
    map.options.documentContainer?.classList.add('parts-preview-document');
    // This calls onTurn once at once, before the selection exists. It sets the axis, and finds
    // nothing to load as there are no thumbnails yet.
    followOrientation(map, () => this.onTurn(), signal);
    if (mode.isMobile()) offerNewSlides(map, signal);
    map.invalidateSize();
    list.addEventListener('scroll', this.onScroll, { signal, passive: true });
    list.addEventListener('click', this.onClick, { signal });
    // A function, since the array is replaced whenever slides come, go or move.
    this.selection = new SlideSelection(map, () => this.thumbnails);
    listenToKeys(map, list, this.selection, signal);
    if (!app.file.fileBasedView) {
      dragByMouse(map, list, this.selection, signal);
      dragByFinger(map, list, this.selection, signal);
    }

    map.isPreviewVisible = this.isPreviewVisible;
    map.on('updateparts', (parts) => this.onUpdateParts(parts), signal);
    map.on('partcoming', ({ next }) => this.showNextPlace(next === 'new'), signal);
    // The slide has changed, so it is asked for even if it has a picture already.
    map.on('updatepart', ({ part }) => this.request(this.thumbnails[part]), signal);
    map.on('tilepreview', (preview) => this.onPicture(preview), signal);
    map.on('scrolltopart', () => this.scrollToPart(), signal);
    map.on('scrolllimits', () => this.loadMissing(), signal);
    map.on('docloaded', ({ status }) => this.onConnection(status), signal);
    signal.addEventListener('abort', () => this.remove());
  }

  // ---- Which slides there are -------------------------------------------------------------------------------

  private onUpdateParts(parts: MapEvents['updateparts']): void {
    this.parts = parts;
    this.followList(parts);
    // Selecting a hundred slides at once causes as many events.
    this.frameRequest ||= requestAnimationFrame(() => {
      // Cleared first, so that the next event can ask for a frame again.
      this.frameRequest = 0;
      this.markSelected();
    });
  }

  private showNextPlace(isShown: boolean): void {
    if (isShown) this.thumbnails[this.layer.selectedPart]?.frame.after(this.nextPlace);
    else this.nextPlace.remove();
  }

  /** The keyboard stays at a selected slide. An element also loses it when it is moved. */
  private followList({ parts, partNames }: MapEvents['updateparts']): void {
    // Has to be read before the frames move, since moving one takes the focus away.
    const focused = findFrame(this.list, document.activeElement);
    if (partNames) this.matchThumbnails(parts, partNames);
    if (focused) this.focusSelected(this.thumbnails.findIndex(({ frame }) => frame === focused));
  }

  /** The one with this number, or the one that is shown. */
  private focusSelected(part: number): void {
    const next = this.selection.isSelected(part) ? part : this.layer.selectedPart;
    this.thumbnails[next]?.frame.focus({ preventScroll: true });
  }

  private matchThumbnails(count: number, partNames: readonly string[]): void {
    const { partWidthTwips: width, partHeightTwips: height } = this.layer;
    this.list.style.setProperty('--slide-ratio', `${width} / ${height}`);
    const before = this.thumbnails;
    // The count decides how many there are: 3 slides with the names a and b give a, b and an empty
    // name.
    const names = Array.from({ length: count }, (_name, part) => partNames[part] ?? '');
    const now = matchSlides(before, names, (name) => new Thumbnail(String(this.created++), name));
    // The same objects in the same places mean that no frame has to move. A thumbnail that merely
    // got its name counts as the same.
    if (now.length === before.length && now.every((thumbnail, part) => thumbnail === before[part])) {
      this.loadMissing();
      return;
    }
    this.thumbnails = now;
    // Left between the frames, it would stop the walk below from finding any later frame in its
    // place.
    this.nextPlace.remove();

    const kept = new Set(now);
    for (const thumbnail of before) if (!kept.has(thumbnail)) this.forget(thumbnail);
    // Points at the node that should come next, so only frames out of place are moved. From a, b
    // to x, a, b, x is put before a, and then a and b are found where they are.
    let next = this.firstPlace.nextSibling;
    for (const [part, thumbnail] of now.entries()) {
      thumbnail.setPart(part, this.layer.docType === 'drawing');
      const preview = this.map.previews[thumbnail.id];
      if (preview) preview.part = part;
      if (thumbnail.frame === next) next = next.nextSibling;
      else this.list.insertBefore(thumbnail.frame, next);
    }
    this.loadMissing();
  }

  /**
   * The map keeps an entry for each id, which has to go together with the thumbnail.
   */
  private forget(thumbnail: Thumbnail): void {
    thumbnail.remove();
    delete this.map.previews[thumbnail.id];
  }

  private markSelected(): void {
    if (!this.parts) return;
    const { selectedPart, selectedParts = [] } = this.parts;
    const selected = new Set(selectedParts);
    if (app.file.fileBasedView) this.layer.fileBasedView.highlightCurrentPart(this.layer.selectedPart);
    const isUpright = isPortrait();
    markOrientation(this.firstPlace, 'preview-frame', isUpright);
    for (const thumbnail of this.thumbnails) thumbnail.turn(isUpright);
    for (const [part, thumbnail] of this.thumbnails.entries())
      if (app.file.fileBasedView) thumbnail.frame.tabIndex = part === selectedPart ? 0 : -1;
      else thumbnail.mark(part === selectedPart, selected.has(part));
  }

  // ---- Pictures ---------------------------------------------------------------------------------------------

  private loadMissing(moved = 0): void {
    // The requests go out in the order that findMissing gives, the nearest slide first.
    for (const thumbnail of findMissing(this.thumbnails, this.list, this.axis, moved))
      this.request(thumbnail);
  }

  private request(thumbnail: Thumbnail | undefined): void {
    if (!thumbnail) return;
    thumbnail.expectPicture();
    const part = this.thumbnails.indexOf(thumbnail);
    const side = mode.isMobile() ? 60 : mode.isTablet() ? 120 : 180;
    this.map.getPreview(thumbnail.id, part, side, side);
  }

  private onPicture({ id, part, tile }: MapEvents['tilepreview']): void {
    // Pictures with an id that is not in the strip are left alone: the index is then -1, and there
    // is no thumbnail.
    const index = this.thumbnails.findIndex((thumbnail) => thumbnail.id === id);
    const thumbnail = this.thumbnails[index];
    if (!thumbnail || !tile) return;
    // Asked for as number 0, a slide has index 1 once another came in front. The picture is then
    // dropped and requested with 1.
    if (part === index) thumbnail.show(tile);
    else {
      // The slide has moved since we asked by number, and this may show another one.
      tile.close();
      this.request(thumbnail);
    }
  }

  pictureOf(part: number): HTMLImageElement | undefined {
    return this.thumbnails[part]?.picture;
  }

  /** What was on its way does not come any more. The old pictures stay until then. */
  private onConnection(isThere: boolean): void {
    if (isThere) this.loadMissing();
    else for (const thumbnail of this.thumbnails) thumbnail.isFetched = false;
  }

  /**
   * Answers two questions. Without fetching, whether the slide is wholly within the strip; with
   * it, whether it is near enough to the window to need a picture. A number without a thumbnail
   * counts as visible.
   */
  private readonly isPreviewVisible = (part: number, isFetching: boolean): boolean => {
    const thumbnail = this.thumbnails[part];
    if (!thumbnail) return true;
    const place = stretchOf(thumbnail.image, this.axis);
    const { start, end } = stretchOf(this.list, this.axis);
    if (!isFetching) return place.start >= start && place.end <= end;
    // A third of the window is added at both ends: with a height of 900, a slide has to lie
    // between -300 and 1200.
    const length = this.axis === 'x' ? innerWidth : innerHeight;
    // A strip that is not shown needs no pictures.
    const isNear = end > start && place.start >= -length / 3 && place.end <= length + length / 3;
    // Takes back the mark, so that loadMissing finds the slide again when it comes near.
    if (!isNear) thumbnail.isFetched = false;
    return isNear;
  };

  // ---- Scrolling --------------------------------------------------------------------------------------------

  private readonly onScroll = (): void => {
    const position = this.axis === 'x' ? this.list.scrollLeft : this.list.scrollTop;
    // Below 0 when one scrolls back. findMissing looks further ahead on that side.
    const moved = position - this.scrolled;
    this.scrolled = position;
    this.loadMissing(moved);
  };

  /** Brings the current slide into sight, below the one before it. */
  scrollToPart(): void {
    // Calls that follow within 50 ms become one, and the last one counts.
    clearTimeout(this.scrollTimer);
    this.scrollTimer = setTimeout(() => {
      const part = this.map.getCurrentPartNumber();
      // The frames begin with the place in front of the first slide, so this index gives the frame
      // before the current one: for slide 3 that of slide 2, for slide 0 the first place.
      const before = framesIn(this.list)[part];
      if (!before || this.isPreviewVisible(part, false)) return;
      const distance = stretchOf(before, this.axis).start - stretchOf(this.list, this.axis).start;
      if (this.axis === 'x') this.list.scrollLeft += distance;
      else this.list.scrollTop += distance;
    }, 50);
  }

  // ---- Input ------------------------------------------------------------------------------------------------

  private readonly onClick = (event: MouseEvent): void => {
    // Only the image itself counts. Other clicks in the strip go on to whoever listens further up.
    const part = this.thumbnails.findIndex(({ image }) => image === event.target);
    if (part < 0) return;
    event.stopPropagation();
    event.preventDefault();
    if (!mode.isDesktop() && !app.file.fileBasedView && part === this.map.getCurrentPartNumber()) {
      this.togglePanel();
      return;
    }
    this.selection.goTo(part, event);
    // The slide that one has just clicked is in sight, also when a range begins elsewhere.
    clearTimeout(this.scrollTimer);
    // On phones, nobody who leafs wants the keyboard on the screen.
    if (mode.isDesktop()) this.focusSelected(part);
    else this.map.blur();
  };

  /** A second tap on a slide leads to its properties, so nothing on it may be selected. */
  private togglePanel(): void {
    if (!this.map.isPermissionEdit()) return;
    app.socket?.sendMessage('resetselection');
    // Opens the panel in a later task, when the handling of this tap is over.
    setTimeout(() => bars.get('actionbar')?.click('mobile_wizard'));
  }

  /**
   * Along the other axis other slides may be near, so the search for missing pictures runs again.
   */
  private onTurn(): void {
    this.axis = stripAxis();
    this.loadMissing();
  }

  /**
   * A frame or timer that is still due would otherwise run on a strip that has been taken down.
   */
  private remove(): void {
    cancelAnimationFrame(this.frameRequest);
    clearTimeout(this.scrollTimer);
    for (const thumbnail of this.thumbnails) thumbnail.remove();
    this.thumbnails = [];
    this.firstPlace.remove();
    delete this.map.isPreviewVisible;
  }
}
