import { entryOf } from '../shared/checks';
import { PDFDocument, type SKRSContext2D } from '@napi-rs/canvas';
import { escapeMarkup } from '../protocol/html';
import { pictureLetter } from '../shared/format';
import type { StyledText } from '../shared/styled-text';
import { page } from './page-size';
import { writeBody, writeStyleSheet } from './text-html';
import type { TextLayout } from './text-layout';
import { paintBetween } from './text-painter';

interface ExportedText {
  title: string;
  /** With the line feed that begins the first paragraph. */
  whole: StyledText;
  layout: TextLayout;
}

/** A text as a file of another format; undefined for those that we can't write. */
export function exportText(text: ExportedText, format: string): Buffer | undefined {
  return entryOf(writers, format)?.(text);
}

const writers: Record<string, (text: ExportedText) => Buffer> = {
  txt: ({ whole }) => Buffer.from(whole.text.slice(1).replaceAll(pictureLetter, '')),
  html: (text) => Buffer.from(writePage(text)),
  pdf: writePdf,
};

function writePage({ title, whole }: ExportedText): string {
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<title>${escapeMarkup(title)}</title>
<style>
${writeStyleSheet()}
</style>
</head>
<body>
${writeBody(whole)}
</body>
</html>
`;
}

/** Its letters stay letters, so one can search and copy them. */
function writePdf({ title, layout }: ExportedText): Buffer {
  const pdf = new PDFDocument({ title });
  // A point is 20 twips.
  for (const { y } of layout.pages) {
    // It is declared as a browser's one, which it is not.
    const context = pdf.beginPage(page.width / 20, page.height / 20) as unknown as SKRSContext2D;
    context.scale(1 / 20, 1 / 20);
    context.translate(0, -y);
    paintBetween(context, layout, y, y + page.height);
    pdf.endPage();
  }
  return pdf.close();
}
