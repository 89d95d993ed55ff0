import { expect, test } from 'vitest';
import { placeThreads } from './placing';

test.each([
  ['each follows the one before', [100, 105, 110], -1, [100, 160, 220]],
  ['the selected one is exactly at its place', [100, 120, 130], 1, [60, 120, 180]],
  ['even above the first gap', [5, 300], 0, [5, 300]],
  ['unless those before it would leave the document', [0, 5, 200], 1, [0, 60, 200]],
  ['others keep theirs if there is room', [10, 200, 400], 1, [10, 200, 400]],
])('%s', (_, anchors, selected, tops) => {
  const threads = anchors.map((anchorY) => ({ anchorY, height: 50 }));
  expect(placeThreads(threads, 10, selected)).toEqual(tops);
});
