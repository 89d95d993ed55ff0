import { pictureLetter, type TableFormat, tableFormatOf } from '../shared/format';
import { fileOfPicture } from '../shared/pictures';
import { StyledText } from '../shared/styled-text';
import { pastePicture } from '../shared/uploads';
import { selectionOf } from './caret';
import { readPastedHtml } from './pasted-html';
import { selectedPicture } from './pictures';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { insertText, lettersToType, removeText, replacing } from './typing';

export function copy(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  if (start === end) return;
  session.copy(view);
  // A table comes back from the clipboard like one from elsewhere.
  view.copied = view.caret.isAboutCells ? undefined : session.excerptOf(view);
  const { picture } = selectedPicture(session.layout, view.caret) ?? {};
  // Slides and sheets take it from here.
  if (picture) view.clipboard.set('image/*', fileOfPicture(picture.name));
}

export function cut(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  copy(session, view);
  removeText(session, view, start, end);
}

/** Puts text or HTML at the caret. */
export function paste(session: TextSession, view: TextView, mimeType: string, bytes: Buffer): void {
  if (mimeType.startsWith('text/plain')) insertText(session, view, bytes.toString());
  else if (mimeType.startsWith('text/html')) pasteHtml(session, view, bytes.toString());
}

/** With all formats, unless the document keeps none. */
export function pasteFromClipboard(session: TextSession, view: TextView): void {
  const { copied } = view;
  const text = contentOf(view, 'text/plain');
  const html = contentOf(view, 'text/html');
  if (copied && (text ?? html)?.[1].toString() === copied.text.slice(1).replaceAll(pictureLetter, '')) {
    pasteParagraphs(session, view, copied, copied.text.includes('\n', 1));
    return;
  }
  // Where pictures have no place, tables have none, either, and the text keeps their cells apart.
  const hasLostTable = !session.canHoldPictures(view) && html?.[1].includes('<table');
  const takesHtml = session.canFormat(view) && !hasLostTable;
  const content = takesHtml ? (html ?? text) : (text ?? html);
  const picture = contentOf(view, 'image/');
  if (content) paste(session, view, ...content);
  else if (picture) pastePicture(session, view, picture[1]);
}

export function pasteAsPlainText(session: TextSession, view: TextView): void {
  const text = contentOf(view, 'text/plain')?.[1].toString();
  const html = contentOf(view, 'text/html')?.[1].toString();
  insertText(session, view, text ?? readPastedHtml(html ?? '').whole.text.slice(1));
}

function contentOf({ clipboard }: TextView, kind: string): [type: string, bytes: Buffer] | undefined {
  return [...clipboard].find(([type]) => type.startsWith(kind));
}

function pasteHtml(session: TextSession, view: TextView, html: string): void {
  const { whole, isPiece } = readPastedHtml(html, session.canHoldPictures(view));
  if (!isPiece) {
    pasteParagraphs(session, view, whole, true);
    return;
  }
  // A word from elsewhere looks like those around it, and keeps what makes it special.
  const letters = session.canFormat(view) ? lettersToType(session, view) : undefined;
  const { start, end } = selectionOf(view.caret);
  const runs = whole
    .slice(1)
    .runs.map(({ text, format }) => StyledText.of(text, letters && { ...letters, ...format }));
  session.replace(view, start, end, StyledText.join(runs));
}

function pasteParagraphs(session: TextSession, view: TextView, copied: StyledText, areWhole: boolean): void {
  const { start, end } = selectionOf(view.caret);
  const around = tableFormatOf(session.document.paragraphFormatAt(start));
  const isEmptyParagraph = start === end && session.layout.paragraphAt(start).text === '';
  const whole = session.canFormat(view) ? fitInto(copied, around) : StyledText.of(copied.text);
  session.inOneGo(view, () => {
    session.replace(view, start, end, whole.slice(1));
    // Whole paragraphs bring their own format, where there is nothing yet that could keep its own.
    if (isEmptyParagraph && areWhole)
      session.formatParagraphs(view, { start, end: start }, (format) => ({
        ...replacing(format, whole.formatAt(0)),
        ...tableFormatOf(format),
      }));
  });
}

/** Only a whole table stays one, and only outside of others. */
function fitInto(copied: StyledText, table: TableFormat): StyledText {
  const { paragraphs } = copied;
  const endsInTable = [paragraphs[0], paragraphs.at(-1)].some((paragraph) => paragraph?.formatAt(0).columns);
  if (!table.columns && !endsInTable) return copied;
  return StyledText.join(
    paragraphs.flatMap((paragraph) => [
      StyledText.of('\n', { ...paragraph.formatAt(0), ...table, begins: undefined }),
      paragraph.slice(1),
    ]),
  );
}
