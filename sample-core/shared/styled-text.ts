/*
 * Keeps a text and its formats as two strings of equal length, where the character at an index of
 * the marks stands for the format of the letter there. Cutting, joining and comparing are thus
 * plain string operations done on both alike, and each change gives a new object. Formats are only
 * looked up again from their marks when runs or single letters are read.
 */
import { type Format, formatOf, markOf, plainMark } from './format';

export interface Run {
  text: string;
  format: Format;
}

/** A text whose letters have formats. It never changes. */
export class StyledText {
  private constructor(
    readonly text: string,
    /** As long as the text: the mark of each letter's format. */
    readonly marks: string,
  ) {}

  static of(text: string, format?: Format): StyledText {
    // The mark has to be a single character, or the two strings would no longer run in parallel.
    return new StyledText(text, (format ? markOf(format) : plainMark).repeat(text.length));
  }

  static join(pieces: StyledText[]): StyledText {
    return new StyledText(
      pieces.map((piece) => piece.text).join(''),
      pieces.map((piece) => piece.marks).join(''),
    );
  }

  get length(): number {
    return this.text.length;
  }

  /** Its pieces of one format each. */
  get runs(): Run[] {
    const runs: Run[] = [];
    const { text, marks } = this;
    for (let start = 0; start < marks.length;) {
      // Marks "AAB" give the ends 2 and 3, hence two runs. An empty text has none.
      const end = endOfRun(marks, start);
      runs.push({ text: text.slice(start, end), format: formatOf(marks.charAt(start)) });
      start = end;
    }
    return runs;
  }

  /** Its paragraphs, each with the line feed that it begins with. */
  get paragraphs(): StyledText[] {
    const paragraphs: StyledText[] = [];
    for (let start = 0; start < this.length;) {
      // The search starts behind the line feed at the start, which would otherwise be found again
      // and again: "a\nb\n" gives "a", "\nb" and "\n".
      const next = this.text.indexOf('\n', start + 1);
      const end = next < 0 ? this.length : next;
      paragraphs.push(this.slice(start, end));
      start = end;
    }
    return paragraphs;
  }

  formatAt(index: number): Format {
    return formatOf(this.marks.charAt(index));
  }

  /** Another text of the same length, whose letters look like these. */
  withText(text: string): StyledText {
    // The length is not checked here; callers have to keep it.
    return new StyledText(text, this.marks);
  }

  slice(start: number, end = this.length): StyledText {
    return new StyledText(this.text.slice(start, end), this.marks.slice(start, end));
  }

  /**
   * With start equal to end this only inserts, and with an empty text it only deletes.
   */
  replace(start: number, end: number, inserted: StyledText): StyledText {
    return new StyledText(
      this.text.slice(0, start) + inserted.text + this.text.slice(end),
      this.marks.slice(0, start) + inserted.marks + this.marks.slice(end),
    );
  }

  plus(next: StyledText): StyledText {
    return new StyledText(this.text + next.text, this.marks + next.marks);
  }

  equals(other: StyledText): boolean {
    return this.text === other.text && this.marks === other.marks;
  }

  /** How many letters both begin with. */
  commonLength(other: StyledText): number {
    // A letter with another format ends the common part just as another letter does.
    const end = Math.min(this.length, other.length);
    let length = 0;
    while (length < end && this.isSameAt(length, other)) length++;
    return length;
  }

  private isSameAt(index: number, other: StyledText): boolean {
    return this.text[index] === other.text[index] && this.marks[index] === other.marks[index];
  }
}

function endOfRun(marks: string, start: number): number {
  const mark = marks.charCodeAt(start);
  let end = start + 1;
  while (end < marks.length && marks.charCodeAt(end) === mark) end++;
  return end;
}
