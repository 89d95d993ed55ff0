import { showSnackbar } from '../kit/snackbar';
import type { Comment } from './comment';
import type { CommentSection } from './comment-section';
import { readChange, readComment, type CoreRecord } from './records';

/** What the core says of a comment, or of a tracked change. */
export interface CommentAnswer {
  comment?: CoreRecord;
  redline?: CoreRecord;
}

export function applyAnswer(list: CommentSection, { comment, redline }: CommentAnswer): void {
  const core = redline ?? comment;
  const data = redline ? readChange(redline) : comment && readComment(comment);
  if (!core || !data) return;
  const existing = list.getComment(data.id);
  // Often only the first comment of a thread is marked as done with.
  if (core.action === 'Modify') list.followResolved(data);
  let root = list.rootOf(data.id);
  const wasRead = core.action === 'Remove' && isOpenInPanel(data.id);
  const isOurs = core.action !== 'Remove' && list.commands.sent.confirm(data);
  switch (core.action) {
    case 'Add':
      // It may have been deleted while its user wrote in it, and is now back.
      if (existing) existing.setData(data);
      else root = addComment(list, list.add(data), isOurs);
      break;
    case 'Remove':
      root = removeComment(list, existing);
      break;
    case 'Modify':
    case 'Resolve':
      existing?.setData(data);
      list.reorder();
      list.leaveHidden();
      break;
    default:
      return;
  }
  list.update();
  list.threadPopup.refresh(root);
  if (mode.isMobile() && (app.phonePanelShows === 'comments' || isOurs))
    list._openCommentWizard(isOurs || wasRead ? root : undefined);
}

/** The phone's panel shows the thread that begins with this comment. */
function isOpenInPanel(id: string): boolean {
  const row = document.getElementById(`comment${id}`);
  return Boolean(row?.querySelector(':scope > .ui-content.is-level'));
}

/** Only the comment that was just saved here is selected: others go on where they are. */
function addComment(
  list: CommentSection,
  comment: Comment | undefined,
  isOurs: boolean,
): Comment | undefined {
  if (!comment) return undefined;
  if (isOurs) {
    list.threadPopup.goOnTo(comment);
    // Whoever has answered at the end of a long thread stays there.
    if (list.isRoot(comment)) list.select(comment.data.id);
    else list.selectById(comment.data.id);
    if (!list.isShown(comment)) tellOfHidden(list);
  }
  return list.rootOf(comment.data.id);
}

/** Somebody has resolved the thread while it was answered, and nobody would see the answer. */
function tellOfHidden(list: CommentSection): void {
  const { _map: map } = list.docLayer;
  list.leaveHidden();
  showSnackbar({
    text: _('The comment that you have answered is resolved.'),
    actionLabel: _('Show'),
    onAction: () => map.showResolvedComments(true),
  });
}

function removeComment(list: CommentSection, comment: Comment | undefined): Comment | undefined {
  if (!comment) return undefined;
  // Its user saves it as a new one, or lets it go.
  if (comment.isEdit) {
    comment.isGone = true;
    return comment;
  }
  const { id } = comment.data;
  const others = list.threadOf(id).filter((member) => member !== comment);
  const wasRead = list.threadPopup.isOpenAt(comment);
  list.removeItem(id);
  const [next] = others;
  // One goes on reading the rest of the thread.
  if (wasRead && next && !others.some(({ isEdit }) => isEdit)) list.threadPopup.open(next);
  return next && list.rootOf(next.data.id);
}
