import type { Rectangle } from '../../shared/rectangle';
import { markLists } from './list-marks';
import { flowOverPages, type PageFlow } from './page-flow';
import { page, pageTop } from './page-size';
import type { Paragraph } from './paragraph';

/** What follows from the sizes of the paragraphs. */
export interface Places {
  lineCount: number;
  /** The index of the first line of each paragraph. */
  firstLines: Int32Array;
  flow: PageFlow;
  pages: Rectangle[];
  listMarks: Map<number, string>;
}

/** The offsets of the paragraphs in their text. */
export function startsOf(paragraphs: readonly Paragraph[]): Int32Array {
  const starts = new Int32Array(paragraphs.length);
  let start = 0;
  for (let index = 0; index < starts.length; index += 1) {
    starts[index] = start;
    start += paragraphs[index]!.whole.length;
  }
  return starts;
}

export function placeParagraphs(paragraphs: readonly Paragraph[]): Places {
  const firstLines = new Int32Array(paragraphs.length);
  let lineCount = 0;
  for (let index = 0; index < firstLines.length; index += 1) {
    firstLines[index] = lineCount;
    lineCount += paragraphs[index]!.lines.length;
  }
  const flow = flowOverPages(paragraphs);
  const pages = Array.from({ length: flow.pageCount }, (_page, index) => ({
    x: 0,
    y: pageTop(index),
    width: page.width,
    height: page.height,
  }));
  return { lineCount, firstLines, flow, pages, listMarks: markLists(paragraphs) };
}

/** Whether all other paragraphs can stay where they are. */
export function takeSameRoom(old: readonly Paragraph[], changed: readonly Paragraph[]): boolean {
  return (
    old.length === changed.length &&
    old.every(({ format, lines }, index) => {
      const other = changed[index]!;
      return (
        format === other.format &&
        lines.length === other.lines.length &&
        lines.every(({ height }, line) => height === other.lines[line]!.height)
      );
    })
  );
}

/** The index of the last of some rising numbers that is not above a value. */
export function lastAtMost(numbers: Int32Array, value: number): number {
  let low = 0;
  let high = numbers.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((numbers[middle] ?? Infinity) <= value) low = middle;
    else high = middle - 1;
  }
  return low;
}
