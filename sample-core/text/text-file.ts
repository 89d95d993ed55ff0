import {
  checkRecord,
  isColour,
  isNumber,
  isOneOf,
  isPositive,
  isRecord,
  isText,
  isTruth,
} from '../shared/checks';
import { isComment } from '../shared/comments';
import { largestSize } from '../shared/font-sizes';
import {
  type Format,
  letterFormatOf,
  letterLooksOf,
  type PageMargins,
  paragraphFormatOf,
} from '../shared/format';
import { readPictures, withPictures } from '../shared/pictures';
import { StyledText } from '../shared/styled-text';
import { page, textWidthOf } from './layout/page-size';

/** How a text is kept in its file. */
export interface TextFileFormat {
  /** Gives the text with the line feed that begins its first paragraph. Fails for a damaged file. */
  read(content: string): StyledText;
  write(whole: StyledText): string;
  /** Whether letters and paragraphs can have formats. */
  keepsFormats: boolean;
  keepsPictures?: boolean;
}

export const plainFile: TextFileFormat = {
  read: (content) => StyledText.of(`\n${content}`),
  write: (whole) => whole.text.slice(1),
  keepsFormats: false,
};

/**
 * A JSON file of our own, with a line for each paragraph, such as
 * `{ "style": "Text body", "text": ["There was ", { "bold": true, "text": "gravel" }, "."] }`.
 */
export const formattedFile: TextFileFormat = {
  read: readParagraphs,
  write: (whole) => withPictures(writeParagraphs(whole)),
  keepsFormats: true,
  keepsPictures: true,
};

function readParagraphs(json: string): StyledText {
  // A file that was only just made, and nobody has written to yet.
  if (json === '') return emptyParagraph;
  const file: unknown = JSON.parse(json);
  readPictures(file);
  const paragraphs = isRecord(file) ? file.paragraphs : undefined;
  if (!Array.isArray(paragraphs) || paragraphs.length === 0) throw new Error('There are no paragraphs.');
  const text = StyledText.join(paragraphs.flatMap(readParagraph));
  // One can always write above and below a table.
  const isInTable = (paragraph: StyledText | undefined): boolean => Boolean(paragraph?.formatAt(0).columns);
  const read = text.paragraphs;
  if (isInTable(read[0])) read.unshift(emptyParagraph);
  if (isInTable(read.at(-1))) read.push(emptyParagraph);
  const whole = StyledText.join(read);
  const pageMargins = isRecord(file) && readMargins(file.margins);
  if (!pageMargins) return whole;
  return StyledText.of('\n', { ...whole.formatAt(0), pageMargins }).plus(whole.slice(1));
}

function readMargins(margins: unknown): PageMargins | undefined {
  if (margins === undefined) return undefined;
  const { left, right } = checkRecord(margins, 'the page', { left: isLength, right: isLength }, [
    'left',
    'right',
  ]);
  const read = { left: Number(left), right: Number(right) };
  if (Math.min(read.left, read.right, textWidthOf(read)) < 0)
    throw new Error('There is no room between the margins.');
  return read;
}

const emptyParagraph = StyledText.of('\n');

/**
 * The letter fields of a paragraph hold for all its letters that have none of their own. Comments on the line feed before these,
 * and its tracked change, are in `lineFeed`.
 */
export function readParagraph(paragraph: unknown, index: number): StyledText[] {
  const place = `paragraph ${index + 1}`;
  const {
    text,
    pageMargins: _margins,
    lineFeed = {},
    ...format
  } = checkRecord(paragraph, place, { ...formatChecks, text: isContent }, ['text']);
  const letters = letterFormatOf(format);
  const runs = [text].flat().map((run) => {
    const { text: runText, ...own } = checkRecord(isText(run) ? { text: run } : run, place, runChecks, [
      'text',
    ]);
    return StyledText.of(String(runText), { ...letters, ...own });
  });
  const said = checkRecord(lineFeed, place, letterChecks);
  return [StyledText.of('\n', { ...paragraphFormatOf(format), ...letterLooksOf(format), ...said }), ...runs];
}

function writeParagraphs(whole: StyledText): string {
  const lines = whole.paragraphs.map((paragraph) =>
    writeParagraph(paragraph.formatAt(0), paragraph.slice(1)),
  );
  const { pageMargins } = whole.formatAt(0);
  const margins = pageMargins ? `  "margins": ${JSON.stringify(pageMargins)},\n` : '';
  return `{\n${margins}  "paragraphs": [\n    ${lines.join(',\n    ')}\n  ]\n}\n`;
}

export function writeParagraph({ pageMargins: _margins, ...format }: Format, content: StyledText): string {
  const { runs } = content;
  const { comments, change } = format;
  const fields = {
    ...paragraphFormatOf(format),
    ...((comments || change) && { lineFeed: { comments, change } }),
  };
  if (runs.length < 2 && !runs[0]?.format.picture) {
    const letters = runs[0]?.format ?? letterLooksOf(format);
    return JSON.stringify({ ...fields, ...letters, text: content.text });
  }
  const text = runs.map((run) =>
    Object.keys(run.format).length > 0 ? { ...run.format, text: run.text } : run.text,
  );
  return JSON.stringify({ ...fields, text });
}

const isLine = (value: unknown): boolean => isText(value) && !String(value).includes('\n');
const isContent = (value: unknown): boolean => isLine(value) || Array.isArray(value);
/** Up to the width of a page. */
const isLength = (value: unknown): boolean => isNumber(value) && Math.abs(Number(value)) <= page.width;
const isSize = (value: unknown): boolean => isLength(value) && isPositive(value);
const isColourOrNone = (value: unknown): boolean => value === 'none' || isColour(value);

function isChange(value: unknown): boolean {
  const { index, kind, author, dateTime } = isRecord(value) ? value : {};
  return isNumber(index) && (kind === 'insert' || kind === 'delete') && [author, dateTime].every(isText);
}

function isLetterPicture(value: unknown): boolean {
  const { name, width, height } = isRecord(value) ? value : {};
  return isText(name) && [width, height].every(isPositive);
}

const letterChecks = {
  font: isText,
  size: (value: unknown) => isPositive(value) && Number(value) <= largestSize,
  bold: isTruth,
  italic: isTruth,
  underline: isOneOf(['none', 'single', 'double']),
  strikeout: isTruth,
  overline: isTruth,
  script: isOneOf(['none', 'super', 'sub']),
  color: isColour,
  highlight: isColourOrNone,
  link: isText,
  language: isText,
  choices: (value: unknown) => Array.isArray(value) && value.every(isLine),
  comments: (value: unknown) => Array.isArray(value) && value.length > 0 && value.every(isComment),
  change: isChange,
  picture: isLetterPicture,
} satisfies Partial<Record<keyof Format, unknown>>;

const formatChecks = {
  ...letterChecks,
  style: isText,
  align: isOneOf(['left', 'center', 'right', 'justify']),
  lineSpacing: (value: unknown) => isPositive(value) && Number(value) <= 10,
  above: isLength,
  below: isLength,
  indent: isLength,
  rightIndent: isLength,
  firstLine: isLength,
  list: isOneOf(['none', 'bullet', 'number']),
  bullet: isText,
  level: (value: unknown) => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= deepestLevel,
  startsPage: isTruth,
  tabs: (value: unknown) => Array.isArray(value) && value.every(isLength),
  columns: (value: unknown) => Number.isInteger(value) && isPositive(value),
  begins: isOneOf(['table', 'cell']),
  tableLeft: isLength,
  cellWidth: isSize,
  rowHeight: isSize,
} satisfies Record<Exclude<keyof Format, 'pageMargins'>, unknown>;

const runChecks = { ...letterChecks, text: isLine };

/** Of a list within others. */
export const deepestLevel = 9;
