import type { CanvasSection, Pair } from '../canvas/canvas-section';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import { isControlFocused } from '../map/control-focus';
import { applyAnswer } from './answers';
import { Authors } from './authors';
import { Comment } from './comment';
import { CommentMarks } from './comment-marks';
import { CommentList } from './comment-list';
import { CommentSection } from './comment-section';
import { CommentCommands } from './commands';
import { findInCell, followPlace } from './insert-comment';
import { MeantPlace } from './meant-place';
import { changeId, unsavedId, readChange, readComment, type CommentRecord, type CoreRecord } from './records';
import { ThreadPopup } from './thread-popup';
import { getCommentWizardStructure } from './tree';

/** The comments and tracked changes of the document that is open: what the core tells of them, and what is shown. */
export class Comments {
  readonly list: CommentList<Comment>;
  readonly authors: Authors;
  readonly commands = new CommentCommands(this);
  readonly place = new MeantPlace(this);
  readonly section: CommentSection;
  /** On the canvas. */
  readonly sections: readonly CanvasSection[];
  readonly threadPopup: ThreadPopup;
  /** The first comment of the thread that its user is at. */
  selectedComment: Comment | undefined;
  /** Comments that are done with show, too. */
  showsResolved = false;

  constructor(readonly docLayer: CanvasTileLayer) {
    this.list = new CommentList(docLayer.isText());
    this.authors = new Authors(docLayer);
    this.section = new CommentSection(this);
    this.sections = [this.section, new CommentMarks(this)];
    this.threadPopup = new ThreadPopup(this);
    this.listen(docLayer.ended.signal);
  }

  private listen(signal: AbortSignal): void {
    const { docLayer } = this;
    const { map } = docLayer;
    this.place.listen(signal);
    map.comments = this;
    signal.addEventListener('abort', () => (map.comments = undefined));

    map.on('comments', (comments) => this.importComments(comments), signal);
    map.on('trackedchanges', (changes) => this.importChanges(changes), signal);
    map.on('commentplaces', (places) => this.onPlaces(places), signal);
    map.on('commentanswer', (answer) => applyAnswer(this, answer), signal);
    map.on('docloaded', ({ status }) => status || this.commands.sent.onLoss(), signal);

    map.on('RedlineAccept', ({ id }) => this.commands.decide(id, 'Accept'), signal);
    map.on('RedlineReject', ({ id }) => this.commands.decide(id, 'Reject'), signal);
    map.on('turntodocument', () => this.unselect(), signal);
    map.on('placeleft', () => this.onPlaceLeft(), signal);
    map.on('leavepage', ({ event }) => this.onLeave(event), signal);

    map.on('updateparts', () => this.onPartChange(), signal);
    map.on('cellcursormoved', () => this.onCellCursorMoved(), signal);
    if (docLayer.isText()) map.on('caretplaced', () => followPlace(this), signal);
    if (docLayer.isSpreadsheet()) map.on('setpart', () => this.hideAll(), signal);
    map.on('updatepermission', () => this.forEachBox((box) => box.followPermission()), signal);
    // Boxes have the colours and pictures of their authors.
    map.on('updateviewslist', () => this.onUsersChange(), signal);
    map.on(
      'commandstatechanged',
      ({ commandName, state }) => {
        if (commandName === '.vyn:ShowResolvedAnnotations') this.showResolved(state === 'true');
        else if (commandName === '.vyn:CurrentTrackedChangeId') this.followCaret();
      },
      signal,
    );
  }

  /** Somebody has begun to write what the core has yet to get. */
  get isAnyBegun(): boolean {
    return this.begunTexts.length > 0;
  }

  private get begunTexts(): string[] {
    const { draft, dialogField: field } = this.commands;
    return [
      ...(draft ? [draft] : []),
      ...(field && field.value !== field.defaultValue ? [field.value] : []),
      ...this.list.all.flatMap(({ boxes }) => boxes.flatMap((box) => box.begunTexts)),
    ];
  }

  /** What was written here and would go with the page. */
  get unsentTexts(): string[] {
    const sent = this.docLayer.map.isAway ? this.commands.sent.texts : [];
    return [...sent, ...this.begunTexts];
  }

  /** A new comment is about what has been selected until now. On slides, it only has to know on which one it is. */
  private onPlaceLeft(): void {
    const unsaved = this.list.get(unsavedId);
    const isKnown = app.file.fileBasedView || (this.docLayer.map.isSearching() && !unsaved?.needsSelection);
    if (!isKnown) unsaved?.existingBox?.leave();
  }

  /** Closing the page sends a comment that is being written. If that can't go out, the browser asks first. */
  private onLeave(event: Event): void {
    this.forEachBox((box) => box.leave());
    if (this.isAnyBegun) event.preventDefault();
  }

  // ---- What there is ----------------------------------------------------------------------------------------

  /** Undefined when there is one with this id already. */
  add(data: CommentRecord): Comment | undefined {
    if (this.list.get(data.id)) return undefined;
    const comment = new Comment(data, this);
    this.section.containerObject.addSection(comment);
    this.list.add(comment);
    this.section.update();
    return comment;
  }

  remove(id: string): void {
    const comment = this.list.get(id);
    if (!comment) return;
    this.threadPopup.closeIf((shown) => shown === comment);
    if (this.selectedComment === comment) this.selectedComment = undefined;
    this.section.containerObject.removeSection(comment.name);
    this.list.remove(comment);
    this.section.update();
  }

  /** The core does not have it any more. Who writes in it saves that as a new one, or lets it go. */
  lose(comment: Comment): void {
    if (!comment.isEdit) this.remove(comment.data.id);
    else if (comment.data.id !== unsavedId) comment.isGone = true;
  }

  private importComments(records: readonly CoreRecord[]): void {
    const comments = Object.values(records).map(readComment);
    this.replace(isNoChange, comments);
    this.commands.sent.onComments(comments);
  }

  private importChanges(records: readonly CoreRecord[]): void {
    const changes = Object.values(records).flatMap((record) => readChange(record) ?? []);
    this.replace(({ data }) => data.change !== undefined, changes);
    this.commands.sent.onChanges(changes);
  }

  private replace(isReplaced: (comment: Comment) => boolean, records: readonly CommentRecord[]): void {
    const { list, section } = this;
    const { containerObject: container } = section;
    const ids = new Set(records.map(({ id }) => id));
    // What is written in it goes back to the comment, which then stays.
    this.threadPopup.closeIf((shown) => isReplaced(shown) && !ids.has(shown.data.id));
    container.pauseDrawing();
    const gone = list.replace(isReplaced, records, (added) =>
      container.addSections(added.map((record) => new Comment(record, this))),
    );
    for (const { name } of gone) container.removeSection(name);
    if (this.selectedComment && gone.includes(this.selectedComment)) this.selectedComment = undefined;
    section.update();
    container.resumeDrawing();
  }

  /** Rows or columns have moved the cells. Comments that the core does not name are gone. */
  private onPlaces(places: readonly CoreRecord[]): void {
    const byId = new Map(places.map((place) => [String(place.id), readComment(place)]));
    for (const comment of this.list.all) {
      const { data } = comment;
      const place = byId.get(data.id);
      if (place) comment.setData({ ...data, cellPos: place.cellPos, tab: place.tab ?? data.tab });
      else this.lose(comment);
    }
  }

  // ---- What is shown ----------------------------------------------------------------------------------------

  /** Whether the comment is to be seen now, wherever the view is. */
  isShown(comment: Comment): boolean {
    const { docLayer } = this;
    const { data } = comment;
    if (comment.isEdit) return true;
    if (docLayer.isSpreadsheet()) return data.tab === docLayer.selectedPart;
    if (docLayer.isText()) return this.showsResolved || !this.list.isResolved(data);
    return comment.isOnShownSlide;
  }

  /** In a text, what is marked there. Changes go behind the comments on them. */
  findAt(place: Pair): Comment | undefined {
    const meant = this.list.all.filter((comment) => this.isShown(comment) && comment.includes(place));
    return meant.find(({ data }) => !data.change) ?? meant[0];
  }

  /** All of a thread is about the same text, which only one of its comments marks. */
  marksText(comment: Comment): boolean {
    const thread = this.list.threadOf(comment.data.id).filter(({ isGone }) => !isGone);
    return thread.find((member) => this.isShown(member)) === comment;
  }

  /** For screen readers, in place of the mark in the cell's corner. */
  get nameInCell(): string | undefined {
    return findInCell(this)?.box.container.ariaLabel ?? undefined;
  }

  /**
   * One has clicked the comment of another cell, which may lie over the one that is meant. What one types would replace the cell where one was
   * before, unless one still writes there.
   */
  get isAtOtherCell(): boolean {
    const { docLayer, selectedComment } = this;
    if (docLayer.sheets?.isWriting !== false || !docLayer.map.isPermissionEdit()) return false;
    // One's own may be this one, and the core has yet to tell.
    if (!app.socket!.delivery.isCellKnown) return false;
    return Boolean(selectedComment?.existingBox?.hasFocus()) && selectedComment !== findInCell(this);
  }

  showResolved(isShown: boolean): void {
    this.showsResolved = isShown;
    this.leaveHidden();
    this.updatePositions();
  }

  /** Something about what is shown has changed. */
  leaveHidden(): void {
    const { selectedComment } = this;
    if (selectedComment && !this.isShown(selectedComment)) this.unselect();
    // Else the thread would be open again as soon as its picture is back.
    this.threadPopup.closeIf((shown) => !this.isShown(shown));
    this.section.containerObject.requestReDraw();
  }

  /** In sheets, a comment shows only while the pointer is on its cell. */
  private hideAll(): void {
    this.forEachBox((box) => box.hide());
    this.updatePositions();
  }

  private onUsersChange(): void {
    this.forEachBox((box) => box.setData(box.data));
    this.updatePositions();
  }

  private onPartChange(): void {
    // Its slide has been deleted.
    const isLost = ({ needsSelection, isStray }: Comment): boolean => needsSelection && !isStray;
    if (this.docLayer.slides && this.list.all.some(isLost)) this.place.lose();
    // Where all slides are in view, their order is that of the comments.
    this.list.reorder();
    this.leaveHidden();
    this.updatePositions();
    this.section.update();
  }

  updatePositions(): void {
    for (const comment of this.list.all) comment.updatePosition();
    this.section.containerObject.requestReDraw();
    this.section.layout();
  }

  private forEachBox(act: (box: Comment['box']) => void): void {
    for (const { boxes } of this.list.all) boxes.forEach(act);
  }

  /** On phones. With a comment, the panel shows its thread. */
  openPanel(comment?: Comment): void {
    app.phonePanelShows = 'comments';
    this.docLayer.map.fire('mobilewizard', { data: getCommentWizardStructure(this) });
    // The first one that is not hidden stands for the thread.
    const row = comment && this.list.threadOf(comment.data.id).find((member) => this.isShown(member));
    if (row) document.getElementById(`comment${row.data.id}`)?.click();
  }

  /** Takes the view there, too. */
  highlight(comment: Comment): void {
    this.removeHighlights();
    // The first one last: that is where the view goes.
    for (const member of this.list.threadOf(comment.data.id).toReversed()) member.highlight();
  }

  removeHighlights(): void {
    for (const comment of this.list.all) comment.removeHighlight();
  }

  // ---- Selecting --------------------------------------------------------------------------------------------

  /** The keyboard is on its way to the comments: to the one of the cell, or of the text with the caret. */
  onKeyboard(): void {
    findInCell(this)?.read();
    const caret = this.docLayer.ownCaret.corePixels;
    if (!caret || !this.docLayer.isText()) return;
    const { x, y } = caret.getCenter();
    const comment = this.findAt([x, y]);
    if (!comment) return;
    this.selectById(comment.data.id);
    // Only what is on the page can take the keyboard.
    this.section.layout(true);
  }

  /** Somebody has clicked on the box. */
  click(id: string): void {
    this.select(id);
    this.openThread(id);
    const data = this.list.get(id)?.data;
    // The tools for changes are about the one with the caret, and that is the one that is selected here.
    if (data?.change && data !== this.changeWithCaret?.data && this.docLayer.map.isPermissionEdit())
      this.commands.takeCaretTo(data);
  }

  private get changeWithCaret(): Comment | undefined {
    const { stateChangeHandler } = this.docLayer.map;
    return this.list.get(changeId(stateChangeHandler.getItemValue('.vyn:CurrentTrackedChangeId')));
  }

  private followCaret(): void {
    const { changeWithCaret: change, selectedComment } = this;
    if (change) this.selectById(change.data.id);
    else if (selectedComment?.data.change) this.unselect();
  }

  /** Where its boxes are too small to be read. */
  openThread(id: string): void {
    const root = this.list.rootOf(id);
    const canOpen = this.section.isCollapsed && !mode.isMobile();
    // Its user may be about to select words there.
    if (root && canOpen && !this.threadPopup.isOpenIn(root)) this.threadPopup.open(root);
  }

  select(id: string): void {
    const root = this.selectById(id);
    if (root && this.docLayer.isText()) this.section.bringIntoView(root);
  }

  /** Leaves the view where it is. */
  selectById(id: string): Comment | undefined {
    const { list } = this;
    const root = list.rootOf(id);
    if (!root || root === this.selectedComment) return root;
    // An open thread would cover what its user goes on to.
    this.threadPopup.closeIf((shown) => list.rootOf(shown.data.id) !== root);
    this.mark(root);
    return root;
  }

  /** The change with the caret stays selected. A thread that is open beside it stays open. */
  unselect(): void {
    this.mark(this.changeWithCaret);
  }

  private mark(comment: Comment | undefined): void {
    if (comment === this.selectedComment) return;
    this.leaveSelected();
    this.selectedComment = comment;
    comment?.box.markActive(true);
    this.section.layout();
  }

  private leaveSelected(): void {
    const box = this.selectedComment?.existingBox;
    this.selectedComment = undefined;
    box?.markActive(false);
    if (this.docLayer.isSpreadsheet()) box?.hide();
  }

  /** On tablets, one reads a comment by a tap on its cell, which takes the cursor there. */
  private onCellCursorMoved(): void {
    followPlace(this);
    if (app.view.commentHasFocus) return;
    const comment = findInCell(this);
    if (this.selectedComment !== comment) this.unselect();
    // The comment itself does not hear of a tap on what lies over its cell.
    if (!mode.isDesktop()) comment?.read();
  }

  /** The keyboard is at something that is about to go, and what one types next is for the document already. */
  takeKeyboardBack(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const { map } = this.docLayer;
    map.focus(map.canAcceptKeyboardInput());
  }

  /** For who has finished here. The keyboard may just be on its way to something else, and stays there. */
  focusDocument(): void {
    const { map } = this.docLayer;
    setTimeout(() => isControlFocused(map) || map.focus(map.canAcceptKeyboardInput()));
  }
}

/** Tracked changes stand in the same list. */
function isNoChange({ data }: Comment): boolean {
  return data.change === undefined;
}
