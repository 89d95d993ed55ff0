import { isText } from '../shared/checks';
import { StyledText } from '../shared/styled-text';
import { readParagraph, writeParagraph } from '../text/text-file';

/** Letters only, with a line feed between paragraphs; or a record for each paragraph, as in files of texts. */
export type ShapeText = string | readonly object[];

export function isShapeText(text: unknown): boolean {
  if (!Array.isArray(text)) return isText(text);
  // It fails with a reason of its own.
  readParagraphs(text);
  return text.length > 0;
}

/** Only the letters. */
export function plainTextOf(text: ShapeText = ''): string {
  return typeof text === 'string' ? text : readParagraphs(text).text.slice(1);
}

/** Boxes may have a bullet before anybody has written in them. */
export function isEmpty({ text }: { text?: ShapeText }): boolean {
  return plainTextOf(text) === '';
}

/** With the line feed that begins the first paragraph. What says nothing else looks as the style says. */
export function readShapeText(text: ShapeText = '', style: string): StyledText {
  const whole = typeof text === 'string' ? StyledText.of(`\n${text}`) : readParagraphs(text);
  return StyledText.join(
    whole.paragraphs.flatMap((paragraph) => {
      const {
        columns: _columns,
        begins: _begins,
        startsPage: _startsPage,
        ...format
      } = paragraph.formatAt(0);
      return [StyledText.of('\n', { ...format, style }), paragraph.slice(1)];
    }),
  );
}

/** As simple as the formats allow. */
export function writeShapeText(whole: StyledText): ShapeText {
  const records = whole.paragraphs.map((paragraph) => {
    const { style: _style, columns: _columns, begins: _begins, ...format } = paragraph.formatAt(0);
    return JSON.parse(writeParagraph(format, paragraph.slice(1))) as object;
  });
  const isPlain = records.every((record) => Object.keys(record).length === 1);
  const hasRuns = whole.paragraphs.some((paragraph) => paragraph.slice(1).runs.length > 1);
  return isPlain && !hasRuns ? whole.text.slice(1) : records;
}

function readParagraphs(records: readonly object[]): StyledText {
  return StyledText.join(records.flatMap(readParagraph));
}
