/*
 * Turns lists of sent messages into the Tabs and arrow keys that lead on from where a line of
 * cells began, then turns such steps into the arrow keys back. The messages are plain strings
 * shared by the cases, so steps are compared by their text. The first table starts each case with
 * an empty line, so only its own actions count.
 */
import { expect, test } from 'vitest';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { messageToPress } from './cell-text';
import { keysToStart, lineAfter } from './line-of-cells';

const tab = messageToPress(VYNKey.TAB);
const back = messageToPress(VYNKey.TAB | VYNModifier.SHIFT);
const enter = 'key type=input char=13 key=1280\n';
const newLine = messageToPress(VYNKey.RETURN | VYNModifier.CTRL);
const remove = messageToPress(VYNKey.DELETE);
const left = messageToPress(VYNKey.LEFT);
const letter = 'textinput id=0 text=a';
const click = 'mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0';
/**
 * After `=SUM(`, the click and the arrow key are no steps; `)` completes the formula, so a Tab
 * behind it counts again.
 */
const formula = ['textinput id=0 text=%3DSUM(', click, left, 'textinput id=0 text=)'];

test.each([
  ['only Tabs are taken again', [letter, newLine, letter, tab, remove, tab, back, letter], [tab, tab, back]],
  ['it may have begun on the way', [tab, letter, enter, letter, tab], [tab]],
  ['also after a click', [click, tab, letter], [tab]],
  ['also while one points at cells for a formula', [tab, ...formula, tab], [tab, tab]],
  ['a click ends it', [tab, letter, click, letter], []],
  ['Enter ends it', [tab, letter, enter], []],
  ['one may come back to it', [left, tab, left, letter], [tab, left]],
  ['but not from far away', [tab, ...Array.from({ length: 20 }, () => left)], []],
])('the line of cells that one is in: %s', (_case, actions, line) => {
  expect(lineAfter({ start: { line: [] }, actions })).toEqual(line);
});

test('a line goes on from where it began', () => {
  expect(lineAfter({ start: { line: [tab] }, actions: [letter, tab] })).toEqual([tab, tab]);
});

test.each([
  [false, VYNKey.LEFT, VYNKey.RIGHT],
  [true, VYNKey.RIGHT, VYNKey.LEFT],
])(
  'arrow keys lead back to its start, also from right to left (%s)',
  (isRightToLeft, afterTab, afterBack) => {
    const down = messageToPress(VYNKey.DOWN);
    // The last step is undone first: with `false`, Down, Tab back and Tab give Up, Right and Left.
    expect(keysToStart([tab, back, down], isRightToLeft)).toEqual([VYNKey.UP, afterBack, afterTab]);
  },
);
