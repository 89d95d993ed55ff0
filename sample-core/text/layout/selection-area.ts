/*
 * Turns two text offsets into the rectangles that a selection covers, with all measuring left to
 * the layout. Within one line that is a single rectangle; otherwise the lines between the two ends
 * are joined into blocks. `start` must not lie behind `end`, or widths turn negative.
 */
import type { Rectangle } from '../../shared/rectangle';
import { pageAt } from './page-size';
import type { TextLayout } from './text-layout';

/** What a selection covers: the ends of its first and last line, and between them one block on each page. */
export function selectionArea(layout: TextLayout, start: number, end: number): Rectangle[] {
  if (start === end) return [];
  const from = layout.caretAt(start);
  const to = layout.caretAt(end);
  const first = layout.lineIndexOf(start);
  const last = layout.lineIndexOf(end);
  if (first === last) return [{ ...from, width: to.x - from.x }];

  const begin = layout.columnOf(layout.paragraphIndexOf(start));
  const { x: left } = layout.columnOf(layout.paragraphIndexOf(end));
  // The least width keeps the selected line feed visible where the text reaches the edge of its
  // column.
  const rectangles = [
    { ...from, width: Math.max(begin.x + begin.width - from.x, shortest) },
    ...blocksBetween(layout, first + 1, last),
  ];
  return to.x > left ? [...rectangles, { ...to, x: left, width: to.x - left }] : rectangles;
}

/** Of a line feed. */
const shortest = 115;

function blocksBetween(layout: TextLayout, firstLine: number, endLine: number): Rectangle[] {
  const blocks: Rectangle[] = [];
  for (let line = firstLine; line < endLine;) {
    const { paragraphIndex, lineIndex } = layout.placeOfLine(line);
    const lineCount = layout.paragraphs[paragraphIndex]!.lines.length;
    const count = Math.min(lineCount - lineIndex, endLine - line);
    for (const box of layout.boxesOf(paragraphIndex, lineIndex, lineIndex + count)) {
      const last = blocks.at(-1);
      // Stretching the block down to the bottom of the next box also covers the space between
      // paragraphs. Another page, or a column with other edges, begins a new block.
      if (last && last.x === box.x && last.width === box.width && pageAt(last.y) === pageAt(box.y))
        last.height = box.y + box.height - last.y;
      else blocks.push(box);
    }
    line += count;
  }
  return blocks;
}
