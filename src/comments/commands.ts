import type { CommandArguments } from '../map/command-sender';
import { columnLetters } from '../base/cell-address';
import { showSnackbar } from '../kit/snackbar';
import { goneNotice, type CommentBox } from './box';
import type { Comments } from './comments';
import { unsavedId, type CommentRecord } from './records';
import { SentTexts, type SentText } from './sent-texts';
import { openWritingDialog } from './touch-dialog';

/** On the border of a cell, one could be in the one before. */
const pixelTwips = 15;

/** What a user does with comments and changes. The list itself changes only when the core says so. */
export class CommentCommands {
  readonly sent = new SentTexts(
    (lost) => this.bringBack(lost),
    () => this.comments.authors.ownName,
  );

  constructor(private readonly comments: Comments) {}

  // ---- Writing ----------------------------------------------------------------------------------------------

  modify(box: CommentBox, text = box.data.text): void {
    const { data } = box;
    if (this.needsDialog(box))
      openWritingDialog(this.comments, data, {
        text,
        save: (written) => this.saveIfChanged(box, written),
        onCancel: this.endingOf(box),
      });
    else this.open(box, () => box.edit());
  }

  reply(box: CommentBox, text = ''): void {
    const { data } = box;
    const record = { ...data, author: this.comments.authors.ownName, dateTime: new Date().toDateString() };
    if (this.needsDialog(box))
      openWritingDialog(this.comments, record, {
        text,
        save: (written) => this.saveReply(data, written),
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
    this.finish();
    return true;
  }

  private insert(data: CommentRecord, text: string): boolean {
    const isNew = data.id === unsavedId;
    if (isNew && !this.goToCellOf(data)) return false;
    if (!isNew) this.goToPlaceOf(data);
    const isSent = this.sendOnSlide('.vyn:InsertAnnotation', {
      Text: { type: 'string', value: text },
      Author: { type: 'string', value: this.comments.authors.ownName },
    });
    if (!isSent) return false;
    this.sent.add({ text, kind: 'comment', data: { ...data, id: unsavedId, parent: '0' } });
    // Where there is no room for its box, nobody has told yet.
    const isTold = mode.isDesktop() && this.comments.list.get(data.id) !== undefined;
    if (!isNew && !isTold) showSnackbar({ text: goneNotice() });
    this.comments.remove(data.id);
    this.finish();
    return true;
  }

  /** What was written in a comment that is gone stands where that was, and not wherever the caret may be. */
  private goToPlaceOf(data: CommentRecord): void {
    const { docLayer } = this.comments;
    const { slides, selectedPart, map } = docLayer;
    const part = docLayer.isSpreadsheet() ? data.tab : slides?.slideIds.indexOf(data.parthash ?? '');
    if (part !== undefined && part >= 0 && part !== selectedPart) map.setPart(part);
    if (docLayer.isSpreadsheet() || docLayer.isText()) this.takeCaretTo(data);
  }

  /** The core comments on the cell with its cursor. A text that could not be sent may have stayed at another one. */
  private goToCellOf({ tab, address }: CommentRecord): boolean {
    const { docLayer } = this.comments;
    if (!address || tab === undefined) return true;
    const isThere = tab === docLayer.selectedPart;
    const [column, row] = app.file.tabulo.cellCursor.address;
    if (isThere && column === address[0] && row === address[1]) return true;
    if (!isThere) docLayer.map.setPart(tab);
    const value = `${columnLetters(address[0] + 1)}${address[1] + 1}`;
    return this.send('.vyn:GoToCell', { ToPoint: { type: 'string', value } });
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
    this.finish();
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
  private bringBack({ text, kind, data }: SentText): void {
    const { comments } = this;
    const existing = comments.list.get(data.id);
    const comment = existing ?? comments.add({ ...data, parent: '0' });
    if (!comment) return;
    const { box } = comment;
    const isReply = kind === 'reply';
    if (mode.isDesktop()) box.bringBack(text, isReply);
    else if (isReply) this.reply(box, text);
    else this.modify(box, text);
    // Somebody has deleted it before the text arrived.
    if (!existing && data.id !== unsavedId) comment.isGone = true;
    comments.section.layout();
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
    this.sendOnSlide(`.vyn:${kind}`, { Id: { type: 'string', value: id } });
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

  /** The button that was just pressed may soon be gone, and must not keep the keyboard until then. */
  private leaveBox(): void {
    if (document.activeElement?.closest('.mivo-annotation')) this.comments.takeKeyboardBack();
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

  /** Where all slides are in view, the core has to be told which one is meant. */
  sendOnSlide(command: string, args: CommandArguments): boolean {
    if (!app.file.fileBasedView) return this.send(command, args);
    app.socket?.sendMessage(`setclientpart part=${this.comments.docLayer.selectedPart}`);
    const isSent = this.send(command, args);
    app.socket?.sendMessage('setclientpart part=0');
    return isSent;
  }

  private finish(): void {
    this.comments.unselect();
    this.comments.focusDocument();
  }
}
