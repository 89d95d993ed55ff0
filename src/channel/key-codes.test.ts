import { expect, test } from 'vitest';
import { VYNKey } from './key-codes';

// The core knows keys by these numbers. The ends of each group give away a missing or misplaced name.
test.each([
  ['NUM0', 256],
  ['NUM9', 265],
  ['A', 512],
  ['Z', 537],
  ['F1', 768],
  ['F26', 793],
  ['DOWN', 1024],
  ['PAGEDOWN', 1031],
  ['RETURN', 1280],
  ['DECIMAL', 1309],
  ['QUOTERIGHT', 1318],
  ['DELETE_TO_BEGIN_OF_LINE', 1536],
  ['SELECT_ALL', 1557],
  ['SELECT_TO_END_OF_PARAGRAPH', 1565],
] as const)('the core knows the key %s as %i', (name, code) => {
  expect(VYNKey[name]).toBe(code);
});
