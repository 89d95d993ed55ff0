/*
 * Checks how loose records from the core become typed ones, and what comes of missing or
 * incomplete places.
 */
import { expect, test } from 'vitest';
import { readChange, readComment } from './records';

test.each([
  [
    '10, 20, 30, 40; 50, 60, 70, 80',
    [
      [10, 20, 30, 40],
      [50, 60, 70, 80],
    ],
  ],
  ['-5, 6, 7, 8', [[5, 6, 7, 8]]],
  ['1, 2, 3', []],
  ['', []],
  [undefined, []],
])('reads "%s" as rectangles', (text, rectangles) => {
  // No other place is given here, as `readComment` would otherwise fall back on the anchor, marker
  // or cell.
  expect(readComment({ id: 1, textRange: text }).rectanglesOriginal).toEqual(rectangles);
});

// The text 'false' would count as true if it were merely tested for being there.
test('ids may be numbers, and a comment without a parent begins a thread', () => {
  const comment = readComment({ id: 7, text: 'Why?', resolved: 'false', anchorPos: '1, 2, 0, 4' });
  expect(comment).toMatchObject({ id: '7', parent: '0', resolved: false, anchorPos: [1, 2, 0, 4] });
});

test('a change has the id of its index, and without a place it is none', () => {
  const change = { index: 7, comment: 'Really?', textRange: '1, 2, 3, 4' };
  expect(readChange(change)).toMatchObject({ id: 'change-7', text: 'Really?', change: { index: 7 } });
  expect(readChange({ ...change, textRange: '' })).toBeUndefined();
});
