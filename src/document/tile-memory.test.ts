/*
 * Checks which pictures TileMemory keeps at full size, makes small or drops, read from the width
 * of each bitmap: 256, 64 or undefined. The limits are tiny, so that a few tiles exceed them.
 * Shrinking waits for an idle moment and a decoding, hence the polling.
 */
import { expect, test, vi } from 'vitest';
import { TileCoordData } from '../base/tile-coords';
import { createTestImage } from './test-tiles';
import { Tile } from './tile';
import { TileMemory } from './tile-memory';

async function fill(limits: { fewestSharp: number; mostBytes: number }, count: number) {
  const onSharp = vi.fn();
  const memory: TileMemory = new TileMemory(onSharp, (tile) => memory.forget(tile), limits);
  const tiles = Array.from({ length: count }, (_, row) => new Tile(new TileCoordData(0, row * 256, 10, 0)));
  for (const tile of tiles) memory.keep(tile, await createTestImage());
  return { memory, tiles, onSharp, widths: () => tiles.map(({ picture }) => picture?.bitmap.width) };
}

test('only the pictures used last stay sharp, and small ones stand in for the others until these are near', async () => {
  const { memory, tiles, widths, onSharp } = await fill({ fewestSharp: 2, mostBytes: Infinity }, 4);
  await expect.poll(widths).toEqual([64, 64, 256, 256]);

  const [first] = tiles;
  memory.setNear(new Set([first!.key]), [first!]);
  const canvas = new OffscreenCanvas(100, 100).getContext('2d')!;
  // Nothing has been awaited since setNear, so the full picture cannot have been decoded yet and
  // the small one is drawn.
  first!.draw(canvas as unknown as CanvasRenderingContext2D, { x: 128, y: 0, width: 100, height: 100 }, 0, 0);
  expect([...canvas.getImageData(50, 50, 1, 1).data]).toEqual([255, 0, 0, 255]);
  await expect.poll(widths).toEqual([256, 64, 64, 256]);
  expect(onSharp).toHaveBeenCalledExactlyOnceWith(first);
});

test('what is near stays sharp, however much comes after it', async () => {
  const { memory, tiles, widths } = await fill({ fewestSharp: 2, mostBytes: Infinity }, 3);
  await expect.poll(widths).toEqual([64, 256, 256]);
  // This tile is sharp already and stays the one used longest ago. When the first comes back as a
  // third, makeSmall passes over this one and shrinks the last.
  memory.setNear(new Set([tiles[1]!.key]), [tiles[1]!]);
  memory.keep(tiles[0]!, await createTestImage());
  await expect.poll(widths).toEqual([256, 256, 64]);
});

test('the oldest pictures go when all together are too large', async () => {
  // A small picture counts 16384 bytes plus its PNG, so three exceed 40000 and only two tiles
  // remain.
  const { widths } = await fill({ fewestSharp: 1, mostBytes: 40_000 }, 4);
  await expect.poll(widths).toEqual([undefined, undefined, 64, 256]);
});
