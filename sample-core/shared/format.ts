import type { StoredComment } from './comments';

/** How letters look where they differ from the style of their paragraph. */
export interface LetterFormat {
  font?: string;
  /** In points. */
  size?: number;
  bold?: boolean;
  italic?: boolean;
  underline?: 'none' | 'single' | 'double';
  strikeout?: boolean;
  overline?: boolean;
  script?: 'none' | 'super' | 'sub';
  /** Such as "#0f6cbd". */
  color?: string;
  /** The colour behind the letters, or "none". */
  highlight?: string;
  /** The address that a link leads to. */
  link?: string;
  /** Such as "en-US", or "none" for what has no spelling. */
  language?: string;
  /** The letters are a field of a form, which takes one of these values. */
  choices?: readonly string[];
  /** The thread of comments about the letters. */
  comments?: readonly StoredComment[];
  /** The letters have come, or are to go, and somebody has yet to agree. */
  change?: TrackedChange;
}

export interface TrackedChange {
  index: number;
  kind: 'insert' | 'delete';
  author: string;
  dateTime: string;
  comment?: string;
}

/** What a picture is in the letters of a text, and of all texts that programs exchange. */
export const pictureLetter = '\ufffc';

/** A picture that stands in the line like a large letter, in twips. */
export interface LetterPicture {
  name: string;
  width: number;
  height: number;
}

/** The table that a paragraph is in, if it is. Lengths are in twips. */
export interface TableFormat {
  columns?: number;
  /** In a table, all paragraphs up to the next one that begins a cell are in the same cell. */
  begins?: 'table' | 'cell';
  /** How far right of the margin the table begins. */
  tableLeft?: number;
  /** Absent where all columns share the width of the page. */
  cellWidth?: number;
  /** The row is no lower than this. */
  rowHeight?: number;
}

/** How a paragraph stands where it differs from its style. Lengths are in twips. */
export interface ParagraphFormat extends TableFormat {
  style?: string;
  align?: 'left' | 'center' | 'right' | 'justify';
  /** Times the height that the letters need. */
  lineSpacing?: number;
  above?: number;
  below?: number;
  indent?: number;
  rightIndent?: number;
  /** How much further in the first line begins. */
  firstLine?: number;
  list?: 'none' | 'bullet' | 'number';
  /** What stands before the items of a bulleted list. */
  bullet?: string;
  /** How deep a list item is; the outermost ones are at 0. */
  level?: number;
  startsPage?: boolean;
  /** Where a tab leads to, from the left margin on, in rising order. */
  tabs?: readonly number[];
  /** Only the first paragraph's counts, and is that of all pages. */
  pageMargins?: PageMargins;
}

/** At the sides, in twips. */
export interface PageMargins {
  left: number;
  right: number;
}

/**
 * A letter has the first half of this, and the line feed that begins a paragraph has both. A picture is no look that other
 * letters could take over.
 */
export type Format = LetterFormat & ParagraphFormat & { picture?: LetterPicture };

const letterKeys = new Set<string>([
  'font',
  'size',
  'bold',
  'italic',
  'underline',
  'strikeout',
  'overline',
  'script',
  'color',
  'highlight',
  'link',
  'language',
  'choices',
  'comments',
  'change',
] satisfies (keyof LetterFormat)[]);

export function letterFormatOf(format: Format): LetterFormat {
  return pick(format, (key) => letterKeys.has(key));
}

/** Without what letters carry besides: where they lead to, what they can be, and what people say about them. */
export function letterLooksOf(format: Format): LetterFormat {
  const {
    link: _link,
    choices: _choices,
    comments: _comments,
    change: _change,
    ...looks
  } = letterFormatOf(format);
  return looks;
}

export function paragraphFormatOf(format: Format): ParagraphFormat {
  return pick(format, (key) => !letterKeys.has(key) && key !== 'picture');
}

/** All fields, also those that are undefined, so that they take the place of others. */
export function tableFormatOf({
  columns,
  begins,
  tableLeft,
  cellWidth,
  rowHeight,
}: Format): Record<keyof TableFormat, unknown> & TableFormat {
  return { columns, begins, tableLeft, cellWidth, rowHeight };
}

function pick(format: Format, isWanted: (key: string) => boolean): Format {
  return Object.fromEntries(Object.entries(format).filter(([key]) => isWanted(key)));
}

const knownFormats: Format[] = [];
const marksByFields = new Map<string, string>();
/** The quick way, for formats that came from a mark. */
const marks = new WeakMap<Format, string>();

/**
 * The character that stands for a format. A text keeps the formats of its letters as a second text of such marks, which
 * is as easy to cut and to compare as the first. There are few different formats, and each gets its mark when it is
 * first seen.
 */
export function markOf(format: Format): string {
  return marks.get(format) ?? findMark(format);
}

function findMark(format: Format): string {
  const fields = Object.entries(format).filter(([, value]) => value !== undefined);
  const key = JSON.stringify(fields.sort(([one], [other]) => (one < other ? -1 : 1)));
  let mark = marksByFields.get(key);
  if (mark === undefined) {
    if (knownFormats.length > 0xffff) throw new Error('There are too many different formats.');
    mark = String.fromCharCode(knownFormats.length);
    const known = Object.freeze(Object.fromEntries(fields));
    marksByFields.set(key, mark);
    marks.set(known, mark);
    knownFormats.push(known);
  }
  return mark;
}

/** Always the same record for the same mark. */
export function formatOf(mark: string): Format {
  return knownFormats[mark.charCodeAt(0)] ?? {};
}

export const plainMark = markOf({});
