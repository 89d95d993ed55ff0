import type { TileCoordData } from '../base/tile-coords';

/**
 * Divides tiles into requests: runs of neighbours in one row, with what stands below them in the next rows. What is
 * left over opens further groups. Each group, and the order of all, goes from the top down and from left to right.
 */
export function groupTiles(tiles: readonly TileCoordData[], tileSize: number): TileCoordData[][] {
  let queue = [...tiles].sort((a, b) => a.y - b.y || a.x - b.x);
  const groups: TileCoordData[][] = [];
  while (queue.length > 0) {
    const { group, rest } = takeGroup(queue, tileSize);
    groups.push(group);
    queue = rest;
  }
  return groups;
}

function takeGroup([first, ...queue]: TileCoordData[], tileSize: number) {
  const group = [first!];
  const rest: TileCoordData[] = [];
  // The last column of the group, and the row that it has come to.
  let { x, y } = first!;
  let isRowOpen = true;
  let hasHole = false;
  for (const tile of queue) {
    if (!hasHole && tile.y === y + tileSize) {
      y = tile.y;
      isRowOpen = false;
    }
    if (isRowOpen && tile.y === y && tile.x === x + tileSize) {
      x = tile.x;
      group.push(tile);
    } else if (!isRowOpen && tile.y <= y && tile.x <= x) {
      group.push(tile);
    } else {
      if (!isRowOpen) hasHole = true;
      isRowOpen = false;
      rest.push(tile);
    }
  }
  return { group, rest };
}
