import { whenIdle } from '../base/when-idle';
import type { DecodedImage } from '../channel/incoming-message';
import type { Tile } from './tile';
import { TilePicture } from './tile-picture';

/** 64 MB of decoded pictures; large displays need more. */
const fewestSharp = 256;
const mostBytes = 128 * 1024 * 1024;
/** New tiles wait until these are small. */
const mostAtOnce = 16;

/**
 * Bounds the memory that tiles take: the pictures near the view and those used last are sharp, the others small, and
 * the oldest of these go altogether. They can be asked for again.
 */
export class TileMemory {
  // Both begin with what was used longest ago.
  private readonly sharp = new Set<Tile>();
  private readonly small = new Set<Tile>();
  /** The keys of tiles, some of which may still be on their way. */
  private near: ReadonlySet<string> = new Set();
  private bytes = 0;
  private isWaitingToTidy = false;

  constructor(
    private readonly onSharp: (tile: Tile) => void,
    private readonly drop: (tile: Tile) => void,
    private readonly limits = { fewestSharp, mostBytes },
  ) {}

  keep(tile: Tile, image: DecodedImage): void {
    this.forget(tile);
    tile.picture = new TilePicture(image, () => this.onSharp(tile));
    this.bytes += tile.picture.smallestBytes;
    this.sharp.add(tile);
    this.tidy();
  }

  forget(tile: Tile): void {
    if (!tile.picture) return;
    this.sharp.delete(tile);
    this.small.delete(tile);
    this.bytes -= tile.picture.smallestBytes;
    tile.picture.close();
    tile.picture = undefined;
  }

  setNear(keys: ReadonlySet<string>, tiles: readonly Tile[]): void {
    this.near = keys;
    for (const tile of tiles) {
      if (!this.small.delete(tile)) continue;
      this.sharp.add(tile);
      tile.picture!.setSharp(true);
    }
    this.tidy();
  }

  /** While the document moves, the browser has better things to do than making pictures small. */
  private tidy(): void {
    if (this.sharp.size > 2 * this.mostSharp) this.makeSmall();
    if (this.sharp.size > this.mostSharp && !this.isWaitingToTidy) {
      this.isWaitingToTidy = true;
      whenIdle(() => {
        this.isWaitingToTidy = false;
        this.makeSmall();
        this.tidy();
      });
    }
    this.dropOldest();
  }

  private get mostSharp(): number {
    return Math.max(this.limits.fewestSharp, this.near.size + 1);
  }

  private makeSmall(): void {
    let count = 0;
    for (const tile of this.sharp) {
      if (this.sharp.size <= this.mostSharp || count === mostAtOnce) break;
      this.sharp.delete(tile);
      if (this.near.has(tile.key)) {
        // It stays sharp and moves to the end, where this loop would meet it again.
        this.sharp.add(tile);
      } else {
        this.small.add(tile);
        tile.picture!.setSharp(false);
        count += 1;
      }
    }
  }

  private dropOldest(): void {
    for (const tile of this.small) {
      if (this.bytes <= this.limits.mostBytes) break;
      this.drop(tile);
    }
  }
}
