import { setTimeout as wait } from 'node:timers/promises';
import type { Connection } from './connection';
import type { Disturbances } from './control-client';
import type { Request } from './protocol/request';
import type { Caret } from './text/caret';
import type { Rectangle, TextLayout } from './text/text-layout';
import { paintTile } from './text/text-painter';

export type Permission = 'edit' | 'view' | 'readonly';

/** How one page shows the document: what it sees, where its caret is, and what it already knows. */
export class View {
  caret: Caret = { offset: 0 };
  permission: Permission = 'edit';
  /** The newest key first. Content copied under the one before is still ours. */
  clipboardKeys: string[] = [];
  /** The content that the page put on its clipboard here, by type. */
  clipboard = new Map<string, Buffer>();

  /** Where pages fetch it from. */
  clipboardAddress = '';

  private connection: Connection | undefined;
  private readonly told = new Map<string, string>();
  private isActive = true;
  private visibleArea: Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  private tileSize = { widthPixels: 256, heightPixels: 256, widthTwips: 3840, heightTwips: 3840 };
  private changedArea: Rectangle | undefined;
  private wantedTiles: WantedTile[] = [];
  private isDelivering = false;
  /** Also the wire id of the last tile. */
  private tileCount = 0;

  constructor(
    readonly id: number,
    /** When the page was opened. It stays the same for as long as the page lives, whatever its connection does. */
    readonly pageStartMs: number,
    private readonly layout: () => TextLayout,
    private readonly disturbances: Disturbances,
  ) {}

  get isPresent(): boolean {
    return this.connection !== undefined;
  }

  /** What the page shows of the document at once. */
  get screenHeightTwips(): number {
    return this.visibleArea.height;
  }

  get renderedTiles(): number {
    return this.tileCount;
  }

  connect(connection: Connection): void {
    this.connection = connection;
    this.told.clear();
    this.isActive = true;
    this.changedArea = undefined;
  }

  disconnect(): void {
    this.connection = undefined;
    this.wantedTiles = [];
  }

  send(message: string): void {
    this.connection?.send(message);
  }

  /**
   * Sends what there is to say about one thing, such as the caret, unless the page already knows it. The essence is
   * empty for what pages assume anyway.
   */
  tell(thing: string, messages: string | string[], essence = String(messages)): void {
    if (!this.isActive || (this.told.get(thing) ?? '') === essence) return;
    this.told.set(thing, essence);
    for (const message of [messages].flat()) this.send(message);
  }

  /** The page no longer knows these things. */
  forget(...things: string[]): void {
    for (const thing of things) this.told.delete(thing);
  }

  /** While nobody looks, changes only add up. */
  setActive(isActive: boolean): void {
    this.isActive = isActive;
    // A page that nobody looks at shows no selection.
    if (!isActive) this.forget('selection');
    this.showChange(undefined);
  }

  showChange(area: Rectangle | undefined): void {
    if (area) this.changedArea = this.changedArea ? hull(this.changedArea, area) : area;
    if (!this.isActive || !this.changedArea) return;
    const { x, y, width, height } = this.changedArea;
    this.send(`invalidatetiles: part=0 x=${x} y=${y} width=${width} height=${height}`);
    // The page does not ask for changed tiles. They go first, since that is where the user looks.
    this.wantedTiles.unshift(...this.visibleTilesIn(this.changedArea));
    this.changedArea = undefined;
    void this.deliverTiles();
  }

  setVisibleArea(request: Request): void {
    this.visibleArea = {
      x: request.numberOf('x'),
      y: request.numberOf('y'),
      width: request.numberOf('width'),
      height: request.numberOf('height'),
    };
  }

  setZoom(request: Request): void {
    const size = {
      widthPixels: request.numberOf('tilepixelwidth'),
      heightPixels: request.numberOf('tilepixelheight'),
      widthTwips: request.numberOf('tiletwipwidth'),
      heightTwips: request.numberOf('tiletwipheight'),
    };
    if (isTileSize(size)) this.tileSize = size;
  }

  requestTiles(request: Request): void {
    const size = {
      widthPixels: request.numberOf('width'),
      heightPixels: request.numberOf('height'),
      widthTwips: request.numberOf('tilewidth'),
      heightTwips: request.numberOf('tileheight'),
    };
    if (!isTileSize(size)) return;
    const ys = request.numbersOf('tileposy');
    for (const [index, x] of request.numbersOf('tileposx').entries()) {
      this.wantedTiles.push({ ...size, x, y: ys[index] ?? 0 });
    }
    void this.deliverTiles();
  }

  cancelTiles(): void {
    this.wantedTiles = [];
  }

  private visibleTilesIn(area: Rectangle): WantedTile[] {
    const { widthTwips, heightTwips } = this.tileSize;
    const seen = this.visibleArea;
    const left = Math.max(area.x, seen.x, 0);
    const top = Math.max(area.y, seen.y, 0);
    const right = Math.min(area.x + area.width, seen.x + seen.width);
    const bottom = Math.min(area.y + area.height, seen.y + seen.height);
    const tiles: WantedTile[] = [];
    for (let y = Math.floor(top / heightTwips) * heightTwips; y < bottom; y += heightTwips) {
      for (let x = Math.floor(left / widthTwips) * widthTwips; x < right; x += widthTwips) {
        tiles.push({ ...this.tileSize, x, y });
      }
    }
    return tiles;
  }

  private async deliverTiles(): Promise<void> {
    if (this.isDelivering) return;
    this.isDelivering = true;
    // Painting comes after all messages of this turn: the caret should not wait for it.
    await Promise.resolve();
    while (this.wantedTiles.length > 0) {
      // Few at a time: what the page cancels meanwhile is not painted, and what changes is painted as it then is.
      const tiles = this.wantedTiles.splice(0, 4);
      const images = await Promise.all(tiles.map((tile) => this.paint(tile)));
      if (this.disturbances.imageDelayMs > 0) await wait(this.disturbances.imageDelayMs);
      for (const [index, tile] of tiles.entries())
        this.connection?.send(tileFrame(tile, images[index], ++this.tileCount));
    }
    this.isDelivering = false;
  }

  private paint(tile: WantedTile): Promise<Buffer> {
    const area = { x: tile.x, y: tile.y, width: tile.widthTwips, height: tile.heightTwips };
    return paintTile(this.layout(), area, tile.widthPixels, tile.heightPixels);
  }
}

interface TileSize {
  widthPixels: number;
  heightPixels: number;
  widthTwips: number;
  heightTwips: number;
}

interface WantedTile extends TileSize {
  x: number;
  y: number;
}

/** A page that asks for something else would only exhaust our memory. */
function isTileSize({ widthPixels, heightPixels, widthTwips, heightTwips }: TileSize): boolean {
  const isImageSize = (pixels: number): boolean => Number.isInteger(pixels) && pixels > 0 && pixels <= 2048;
  return isImageSize(widthPixels) && isImageSize(heightPixels) && widthTwips >= 50 && heightTwips >= 50;
}

function tileFrame(tile: WantedTile, image: Buffer | undefined, wireId: number): Buffer {
  const line =
    `tile: nviewid=0 part=0 width=${tile.widthPixels} height=${tile.heightPixels}` +
    ` tileposx=${tile.x} tileposy=${tile.y} tilewidth=${tile.widthTwips} tileheight=${tile.heightTwips} wid=${wireId}\n`;
  return Buffer.concat([Buffer.from(line), image ?? Buffer.alloc(0)]);
}

function hull(a: Rectangle, b: Rectangle): Rectangle {
  const x = Math.min(a.x, b.x);
  const y = Math.min(a.y, b.y);
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  };
}
