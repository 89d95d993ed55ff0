import { type TableFormat, tableFormatOf } from '../shared/format';
import { StyledText } from '../shared/styled-text';
import { readParagraph, writeParagraph } from '../text/text-file';

/** Letters only, with a line feed between paragraphs; or a record for each paragraph, as in files of texts. */
export type ShapeText = string | readonly object[];

/** On slides, a table is a text with nothing else in it. */
export function isTable(text: ShapeText = ''): boolean {
  const [first] = typeof text === 'string' ? [] : text;
  return first !== undefined && 'begins' in first;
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
      const format = { ...paragraph.formatAt(0), ...placeIn(isTable(text)), startsPage: undefined, style };
      return [StyledText.of('\n', format), paragraph.slice(1)];
    }),
  );
}

/** As simple as the formats allow. Outside of tables, cells become paragraphs. */
export function writeShapeText(whole: StyledText, isTable = false): ShapeText {
  const records = whole.paragraphs.map((paragraph) => {
    const { style: _style, ...format } = { ...paragraph.formatAt(0), ...placeIn(isTable) };
    return JSON.parse(writeParagraph(format, paragraph.slice(1))) as object;
  });
  const isPlain = records.every((record) => Object.keys(record).length === 1);
  const hasRuns = whole.paragraphs.some((paragraph) => paragraph.slice(1).runs.length > 1);
  return isPlain && !hasRuns ? whole.text.slice(1) : records;
}

/** What a paragraph says of its cell. */
function placeIn(isTable: boolean): TableFormat {
  return isTable ? {} : tableFormatOf({});
}

function readParagraphs(records: readonly object[]): StyledText {
  return StyledText.join(records.flatMap(readParagraph));
}
