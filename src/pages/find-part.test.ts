import { expect, test } from 'vitest';
import { findParts } from './find-part';

/** The parts are a, b and c, and what we know of them is in this order afterwards. Nobody knows capitals yet. */
test.each([
  ['others put one in', 'aXbc', 'a-bc'],
  ['others take one out', 'ac', 'ac'],
  ['they move', 'cab', 'cab'],
  ['one is renamed', 'aXc', 'abc'],
])('when %s, what we know of each part stays its own', (_what, names, expected) => {
  const known = names.replace(/./g, '-').split('');
  const partNow = findParts([...'abc'], [...names])!;
  for (const [part, name] of [...'abc'].entries()) known[partNow(part) ?? -1] = name;
  expect(known.join('')).toBe(expected);
});
