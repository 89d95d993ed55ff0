/*
 * Turns comments into the tree of widgets that the phone panel and the thread pop-up display.
 * `getCommentWizardStructure` collects the nodes of one thread or of all threads, passes them
 * through the same filter, and wraps them in a menu node. It keeps no state, so a caller asks for
 * a new tree after a change.
 */
import type { WidgetNode } from '../dialogs/nodes';
import type { Comment } from './comment';
import type { Comments } from './comments';
import { unsavedId, type CommentRecord } from './records';

/** A comment as a widget. */
export interface CommentNode extends WidgetNode {
  data: CommentRecord;
  /**
   * The live comment itself, not a copy, so whoever draws the node can act on it.
   */
  annotation: Comment;
}

/** The comments as phones show them in their panel; for one of them, only its thread, as a pop-up shows it. */
export function getCommentWizardStructure(comments: Comments, only?: Comment): WidgetNode {
  // Filtering may leave nothing, even for a single thread. The notice then takes the place of the
  // children.
  const children: WidgetNode[] = only ? createThread(comments, only) : createAll(comments);
  // Without this permission there is no custom title, and so no button for a new comment.
  const canWrite = comments.docLayer.map.isPermissionEditForComments();
  return {
    id: 'comment',
    type: 'mainmenu',
    enabled: true,
    text: _('Comment'),
    executionType: 'menu',
    data: [],
    children: children.length > 0 ? children : [createNotice()],
    ...(canWrite && { customTitle: createTitle(comments) }),
  };
}

function createThread(comments: Comments, comment: Comment): WidgetNode[] {
  return comments.list
    .threadOf(comment.data.id)
    .filter((member) => isListed(comments, member))
    .map((member) => createNode(member));
}

/**
 * Threads without a listed comment drop out before their first one is read. In a text, a thread of
 * 1 and 2 becomes a root row made from 1 with both 1 and 2 as children. If 1 is not listed, the
 * row is made from 2.
 */
function createAll(comments: Comments): WidgetNode[] {
  return comments.list.threads
    .map((thread) => thread.filter((comment) => isListed(comments, comment)))
    .filter(({ length }) => length > 0)
    .map((thread) => ({
      ...createNode(thread[0]!, 'rootcomment'),
      // Outside of texts, a row stands for a single comment.
      children: comments.docLayer.isText() ? thread.map((comment) => createNode(comment)) : [],
    }));
}

/** One that is yet to be saved has a dialog of its own. */
function isListed(comments: Comments, comment: Comment): boolean {
  // Both the panel and the pop-up rely on this, so they agree on what is visible.
  return comment.data.id !== unsavedId && comments.isShown(comment);
}

/**
 * A root row and its first child share an id such as "comment1"; only the type tells them apart.
 */
function createNode(annotation: Comment, type = 'comment'): CommentNode {
  const { data } = annotation;
  return { id: `comment${data.id}`, enable: true, data, type, text: data.text, annotation, children: [] };
}

function createNotice(): WidgetNode {
  return {
    id: 'emptyWizard',
    enable: true,
    type: 'emptyCommentWizard',
    text: _('No Comments'),
    children: [],
  };
}

/**
 * Made anew for each tree, with its own click listener.
 */
function createTitle(comments: Comments): HTMLElement {
  const title = document.createElement('div');
  title.className = 'comment-wizard-title';
  const text = document.createElement('span');
  text.textContent = _('Comment');
  const button = document.createElement('button');
  button.type = 'button';
  button.id = 'insert_comment';
  button.textContent = '+';
  button.ariaLabel = _('Insert Comment');
  button.addEventListener('click', () => comments.docLayer.map.insertComment());
  title.append(text, button);
  return title;
}
