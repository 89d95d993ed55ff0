import { Bounds, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { deletionNewsMs } from '../channel/aims';
import { longestNewsMs } from '../channel/delivery';
import type { DocumentMap } from '../map/map';
import { Cursor } from '../overlay/cursor';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { CaretMessage } from './caret-message';
import { isDeletion, onDeletion, TakenText } from './deletion';
import { focusToRead, focusToType } from './input-focus';
import { goOnTo, jumpTo } from './view-jump';

/** How quick the clicks of a double click are, the browser knows from its user. Hardly anybody is slower than that. */
const clicksMs = 1000;

/** Where this user types. */
export class OwnCaret {
  /** Where it is in the document; absent before the first message. */
  bounds: LatLngBounds | undefined;
  corePixels: Bounds | undefined;
  isAtMisspelledWord = false;
  /** What one sees; absent until it is first shown. */
  marker: Cursor | undefined;

  readonly takenText = new TakenText(() => onDeletion(this.map));
  private lastTwips: Bounds | undefined;
  /** By how much the last message moved it down. */
  private lastMoveTwips = 0;
  /** The bounds that the last message gave. Sheets follow the caret only while they get new ones. */
  private handledBounds: LatLngBounds | undefined;
  /** The caret was hidden when the user clicked, as by a selected picture. The core has yet to say where it is now. */
  private isPlaceOutdated = false;
  /** The caret was hidden since our own action has last moved it. */
  private isBack = false;
  /** False from a reader's click until the core has put the caret there. The view does not follow that one. */
  private isClickAnswered = true;
  /** By then, the core has told up to where somebody has dragged. */
  private dragToldMs = 0;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    const { signal } = layer.ended;
    // What one types without a connection waits in a box at the caret, which would stay behind.
    map.on('docloaded', ({ status }) => status || map.textInput.hideCursor(), signal);
    map.on('userplace', () => this.update({ keepsView: true }), signal);
    map.on('updatepermission', ({ perm }) => perm === 'edit' && this.showAgain(), signal);
  }

  // ---- Messages ---------------------------------------------------------------------------------------------

  onMessage(message: string): void {
    const { layer } = this;
    const caret = JSON.parse(message.slice('invalidatecursor: '.length)) as CaretMessage;
    const twips = layer.getCaretRectangle(caret);
    if (!twips) return;
    const writerId = Number(caret.viewId);
    const isMovedByUs = writerId === layer.viewId;

    this.isAtMisspelledWord = Number(caret.mispelledWord ?? 0) !== 0;
    this.corePixels = layer.twipsToCorePixelsBounds(twips);
    this.bounds = new LatLngBounds(layer.twipsToLatLng(twips.min), layer.twipsToLatLng(twips.max));
    if (isMovedByUs && !layer.replay.isUnderWay) this.leaveOldPlace();
    this.stopFollowing();
    this.map.hyperlinkUnderCursor = caret.hyperlink;
    layer.hyperlinkPopup.close();
    if (caret.hyperlink?.link) layer.hyperlinkPopup.show(this.bounds.getNorthWest(), caret.hyperlink.link);
    if (isMovedByUs && !layer.replay.isUnderWay) this.takeFocusFromWindow();

    const before = this.lastTwips ?? twips;
    const hasMoved = !before.min.equals(twips.min);
    this.lastMoveTwips = twips.min.y - before.min.y;
    this.lastTwips = twips;
    if (isMovedByUs) this.takenText.onOwnMove(before, twips);
    else if (hasMoved && !layer.replay.isUnderWay) this.watchDeletion(writerId, before, twips);
    const topBefore = this.map.getPixelBoundsCore().min.y;
    const isLed = hasMoved && isMovedByUs && this.isClickAnswered && layer.ownSteps.last?.leadsOn;
    this.isClickAnswered ||= isMovedByUs;
    const isLeftBehind = !isMovedByUs && this.hasViewMoved(writerId);
    this.update({ keepsView: !isLed, movedBy: isLeftBehind ? writerId : undefined });
    this.handledBounds = this.bounds;
    if (layer.replay.isUnderWay) return;
    if (!isMovedByUs && this.lastMoveTwips !== 0) this.tellTextMove(writerId, topBefore);
    this.map.fire('caretplaced', { before: before.min.y, now: twips.min.y });
  }

  /** What stands below the writer has moved as far as our caret. */
  private tellTextMove(writerId: number, topBefore: number): void {
    const { map, layer, lastMoveTwips: by } = this;
    const writer = layer.viewCursors.all[writerId]?.twips;
    if (!writer || !layer.isText()) return;
    const { y: way } = layer.twipsToCorePixels(new Point(0, by));
    const isFollowed = Math.abs(map.getPixelBoundsCore().min.y - topBefore - way) <= app.dpiScale;
    map.fire('textmoved', { top: writer.max.y, by, isFollowed });
  }

  private leaveOldPlace(): void {
    // Some cores show it again before they tell its new place. Phones bring their keyboard when it comes into sight there.
    if (this.isBack) this.marker?.remove();
    this.isBack = this.isPlaceOutdated = false;
  }

  private watchDeletion(viewId: number, before: Bounds, now: Bounds): void {
    const { map, layer, takenText } = this;
    if (layer.isSpreadsheet()) return;
    const selected = layer.viewSelections.all[viewId]?.areas ?? [];
    if (selected.length === 0) {
      takenText.onMoveBy(viewId, before, now);
      takenText.check(viewId, layer.viewCursors.placeHere(viewId));
    } else if (isDeletion({ before, now, selected })) onDeletion(map);
    // The core tells a moment later what the user still has selected. Who types over that moves the caret, too.
    if (!layer.textSelections.text.empty() || layer.graphicSelection.isJustGone)
      setTimeout(
        () => layer.textSelections.text.empty() && this.lastTwips === now && onDeletion(map),
        deletionNewsMs,
      );
  }

  onVisibleMessage(message: string): void {
    this.map.isCursorVisible = message.includes('cursorvisible: true');
    this.isBack ||= !this.map.isCursorVisible;
    this.layer.textSelections.forgetText();
    this.update();
    this.map.fire('caretallowed', { isAllowed: this.map.isCursorVisible });
  }

  /** The user has clicked somewhere, perhaps to follow a link. */
  onClick({ mayLead }: { mayLead: boolean }): void {
    if (!this.map.isCursorVisible) this.isPlaceOutdated = true;
    this.isClickAnswered = mayLead || this.map.isPermissionEdit();
  }

  /** Call this whenever the user's own place has moved. If they did that by keyboard, they follow nobody any more. */
  stopFollowing(): void {
    const { map, layer } = this;
    if (layer.following && map.lastActionByUser) map.setFollowing(false);
    map.lastActionByUser = false;
  }

  /** Whatever brought our caret back into the document also brings the keyboard back. */
  private takeFocusFromWindow(): void {
    const { map } = this;
    if (map.editorHasFocus() || map.formulaBarHasFocus()) return;
    if (map.isCursorVisible && map.isPermissionEdit()) map.fire('editorgotfocus');
  }

  // ---- Keeping the caret in sight ---------------------------------------------------------------------------

  /**
   * Shows it where it is now. The view goes there unless it is kept, or along with the caret where another user has moved that.
   * Readers see no caret, so theirs only goes where the core leads them, as by a link.
   */
  update({
    keepsView = !this.map.isPermissionEdit() || !this.layer.ownSteps.last?.leadsOn,
    movedBy,
  }: { keepsView?: boolean; movedBy?: number } = {}): void {
    const { map, layer, bounds } = this;
    if (!bounds || layer.isEmptyRectangle(bounds)) return;
    if (this.isReferenceDragged() || map.isCaretHeld) return;

    if (!keepsView && this.mayViewJump()) this.bringIntoView(bounds);
    else if (movedBy !== undefined) this.stayOnScreen(movedBy);
    this.showOrHide();
    layer.viewCursors.avoidOwnCaret();
  }

  /** Also when the core has told nothing new of it, and somebody has scrolled away. */
  showInView(): void {
    if (this.bounds && this.mayViewJump()) this.bringIntoView(this.bounds);
  }

  /** What is selected in a complex way, or by a reference, is looked at where it is. */
  allowViewJump(): boolean {
    const { isPointingByKey } = this.layer.ownSteps;
    return this.map.clipboard?.selectionType !== 'complex' && !this.isReferenceDragged() && !isPointingByKey;
  }

  private isReferenceDragged(): boolean {
    const references = this.layer.sheets?.cells.references;
    return Boolean(references?.start.isDragged || references?.end.isDragged);
  }

  private mayViewJump(): boolean {
    const isNewHere = !this.layer.isSpreadsheet() || this.bounds !== this.handledBounds;
    const { isCursorVisible, textInput } = this.map;
    const isUsers = isCursorVisible && !textInput.isPlaceless && !this.isPlaceOutdated;
    return isUsers && isNewHere && this.allowViewJump();
  }

  private bringIntoView(bounds: LatLngBounds): void {
    const { map, layer } = this;
    const isInSight = (): boolean => layer.getPaneLatLngRectangles().some((pane) => pane.contains(bounds));
    if (isInSight()) return;
    if (layer.selectionHandles.isAnyDragged || layer.following || map.formulaBarHasFocus()) return;
    // A selection by mouse scrolls the view itself. The caret can be on another page than the pointer.
    if (app.sectionContainer?.draggingSomething) return;
    if (Date.now() < this.dragToldMs) return;
    // And it ends under the pointer, on a line that may be half out of sight.
    if (layer.ownSteps.last?.isPress && map.mouse?.hasDragged && this.isPartlyInSight(bounds)) return;
    if (this.mayClickAgain()) return;
    const cells = layer.sheets?.cells.view;
    cells?.showCellAround(this.corePixels);
    if (!isInSight() && !cells?.followText(this.corePixels!))
      layer.ownSteps.follow(() => jumpTo(map, bounds));
  }

  private isPartlyInSight(bounds: LatLngBounds): boolean {
    return this.layer.getPaneLatLngRectangles().some((pane) => pane.intersects(bounds));
  }

  /**
   * Who clicks twice on a line that is half out of sight means one word. The view goes there once the hand rests, unless the user has gone on
   * by then.
   */
  private mayClickAgain(): boolean {
    const { map, layer, corePixels } = this;
    const { last } = layer.ownSteps;
    if (!last?.isPress || !corePixels || layer.isSpreadsheet()) return false;
    const restedMs = map.mouse?.isPressed ? 0 : Date.now() - map.lastActiveTime;
    if (restedMs >= clicksMs) return false;
    // Beside the last letter in sight, the caret may be just past the edge. A link leads further.
    const reach = corePixels.getSize().y;
    const { min, max } = map.getPixelBoundsCore();
    const around = new Bounds(min.subtract([reach, reach]), max.add([reach, reach]));
    if (!around.intersects(corePixels)) return false;
    setTimeout(() => {
      const isStillThere = layer.ownSteps.last?.leadsOn && map.hasFocus();
      if (isStillThere && !layer.ended.signal.aborted) this.showInView();
    }, clicksMs - restedMs);
    return true;
  }

  /**
   * Somebody has dragged up to there. The core counts the room between two paragraphs or pages to the line on one side of it, and that may be just
   * past the edge.
   */
  showSelected(pointer: Point): void {
    const { map, layer } = this;
    const { delivery } = app.socket!;
    if (!layer.isText() || !delivery.hasAnswered) return;
    const { last } = layer.ownSteps;
    this.dragToldMs = Date.now() + delivery.answerMs + longestNewsMs;
    delivery.whenTold(() => {
      if (layer.ended.signal.aborted) return;
      this.dragToldMs = 0;
      const { bounds } = this;
      if (!bounds || this.isPartlyInSight(bounds) || layer.following || !this.mayViewJump()) return;
      if (layer.ownSteps.last === last) layer.ownSteps.follow(() => goOnTo(map, bounds, pointer));
      // They have gone on, and are where that has led.
      else this.update();
    });
  }

  /** Who reads above their caret sees text move only when somebody has written further up still. */
  private hasViewMoved(writerId: number): boolean {
    const view = this.map.getPixelBoundsCore();
    const writer = this.layer.viewCursors.all[writerId]?.corepxBounds;
    return this.corePixels!.min.y <= view.max.y || (writer !== undefined && writer.min.y < view.min.y);
  }

  /** Whatever moves what stands there also moves our caret. */
  isBelow({ min: { x, y } }: Bounds): boolean {
    const place = this.lastTwips?.min;
    return place !== undefined && (place.y > y || (place.y === y && place.x > x));
  }

  /** When others type above, our text moves in the document, but not under the eyes of who reads it. */
  private stayOnScreen(writerId: number): void {
    const { layer } = this;
    const { y } = layer.twipsToCorePixels(new Point(0, this.lastMoveTwips));
    if (y) layer.painter.followText(y, layer.viewCursors.all[writerId]?.corepxBounds.max.y);
  }

  // ---- The caret on the page --------------------------------------------------------------------------------

  private showAgain(): void {
    if (this.bounds) this.showOrHide();
  }

  showOrHide(): void {
    const { map, layer } = this;
    if (map.textInput.isPlaceless) {
      map.textInput.hideCursor();
      if (map.isCursorVisible) map.fire('handlerstatus', { hidden: true });
      return;
    }
    const isShown =
      map.docLoaded &&
      map.isPermissionEdit() &&
      map.isCursorVisible &&
      map.editorHasFocus() &&
      !map.isSearching() &&
      !layer.isZooming &&
      !layer.isEmptyRectangle(this.bounds);
    const wasVisible = this.isVisible();
    if (!isShown) {
      map.textInput.hideCursor();
      // A phone would put its keyboard away, and with it what is being typed until the document is back.
      if (map.docLoaded) focusToRead(map, wasVisible);
      return;
    }
    this.place();
    map.textInput.showCursor();
    focusToType(map, wasVisible);
  }

  place(): void {
    if (!this.corePixels) return;
    const position = this.corePixels.getTopLeft();
    const size = this.corePixels.getSize();
    if (this.marker) this.marker.setPositionSize(position, size);
    else this.marker = new Cursor(position, size, this.map, { blink: true });
  }

  /** On the page at this moment. */
  isVisible(): boolean {
    return this.marker?.isDomAttached() ?? false;
  }

  /** Whether our caret hides another one that stands there. */
  covers(position: Point): boolean {
    return this.isVisible() && this.marker!.getPosition().equals(position);
  }

  /** For when the layer goes. */
  remove(): void {
    this.marker?.remove();
  }
}
