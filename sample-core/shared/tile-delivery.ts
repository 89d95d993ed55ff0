import { setTimeout as wait } from 'node:timers/promises';
import type { Disturbances } from '../control-client';
import type { Tile } from './tile';

/** Images are compressed on as many threads as Node.js has for such work. */
const mostAtOnce = 4;

/** What is on its way cannot be taken back when the user scrolls on. This many fill a large screen. */
const mostOnTheWay = 100;

interface Recipient {
  send(tile: Tile, image: Buffer): void;
  /** All that has changed is on its way. */
  onChangesTaken(): void;
}

/** Paints the tiles that one page needs, several at a time, and sends them in order, as fast as the page takes them. */
export class TileDelivery {
  /** What the user looks at and has changed. It goes first. */
  private readonly changed = new Map<string, Tile>();
  private readonly asked = new Map<string, Tile>();
  private paintingCount = 0;
  /** Begun, and not yet confirmed by the page. */
  private onTheWayCount = 0;
  private lastFrame: Promise<void> = Promise.resolve();
  private cancelCount = 0;

  constructor(
    private readonly paint: (tile: Tile) => Promise<Buffer>,
    private readonly recipient: Recipient,
    private readonly disturbances: Disturbances,
  ) {}

  get hasChanges(): boolean {
    return this.changed.size > 0;
  }

  /** A tile that waits already is not painted twice. */
  request(tiles: Tile[]): void {
    for (const tile of tiles) {
      const key = keyOf(tile);
      if (!this.changed.has(key)) this.asked.set(key, tile);
    }
    this.goOnSoon();
  }

  renew(tiles: Tile[]): void {
    for (const tile of tiles) {
      const key = keyOf(tile);
      this.asked.delete(key);
      this.changed.set(key, tile);
    }
    this.goOnSoon();
  }

  /** The page has taken in a tile. */
  confirm(): void {
    this.onTheWayCount = Math.max(0, this.onTheWayCount - 1);
    this.goOn();
  }

  /** A page that nobody looks at takes tiles in, but tells us nothing. */
  confirmAll(): void {
    this.onTheWayCount = this.paintingCount;
    this.goOn();
  }

  /** The page shows something else now. Its thumbnails stay. */
  cancel(): void {
    this.cancelCount += 1;
    this.changed.clear();
    for (const [key, tile] of this.asked) if (tile.previewId === undefined) this.asked.delete(key);
  }

  /** Painting comes after all messages of this turn: the caret should not wait for it. */
  private goOnSoon(): void {
    queueMicrotask(() => this.goOn());
  }

  private goOn(): void {
    while (this.paintingCount < mostAtOnce && this.onTheWayCount < mostOnTheWay) {
      const tile = this.takeNext();
      if (!tile) return;
      this.paintingCount += 1;
      this.onTheWayCount += 1;
      this.lastFrame = this.deliver(tile, this.lastFrame, this.cancelCount);
    }
  }

  /** Waits for the frame before: else an older picture of a tile could replace a newer one. */
  private async deliver(tile: Tile, frameBefore: Promise<void>, cancelCount: number): Promise<void> {
    const image = await this.paint(tile).catch((error: unknown) =>
      console.error('A tile could not be painted:', error),
    );
    this.paintingCount -= 1;
    this.goOnSoon();
    if (this.disturbances.imageDelayMs > 0) await wait(this.disturbances.imageDelayMs);
    await frameBefore;
    if (image && (cancelCount === this.cancelCount || tile.previewId !== undefined))
      this.recipient.send(tile, image);
    else this.confirm();
  }

  private takeNext(): Tile | undefined {
    const isChange = this.hasChanges;
    const tiles = isChange ? this.changed : this.asked;
    const [next] = tiles;
    if (!next) return undefined;
    const [key, tile] = next;
    tiles.delete(key);
    if (isChange && !this.hasChanges) this.recipient.onChangesTaken();
    return tile;
  }
}

function keyOf({ part, x, y, widthTwips, heightTwips, widthPixels, heightPixels, previewId }: Tile): string {
  return [part, x, y, widthTwips, heightTwips, widthPixels, heightPixels, previewId].join(':');
}
