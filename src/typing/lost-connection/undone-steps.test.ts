/*
 * Spells user actions as short strings of signs and checks what becomes of the Undo and Redo steps
 * among them. Both input and expected output go through the same translation, so each row compares
 * whole message lists. One half covers steps that may or may not have arrived, the other an Undo
 * that would reach too far back.
 */
import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import { keyOf } from './typed-text';
import { findUndoneSteps, withoutOlderSteps } from './undone-steps';

/**
 * The Redo must match the tested constant exactly, since any other step counts as an Undo.
 */
const signs = new Map([
  ['↶', 'vyn .vyn:Undo'],
  ['↷', 'vyn .vyn:Redo'],
  ['*', 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0'],
]);

const type = (keys: string): string[] =>
  [...keys].map((key) => signs.get(key) ?? `textinput id=0 text=${key}`);

/** "|" stands between what has arrived and what may not have. */
function actionsOf(keys: string) {
  const [arrived = '', uncertain = ''] = keys.split('|');
  return { arrived: type(arrived), uncertain: type(uncertain) };
}

// In the first row, two Undos after the "a" need two Redos, and all four steps are then taken
// again.
test.each([
  ['the last steps are taken once more from their beginning', 'a↶↶↷|↷', '↷↷', 'a|', '↶↶↷↷'],
  ['also behind letters that may not have arrived', 'a|b↶', '↷', 'a|b', '↶'],
  ['steps there and back are as good as none', 'a↶|↷b', '↷', 'a|b', ''],
  ['what was undone long before is back with them', 'a|↶↷↷b', '↷↷', 'a|b', ''],
  ['unless they have moved the caret', 'a*|↶↷b', '↷', 'a*|↶↷b', ''],
  ['what one has undone and written over stays undone', 'a|↶b', '', 'a|↶b', ''],
  ['so does what the core is known to have', 'a↶↶|', '', 'a↶↶|', ''],
])('%s', (_what, keys, redos, left, again) => {
  expect(findUndoneSteps(actionsOf(keys), Infinity)).toEqual({
    redos: type(redos),
    actions: actionsOf(left),
    again: type(again),
  });
});

test('what was undone before another command stays undone, since that may have left nothing to redo', () => {
  // With 1, only the last of three actions counts, so one Redo is enough and the earlier Undo
  // stays among the arrived.
  expect(findUndoneSteps(actionsOf('a↶|↶'), 1)).toEqual({
    redos: type('↷'),
    actions: actionsOf('a↶|'),
    again: type('↶'),
  });
});

test('what has arrived is undone once more when all before it is written again, which leaves nothing to redo', () => {
  expect(findUndoneSteps(actionsOf('ab↶↶|'), Infinity, true)).toEqual({
    redos: type('↷↷'),
    actions: actionsOf('ab|'),
    again: type('↶↶'),
  });
});

// In the last row, the second and third Undo find nothing done, and each takes one later Redo with
// it.
test.each([
  ['a word may go at once', 'ab↶↶c', 'ab↶c'],
  ['two of them are two steps', 'a*b↶↶↶', 'a*b↶↶'],
  ['what is back can be undone again', 'a↶↷↶↶', 'a↶↷↶'],
  ['a Redo is for the last one', 'a↶↶↷↶↷↷', 'a↶↷'],
])('an Undo that would take back something older is left out: %s', (_what, keys, left) => {
  expect(withoutOlderSteps(type(keys))).toEqual(type(left));
});

test('where one may have closed a text, no double click selects a word in it', () => {
  const [first, second] = [1, 2].map((count) => `mouse type=buttondown x=0 y=0 count=${count} `);
  // The lone Undo is dropped, and Escape goes before the first click.
  const messages = withoutOlderSteps([...type('↶'), first!, second!]);
  expect(messages.map((message) => keyOf(message))).toEqual([VYNKey.ESCAPE, 0, 0]);
});
