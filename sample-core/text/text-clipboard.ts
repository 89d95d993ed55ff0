import { readHtml } from '../protocol/html';
import { StyledText } from '../shared/styled-text';
import { selectionOf } from './caret';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { insertText, removeText, replacing } from './typing';

export function copy(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  if (start === end) return;
  session.copy(view);
  view.copied = session.document.excerpt(start, end);
}

export function cut(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  copy(session, view);
  removeText(session, view, start, end);
}

/** Puts content at the caret. What is neither text nor HTML has no place in a text document. */
export function paste(session: TextSession, view: TextView, mimeType: string, bytes: Buffer): void {
  if (mimeType.startsWith('text/plain')) insertText(session, view, bytes.toString());
  else if (mimeType.startsWith('text/html')) insertText(session, view, readHtml(bytes.toString()));
}

/** With all formats, as long as the clipboard holds what was copied here. */
export function pasteFromClipboard(session: TextSession, view: TextView): void {
  const contents = [...view.clipboard];
  const isOf = (kind: string) => (content: [string, Buffer]) => content[0].startsWith(kind);
  const content = contents.find(isOf('text/plain')) ?? contents.find(isOf('text/html'));
  if (!content) return;
  if (view.copied && content[1].toString() === view.copied.text.slice(1))
    pasteCopied(session, view, view.copied);
  else paste(session, view, ...content);
}

export function pasteAsPlainText(session: TextSession, view: TextView): void {
  const content = [...view.clipboard].find(([type]) => type.startsWith('text/plain'));
  if (content) paste(session, view, ...content);
}

function pasteCopied(session: TextSession, view: TextView, copied: StyledText): void {
  const { start, end } = selectionOf(view.caret);
  const { columns } = session.document.paragraphFormatAt(start);
  const isEmptyParagraph = start === end && session.layout.paragraphAt(start).text === '';
  const whole = session.canFormat(view) ? fitInto(copied, columns) : StyledText.of(copied.text);
  session.inOneGo(view, () => {
    session.replace(view, start, end, whole.slice(1));
    // Whole paragraphs bring their own format, where there is nothing yet that could keep its own.
    if (isEmptyParagraph && copied.text.includes('\n', 1))
      session.formatParagraphs(view, { start, end: start }, (format) => ({
        ...replacing(format, whole.formatAt(0)),
        columns: format.columns,
        begins: format.begins,
      }));
  });
}

/** Only a whole table stays one, and only outside of others. */
function fitInto(copied: StyledText, columns: number | undefined): StyledText {
  const { paragraphs } = copied;
  const endsInTable = [paragraphs[0], paragraphs.at(-1)].some((paragraph) => paragraph?.formatAt(0).columns);
  if (!columns && !endsInTable) return copied;
  return StyledText.join(
    paragraphs.flatMap((paragraph) => [
      StyledText.of('\n', { ...paragraph.formatAt(0), columns, begins: undefined }),
      paragraph.slice(1),
    ]),
  );
}
