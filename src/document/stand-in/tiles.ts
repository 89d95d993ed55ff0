import type { Rectangle } from '../../base/geometry';
import type { ServerCommand } from '../../channel/server-command';
import type { Map as DocumentMap } from '../../map/map';

export const tilePixels = 256;
/** About 80 MB of pictures. */
const mostTiles = 300;

interface Tile {
  /** Tells the zoom level, too: the closer we look, the less a tile covers. */
  side: number;
  part: number;
  x: number;
  y: number;
  image?: ImageBitmap;
  /** The core was asked and has not answered yet. */
  isAwaited: boolean;
  /** The document changed here since the picture was painted. */
  isStale: boolean;
}

export type Picture = Tile & { image: ImageBitmap };

/** The painted squares of the document, as far as somebody wanted to see them. All measures are twips. */
export class Tiles {
  /** What one tile covers at the current zoom level. */
  side = 1;
  private readonly tiles = new Map<string, Tile>();
  private sentArea = '';
  private sentZoom = '';

  constructor(private readonly map: DocumentMap) {}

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
      `tilecombine nviewid=0 part=${part} width=${tilePixels} height=${tilePixels}` +
        ` tileposx=${missing.map(({ x }) => x).join()} tileposy=${missing.map(({ y }) => y).join()}` +
        ` tilewidth=${this.side} tileheight=${this.side}`,
    );
    return true;
  }

  receive(answer: ServerCommand, image: ImageBitmap | undefined): void {
    const { part = 0, x = 0, y = 0, tileWidth, tileHeight, nviewid = '0' } = answer;
    if (image && tileWidth) {
      const tile = { side: tileWidth, part, x, y, image, isAwaited: false, isStale: false };
      this.tiles.get(keyOf(tile))?.image?.close();
      this.keep(tile);
    }
    app.socket?.sendMessage(`tileprocessed tile=${[part, x, y, tileWidth, tileHeight, nviewid].join(':')}`);
  }

  /** In the order of painting: until all is there, what we have of other zoom levels fills the gaps. */
  picturesIn(part: number, area: Rectangle): Picture[] {
    const current = this.tilesIn(part, area);
    const pictures = current.filter(isPainted);
    if (pictures.length === current.length) return pictures;
    const distance = ({ side }: Tile): number => Math.abs(Math.log(side / this.side));
    const others = [...this.tiles.values()].filter(
      (tile) => tile.part === part && tile.side !== this.side && !tile.isStale && touches(tile, area),
    );
    return [...others.filter(isPainted).sort((a, b) => distance(b) - distance(a)), ...pictures];
  }

  invalidate(part: number, area: Rectangle): void {
    for (const tile of this.tiles.values()) tile.isStale ||= tile.part === part && touches(tile, area);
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

  /** The core scrolls and selects by what we see, so it must know before it gets a key or a click. */
  tellArea([x, y, width, height]: Rectangle): void {
    const zoom =
      `clientzoom tilepixelwidth=${tilePixels} tilepixelheight=${tilePixels}` +
      ` tiletwipwidth=${this.side} tiletwipheight=${this.side}`;
    if (zoom !== this.sentZoom) app.socket?.sendMessage(zoom);
    this.sentZoom = zoom;
    const area = `clientvisiblearea x=${x} y=${y} width=${width} height=${height} splitx=0 splity=0`;
    if (area !== this.sentArea) app.socket?.sendMessage(area);
    this.sentArea = area;
  }

  /** Those that we don't have yet included. */
  private tilesIn(part: number, [left, top, width, height]: Rectangle): Tile[] {
    const { side } = this;
    const startOf = (position: number): number => Math.max(0, Math.floor(position / side)) * side;
    const found: Tile[] = [];
    for (let y = startOf(top); y < top + height; y += side)
      for (let x = startOf(left); x < left + width; x += side) {
        const tile = { side, part, x, y, isAwaited: false, isStale: false };
        found.push(this.tiles.get(keyOf(tile)) ?? tile);
      }
    return found;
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
}

function isPainted(tile: Tile): tile is Picture {
  return tile.image !== undefined;
}

function touches({ x, y, side }: Tile, [left, top, width, height]: Rectangle): boolean {
  return x < left + width && y < top + height && left < x + side && top < y + side;
}

function keyOf({ side, part, x, y }: Tile): string {
  return `${side}:${part}:${x}:${y}`;
}
