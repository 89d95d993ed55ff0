/*
 * Shows comment threads as rows on the panel. A row holds a copy of the first comment, and when
 * its level opens, the whole thread is built below it, one comment widget for each child. Copies
 * far down a long thread wait until they come near. Another widget fills the panel when there are
 * no comments, and offers to insert one to those who may.
 */
import { imageAddress } from '../../base/resource-address';
import type { CommentNode } from '../../comments/tree';
import type { BuildWidget } from '../builder';
import { whenNear } from '../../kit/when-near';
import { appendArrow, buildDeeper, createContent, createEntry } from './explorable';

/** Comments where there is no room for them beside the document: copies of the boxes that stand there. */

/** The others of a long thread are made when somebody gets near them. */
const madeAtOnce = 20;

export const comment: BuildWidget = (parent, { annotation }: CommentNode, builder) => {
  const create = (): Element => annotation.createCopy().container;
  // In a thread of 25, the first 20 find 0 to 19 elements before them and are made now. The other
  // five get a place, which counts as an element as well. A comment being edited is made now
  // wherever it stands.
  if (parent.childElementCount < madeAtOnce || annotation.isEdit) parent.append(create());
  else {
    const place = builder.append(parent, 'div', 'comment-to-come');
    whenNear(place, () => place.replaceWith(create()));
  }
  return false;
};

/** A row for a whole thread. It shows the first comment, and opens the others. */
export const rootcomment: BuildWidget = (parent, node: CommentNode, builder) => {
  const { id = '', annotation, children = [] } = node;
  const level = `level-${builder.depth}`;
  const row = createEntry(parent, builder);
  row.id = `explorable-entry ${level} ${id}`;
  const header = builder.append(row, 'div', `ui-header mivo-annotation-header ${level} ui-widget`);
  header.id = id;
  // The children include the first comment itself, so three children mean two replies. With no
  // children this is -1, which is treated like no reply.
  const replyCount = children.length - 1;
  const { host } = builder;
  // Without a host no level can open, so the copy in the row keeps its menu even if there are
  // replies.
  const hasLevel = replyCount > 0 && host !== undefined;
  // An opened thread has a menu for each of its comments.
  const { container } = annotation.createCopy({ isRoot: true, hasMenu: !hasLevel });
  header.append(container);
  const open = (): void => annotation.comments.highlight(annotation);
  // Set before the return for single comments, so that a click highlights those as well.
  header.addEventListener('click', open);
  container.addEventListener('click', open);
  if (replyCount < 1) return false;

  const wrapper = container.querySelector<HTMLElement>('.mivo-annotation-content-wrapper')!;
  const count = builder.append(wrapper, 'button', 'mivo-annotation-reply-count mivo-annotation-content');
  count.type = 'button';
  count.id = `reply-count-node-${id}`;
  count.textContent = `${replyCount} ${replyCount === 1 ? _('reply') : _('replies')}`;
  const thread = createContent(row, _('Comment'), builder);
  thread.id = `comment-thread${id}`;
  thread.classList.add('hidden');
  if (!hasLevel) return false;
  appendArrow(wrapper, builder).id = `arrow span ${id}`;
  // The children are built when the level first opens, and only once. Building again at each
  // opening would double the comments.
  thread.addEventListener('levelopen', () => buildDeeper(builder, thread, children), { once: true });
  const enter = (): void => {
    // A click may reach both the container and the header around it. Once the thread is shown as a
    // level, further clicks do not ask the host again.
    if (!thread.classList.contains('is-level')) host.goLevelDown?.(row);
  };
  header.addEventListener('click', enter);
  container.addEventListener('click', enter);
  return false;
};

export const emptyCommentWizard: BuildWidget = (parent, { text = '' }, builder) => {
  const { map } = builder;
  parent.classList.add('content-has-no-comments');
  const figure = builder.append(parent, 'figure', 'empty-comment-wizard-container');
  const image = builder.append(figure, 'img', 'empty-comment-wizard-img');
  image.src = imageAddress('lc_showannotations.svg');
  image.alt = text;
  const caption = builder.append(figure, 'figcaption', 'empty-comment-wizard');
  caption.textContent = text;
  // Asked once, while building. A permission that changes later shows only after the widget is
  // built anew.
  if (!map.isPermissionEditForComments()) return false;
  builder.append(caption, 'br', 'empty-comment-wizard');
  const link = builder.append(caption, 'button', 'empty-comment-wizard-link');
  link.type = 'button';
  link.textContent = _('Insert Comment');
  link.addEventListener('click', () => map.insertComment());
  return false;
};
