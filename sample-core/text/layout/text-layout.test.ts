/*
 * Checks the text layout from outside: texts are laid out, then carets, lines, pages, list marks
 * and changed areas are compared. Most expectations are relations between measured values, so they
 * do not depend on exact letter widths.
 */
import { expect, test } from 'vitest';
import type { Format } from '../../shared/format';
import { StyledText } from '../../shared/styled-text';
import { changedArea } from './changed-area';
import { page } from './page-size';
import { selectionArea } from './selection-area';
import { placeIn, TextLayout } from './text-layout';

const sentence = 'The wind takes a breath first, and then it blows all night. ';
/**
 * 60 numbered paragraphs of about 180 characters each, enough to run over several pages.
 */
const longText = Array.from({ length: 60 }, (_value, index) => `${index} ${sentence.repeat(3)}`).join('\n');

function layOut(text: string): TextLayout {
  // Each paragraph begins with its line feed, so one is put in front. Offsets count from behind
  // it: offset 0 is the first letter of `text`.
  return TextLayout.of(StyledText.of(`\n${text}`));
}

test('no text is lost or leaves the page when it is broken into lines and pages', () => {
  // A word of 440 characters has to be broken inside, and the empty paragraph behind it must still
  // get a line.
  const text = `${'unbreakable'.repeat(40)}\n\n${longText}`;
  const layout = layOut(text);
  const lines = Array.from({ length: layout.lineCount }, (_line, index) => layout.lineAt(index));
  const joined = lines.map((line) => line.content.text + (line.endsParagraph ? '\n' : '')).join('');
  // The last paragraph ends with a line feed here too, hence one more than in the text.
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
  // The accented letter takes offsets 0 to 2 and the emoji 4 to 9, so these are the places around
  // them; 12 begins the second paragraph.
  for (const offset of [0, 2, 4, 9, 12, 2000, text.length]) {
    const { x, y } = layout.caretAt(offset);
    expect(layout.offsetAt(x, y)).toBe(offset);
  }
  // Offset 1 lies between the letter and its accent, where no click may put the caret.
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
  // An area that starts at the margin counts as a whole line. Paragraphs of the default style have
  // no space between them, so the height divides evenly into lines; without any change, `area`
  // itself is undefined.
  expect(area && { isWholeLine: area.x <= page.margin, lines: area.height / lineHeight }).toEqual(expected);
});

test('letters that become bold take their place, and belong to the area that changed', () => {
  const before = layOut('A short line');
  const after = before.after({
    start: 2,
    removed: 'short',
    inserted: StyledText.of('short', { bold: true }),
  });
  // Offset 7 is the end of the word, which moves right as the bold letters need more room.
  expect(after.caretAt(7).x).toBeGreaterThan(before.caretAt(7).x);
  expect(changedArea(before, after)?.x).toBeLessThan(before.caretAt(2).x);
});

test('a new page belongs to the area that changed', () => {
  const before = layOut(longText);
  const after = before.after({ start: 0, removed: '', inserted: StyledText.of(`${longText}\n`) });
  const area = changedArea(before, after);
  // The area must reach the bottom of the new layout, or the added pages would not count as
  // changed.
  expect((area?.y ?? 0) + (area?.height ?? 0)).toBe(after.height);
});

test('a selection covers its text without a gap, and leaves out what lies between pages', () => {
  const layout = layOut(longText);
  const end = longText.length - 5;
  const rectangles = selectionArea(layout, 10, end);
  expect(rectangles[0]).toMatchObject({ x: layout.caretAt(10).x, y: layout.caretAt(10).y });
  expect(rectangles.at(-1)).toMatchObject({ y: layout.caretAt(end).y, x: page.margin });
  const height = rectangles.reduce((sum, rectangle) => sum + rectangle.height, 0);
  // The first and last lines count with their full height, so the sum equals that of all lines
  // only if none is missing or covered twice.
  expect(height).toBe(layout.lineCount * layout.caretAt(0).height);
  for (const { y, height: part } of rectangles)
    expect(layout.pages.some((paper) => y >= paper.y && y + part <= paper.y + paper.height)).toBe(true);
});

test('lists count by their levels, and begin anew behind other text and other lists', () => {
  const item = (level: number): Format => ({ list: 'number', level });
  const bullet: Format = { list: 'bullet' };
  const unmarked = { ...item(0), bullet: '' };
  // The unmarked item uses up no number, so the one behind it is "2."; deeper items leave the
  // outer count alone, which goes on with "3.".
  const formats = [item(0), unmarked, item(0), item(1), item(1), item(0), {}, item(0), bullet, item(0)];
  const layout = TextLayout.of(StyledText.join(formats.map((format) => StyledText.of('\n', format))));
  expect(formats.map((_format, index) => layout.listMarkOf(index))).toEqual([
    '1.',
    undefined,
    '2.',
    'a.',
    'b.',
    '3.',
    undefined,
    '1.',
    '•',
    '1.',
  ]);
});

test('the cells of a row stand side by side, and the caret goes down in its column', () => {
  const cell = (text: string, begins: 'table' | 'cell' = 'cell'): StyledText =>
    StyledText.of('\n', { columns: 2, begins }).plus(StyledText.of(text));
  // Two columns make two rows, a and b above c and d. With the line feeds counted, the paragraphs
  // begin at offsets 0, 6, 8, 10, 12 and 14.
  const layout = TextLayout.of(
    StyledText.join([
      StyledText.of('\nabove'),
      cell('a', 'table'),
      cell('b'),
      cell('c'),
      cell('d'),
      StyledText.of('\nbelow'),
    ]),
  );
  const [above, a, b, c, d, below] = [0, 6, 8, 10, 12, 14].map((offset) => layout.caretAt(offset));
  expect([a!.y, c!.y]).toEqual([b!.y, d!.y]);
  expect([above!.y, a!.y, c!.y, below!.y]).toEqual(
    [above!.y, a!.y, c!.y, below!.y].toSorted((one, other) => one - other),
  );
  // A click to the right of the letter d lands behind it, at 13, and stays in its cell.
  expect(layout.offsetAt(d!.x + 200, d!.y + 10)).toBe(13);
  // Going down from b must skip c, which comes next in the text but stands in the other column.
  const way = [layout.lineIndexOf(8)];
  for (let next = layout.lineBeside(way[0]!, 1); next !== undefined; next = layout.lineBeside(next, 1))
    way.push(next);
  expect(way.map((line) => layout.lineAt(line).content.text)).toEqual(['b', 'd', 'below']);
});

test('justified lines end at the margin, and a heading goes to the next page with its text', () => {
  const justified = TextLayout.of(
    StyledText.of('\n', { align: 'justify' }).plus(StyledText.of(sentence.repeat(3))),
  );
  const first = justified.lineAt(0);
  // The blank at the end of the line is left out, since only the last visible letter has to reach
  // the margin.
  expect(placeIn(first, first.content.text.trimEnd().length)).toBeCloseTo(page.width - page.margin);

  // 35 lines of 360 twips take 12600 of the 12960 on a page. The 360 left are too few for the
  // heading's space above and its line, so it begins page 1.
  const lines = StyledText.of('\na'.repeat(35));
  const heading = StyledText.of('\n', { style: 'Heading 2' }).plus(StyledText.of('b'));
  const layout = TextLayout.of(StyledText.join([lines, heading, StyledText.of('\nc')]));
  expect([layout.pageOf(lines.length - 2), layout.pageOf(lines.length)]).toEqual([0, 1]);
});
