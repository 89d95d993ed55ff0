/*
 * Checks which actions `repeatable` keeps for a second run, and how it restores what a cell held
 * before F2 opened it.
 */
import { expect, test } from 'vitest';
import { repeatable } from './cell-journey';
import { withHeldText } from './held-text';

test('nothing is done twice that would then mean something else', () => {
  const undo = 'vyn .vyn:Undo';
  const bold = `key type=input char=0 key=${0x2000 | 0x201}\n`;
  const letter = 'textinput id=0 text=a';
  // The first undo has no typing before it and would take back something older; the last follows
  // the letter.
  expect(repeatable([undo, bold, letter, 'textinput id=4 text=secret', undo])).toEqual([letter, undo]);
});

test('what is typed in an open cell goes on in what that held before', () => {
  const f2 = 'key type=input char=0 key=769\n';
  const escape = 'key type=input char=0 key=1281\n';
  const remove = 'removetextcontext id=0 before=0 after=1';
  const letter = 'textinput id=0 text=a';
  const actions = ['=1', '', undefined].flatMap((held) => [withHeldText(f2, held), letter]);
  const again = repeatable(actions);
  // Held `=1` is typed anew after Escape, an empty cell gets a deletion instead; the two entries
  // from `undefined` are not compared.
  expect(again.slice(0, -2)).toEqual([
    escape,
    'textinput id=0 text=%3D1',
    f2,
    letter,
    escape,
    remove,
    f2,
    letter,
  ]);
  const words = 'textinput id=0 text=he%20held%20it';
  expect(repeatable([withHeldText(f2, 'he held it')])).toEqual([escape, words, f2]);
});
