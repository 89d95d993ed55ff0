import { expect, test } from 'vitest';
import { isSorted } from './rows-of-others';
import type { SeenTexts } from './seen-texts';

/** One letter for the text of each cell, and a word for each row. A dot is a blank cell, or a figure. */
const read = (picture: string): SeenTexts => {
  const lines = picture.split(' ');
  return lines.flatMap((line, row) =>
    [...line].filter((letter) => letter !== '.').map((letter) => ({ row, look: letter.charCodeAt(0) })),
  );
};

test.each([
  ['sorted a table', 'ax by cx ..', 'cx by ax ..', true],
  ['sorted names behind others that are all the same', 'ox oy oz ..', 'oz oy ox ..', true],
  ['put a row in', 'ax by cz d.', '.. ax by cz', false],
  ['taken rows out', 'ax by cz dw', 'cz dw ev fu', false],
  ['put a column in', 'ax by cz ..', '.ax .by .cz ...', false],
  ['cleared cells', 'ax by cz ..', '.x .y .z ..', false],
  ['made names bold', 'ax by cz ..', 'Ax By Cz ..', false],
])('the picture tells sorting from all else: others have %s', (_what, before, now, result) => {
  expect(isSorted(read(before), read(now))).toBe(result);
});
