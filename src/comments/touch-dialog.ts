import { createAvatar } from '../kit/avatar';
import { openDialog } from '../kit/dialog';
import { formatDate } from './box';
import type { Comments } from './comments';
import type { CommentRecord } from './records';

interface Writing {
  /** What is there already. */
  text: string;
  /** What its user has made of that before. */
  written?: string | undefined;
  /** Others have changed the comment to that text meanwhile. */
  notice?: string | undefined;
  /** Returns whether the text has gone out; if not, the dialog opens again with it. */
  save(this: void, text: string): boolean;
  onCancel(this: void): void;
}

/** Where there is no room for a field beside the document. */
export function openWritingDialog(
  comments: Comments,
  data: CommentRecord,
  { text, written = text, notice, save, onCancel }: Writing,
): void {
  const field = document.createElement('textarea');
  field.name = 'comment';
  field.id = 'new-mobile-comment-input-area';
  field.className = 'mivo-annotation-textarea';
  field.ariaLabel = _('Comment');
  field.required = true;
  field.defaultValue = text;
  field.value = written;
  field.addEventListener('input', () => comments.docLayer.map.fire('commentwriting'));
  comments.commands.dialogField = field;
  const content = document.createElement('div');
  content.append(createAuthorTable(comments, data));
  if (notice) {
    const theirs = document.createElement('q');
    theirs.textContent = text;
    content.append(notice, ' ', theirs);
  }
  content.append(field);
  app.view.commentHasFocus = true;
  let hasAnswered = false;
  openDialog({
    content,
    changesDocument: true,
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: _('Save'), answer: 'save', kind: 'primary' },
    ],
    // A press beside it is soon done, as is a swipe that means "back", and the text would be gone.
    closesOnOverlayClick: false,
    get closesOnEscape() {
      return mode.isDesktop() || field.value === text;
    },
    onAnswer: (answer) => {
      hasAnswered = answer === 'save';
      if (hasAnswered && !save(field.value))
        openWritingDialog(comments, data, { text, written: field.value, save, onCancel });
    },
    onClose: () => {
      comments.commands.dialogField = undefined;
      app.view.commentHasFocus = false;
      queueMicrotask(() => hasAnswered || onCancel());
    },
  });
}

function createAuthorTable(comments: Comments, { author, dateTime }: CommentRecord): HTMLElement {
  const table = document.createElement('table');
  table.className = 'mivo-annotation-table';
  table.role = 'presentation';
  const row = table.insertRow();
  const picture = row.insertCell();
  picture.className = 'mivo-annotation-img';
  picture.append(createAvatar(comments.authors.colorOf(author), comments.authors.pictureOf(author)));
  const names = row.insertCell();
  names.className = 'mivo-annotation-author';
  for (const [className, text] of [
    ['mivo-annotation-content-author', author],
    ['mivo-annotation-date', formatDate(dateTime)],
  ] as const) {
    const line = document.createElement('div');
    line.className = className;
    line.textContent = text;
    names.append(line);
  }
  return table;
}
