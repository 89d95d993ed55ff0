import { QOUtil } from '../base/qo-util';
import { CanvasSection, type Pair } from '../canvas/canvas-section';
import { CSections } from '../canvas/sections-table';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentLayer } from '../document/document-layer';
import { isControlFocused } from '../map/control-focus';
import { applyAnswer } from './answers';
import { Comment } from './comment';
import { CommentCommands } from './commands';
import { findInCell, followPlace } from './insert-comment';
import { collapsedWidthCssPixels, CommentLayout } from './layout';
import {
  changeId,
  followResolved,
  readChange,
  readComment,
  unsavedId,
  type CommentRecord,
  type CoreRecord,
} from './records';
import { SlideArrows } from './slide-arrows';
import { ThreadPopup } from './thread-popup';
import { getCommentWizardStructure } from './tree';
import { findRoots, insertEntry, orderByAnchor, withoutEntry } from './threads';

/** Of somebody who is not here now. */
const usualColor = '#43ACE8';
const roomForBoxesCssPixels = 600;
/** With so little of the page out of view, its margin has room for small pictures. */
const coveredMarginCssPixels = 10;

/**
 * All comments and tracked changes of the document. As a section of the canvas it hears of the view, and it keeps one CSS
 * pixel at the edge while there are boxes beside the page, or a strip where their small pictures would lie on the text.
 */
export class CommentSection extends CanvasSection {
  override interactable = false;
  all: readonly Comment[] = [];
  /** The first comment of the thread that its user is at. */
  selectedComment: Comment | undefined;
  /** Comments that are done with show, too. */
  showsResolved = false;
  readonly commands = new CommentCommands(this);
  readonly threadPopup: ThreadPopup;
  /** Of the list as it is; found when somebody asks, since the core often tells of many comments at once. */
  private order: { threads: Comment[][]; roots: ReadonlyMap<Comment, Comment> } | undefined;
  private readonly boxes: CommentLayout;
  /** False while the document is away, and until the core has told its comments again. */
  private isCurrent = true;
  private documentWidth = 0;
  private readonly slideArrows: SlideArrows;
  private readonly pictures = new Map<string, string>();
  private readonly ended = new AbortController();

  constructor(override readonly docLayer: CanvasTileLayer & DocumentLayer) {
    super(CSections.CommentList);
    this.anchor = ['top', 'right'];
    this.expand = ['bottom'];
    this.boxes = new CommentLayout(this);
    this.slideArrows = new SlideArrows(this);
    this.threadPopup = new ThreadPopup(this);
  }

  override onInitialize(): void {
    const { _map: map } = this.docLayer;
    const { signal } = this.ended;
    this.showSection = !mode.isMobile();
    map.comments = this;
    map.on('comments', (comments) => this.importComments(comments), signal);
    map.on('trackedchanges', (changes) => this.importChanges(changes), signal);
    map.on('commentplaces', (places) => this.onPlaces(places), signal);
    // The core has dealt with what somebody did to a comment or a change.
    map.on('commentanswer', (answer) => applyAnswer(this, answer), signal);
    map.on('docloaded', ({ status }) => status || this.clearList(), signal);
    map.on('turntodocument', () => this.unselect(), signal);
    map.on('cellcursormoved', () => this.onCellCursorMoved(), signal);
    map.on('RedlineAccept', ({ id }) => this.commands.decide(id, 'Accept'), signal);
    map.on('RedlineReject', ({ id }) => this.commands.decide(id, 'Reject'), signal);
    map.on('updateparts', () => this.onPartChange(), signal);
    map.on('zoomend', () => this.onZoomEnd(), signal);
    map.on('scrolllimits', () => this.onDocumentSize(), signal);
    map.on('updatepermission', () => this.forEachBox((box) => box.followPermission()), signal);
    // They have the colours and pictures of their authors.
    map.on('updateviewslist', () => this.onUsersChange(), signal);
    map.on(
      'commandstatechanged',
      ({ commandName, state }) => {
        if (commandName === '.vyn:ShowResolvedAnnotations') this.setViewResolved(state === 'true');
        else if (commandName === '.vyn:CurrentTrackedChangeId') this.selectById(changeId(state));
      },
      signal,
    );
    if (this.docLayer.isProsel()) map.on('caretplaced', () => followPlace(this), signal);
    if (this.docLayer.isTabulo()) map.on('setpart', () => this.hideAllComments(), signal);
    map.on('leavepage', ({ event }) => this.onLeave(event), signal);
  }

  /** Who closes the page has finished writing. The browser asks first when that can't go out. */
  private onLeave(event: Event): void {
    const { activeElement } = document;
    if (!this.all.some(({ isEdit }) => isEdit)) return;
    if (app.view.commentHasFocus && activeElement instanceof HTMLElement) activeElement.blur();
    if (this.all.some(({ isEdit }) => isEdit)) event.preventDefault();
  }

  override onRemove(): void {
    this.ended.abort();
    this.docLayer._map.comments = undefined;
    this.boxes.remove();
    this.slideArrows.remove();
  }

  // ---- The list ---------------------------------------------------------------------------------------------

  /** In the order of their places, each with its first comment first. */
  get threads(): readonly Comment[][] {
    return this.findOrder().threads;
  }

  /** Who cannot see the mark in the cell's corner hears this. */
  get nameInCell(): string | undefined {
    return findInCell(this)?.box.container.ariaLabel ?? undefined;
  }

  getIndexOf(id: string): number {
    return this.all.findIndex(({ data }) => data.id === id);
  }

  getComment(id: string): Comment | undefined {
    return this.all[this.getIndexOf(id)];
  }

  /** The first comment of the thread. */
  rootOf(id: string): Comment | undefined {
    const comment = this.getComment(id);
    return comment && this.findOrder().roots.get(comment);
  }

  isRoot(comment: Comment): boolean {
    return this.findOrder().roots.get(comment) === comment;
  }

  threadOf(id: string): readonly Comment[] {
    const root = this.rootOf(id);
    return this.threads.find(([first]) => first === root) ?? [];
  }

  /** Undefined when there is one with this id already. */
  add(data: CommentRecord): Comment | undefined {
    if (this.getComment(data.id)) return undefined;
    this.followResolved(data);
    const comment = new Comment(data, this);
    this.containerObject.addSection(comment);
    this.setAll(insertEntry(this.all, comment));
    return comment;
  }

  /** An answer is done with when what it answers is. */
  followResolved(data: CommentRecord): void {
    if (this.getComment(data.parent)?.data.resolved) data.resolved = true;
  }

  removeItem(id: string): void {
    const comment = this.getComment(id);
    if (!comment) return;
    this.threadPopup.closeIf((shown) => shown === comment);
    if (this.selectedComment === comment) this.selectedComment = undefined;
    this.containerObject.removeSection(comment.name);
    this.setAll(withoutEntry(this.all, comment));
  }

  private setAll(comments: readonly Comment[]): void {
    this.all = comments;
    this.reorder();
    this.checkSize();
    this.update();
  }

  /** Some may have come to another place. */
  reorder(): void {
    this.order = undefined;
  }

  private findOrder(): NonNullable<typeof this.order> {
    if (this.order) return this.order;
    const { all } = this;
    // Only texts have threads.
    const roots = this.docLayer.isProsel()
      ? findRoots(all)
      : new Map(all.map((comment) => [comment, comment]));
    this.order = { threads: orderByAnchor(all, roots), roots };
    return this.order;
  }

  private importComments(records: readonly CoreRecord[]): void {
    const isComment = ({ data }: Comment): boolean => data.change === undefined;
    const comments = Object.values(records).map(readComment);
    followResolved(comments);
    this.isCurrent = true;
    this.replace(isComment, comments);
    this.commands.sent.onReturn(comments);
  }

  private importChanges(records: readonly CoreRecord[]): void {
    const changes = Object.values(records).flatMap((record) => readChange(record) ?? []);
    this.replace(({ data }) => data.change !== undefined, changes);
    this.commands.sent.confirmAll(changes);
  }

  /** The document is gone, and may come back. */
  clearList(): void {
    this.isCurrent = false;
    this.commands.sent.onLoss();
    this.replace(() => true, []);
  }

  /** Somebody has deleted the comment, perhaps while its user wrote. */
  isGone(id: string): boolean {
    return this.getComment(id)?.isGone ?? this.isCurrent;
  }

  /** Those that are still there stay what they are, and so does whatever is being written. */
  private replace(isReplaced: (comment: Comment) => boolean, records: readonly CommentRecord[]): void {
    const byId = new Map(records.map((record) => [record.id, record]));
    const comments: Comment[] = [];
    this.threadPopup.closeIf((shown) => isReplaced(shown) && !byId.has(shown.data.id));
    this.docLayer.painter.sections.pauseDrawing();
    for (const comment of this.all) {
      const record = byId.get(comment.data.id);
      byId.delete(comment.data.id);
      if (record) comment.setData(record);
      else if (isReplaced(comment) && !comment.isEdit) {
        this.containerObject.removeSection(comment.name);
        continue;
      } else if (isReplaced(comment) && comment.data.id !== unsavedId) comment.isGone = this.isCurrent;
      comments.push(comment);
    }
    const added = [...byId.values()].map((record) => new Comment(record, this));
    comments.push(...this.containerObject.addSections(added));
    // Answers stand in the order in which the core tells them.
    const places = new Map(records.map(({ id }, place) => [id, place]));
    const placeOf = ({ data }: Comment): number => places.get(data.id) ?? records.length;
    comments.sort((one, other) => placeOf(one) - placeOf(other));
    const { selectedComment } = this;
    if (selectedComment && !comments.includes(selectedComment)) this.selectedComment = undefined;
    this.setAll(comments);
    this.docLayer.painter.sections.resumeDrawing();
  }

  /** Rows or columns have moved the cells. Comments that the core does not name are gone. */
  private onPlaces(places: readonly CoreRecord[]): void {
    const byId = new Map(places.map((place) => [String(place.id), readComment(place)]));
    for (const comment of this.all) {
      const { data } = comment;
      const place = byId.get(data.id);
      if (place) comment.setData({ ...data, cellPos: place.cellPos, tab: place.tab ?? data.tab });
      else if (!comment.isEdit) this.removeItem(data.id);
    }
  }

  // ---- Who wrote it -----------------------------------------------------------------------------------------

  get ownName(): string {
    const { _map: map, _viewId: viewId } = this.docLayer;
    return map.hasInfoForView(viewId) ? map.getViewName(viewId) : '';
  }

  colorOf(author: string): string {
    const { _map: map } = this.docLayer;
    const viewId = map.getViewId(author);
    return viewId < 0 ? usualColor : QOUtil.rgbToHex(map.getViewColor(viewId));
  }

  /** Also of somebody who has been here and is gone. */
  pictureOf(author: string): string | undefined {
    const picture = this.docLayer._map._viewInfoByUserName[author]?.userextrainfo?.avatar;
    if (picture) this.pictures.set(author, picture);
    return this.pictures.get(author);
  }

  /** In a text, what is marked there. Changes go behind the comments on them. */
  findAt(place: Pair): Comment | undefined {
    const meant = this.all.filter((comment) => this.isShown(comment) && comment.includes(place));
    return meant.find(({ data }) => !data.change) ?? meant[0];
  }

  /** All of a thread is about the same text. */
  marksText(comment: Comment): boolean {
    return (
      this.isRoot(comment) ||
      this.threadOf(comment.data.id).find((member) => this.isShown(member)) === comment
    );
  }

  // ---- What is shown ----------------------------------------------------------------------------------------

  /** Whether the comment is to be seen now, wherever the view is. */
  isShown(comment: Comment): boolean {
    const { docLayer } = this;
    const { data } = comment;
    if (comment.isEdit) return true;
    if (docLayer.isTabulo()) return data.tab === docLayer._selectedPart;
    if (docLayer.isProsel()) return !data.resolved || this.showsResolved;
    const { partIndex } = comment;
    return partIndex >= 0 && (app.file.fileBasedView || partIndex === docLayer._selectedPart);
  }

  setViewResolved(isShown: boolean): void {
    this.showsResolved = isShown;
    this.leaveHidden();
    this.updatePositions();
  }

  /** Something about what is shown has changed. */
  leaveHidden(): void {
    const { selectedComment } = this;
    if (selectedComment && !this.isShown(selectedComment)) this.unselect();
    // It would come back with its picture.
    this.threadPopup.closeIf((shown) => !this.isShown(shown));
    this.containerObject.requestReDraw();
  }

  /** In sheets, a comment shows only while the pointer is on its cell. */
  private hideAllComments(): void {
    this.forEachBox((box) => box.hide());
    this.updatePositions();
  }

  private onUsersChange(): void {
    this.forEachBox((box) => box.setData(box.data));
    this.updatePositions();
  }

  private onPartChange(): void {
    // Where all slides are in view, their order is that of the comments.
    this.reorder();
    this.leaveHidden();
    this.checkSize();
    this.updatePositions();
  }

  private updatePositions(): void {
    for (const comment of this.all) comment.updatePosition();
    this.containerObject.requestReDraw();
    this.update();
  }

  private forEachBox(act: (box: Comment['box']) => void): void {
    for (const { boxes } of this.all) boxes.forEach(act);
  }

  // ---- The view ---------------------------------------------------------------------------------------------

  override onResize(): void {
    this.checkCollapseState();
    this.boxes.follow(this.documentTopLeft as Pair);
    this.update();
  }

  override onNewDocumentTopLeft(topLeft: Pair): void {
    this.boxes.follow(topLeft);
    if (!this.docLayer.isTabulo()) return;
    this.selectedComment?.existingBox?.hide();
    for (const comment of this.all) comment.updatePosition();
    // What is being written goes along with its cell.
    this.layout(true);
  }

  /** Its pages may be wider now, or narrower, and the boxes stand beside them. */
  private onDocumentSize(): void {
    const [width] = app.file.size.pixels;
    if (width !== this.documentWidth) {
      this.documentWidth = width;
      this.checkCollapseState();
      this.layout();
    }
    this.boxes.keepRoom();
  }

  private onZoomEnd(): void {
    this.threadPopup.close();
    this.checkCollapseState();
    this.updatePositions();
    this.layout(true);
  }

  /** The strip is there while there are boxes beside the page. */
  private checkSize(): void {
    const { docLayer } = this;
    const hasBoxes = !docLayer.isTabulo() && !mode.isMobile() && this.all.length > 0;
    this.slideArrows.show(hasBoxes && docLayer._docType === 'presentation');
    const needsRoom = this.wouldLieOnText() && this.all.some((comment) => this.isShown(comment));
    // It stays between slides with comments and others, which would else stand a pixel beside each other.
    const widthCssPixels = needsRoom ? collapsedWidthCssPixels : 1;
    const width = hasBoxes ? Math.round(widthCssPixels * app.dpiScale) : 0;
    if (this.size[0] === width) return;
    this.size = [width, this.size[1]];
    this.origSizeHint = undefined;
    docLayer.paneGeometry.syncSize();
  }

  /** The page goes on below the strip. */
  override onDraw(): void {
    this.context.fillStyle = this.containerObject.getClearColor();
    this.context.fillRect(0, 0, ...this.size);
  }

  private wouldLieOnText(): boolean {
    const anchor = this.containerObject.getDocumentAnchorSection();
    // Pages in languages from right to left have them at the other edge.
    if (!anchor || !this.isCollapsed || document.documentElement.dir === 'rtl') return false;
    const covered = app.file.size.pixels[0] - anchor.size[0] - this.size[0];
    return covered > coveredMarginCssPixels * app.dpiScale;
  }

  private checkCollapseState(): void {
    // The view can't change its size while it does so.
    queueMicrotask(() => this.ended.signal.aborted || this.checkSize());
    const anchor = this.containerObject.getDocumentAnchorSection();
    const free = anchor ? anchor.size[0] - app.file.size.pixels[0] : Infinity;
    const isCollapsed = !this.docLayer.isTabulo() && free < roomForBoxesCssPixels * app.dpiScale;
    if (isCollapsed === this.isCollapsed) return;
    this.isCollapsed = isCollapsed;
    this.removeHighlighters();
    if (isCollapsed && !this.selectedComment?.isEdit) this.unselect();
    if (!isCollapsed) this.threadPopup.close();
  }

  layout(now?: boolean): void {
    this.boxes.layout(now);
  }

  /** Something about the comments has changed. */
  update(): void {
    this.layout();
  }

  // ---- The panel of phones, and the pop-up ------------------------------------------------------------------

  getCommentWizardStructure(only?: Comment): WidgetNode {
    return getCommentWizardStructure(this, only);
  }

  /** With a comment, the panel shows its thread. */
  _openCommentWizard(comment?: Comment): void {
    app.phonePanelShows = 'comments';
    this.docLayer._map.fire('mobilewizard', { data: this.getCommentWizardStructure() });
    // The first one that is not hidden stands for the thread.
    const row = comment && this.threadOf(comment.data.id).find((member) => this.isShown(member));
    if (row) document.getElementById(`comment${row.data.id}`)?.click();
  }

  // ---- Selecting --------------------------------------------------------------------------------------------

  /** Somebody has clicked on the box. */
  click(id: string): void {
    this.select(id);
    this.openThread(id);
  }

  /** Where its boxes are too small to be read. */
  openThread(id: string): void {
    const root = this.rootOf(id);
    if (root && this.isCollapsed && !mode.isMobile()) this.threadPopup.open(root);
  }

  select(id: string): void {
    const root = this.selectById(id);
    if (root && this.docLayer.isProsel() && !this.isInViewPort(root)) this.scrollTo(root);
  }

  /** Leaves the view where it is. */
  selectById(id: string): Comment | undefined {
    const root = this.rootOf(id);
    const { selectedComment } = this;
    if (!root || root === selectedComment) return root;
    // It would cover what its user goes on to.
    this.threadPopup.closeIf((shown) => this.rootOf(shown.data.id) !== root);
    selectedComment?.existingBox?.markActive(false);
    this.selectedComment = root;
    root.box.markActive(true);
    this.update();
    return root;
  }

  unselect(): void {
    const { selectedComment } = this;
    if (!selectedComment) return;
    this.selectedComment = undefined;
    selectedComment.existingBox?.markActive(false);
    if (this.docLayer.isTabulo()) selectedComment.existingBox?.hide();
    this.update();
  }

  /** On tablets, one reads a comment by a tap on its cell, which takes the cursor there. */
  private onCellCursorMoved(): void {
    followPlace(this);
    const { selectedComment } = this;
    if (!app.view.commentHasFocus && selectedComment !== findInCell(this)) this.unselect();
  }

  /** The box of a selected thread begins at the height of its text. */
  private isInViewPort({ anchorY, existingBox }: Comment): boolean {
    const [, top, , height] = app.file.viewedRectangle;
    return anchorY >= top && anchorY + (existingBox?.height ?? 0) * app.dpiScale <= top + height;
  }

  private scrollTo({ anchorY }: Comment): void {
    const { x } = this.docLayer._map.scrollOffset();
    this.docLayer._map.fire('scrollto', { x, y: Math.round(anchorY / app.dpiScale) });
  }

  /** The place in the document is in CSS pixels. */
  scrollDownTo(bottom: number): void {
    const { x, y } = this.docLayer._map.scrollOffset();
    const lowest = y + app.file.viewedRectangle[3] / app.dpiScale;
    if (bottom > lowest) this.docLayer._map.fire('scrollto', { x, y: Math.round(y + bottom - lowest) });
  }

  hightlightComment(comment: Comment): void {
    this.removeHighlighters();
    // The first one last: that is where the view goes.
    for (const member of this.threadOf(comment.data.id).toReversed()) member.highlight();
  }

  removeHighlighters(): void {
    for (const comment of this.all) comment.removeHighlight();
  }

  /** For who has finished here. The keyboard may just be on its way to something else, and stays there. */
  focusDocument(): void {
    const { _map: map } = this.docLayer;
    setTimeout(() => isControlFocused(map) || map.focus());
  }
}
