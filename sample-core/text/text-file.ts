import {
  type Format,
  type LetterFormat,
  letterFormatOf,
  letterLooksOf,
  type PageMargins,
  paragraphFormatOf,
} from '../shared/format';
import { readPictures, withPictures } from '../shared/pictures';
import { StyledText } from '../shared/styled-text';

/** How a text is kept in its file. */
export interface TextFileFormat {
  /** Gives the text with the line feed that begins its first paragraph. */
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

/** As a file has it. Its letter fields hold for all its letters that have none of their own. */
interface StoredParagraph extends Format {
  text?: string | (string | StoredRun)[];
  /** Comments on the line feed before these letters, and its tracked change. */
  lineFeed?: LetterFormat;
}

interface StoredText {
  paragraphs: StoredParagraph[];
  margins?: PageMargins;
  pictures?: object;
}

interface StoredRun extends Format {
  text: string;
}

function readParagraphs(json: string): StyledText {
  // A file that was only just made, and nobody has written to yet.
  if (json === '') return emptyParagraph;
  const file = JSON.parse(json) as StoredText;
  readPictures(file);
  // One can always write above and below a table.
  const isInTable = (paragraph: StyledText | undefined): boolean => Boolean(paragraph?.formatAt(0).columns);
  const read = StyledText.join(file.paragraphs.flatMap(readParagraph)).paragraphs;
  if (isInTable(read[0])) read.unshift(emptyParagraph);
  if (isInTable(read.at(-1))) read.push(emptyParagraph);
  const whole = StyledText.join(read);
  const { margins: pageMargins } = file;
  if (!pageMargins) return whole;
  return StyledText.of('\n', { ...whole.formatAt(0), pageMargins }).plus(whole.slice(1));
}

const emptyParagraph = StyledText.of('\n');

export function readParagraph(paragraph: StoredParagraph): StyledText[] {
  const { text = '', pageMargins: _margins, lineFeed, ...format } = paragraph;
  const letters = letterFormatOf(format);
  const runs = [text].flat().map((run) => {
    const { text: runText, ...own } = typeof run === 'string' ? { text: run } : run;
    return StyledText.of(runText, { ...letters, ...own });
  });
  const opening = { ...paragraphFormatOf(format), ...letterLooksOf(format), ...lineFeed };
  return [StyledText.of('\n', opening), ...runs];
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

/** Of a list within others. */
export const deepestLevel = 9;
