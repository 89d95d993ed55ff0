/*
 * Checks that breaking a text into lines and pages loses nothing, that offsets and points lead
 * back to each other, and that the areas reported for edits and selections fit. Each test builds a
 * layout through `layOut`; those about edits call `after` on it, which gives a second layout to
 * compare with the first. Places are mostly compared with other places of the same layouts, so the
 * tests hold no measured widths of letters.
 */
import { expect, test } from 'vitest';
import { StyledText } from '../shared/styled-text';
import { changedArea } from './changed-area';
import { page } from './page-size';
import { selectionArea } from './selection-area';
import { TextLayout } from './text-layout';

const sentence = 'The wind takes a breath first, and then it blows all night. ';
/**
 * The number in front makes each paragraph differ from the others, so a mixed-up order would show.
 */
const longText = Array.from({ length: 60 }, (_value, index) => `${index} ${sentence.repeat(3)}`).join('\n');

function layOut(text: string): TextLayout {
  // The line feed in front belongs to the first paragraph. Offsets in the tests don't count it: 0
  // is the place before the first letter of `text`.
  return TextLayout.of(StyledText.of(`\n${text}`));
}

test('no text is lost or leaves the page when it is broken into lines and pages', () => {
  // A word of 440 letters has to be broken inside, and the empty paragraph behind it must still
  // get a line.
  const text = `${'unbreakable'.repeat(40)}\n\n${longText}`;
  const layout = layOut(text);
  const lines = Array.from({ length: layout.lineCount }, (_line, index) => layout.lineAt(index));
  // Only a paragraph's last line adds a line feed, so the joined text ends with one more than
  // `text` has.
  const joined = lines.map((line) => line.content.text + (line.endsParagraph ? '\n' : '')).join('');
  expect(joined).toBe(`${text}\n`);
  expect(layout.pages.length).toBeGreaterThan(3);
  for (const index of lines.keys()) {
    const { x, y, height } = layout.caretAt(layout.endOfLine(index));
    const paper = layout.pages.find(
      (rectangle) => y >= rectangle.y && y + height <= rectangle.y + rectangle.height,
    );
    expect(paper).toBeDefined();
    expect(x).toBeLessThanOrEqual(page.width - page.margin);
  }
});

test('a click on a caret finds its place again, on every page and between letters of several characters', () => {
  const text = `e\u0301a 👩‍🚀 b\n${longText}`;
  const layout = layOut(text);
  // The accented letter takes offsets 0 and 1, and the emoji 4 to 8, so these are places between
  // whole letters; 12 begins the second paragraph.
  for (const offset of [0, 2, 4, 9, 12, 2000, text.length]) {
    const { x, y } = layout.caretAt(offset);
    expect(layout.offsetAt(x, y)).toBe(offset);
  }
  // Offset 1 lies between the e and its accent, where a click must never put the caret.
  expect(layout.offsetAt(layout.caretAt(1).x, layout.caretAt(0).y)).not.toBe(1);
});

test.each([
  ['nothing', 'short', 'short', undefined],
  ['the end of a line', 'short', 'shorter', { isWholeLine: false, lines: 1 }],
  ['its beginning', 'A short', 'Short', { isWholeLine: true, lines: 1 }],
  ['a line that becomes two', 'short', 'short\none and', { isWholeLine: true, lines: 2 }],
])('a change of %s shows in no more than its area', (_what, removed, inserted, expected) => {
  const text = 'A first line\nA short\nA third';
  const before = layOut(text);
  const change = { start: text.indexOf(removed), removed, inserted: StyledText.of(inserted) };
  const area = changedArea(before, before.after(change));
  const lineHeight = before.caretAt(0).height;
  // Dividing by the height of a line gives a count of lines. In the last case "A short" stays as
  // it was, and the two lines below it change.
  expect(area && { isWholeLine: area.x <= page.margin, lines: area.height / lineHeight }).toEqual(expected);
});

test('letters that become bold take their place, and belong to the area that changed', () => {
  const before = layOut('A short line');
  const after = before.after({
    start: 2,
    removed: 'short',
    inserted: StyledText.of('short', { bold: true }),
  });
  expect(after.caretAt(7).x).toBeGreaterThan(before.caretAt(7).x);
  // The area begins a little left of the first bold letter, not exactly at it.
  expect(changedArea(before, after)?.x).toBeLessThan(before.caretAt(2).x);
});

test('a new page belongs to the area that changed', () => {
  const before = layOut(longText);
  const after = before.after({ start: 0, removed: '', inserted: StyledText.of(`${longText}\n`) });
  const area = changedArea(before, after);
  expect((area?.y ?? 0) + (area?.height ?? 0)).toBe(after.height);
});

test('a selection covers its text without a gap, and leaves out what lies between pages', () => {
  const layout = layOut(longText);
  const end = longText.length - 5;
  const rectangles = selectionArea(layout, 10, end);
  expect(rectangles[0]).toMatchObject({ x: layout.caretAt(10).x, y: layout.caretAt(10).y });
  expect(rectangles.at(-1)).toMatchObject({ y: layout.caretAt(end).y, x: page.margin });
  const height = rectangles.reduce((sum, rectangle) => sum + rectangle.height, 0);
  // The first and last line are covered in part but with their full height, so the heights add up
  // to all lines only if none is missed or covered twice.
  expect(height).toBe(layout.lineCount * layout.caretAt(0).height);
  for (const { y, height: part } of rectangles)
    expect(layout.pages.some((paper) => y >= paper.y && y + part <= paper.y + paper.height)).toBe(true);
});
