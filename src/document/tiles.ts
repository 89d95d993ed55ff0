import type { Rectangle } from '../base/geometry';
import type { ServerCommand } from '../channel/server-command';
import type { Map as DocumentMap } from '../map/map';

const sidePixels = 256;
/** About 80 MB of pictures. */
const mostTiles = 300;

interface Tile {
  part: number;
  x: number;
  y: number;
  image?: ImageBitmap;
  /** The core was asked and has not answered yet. */
  isAwaited: boolean;
  /** The document changed here since the picture was painted. */
  isStale: boolean;
}

/** The painted squares of the document, as far as somebody wanted to see them. All measures are twips. */
export class Tiles {
  private readonly tiles = new Map<string, Tile>();
  private sentArea = '';
  private sentZoom = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly side: number,
  ) {}

  /**
   * Asks for what is missing in the visible area. What changes there later, the core sends unasked. Returns false
   * when the channel takes no questions at the moment.
   */
  request(part: number, area: Rectangle): boolean {
    if (!this.map._docLoaded || !this.map.connection.active || !app.socket?.connected()) return false;
    this.tellArea(area);
    const visible = this.tilesIn(part, area);
    if (!visible.some(({ image }) => image)) this.cancelAwaited();
    const missing = visible.filter(({ image, isStale, isAwaited }) => !isAwaited && (isStale || !image));
    for (const tile of missing) tile.isAwaited = true;
    for (const tile of visible) this.keep(tile);
    if (missing.length === 0) return true;
    app.socket.sendMessage(
      `tilecombine nviewid=0 part=${part} width=${sidePixels} height=${sidePixels}` +
        ` tileposx=${missing.map(({ x }) => x).join()} tileposy=${missing.map(({ y }) => y).join()}` +
        ` tilewidth=${this.side} tileheight=${this.side}`,
    );
    return true;
  }

  receive(answer: ServerCommand, image: ImageBitmap | undefined): void {
    const { part = 0, x = 0, y = 0, tileWidth, tileHeight, nviewid = '0' } = answer;
    if (image && tileWidth === this.side) {
      this.tiles.get(keyOf({ part, x, y }))?.image?.close();
      this.keep({ part, x, y, image, isAwaited: false, isStale: false });
    }
    app.socket?.sendMessage(`tileprocessed tile=${[part, x, y, tileWidth, tileHeight, nviewid].join(':')}`);
  }

  /** The tiles that lie in the area, those that we don't have yet included. */
  tilesIn(part: number, [left, top, width, height]: Rectangle): Tile[] {
    const found: Tile[] = [];
    for (let y = this.startOf(top); y < top + height; y += this.side)
      for (let x = this.startOf(left); x < left + width; x += this.side)
        found.push(this.tiles.get(keyOf({ part, x, y })) ?? { part, x, y, isAwaited: false, isStale: false });
    return found;
  }

  invalidate(part: number, [left, top, width, height]: Rectangle): void {
    for (const tile of this.tiles.values())
      tile.isStale ||=
        tile.part === part &&
        tile.x < left + width &&
        tile.y < top + height &&
        left < tile.x + this.side &&
        top < tile.y + this.side;
  }

  /** Another session of the core knows neither where we look nor what we asked for. */
  startAnew(): void {
    this.forgetSentArea();
    for (const tile of this.tiles.values()) Object.assign(tile, { isStale: true, isAwaited: false });
  }

  forgetSentArea(): void {
    this.sentArea = '';
    this.sentZoom = '';
  }

  private tellArea([x, y, width, height]: Rectangle): void {
    const area = `clientvisiblearea x=${x} y=${y} width=${width} height=${height} splitx=0 splity=0`;
    if (area !== this.sentArea) app.socket?.sendMessage(area);
    this.sentArea = area;
    const zoom =
      `clientzoom tilepixelwidth=${sidePixels} tilepixelheight=${sidePixels}` +
      ` tiletwipwidth=${this.side} tiletwipheight=${this.side}`;
    if (zoom !== this.sentZoom) app.socket?.sendMessage(zoom);
    this.sentZoom = zoom;
  }

  /** After a jump, what we asked for before only holds up what the user looks at now. */
  private cancelAwaited(): void {
    const awaited = [...this.tiles.values()].filter(({ isAwaited }) => isAwaited);
    if (awaited.length === 0) return;
    app.socket?.sendMessage('canceltiles');
    for (const tile of awaited) Object.assign(tile, { isStale: true, isAwaited: false });
  }

  /** Those seen last stand last, so that the first are the ones to go. */
  private keep(tile: Tile): void {
    this.tiles.delete(keyOf(tile));
    this.tiles.set(keyOf(tile), tile);
    for (const [key, oldest] of this.tiles) {
      if (this.tiles.size <= mostTiles) return;
      oldest.image?.close();
      this.tiles.delete(key);
    }
  }

  private startOf(position: number): number {
    return Math.max(0, Math.floor(position / this.side)) * this.side;
  }
}

function keyOf({ part, x, y }: { part: number; x: number; y: number }): string {
  return `${part}:${x}:${y}`;
}
