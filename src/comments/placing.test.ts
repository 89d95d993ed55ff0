/*
 * Checks the tops of threads that are all 50 high with a gap of 10, so that close neighbours end
 * up 60 apart.
 */
import { expect, test } from 'vitest';
import { placeThreads } from './placing';

// In the second row, 120 stays, the first moves up to 120 - 10 - 50 = 60.
test.each([
  ['each follows the one before', [100, 105, 110], -1, [100, 160, 220]],
  ['the selected one is exactly at its place', [100, 120, 130], 1, [60, 120, 180]],
  ['even above the first gap', [5, 300], 0, [5, 300]],
  [
    'also where those before it would leave the document, and follow it',
    [0, 5, 10, 200],
    2,
    [70, 130, 10, 200],
  ],
  ['or some of them would', [0, 5, 70, 200], 2, [0, 130, 70, 200]],
  ['others keep theirs if there is room', [10, 200, 400], 1, [10, 200, 400]],
])('%s', (_, anchors, selected, tops) => {
  const threads = anchors.map((anchorY) => ({ anchorY, height: 50 }));
  expect(placeThreads(threads, 10, selected)).toEqual(tops);
});
