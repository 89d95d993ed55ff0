/*
 * Checks groupTiles against small drawings, whose letters give both the tiles that go in and the
 * groups that must come out.
 */
import { expect, test } from 'vitest';
import { TileCoordData } from '../base/tile-coords';
import { groupTiles } from './tile-groups';

// One line for each row of tiles; a letter stands for the group that the tile must end up in.
test.each([
  ['a row from left to right', ['aaaa']],
  ['a rectangle', ['.aa', '.aa']],
  ['what stands below a run, and then the rest', ['aa.b', 'aabb']],
  ['only the first run, once its row has a second one', ['aa.bb', 'bbbbb']],
  ['rows that begin further left', ['..aa', 'aaaa']],
  ['separate places', ['a...', '....', '..b.']],
])('groups %s', (_name, rows) => {
  const tiles = rows.flatMap((row, y) =>
    [...row].flatMap((group, x) => (group === '.' ? [] : [{ group, coords: tileAt(x, y) }])),
  );
  // A Set keeps the order of first appearance, so the groups are expected in the order of their
  // topmost, leftmost tiles.
  const expected = [...new Set(tiles.map(({ group }) => group))].map((group) =>
    tiles.filter((tile) => tile.group === group).map(({ coords }) => coords),
  );
  // Going in backwards, the tiles get their order only from the sorting in groupTiles.
  expect(groupTiles(tiles.map(({ coords }) => coords).reverse(), 256)).toEqual(expected);
});

function tileAt(column: number, row: number): TileCoordData {
  return new TileCoordData(column * 256, row * 256, 10, 0);
}
