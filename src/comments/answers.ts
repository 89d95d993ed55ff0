import { showSnackbar } from '../kit/snackbar';
import type { Comment } from './comment';
import type { Comments } from './comments';
import type { SentText } from './sent-texts';
import { changeId, readChange, readComment, type CommentRecord, type CoreRecord } from './records';

/** What the core says of a comment, or of a tracked change. */
export interface CommentAnswer {
  comment?: CoreRecord;
  redline?: CoreRecord;
}

export function applyAnswer(comments: Comments, { comment, redline }: CommentAnswer): void {
  const core = redline ?? comment;
  const told = redline ? readChange(redline) : comment && readComment(comment);
  // A change that goes needs no place any more.
  const isGoing = redline?.action === 'Remove';
  const data = told ?? (isGoing && comments.list.get(changeId(redline.index))?.data);
  if (!core || !data) return;
  const existing = comments.list.get(data.id);
  let root = comments.list.rootOf(data.id);
  const wasRead = core.action === 'Remove' && isOpenInPanel(data.id);
  const ours = core.action === 'Remove' ? undefined : comments.commands.sent.confirm(data);
  switch (core.action) {
    case 'Add':
      // The comment may have been deleted while its user wrote in it, and is now back.
      if (existing) existing.setData(data);
      else root = addComment(comments, comments.add(data), ours);
      break;
    case 'Remove':
      root = removeComment(comments, existing);
      break;
    case 'Modify':
    case 'Resolve':
      if (existing) changeComment(comments, existing, data);
      if (!ours) comments.commands.offerReplaced(data);
      break;
    default:
      return;
  }
  comments.section.layout();
  comments.threadPopup.refresh(root);
  if (!mode.isMobile()) return;
  // Who has saved a comment sees it, unless they write on in the document already, or read another thread.
  const isOpen = app.phonePanelShows === 'comments';
  const isNext = ours !== undefined && (isOpen ? !isAnyOpenInPanel() : !hasGoneOn(ours));
  if (isOpen || isNext) comments.openPanel(isNext || wasRead ? root : undefined);
}

function hasGoneOn({ sentCount }: SentText): boolean {
  return app.socket!.delivery.sentCount > sentCount;
}

/** The phone's panel shows the thread that begins with this comment. */
function isOpenInPanel(id: string): boolean {
  const row = document.getElementById(`comment${id}`);
  return Boolean(row?.querySelector(':scope > .ui-content.is-level'));
}

function isAnyOpenInPanel(): boolean {
  return document.querySelector('#mobile-wizard [id^=comment] > .ui-content.is-level') !== null;
}

/** Only the comment that was just saved here is selected: others go on where they are. */
function addComment(
  comments: Comments,
  comment: Comment | undefined,
  ours: SentText | undefined,
): Comment | undefined {
  if (!comment) return undefined;
  const { selectedComment } = comments;
  if (ours && comments.isShown(comment)) {
    comments.threadPopup.goOnTo(comment, ours.data.id);
    // Its writer has it in view, or has gone on elsewhere, perhaps to another comment.
    if (!selectedComment || (selectedComment.data.change && !selectedComment.isEdit))
      comments.selectById(comment.data.id);
  } else if (ours && comments.docLayer.isText()) tellOfHidden(comments);
  return comments.list.rootOf(comment.data.id);
}

/** Somebody has resolved the thread while it was answered, and nobody would see the answer. */
function tellOfHidden(comments: Comments): void {
  const { map } = comments.docLayer;
  comments.leaveHidden();
  showSnackbar({
    text: _('The comment that you have answered is resolved.'),
    actionLabel: _('Show'),
    onAction: () => map.showResolvedComments(true),
  });
}

function changeComment(comments: Comments, comment: Comment, data: CommentRecord): void {
  const isTurned = comment.data.resolved !== data.resolved;
  comment.setData(data);
  comments.list.reorder();
  // Its answers are done with by that, or open again.
  const thread = isTurned ? comments.list.threadOf(data.id) : [];
  for (const { boxes } of thread) for (const box of boxes) box.setData(box.data);
  comments.leaveHidden();
}

function removeComment(comments: Comments, comment: Comment | undefined): Comment | undefined {
  if (!comment) return undefined;
  const others = comments.list.threadOf(comment.data.id).filter((member) => member !== comment);
  const wasRead = comments.threadPopup.isOpenAt(comment);
  comments.lose(comment);
  if (comment.isGone) return comment;
  const [next] = others;
  // One goes on reading the rest of the thread.
  if (wasRead && next && !others.some(({ isEdit }) => isEdit)) comments.threadPopup.open(next);
  return next && comments.list.rootOf(next.data.id);
}
