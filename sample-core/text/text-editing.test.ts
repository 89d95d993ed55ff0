/*
 * Checks where keys take the caret and what they do to the text. Most cases are drawings: read
 * turns one into a text, a layout and a caret, and draw turns the result back, so that a failure
 * shows the caret in its place. The tests at the end use plain offsets, as they are about how many
 * UTF-16 units a step or a deletion covers.
 */
import { expect, test } from 'vitest';
import { Key, Modifier, parseKey } from '../protocol/keys';
import { StyledText } from '../shared/styled-text';
import { type Caret, selectionOf, shiftCaret } from './caret';
import { TextLayout } from './layout/text-layout';
import { deletionStart, editOf, moveCaret, stepCharacters } from './text-editing';

const { shift, control } = Modifier;
const screenHeightTwips = 1000;

/** Reads "|" as the caret, and "[" as the anchor of its selection. */
function read(drawing: string): { text: string; layout: TextLayout; caret: Caret } {
  const text = drawing.replace(/[[|]/g, '');
  // Each mark is looked up with the other one taken out, so both offsets count in the bare text:
  // "a[b|c" gives anchor 1 and caret 2.
  const anchor = drawing.replace('|', '').indexOf('[');
  const caret = { offset: drawing.replace('[', '').indexOf('|'), anchor: anchor < 0 ? undefined : anchor };
  return { text, layout: TextLayout.of(StyledText.of(`\n${text}`)), caret };
}

function draw(text: string, { offset, anchor = offset }: Caret): string {
  // The anchor can be on either side of the caret, and the drawing has to tell which. Without an
  // anchor the two are equal, and only the caret is drawn.
  const marks = anchor < offset ? ['[', '|'] : ['|', '['];
  const { start, end } = selectionOf({ offset, anchor });
  if (start === end) return `${text.slice(0, offset)}|${text.slice(offset)}`;
  return text.slice(0, start) + marks[0] + text.slice(start, end) + marks[1] + text.slice(end);
}

// A key and its modifiers are added up to one number, which parseKey takes apart again.
test.each([
  ['left over a letter of several characters', 'ab👩‍🚀|c', Key.left, 'ab|👩‍🚀c'],
  ['left over a line end', 'ab\n|c', Key.left, 'ab|\nc'],
  ['right at the end', 'ab|', Key.right, 'ab|'],
  ['a word to the left', 'one two  |', Key.left + control, 'one |two  '],
  ['a word to the right', 'o|ne  two', Key.right + control, 'one  |two'],
  ['up from the first line', 'ab|c\nd', Key.up, '|abc\nd'],
  ['down to a shorter line', 'abc|\nd', Key.down, 'abc\nd|'],
  ['down from the last line', 'abc\n|de', Key.down, 'abc\nde|'],
  ['to the paragraph before', 'ab\n|cd', Key.up + control, '|ab\ncd'],
  ['to the next paragraph', 'a|b\ncd', Key.down + control, 'ab\n|cd'],
  ['a screen down', '|a\nb\nc\nd\ne', Key.pageDown, 'a\nb\n|c\nd\ne'],
  ['a screen up from the second line', 'a\n|b', Key.pageUp, '|a\nb'],
  ['to the beginning of the line', 'ab\ncd|e', Key.home, 'ab\n|cde'],
  ['to the end of the line', 'a|b\ncde', Key.end, 'ab|\ncde'],
  ['to the end of the text', 'a|b\ncde', Key.end + control, 'ab\ncde|'],
  ['and selects with Shift', 'a|bc', Key.right + shift, 'a[b|c'],
  ['and selects more', 'a[b|c d', Key.right + shift + control, 'a[bc |d'],
  ['and selects the other way', 'a[b|c', Key.home + shift, '|a[bc'],
  ['to the left end of a selection', 'a[bc|d', Key.left, 'a|bcd'],
  ['to the right end of a selection', 'a|bc[d', Key.right, 'abc|d'],
])('the caret moves %s', (_move, before, key, after) => {
  const { text, layout, caret } = read(before);
  const moved = moveCaret(text, layout, caret, parseKey(key), screenHeightTwips);
  expect(moved && draw(text, moved)).toBe(after);
});

test('on its way down through a short line the caret keeps its place, also while others write', () => {
  const { text, layout, caret } = read('abcd|ef\n\nabcdef');
  const down = parseKey(Key.down);
  // The empty line has only offset 7, so the place to return to can't come from the offset. It is
  // in the caret's wishedX, which shiftCaret has to keep too.
  const between = moveCaret(text, layout, caret, down, screenHeightTwips)!;
  // This is behind the caret, so the old text and layout still serve for the next move.
  const change = { start: text.length, removed: '', inserted: StyledText.of('x') };
  for (const caret of [between, shiftCaret(between, change)])
    expect(moveCaret(text, layout, caret, down, screenHeightTwips)?.offset).toBe(12);
});

// The number after the key is the character code that comes with it. Backspace at the beginning
// gives an edit of nothing, while the shortcut gives no edit at all; both leave the text as it
// was.
test.each([
  ['Enter', 'a|b', Key.enter, 13, 'a\nb'],
  ['Backspace', 'a👩‍🚀|b', Key.backspace, 0, 'ab'],
  ['Backspace at the beginning', '|ab', Key.backspace, 0, 'ab'],
  ['Backspace behind a selection', 'a[bc|d', Key.backspace, 0, 'ad'],
  ['Delete', 'a|\nb', Key.delete, 0, 'ab'],
  ['Delete with Ctrl', 'a |word b', Key.delete + control, 0, 'a b'],
  ['a blank that comes as a key', 'a|b', 0, 32, 'a b'],
  ['a letter in place of a selection', 'a|bc[d', 0, 120, 'axd'],
  ['a shortcut', 'a|b', 513 + control, 0, 'ab'],
])('%s edits the text', (_key, before, key, character, after) => {
  const { text, caret } = read(before);
  const edit = editOf(text, caret, parseKey(key), character);
  expect(edit ? text.slice(0, edit.start) + edit.inserted + text.slice(edit.end) : text).toBe(after);
});

test('characters outside the basic plane count once', () => {
  const text = 'a😀b😀c';
  // Offset 4 is behind "b". Two characters back are "b" and the first emoji, three units, which
  // leads to 1. Counts that go too far stop at 0 and at 7, the length.
  expect([-2, -9, 0, 1, 9].map((count) => stepCharacters(text, 4, count))).toEqual([1, 0, 4, 6, 7]);
});

// The emoji is two emojis with a joiner between them, five units in all. One deletion takes it
// whole, but two are counted as single characters: the last emoji and the joiner, from 6 back to
// 3. Of an accented "e", one deletion takes only the accent.
test.each([
  ['a👩‍💻', 1, 1],
  ['a👩‍💻', 2, 3],
  ['e\u0301', 1, 1],
  ['ab', 1, 1],
])('in "%s", a deletion of %i begins at %i', (text, count, start) => {
  expect(deletionStart(text, text.length, count)).toBe(start);
});
