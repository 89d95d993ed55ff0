/*
 * Plays seeded random mixtures of scrolling, zooming, changes by others and lost messages, and
 * checks that the view ends up complete and current. FarCore takes the page's messages from the
 * socket, hears them after a delay, paints its queue one by one and sends each tile back after
 * another delay. All delays run on the fake clock that wait moves on. A picture is judged by the
 * number of changes made before its painting began.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Bounds } from '../base/geometry';
import type { DecodedImage } from '../channel/incoming-message';
import type { TestDocument } from './test-document';
import { createTestImage, openRestingDocument, tileMessage } from './test-tiles';

const wayMs = 40;
const paintingMs = 20;

interface Tile {
  column: number;
  row: number;
  side: number;
}

/** Paints one tile at a time, far away: what it says and hears is always a little out of date. */
class FarCore {
  /**
   * While false, messages from the page are taken from the socket and lost, but those to the page
   * still arrive.
   */
  isHeeded = true;
  private readonly changes: Bounds[] = [];
  /**
   * A Map keeps the order of insertion and so serves as the queue. Asking again for a waiting tile
   * does not move it.
   */
  private readonly asked = new Map<string, Tile>();
  private view = new Bounds([0, 0], [13500, 7500]);
  private side = 3840;
  private cancelCount = 0;
  private isPainting = false;
  /** How many changes the picture of each tile shows, by its key. */
  private readonly shown = new Map<string, number>();

  constructor(
    private readonly page: TestDocument,
    private readonly image: DecodedImage,
  ) {}

  /** Somebody else writes there. */
  change(x: number, y: number, width: number, height: number): void {
    const area = new Bounds([x, y], [x + width, y + height]);
    this.changes.push(area);
    this.tell(`invalidatetiles: part=0 x=${x} y=${y} width=${width} height=${height}`);
    // The core repaints by itself only what it believes to be in view, which may be out of date.
    // The page must ask for other tiles.
    for (const tile of this.tilesIn(this.view)) if (this.areaOf(tile).intersects(area)) this.ask(tile);
  }

  /** Lets time go by. */
  wait(durationMs: number): void {
    // Time goes in whole steps of 10 ms, so 95 lets 100 pass and 0 none.
    for (let passedMs = 0; passedMs < durationMs; passedMs += 10) {
      for (const message of this.page.socket.take())
        if (this.isHeeded) setTimeout(() => this.hear(message), wayMs);
      vi.advanceTimersByTime(10);
    }
  }

  /** What the user sees and should not. */
  findFaults(): string[] {
    const { map, layer } = this.page;
    const { min, max } = map.getPixelBoundsCore();
    const area = new Bounds(layer.corePixelsToTwips(min), layer.corePixelsToTwips(max));
    return this.tilesIn(area).flatMap((tile) => {
      const key = `${tile.column * 256}:${tile.row * 256}:${map.getZoom()}:0`;
      if (!layer.tileStore.tiles.get(key)?.loaded) return [`${key} is missing`];
      return this.shown.get(key)! < this.lastChangeOf(tile) ? [`${key} is old`] : [];
    });
  }

  private hear(message: string): void {
    // The space in front makes the whole name match: width is not found within tiletwipwidth.
    const numbers = (name: string): number[] =>
      new RegExp(` ${name}=(\\S+)`).exec(message)![1]!.split(',').map(Number);
    const number = (name: string): number => numbers(name)[0]!;
    if (message.startsWith('clientvisiblearea')) {
      const [x, y] = [number('x'), number('y')];
      this.view = new Bounds([x, y], [x + number('width'), y + number('height')]);
    } else if (message.startsWith('clientzoom')) this.side = number('tiletwipwidth');
    else if (message === 'canceltiles') {
      // Emptying the queue does not reach the tile being painted. The new count keeps that one
      // from being sent.
      this.cancelCount += 1;
      this.asked.clear();
    } else if (message.startsWith('tilecombine')) {
      const side = number('tilewidth');
      const rows = numbers('tileposy');
      for (const [i, x] of numbers('tileposx').entries())
        this.ask({ column: x / side, row: rows[i]! / side, side });
    }
  }

  private tell(message: string, onArrival?: () => void): void {
    setTimeout(() => {
      this.page.layer.onMessage(message, onArrival && this.image);
      // Noted on arrival and not on sending, so that findFaults judges what the page really has.
      onArrival?.();
    }, wayMs);
  }

  private ask(tile: Tile): void {
    this.asked.set(Object.values(tile).join(), tile);
    this.paint();
  }

  private paint(): void {
    const [next] = this.asked;
    if (!next || this.isPainting) return;
    const [key, tile] = next;
    // Removed before the painting starts, so that a change in the meantime can queue the same tile
    // again.
    this.asked.delete(key);
    this.isPainting = true;
    const { cancelCount } = this;
    // Changes during the painting are not in the picture, so the count is taken at its start.
    const changeCount = this.changes.length;
    setTimeout(() => {
      this.isPainting = false;
      if (cancelCount === this.cancelCount) this.send(tile, changeCount);
      this.paint();
    }, paintingMs);
  }

  private send({ column, row, side }: Tile, changeCount: number): void {
    // Each level divides the side by 1.2: 3840 twips belong to level 10, and 3200 to 11. Rounding
    // removes the error of the logarithms.
    const zoom = Math.round(10 - Math.log(side / 3840) / Math.log(1.2));
    this.tell(tileMessage(column, row, side), () =>
      this.shown.set(`${column * 256}:${row * 256}:${zoom}:0`, changeCount),
    );
  }

  private tilesIn(area: Bounds): Tile[] {
    const { side } = this;
    const tiles: Tile[] = [];
    for (let row = 0; row * side < 30000; row += 1)
      for (let column = 0; column * side < 15000; column += 1) tiles.push({ column, row, side });
    return tiles.filter((tile) => this.areaOf(tile).intersects(area));
  }

  private areaOf({ column, row, side }: Tile): Bounds {
    return new Bounds([column * side, row * side], [(column + 1) * side, (row + 1) * side]);
  }

  private lastChangeOf(tile: Tile): number {
    // One more than the index, to compare with a count: if the second of three changes was the
    // last to touch the tile, this gives 2. Without any, -1 becomes 0.
    return this.changes.findLastIndex((area) => area.intersects(this.areaOf(tile))) + 1;
  }
}

afterEach(() => {
  vi.useRealTimers();
});

/** The same numbers from 0 to `end` each time. */
function createDice(seed: number): (end: number) => number {
  let state = seed;
  return (end) => {
    // The product stays far below the largest exact integer, so a seed repeats its series exactly.
    // A state of 0 would never change, hence seeds from 1.
    state = (state * 48271) % 2147483647;
    return state % end;
  };
}

test.each(Array.from({ length: 20 }, (_, i) => i + 1))(
  'whatever the user and others do at the same time, no tile stays missing or old (%i)',
  async (seed) => {
    const page = await openRestingDocument();
    const { map, layer } = page;
    // All tiles share this one image, so closing the picture of one must not take it from the
    // others.
    const core = new FarCore(page, Object.assign(await createTestImage(), { close() {} }));
    layer.requestNewTiles();
    const dice = createDice(seed);
    const deeds = [
      () => core.change(dice(12000), dice(28000), dice(4000), dice(500)),
      () => core.change(0, dice(28000), 15000, 30000),
      () => map.scrollTop(dice(1500)),
      () => map.scrollTop(dice(300)),
      () => map.setZoom(9 + dice(3)),
      // Meanwhile the page fetches what lies around the view.
      () => core.wait(5700 + dice(200)),
      () => (core.isHeeded = map.connection.active = dice(2) === 0),
    ];
    for (let count = 0; count < 60; count += 1) {
      deeds[dice(deeds.length)]!();
      // Mostly shorter than the 100 ms that a request, its painting and the answer take, so deeds
      // overtake messages on their way.
      core.wait(dice(100));
    }
    core.isHeeded = map.connection.active = true;
    // Leaves room for the idle wait of 5750 ms and several ticks after it, with the connection
    // back.
    core.wait(12_000);
    expect(core.findFaults()).toEqual([]);
  },
);
