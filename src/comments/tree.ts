import type { WidgetNode } from '../dialogs/nodes';
import type { Comment } from './comment';
import type { CommentSection } from './comment-section';
import type { CommentRecord } from './records';

/** A comment as a widget. */
export interface CommentNode extends WidgetNode {
  data: CommentRecord;
  annotation: Comment;
}

/** The comments as phones show them in their panel; for one of them, only its thread, as a pop-up shows it. */
export function getCommentWizardStructure(list: CommentSection, only?: Comment): WidgetNode {
  const children: WidgetNode[] = only ? createThread(list, only) : createAll(list);
  const canWrite = list.docLayer._map.isPermissionEditForComments();
  return {
    id: 'comment',
    type: 'mainmenu',
    enabled: true,
    text: _('Comment'),
    executionType: 'menu',
    data: [],
    children: children.length > 0 ? children : [createNotice()],
    ...(canWrite && { customTitle: createTitle(list) }),
  };
}

function createThread(list: CommentSection, comment: Comment): WidgetNode[] {
  return list
    .threadOf(comment.data.id)
    .filter((member) => isListed(list, member))
    .map((member) => createNode(member));
}

function createAll(list: CommentSection): WidgetNode[] {
  return list.threads
    .map((thread) => thread.filter((comment) => isListed(list, comment)))
    .filter(({ length }) => length > 0)
    .map((thread) => ({
      ...createNode(thread[0]!, 'rootcomment'),
      // Outside of texts, a row stands for a single comment.
      children: list.docLayer.isProsel() ? thread.map((comment) => createNode(comment)) : [],
    }));
}

/** One that is yet to be saved has a dialog of its own. */
function isListed(list: CommentSection, comment: Comment): boolean {
  return comment.data.id !== 'new' && list.isShown(comment);
}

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

function createTitle(list: CommentSection): HTMLElement {
  const title = document.createElement('div');
  title.className = 'comment-wizard-title';
  const text = document.createElement('span');
  text.textContent = _('Comment');
  const button = document.createElement('button');
  button.type = 'button';
  button.id = 'insert_comment';
  button.textContent = '+';
  button.ariaLabel = _('Insert Comment');
  button.addEventListener('click', () => list.docLayer._map.insertComment());
  title.append(text, button);
  return title;
}
