/*
 * Works out which area differs between two layouts. Paragraphs alike at both ends are skipped, and
 * the rest is measured in both layouts, as the old places have changed as well as the new ones. If
 * a single paragraph remains on either side, changedLines tries to narrow the area to lines, and
 * for one line unchangedWidth leaves out its beginning. Where the lines cannot be matched, the
 * area of the whole paragraph stands.
 */
import { hull, type Rectangle } from '../../shared/rectangle';
import { borderReach, page } from './page-size';
import type { Line, TextLayout } from './text-layout';

/** The smallest rectangle that holds all that looks different than it did. */
export function changedArea(before: TextLayout, after: TextLayout): Rectangle | undefined {
  if (before === after) return undefined;
  if (before.margins !== after.margins)
    return { x: 0, y: 0, width: page.width, height: Math.max(before.height, after.height) };
  const isSame = (old: number, now: number): boolean =>
    old >= 0 &&
    now >= 0 &&
    (before.paragraphs[old] === after.paragraphs[now] ||
      before.paragraphs[old]!.whole.equals(after.paragraphs[now]!.whole)) &&
    before.topOf(old) === after.topOf(now) &&
    before.listMarkOf(old) === after.listMarkOf(now);

  let first = 0;
  let oldEnd = before.paragraphs.length;
  let newEnd = after.paragraphs.length;
  const shared = Math.min(oldEnd, newEnd);
  // Of five paragraphs with only the third changed, first stops at 2 and both ends at 3. The ends
  // never pass first, so no paragraph is skipped twice.
  while (first < shared && isSame(first, first)) first += 1;
  while (oldEnd > first && newEnd > first && isSame(oldEnd - 1, newEnd - 1)) {
    oldEnd -= 1;
    newEnd -= 1;
  }
  if (first === oldEnd && first === newEnd) return undefined;

  // At most one range is empty after the check above, so reduce has something to start from.
  const area = [areaOf(before, first, oldEnd), areaOf(after, first, newEnd)]
    .filter((rectangle) => rectangle !== undefined)
    .reduce(hull);
  // Another number of pages changes all below too, down to the end of the taller layout.
  if (before.pages.length !== after.pages.length)
    return { ...area, height: Math.max(before.height, after.height) - area.y };
  const isOneParagraph = oldEnd - first === 1 && newEnd - first === 1;
  return (isOneParagraph && changedLines(before.linesOf(first), after.linesOf(first))) || area;
}

function areaOf(layout: TextLayout, first: number, end: number): Rectangle | undefined {
  if (first === end) return undefined;
  const firstRow = layout.rowOf(first);
  const lastRow = layout.rowOf(end - 1);
  // A table row counts as a whole, and borderReach takes in what its borders need beyond it.
  const top = firstRow ? firstRow.top - borderReach : layout.topOf(first);
  const bottom = lastRow ? lastRow.bottom + borderReach : layout.bottomOf(end - 1);
  return { x: 0, y: top, width: page.width, height: bottom - top };
}

/** When no line has moved, only those that read differently have changed. */
function changedLines(before: Line[], after: Line[]): Rectangle | undefined {
  if (before.length !== after.length) return undefined;
  const changed = after.filter((line, index) => !looksLike(line, before[index]!));
  const [first] = changed;
  const last = changed.at(-1);
  if (!first || !last || after.some(({ top, height }, index) => !isAt(before[index]!, top, height)))
    return undefined;
  // Typing at the end of a line leaves the tiles left of it as they are.
  const x = first === last ? unchangedWidth(before[after.indexOf(first)]!, first) : 0;
  return { x, y: first.top, width: page.width - x, height: last.top + last.height - first.top };
}

function isAt(line: Line, top: number, height: number): boolean {
  return line.top === top && line.height === height;
}

function looksLike(line: Line, other: Line): boolean {
  return (
    line.content.equals(other.content) &&
    line.x === other.x &&
    line.stretch === other.stretch &&
    line.paragraph.format === other.paragraph.format
  );
}

function unchangedWidth(before: Line, { x, columnX, stretch, content, paragraph }: Line): number {
  if (before.x !== x || before.stretch !== stretch || before.paragraph.format !== paragraph.format) return 0;
  // Letters may reach under their neighbours, and the one before may be drawn joined to the next.
  const unchanged = content.slice(0, Math.max(0, content.commonLength(before.content) - 2));
  // With x at 1440 and 900 of unchanged letters the area begins at 1440 + 900 - 60 = 2280.
  return Math.max(0, Math.floor(x + paragraph.measure(unchanged, x - columnX) - reach));
}

const reach = 60;
