/*
 * Reads pixels back from the canvas to check that marks cover the text range of a comment, and
 * nothing beside it, before and during a zoom.
 */
import { expect, test } from 'vitest';
import { Point } from '../base/geometry';
import { describe, openTestComments } from './test-comments';

test('the marks stay on their text while two fingers zoom', () => {
  const { map, layer } = openTestComments([describe('1', { textRange: '1500, 3000, 1200, 300' })]);
  const { painter } = layer;
  map.setZoom(10);
  const { context } = painter.tilesSection!;
  /** Whether there is colour at a place of the document, in CSS pixels. */
  const isMarked = (x: number, y: number): boolean => {
    const { origin, scale } = painter.paneFrames()[0]!;
    const place = [(x - origin.x) * scale, (y - origin.y) * scale] as const;
    const [red = 0, green = 0, blue = 0] = context.getImageData(...place, 1, 1).data;
    // White, black and grey have equal channels and give 0, so only a tint counts.
    return Math.max(red, green, blue) - Math.min(red, green, blue) > 9;
  };
  // At 15 twips to a CSS pixel, the range spans x 100 to 180 and y 200 to 220.
  const look = (): boolean[] => [
    isMarked(102, 202),
    isMarked(178, 218),
    isMarked(95, 210),
    isMarked(185, 210),
  ];
  const onText = [true, true, false, false];
  expect(look()).toEqual(onText);
  for (const zoom of [12, 7]) {
    painter.zoomStep(zoom, layer.twipsToLatLng(new Point(1500, 3000)));
    expect(look()).toEqual(onText);
  }
});
