import { expect, test } from 'vitest';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import { renumberTiles } from './renumber-tiles';

/** The parts are a, b and c, and their pictures are in this order afterwards. Capitals are names that nobody knows yet. */
test.each([
  ['others put one in', 'aXbc', 'a-bc'],
  ['others take one out', 'ac', 'ac'],
  ['they move', 'cab', 'cab'],
  ['one is renamed', 'aXc', 'abc'],
])('when %s, each part keeps its picture', (_what, names, expected) => {
  const pictures = names.replace(/./g, '-').split('');
  const renumberParts = (partNow: (part: number) => number | undefined): void => {
    for (const [part, picture] of [...'abc'].entries()) pictures[partNow(part) ?? -1] = picture;
  };
  renumberTiles({ tileRequests: { renumberParts } } as CanvasTileLayer, [...'abc'], [...names]);
  expect(pictures.join('')).toBe(expected);
});
