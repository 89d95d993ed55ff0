/*
 * A point taken from the layout goes through `pointCaret`, and the selection that comes out is
 * compared as a piece of `text`. The last test needs no layout: it feeds `dragHandle` its own
 * results, since the caret carries the handles from one drag to the next.
 */
import { expect, test } from 'vitest';
import { StyledText } from '../shared/styled-text';
import { selectionOf } from './caret';
import { TextLayout } from './layout/text-layout';
import { dragHandle, pointCaret } from './text-pointing';

const text = 'one two\nthree four';
const layout = TextLayout.of(StyledText.of(`\n${text}`));

/** What is selected after a press on the letter at an offset, a little right of its left edge. */
function press(
  offset: number,
  action: { type?: string; count?: number; buttons?: number; withShift?: boolean },
) {
  const { x, y } = layout.caretAt(offset);
  // "two" is selected beforehand, from 4 to 7, so a drag to 1 runs from anchor 4 and selects 1 to
  // 4, "ne ".
  const caret = { offset: 7, anchor: 4 };
  const point = { type: 'buttondown', x: x + 10, y: y + 10, count: 1, buttons: 1, withShift: false };
  const { start, end } = selectionOf(pointCaret(layout, caret, { ...point, ...action }) ?? caret);
  return start < end ? text.slice(start, end) : start;
}

test.each([
  ['a click', 10, {}, 10],
  ['a click with Shift', 10, { withShift: true }, 'two\nth'],
  ['a drag', 1, { type: 'move' }, 'ne '],
  ['a move with no button held', 1, { type: 'move', buttons: 0 }, 'two'],
  ['a double click', 12, { count: 2 }, 'three'],
  ['a triple click', 12, { count: 3 }, 'three four'],
  ['a fourfold click', 0, { count: 4 }, 'one two'],
  ['a right click on the selection', 5, { buttons: 4 }, 'two'],
  ['a right click elsewhere', 1, { buttons: 4 }, 1],
])('%s selects', (_action, offset, action, expected) => {
  expect(press(offset, action)).toBe(expected);
});

test.each([
  [12, 'two\nthree'],
  [1, 'one two'],
])('a drag that begins with a double click on "two" and ends at %d selects "%s"', (offset, expected) => {
  const at = (place: number, type: string, count: number) => {
    const { x, y } = layout.caretAt(place);
    return { type, x: x + 10, y: y + 10, count, buttons: 1, withShift: false };
  };
  const pressed = pointCaret(layout, { offset: 0 }, at(5, 'buttondown', 2))!;
  // The move has a count of 1, so growing by words rests on `clicked` in the pressed caret. At 12
  // the word is 8 to 13, which gives 4 to 13; at 1 the anchor changes over to 7.
  const { start, end } = selectionOf(pointCaret(layout, pressed, at(offset, 'move', 1))!);
  expect(text.slice(start, end)).toBe(expected);
});

test('a handle keeps its end of the selection, also when it is dragged past the other one', () => {
  let caret = dragHandle({ offset: 4, anchor: 7 }, 'start', 6);
  expect(selectionOf(caret)).toEqual({ start: 6, end: 7 });
  caret = dragHandle(caret, 'start', 9);
  // This second step needs the kept handles: taken from the selection 7 to 9 alone, a start moved
  // to 10 would give 9 to 10.
  caret = dragHandle(caret, 'start', 10);
  expect(selectionOf(caret)).toEqual({ start: 7, end: 10 });
});
