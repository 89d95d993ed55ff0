import { expect, test } from 'vitest';
import { changedArea, page, TextLayout } from './text-layout';

const sentence = 'The wind takes a breath first, and then it blows all night. ';
const longText = Array.from({ length: 60 }, (_value, index) => `${index} ${sentence.repeat(3)}`).join('\n');

test('no text is lost or leaves the page when it is broken into lines and pages', () => {
  const text = `${'unbreakable'.repeat(40)}\n\n${longText}`;
  const layout = new TextLayout(text);
  const joined = layout.lines.map((line) => line.text + (line.endsParagraph ? '\n' : '')).join('');
  expect(joined).toBe(`${text}\n`);
  expect(layout.pages.length).toBeGreaterThan(3);
  for (const line of layout.lines) {
    const { x, y, height } = layout.caretAt(layout.endOfLine(layout.lines.indexOf(line)));
    const paper = layout.pages.find(
      (rectangle) => y >= rectangle.y && y + height <= rectangle.y + rectangle.height,
    );
    expect(paper).toBeDefined();
    expect(x).toBeLessThanOrEqual(page.width - page.margin);
  }
});

test('a click on a caret finds its place again, on every page and between letters of several characters', () => {
  const text = `e\u0301a 👩‍🚀 b\n${longText}`;
  const layout = new TextLayout(text);
  for (const offset of [0, 2, 4, 9, 12, 2000, text.length]) {
    const { x, y } = layout.caretAt(offset);
    expect(layout.offsetAt(x, y)).toBe(offset);
  }
  expect(layout.offsetAt(layout.caretAt(1).x, layout.caretAt(0).y)).not.toBe(1);
});

test.each([
  ['nothing', (text: string) => text, undefined],
  ['the end of a line', (text: string) => text.replace('short', 'shorter'), { isWholeLine: false, lines: 1 }],
  ['its beginning', (text: string) => text.replace('A short', 'Short'), { isWholeLine: true, lines: 1 }],
  [
    'a line that becomes two',
    (text: string) => text.replace('short', 'short\none and'),
    { isWholeLine: true, lines: 2 },
  ],
])('a change of %s shows in no more than its area', (_what, edit, expected) => {
  const text = 'A first line\nA short\nA third';
  const before = new TextLayout(text);
  const area = changedArea(before, new TextLayout(edit(text), before));
  const lineHeight = before.caretAt(0).height;
  expect(area && { isWholeLine: area.x <= page.margin, lines: area.height / lineHeight }).toEqual(expected);
});

test('a new page belongs to the area that changed', () => {
  const before = new TextLayout(longText);
  const after = new TextLayout(`${longText}\n${longText}`, before);
  const area = changedArea(before, after);
  expect((area?.y ?? 0) + (area?.height ?? 0)).toBe(after.height);
});
