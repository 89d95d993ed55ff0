/*
 * Types a plus and a 2 into a formula, and checks what stands on each side of the caret, whatever
 * the core has told by then.
 */
import { expect, test } from 'vitest';
import { WrittenFormula } from './written-formula';

test.each([
  ['what has not arrived is added', '=1', '=1+', '=1+2|'],
  ['none of it may have been told', '=1', '=1', '=1+2|'],
  ['it was typed in the middle', '=1*3', '=1+*3', '=1+2|*3'],
  ['the core has made something else of it', '=1', '=SUM(1+', '=SUM(1+|'],
])('the text of a formula when the connection goes: %s', (_case, before, told, expected) => {
  const written = new WrittenFormula();
  for (const typed of [
    'textinput id=9 text=%2B',
    'windowkey id=9 type=up char=0 key=5',
    'textinput id=9 text=2',
  ])
    written.note(typed, before);
  // For "=1+*3", the split is found behind "=1", and "+2" goes in there.
  const text = written.complete(told);
  expect(`${text.before}|${text.behind}`).toBe(expected);
});
