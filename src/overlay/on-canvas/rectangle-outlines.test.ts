/*
 * Checks how rectangles are merged into outlines, first with examples written as strings of
 * corners and then by comparing the fast way of moving corners together with a plain one on
 * generated input. Corners less than 20 apart on an axis count as one, which explains the
 * distances chosen here.
 */
import { expect, test } from 'vitest';
import { Bounds, type Rectangle } from '../../base/geometry';
import { outlineRectangles, type Corners } from './rectangle-outlines';

const cornersOf = ([x, y, width, height]: Rectangle): Corners =>
  new Bounds([x, y], [x + width, y + height]).getPointArray();

function outlinesOf(...rectangles: Rectangle[]): string[] {
  // Corners are passed through unconverted, so the expected numbers are in the same unit as the
  // rectangles.
  const pointSet = outlineRectangles(rectangles.map(cornersOf), (corner) => corner);
  return pointSet.getSetArray()!.map((ring) =>
    ring
      .getPointArray()!
      .map(({ x, y }) => `${x},${y}`)
      .join(' '),
  );
}

// A ring repeats its first corner at the end. With a gap of 19 the second rectangle's left side
// moves from 119 to 100 and the two merge; a gap of 20 is just too wide. Corners that occur twice
// cancel out, so a doubled rectangle leaves nothing.
test.each<[name: string, rectangles: Rectangle[], outlines: string[]]>([
  ['one rectangle', [[0, 0, 100, 10]], ['0,0 0,10 100,10 100,0 0,0']],
  [
    'two lines of text',
    [
      [0, 0, 100, 300],
      [0, 300, 60, 300],
    ],
    ['0,0 0,600 60,600 60,300 100,300 100,0 0,0'],
  ],
  [
    'neighbours with a gap of less than a point',
    [
      [0, 0, 100, 100],
      [119, 0, 100, 100],
    ],
    ['0,0 0,100 219,100 219,0 0,0'],
  ],
  [
    'neighbours with a larger gap, the last one first',
    [
      [120, 0, 100, 100],
      [0, 0, 100, 100],
    ],
    ['0,0 0,100 100,100 100,0 0,0', '120,0 120,100 220,100 220,0 120,0'],
  ],
  [
    'a frame around a hole',
    [
      [0, 0, 300, 100],
      [0, 200, 300, 100],
      [0, 100, 100, 100],
      [200, 100, 100, 100],
    ],
    ['0,0 0,300 300,300 300,0 0,0', '100,100 100,200 200,200 200,100 100,100'],
  ],
  [
    'the same rectangle twice',
    [
      [0, 0, 100, 100],
      [0, 0, 100, 100],
    ],
    [],
  ],
  ['nothing', [], []],
])('finds the outlines of %s', (_name, rectangles, outlines) => {
  expect(outlinesOf(...rectangles)).toEqual(outlines);
});

test('moves corners together exactly as if each rectangle were compared with all later ones', () => {
  // A fixed seed yields the same rectangles in each run, so a failure can be repeated.
  let seed = 7;
  const random = (limit: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  for (let round = 0; round < 50; round += 1) {
    const rectangles = Array.from({ length: 12 }, (): Corners =>
      cornersOf([random(150), random(150), random(60), random(60)]),
    );
    // Copied first, because `outlineRectangles` moves the corners it is given.
    const expected = rectangles.map((corners) => corners.map((corner) => corner.clone()));
    for (const [i, sources] of expected.entries())
      for (const corners of expected.slice(i + 1))
        for (const source of sources)
          for (const corner of corners) {
            // Order matters: a corner that was moved is compared at its new place with the next
            // source.
            if (Math.abs(source.x - corner.x) < 20) corner.x = source.x;
            if (Math.abs(source.y - corner.y) < 20) corner.y = source.y;
          }
    outlineRectangles(rectangles, (corner) => corner);
    expect(rectangles).toEqual(expected);
  }
});
