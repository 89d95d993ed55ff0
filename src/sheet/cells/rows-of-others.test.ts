import { expect, test } from 'vitest';
import { isSorted } from './rows-of-others';
import type { SeenCell } from './seen-texts';

/** One letter for the text of each cell, and a line for each row. A dot is a blank cell. */
const read = (picture: string): SeenCell[] =>
  picture.split(' ').flatMap((line, row) =>
    [...line].map((letter, column) => ({
      ...{ column, row },
      look: letter === '.' ? undefined : letter.charCodeAt(0),
    })),
  );

test.each([
  ['sorted a table', 'ax by cx ..', 'cx by ax ..', true],
  ['sorted names behind others that are all the same', 'ox oy oz ..', 'oz oy ox ..', true],
  ['sorted a long table, of which one sees the start', 'a1 b2 c3 d4', 'p7 q2 r8 s9', true],
  ['put a row in', 'ax by cz d.', '.. ax by cz', false],
  ['taken rows out', 'ax by cz dw', 'cz dw ev fu', false],
  ['put a column in', 'ax by cz ..', '.ax .by .cz ...', false],
  ['changed what figures are calculated from', 'a1 b2 c3 d4', 'a5 b6 c7 d8', false],
  ['cleared cells', 'ax by cz ..', '.x .y .z ..', false],
  ['made names bold', 'ax by cz ..', 'Ax By Cz ..', false],
])('the picture tells sorting from all else: others have %s', (_what, before, now, result) => {
  expect(isSorted(read(before), read(now))).toBe(result);
});
