/*
 * Checks the arithmetic of a single scroll axis, without a canvas or a map. Every table row
 * overrides a few fields of the common `view`, so a row shows just what its case depends on.
 */
import { expect, test } from 'vitest';
import { placeScrollBar, scrollRange } from './scroll-bar-geometry';

const view = {
  documentLength: 4000,
  documentStart: 0,
  start: 0,
  length: 1000,
  frozenLength: 0,
  isSheet: false,
};

test.each([
  ['a longer document', { documentLength: 4000 }, [0, 3000]],
  ['one that just fits', { documentLength: 1000 }, [0, 0]],
  ['no shorter one, wherever it stands', { documentLength: 900, documentStart: -80 }, [-80, -80]],
  ['a shorter sheet, which stands at its start', { documentLength: 900, isSheet: true }, [0, 0]],
])('scrolls %s', (_name, changes, range) => {
  expect(scrollRange({ ...view, ...changes })).toEqual(range);
});

// In the first case a quarter of the document is in view, so the bar gets 250 of the 1000 pixels,
// less 6 of air at either end: 238.
test.each([
  ['shows which part is in view', {}, 1, { start: 6, length: 238, ratio: 4 }],
  ['follows the view', { documentStart: 3000 }, 1, { start: 756, length: 238, ratio: 4 }],
  ['fills its rail when all is in view', { documentLength: 1000 }, 1, { start: 6, length: 988, ratio: 1 }],
  ['begins below frozen rows', { start: 20, frozenLength: 200 }, 1, { start: 226, length: 148, ratio: 5 }],
  // 40 pixels are missing to the shortest bar, by which its way is shorter.
  ['stays long enough to grab', { documentLength: 25_000 }, 1, { start: 6, length: 68, ratio: 25_000 / 960 }],
  ['grows with the pixel ratio', {}, 2, { start: 12, length: 226, ratio: 4 }],
])('the bar %s', (_name, changes, pixelRatio, place) => {
  expect(placeScrollBar({ ...view, ...changes }, pixelRatio)).toMatchObject(place);
});

// With a length of 60, the bar would have to grow from 1 pixel to 80, which leaves it a way of 60
// - 79 = -19.
test.each([
  ['no document', { documentLength: 0 }],
  ['hardly any room', { length: 60 }],
])('there is no bar with %s', (_name, changes) => {
  expect(placeScrollBar({ ...view, ...changes }, 1)).toBeUndefined();
});
