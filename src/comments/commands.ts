import { isUndo } from '../channel/message-kinds';
import type { CommandArguments } from '../map/command-sender';
import { showSnackbar } from '../kit/snackbar';
import type { CommentBox } from './box';
import { type Comment, goneNotice, overtakenNotice } from './comment';
import type { Comments } from './comments';
import { findInCell } from './insert-comment';
import { addBelow, unsavedId, type CommentRecord } from './records';
import { SentTexts, type SentText } from './sent-texts';
import { openWritingDialog } from './touch-dialog';

/** On the border of a cell, one could be in the one before. */
const pixelTwips = 15;
/** Long enough to find and select something. */
const draftNoticeMs = 60_000;

/** What a user does with comments and changes. The list itself changes only when the core says so. */
export class CommentCommands {
  readonly sent = new SentTexts(
    (lost) => this.bringBack(lost),
    () => this.comments.authors.ownName,
  );

  /** Written in a dialog, and yet without a place. The next new comment begins with it. */
  draft = '';

  /** Where one writes in a dialog. Its default value is what the comment says already. */
  dialogField: HTMLTextAreaElement | undefined;

  constructor(private readonly comments: Comments) {}

  // ---- Writing ----------------------------------------------------------------------------------------------

  modify(box: CommentBox, written?: string, notice?: string): void {
    const { data } = box;
    const { text } = data;
    const save = (newText: string): boolean => {
      const isOvertaken = box.data.text !== text;
      if (isOvertaken) this.modify(box, newText, overtakenNotice());
      return isOvertaken || this.saveIfChanged(box, newText) || this.setAside(data, newText);
    };
    if (this.needsDialog(box))
      openWritingDialog(this.comments, data, { text, written, notice, save, onCancel: this.endingOf(box) });
    else this.open(box, () => box.edit());
  }

  reply(box: CommentBox, written?: string): void {
    const { data } = box;
    const record = { ...data, author: this.comments.authors.ownName, dateTime: new Date().toDateString() };
    if (this.needsDialog(box))
      openWritingDialog(this.comments, record, {
        text: '',
        written,
        save: (reply) => this.saveReply(data, reply) || this.setAside(data, reply),
        onCancel: this.endingOf(box),
      });
    else this.open(box, () => box.reply());
  }

  /** There is no room for a field, or the keyboard on the screen would cover it. */
  private needsDialog(box: CommentBox): boolean {
    return !mode.isDesktop() || (this.comments.section.isCollapsed && box.isCollapsed);
  }

  private endingOf(box: CommentBox): () => void {
    return () => this.cancel(box);
  }

  private open(box: CommentBox, openArea: () => void): void {
    const { comments } = this;
    openArea();
    comments.selectById(box.data.id);
    // Only what is on the page can take the keyboard.
    comments.section.layout(true);
    box.focus();
    if (!comments.docLayer.isSpreadsheet() && !box.options.isCopy) comments.section.showBox(box);
    if (comments.section.isCollapsed) comments.docLayer.map.fire('mobilewizardpopupresize');
  }

  /** What somebody has begun to write as a new comment becomes a part of this one. */
  goOnIn(box: CommentBox, unsaved: CommentBox): void {
    this.open(box, () => {
      box.edit();
      box.editing.addFrom(unsaved.editing);
      this.comments.remove(unsavedId);
    });
  }

  /** The core tells nothing of an edit that changes nothing. */
  private saveIfChanged(box: CommentBox, text: string): boolean {
    if (text !== box.data.text) return this.save(box.data, text);
    this.cancel(box);
    return true;
  }

  /** Returns whether it has gone out. */
  save(data: CommentRecord, text: string): boolean {
    if (this.comments.docLayer.map.isAway) return false;
    // Somebody may have deleted the comment while its text was written anew.
    if (data.id === unsavedId || this.comments.list.isGone(data.id)) return this.insert(data, text);
    if (!this.change(data, text)) return false;
    this.sent.add({ text, kind: 'comment', data });
    this.finish(data.id);
    return true;
  }

  private insert(data: CommentRecord, text: string): boolean {
    if (this.needsPlace(data)) {
      for (const box of this.comments.list.get(data.id)?.boxes ?? []) box.remind();
      return false;
    }
    const { selectedPart, map } = this.comments.docLayer;
    // It may have turned out only now that the cell has a comment, and it has one at most.
    const existing = app.socket!.delivery.isCellKnown ? findInCell(this.comments) : undefined;
    if (existing && !existing.isGone) {
      const isSaved = this.save(existing.data, addBelow(existing.data.text, text));
      if (isSaved) this.comments.remove(data.id);
      return isSaved;
    }
    const part = this.partOf(data);
    if (part !== selectedPart && !app.file.fileBasedView) map.setPart(part);
    const isSent = this.sendOnSlide(data, '.vyn:InsertAnnotation', {
      Text: { type: 'string', value: text },
      Author: { type: 'string', value: this.comments.authors.ownName },
    });
    if (!isSent) return false;
    this.sent.add({ text, kind: 'comment', data: { ...data, id: unsavedId, text: '' } });
    // Where there is no room for its box, nobody has told yet.
    if (data.id !== unsavedId && !this.comments.list.get(data.id)) showSnackbar({ text: goneNotice() });
    this.comments.remove(data.id);
    this.finish(data.id);
    return true;
  }

  /** Its user has yet to select what it is about. */
  private needsPlace({ id, parthash }: CommentRecord): boolean {
    const { docLayer, list, place } = this.comments;
    if (docLayer.slides?.slideIds.includes(parthash ?? '')) return false;
    const comment = list.get(id);
    return !comment || (comment.isStray && place.isLost);
  }

  /** Nobody can select anything behind a dialog. Returns whether the text waits for that. */
  private setAside(data: CommentRecord, text: string): boolean {
    const { docLayer, list } = this.comments;
    const isNew = data.id === unsavedId || list.isGone(data.id);
    if (docLayer.map.isAway || !isNew || !this.needsPlace(data)) return false;
    this.bringBack({ text, kind: 'comment', data });
    return true;
  }

  private change({ id, change }: CommentRecord, text: string): boolean {
    const Text = { type: 'string', value: text };
    if (!change) return this.send('.vyn:EditAnnotation', { Id: { type: 'string', value: id }, Text });
    const ChangeTrackingId = { type: 'long', value: change.index };
    return this.send('.vyn:CommentChangeTracking', { ChangeTrackingId, Text });
  }

  saveReply(data: CommentRecord, text: string): boolean {
    if (this.comments.docLayer.map.isAway) return false;
    if (this.comments.list.isGone(data.id)) return this.insert(data, text);
    const command =
      this.comments.docLayer.docType === 'presentation' ? '.vyn:ReplyToAnnotation' : '.vyn:ReplyComment';
    const { id } = this.findAnswered(data);
    const args = { Id: { type: 'string', value: id }, Text: { type: 'string', value: text } };
    if (!this.send(command, args)) return false;
    this.sent.add({ text, kind: 'reply', data });
    this.finish(data.id);
    return true;
  }

  /**
   * An answer at the beginning of a thread belongs at its end. Cores put an answer right behind what it answers, and
   * would have the later one first.
   */
  private findAnswered(data: CommentRecord): CommentRecord {
    const thread = this.comments.list.threadOf(data.id).filter(({ isGone }) => !isGone);
    return (thread[0]?.data.id === data.id && thread.at(-1)?.data) || data;
  }

  /** A text that has not arrived is open again, without taking the keyboard from anybody. */
  private bringBack({ text, kind, data }: Pick<SentText, 'text' | 'kind' | 'data'>): void {
    const { comments } = this;
    const existing = comments.list.get(data.id);
    const comment = existing ?? comments.add({ ...data, parent: '0' });
    if (!comment) return;
    // Somebody has deleted it before the text arrived.
    if (!existing && data.id !== unsavedId) comment.isGone = true;
    // Its user has gone on elsewhere.
    else if (comment.needsSelection) comments.place.lose();
    const { box } = comment;
    const isReply = kind === 'reply';
    if (mode.isDesktop()) box.bringBack(text, isReply);
    else if (comment.isStray) this.keepDraft(comment, text);
    else if (isReply) this.reply(box, text);
    else this.modify(box, text);
    comments.section.layout();
  }

  /** Others have saved the comment at the same moment, and only their text is there. The one from here is open again. */
  offerReplaced(data: CommentRecord): void {
    const { comments, sent } = this;
    const { map } = comments.docLayer;
    const isByOthers = !map.isAlone && !app.socket!.delivery.hasJustDone(isUndo);
    const replaced = isByOthers ? sent.takeReplaced(data) : undefined;
    const box = comments.list.get(data.id)?.box;
    if (!replaced || !box) return;
    if (mode.isDesktop()) box.bringBackReplaced(replaced.text);
    else this.modify(box, replaced.text, overtakenNotice());
  }

  private keepDraft({ data, notice }: Comment, text: string): void {
    const { comments } = this;
    this.draft = [this.draft, text].filter(Boolean).join('\n\n');
    comments.remove(data.id);
    const onAction = (): void => comments.docLayer.map.insertComment();
    showSnackbar({ text: notice, actionLabel: _('Insert Comment'), onAction, durationMs: draftNoticeMs });
  }

  /** Nothing is sent. */
  cancel(box: CommentBox): void {
    const { comments } = this;
    const { id } = box.data;
    if (id === unsavedId || comments.list.get(id)?.isGone) comments.remove(id);
    if (comments.list.rootOf(id) === comments.selectedComment) comments.unselect();
    else comments.section.layout();
    comments.focusDocument();
  }

  // ---- Removing, resolving, deciding ------------------------------------------------------------------------

  remove(id: string): void {
    const { docLayer } = this.comments;
    const kind = docLayer.isText()
      ? 'DeleteComment'
      : docLayer.isSpreadsheet()
        ? 'DeleteNote'
        : 'DeleteAnnotation';
    const args = { Id: { type: 'string', value: id } };
    this.sendOnSlide(this.comments.list.get(id)?.data, `.vyn:${kind}`, args);
    if (this.comments.list.threadOf(id).length === 1) this.leaveThread(id);
    else this.leaveBox();
  }

  removeThread(id: string): void {
    this.send('.vyn:DeleteCommentThread', { Id: { type: 'string', value: id } });
    this.leaveThread(id);
  }

  /** The same command takes it back. */
  resolve(id: string): void {
    this.send('.vyn:ResolveComment', { Id: { type: 'string', value: id } });
    this.leaveBox();
  }

  resolveThread(id: string): void {
    this.send('.vyn:ResolveCommentThread', { Id: { type: 'string', value: id } });
    this.leaveBox();
  }

  decide(id: string, decision: 'Accept' | 'Reject'): void {
    const value = id.replace('change-', '');
    this.send(`.vyn:${decision}TrackedChange`, {
      [`${decision}TrackedChange`]: { type: 'unsigned short', value },
    });
    this.leaveThread(id);
  }

  /** The core may be slow to say that it is gone, and the next keys are for the document. */
  private leaveThread(id: string): void {
    const thread = this.comments.list.threadOf(id);
    this.comments.threadPopup.closeIf((shown) => thread.includes(shown));
    this.leaveBox();
  }

  /** The button that was just pressed may soon be gone, and must not keep the keyboard until then. Who writes in another box goes on. */
  private leaveBox(): void {
    const isAtBox = document.activeElement?.closest('.mivo-annotation');
    if (isAtBox && !app.view.commentHasFocus) this.comments.takeKeyboardBack();
    this.finish();
  }

  // ---- Sending ----------------------------------------------------------------------------------------------

  /** To the beginning of what the comment or change is about. */
  takeCaretTo({ cellPos, rectanglesOriginal }: CommentRecord): void {
    const { inputForwarding, map } = this.comments.docLayer;
    // Cells may have moved since.
    const place = cellPos ?? rectanglesOriginal[0];
    if (!place || map.isAway) return;
    const [x, y, , height] = place;
    for (const type of ['buttondown', 'buttonup'] as const)
      inputForwarding.postMouse(type, { x: x + pixelTwips, y: Math.round(y + height / 2) });
  }

  /** Tells whether the command has gone out, so that nobody loses what they have written. */
  send(command: string, args: CommandArguments): boolean {
    const { map } = this.comments.docLayer;
    return !map.isAway && map.sendVynCommand(command, args);
  }

  /** Where all slides are in view, the core has to be told which one the comment is on. */
  sendOnSlide(data: CommentRecord | undefined, command: string, args: CommandArguments): boolean {
    if (!app.file.fileBasedView) return this.send(command, args);
    app.socket?.sendMessage(`setclientpart part=${this.partOf(data)}`);
    const isSent = this.send(command, args);
    app.socket?.sendMessage('setclientpart part=0');
    return isSent;
  }

  /** The slide of the comment, wherever its user has scrolled since. */
  private partOf(data: CommentRecord | undefined): number {
    const { slides, selectedPart } = this.comments.docLayer;
    const part = slides?.slideIds.indexOf(data?.parthash ?? '') ?? -1;
    return part < 0 ? selectedPart : part;
  }

  /** Who writes in another comment by now has that selected. */
  private finish(id?: string): void {
    const { comments } = this;
    if (!id || comments.list.rootOf(id) === comments.selectedComment) comments.unselect();
    comments.focusDocument();
  }
}
