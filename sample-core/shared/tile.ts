import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { Request } from '../protocol/request';

/** How many pixels a tile has, and how much of the document it shows. */
export interface TileSize {
  widthPixels: number;
  heightPixels: number;
  widthTwips: number;
  heightTwips: number;
}

export interface Tile extends TileSize {
  part: number;
  x: number;
  y: number;
  /** Of a thumbnail: it finds its way in the page by this. */
  previewId?: string;
}

/** Nothing for a size that would only exhaust our memory. */
export function readTileSize(request: Request, names: Record<keyof TileSize, string>): TileSize | undefined {
  const size: TileSize = {
    widthPixels: request.numberOf(names.widthPixels),
    heightPixels: request.numberOf(names.heightPixels),
    widthTwips: request.numberOf(names.widthTwips),
    heightTwips: request.numberOf(names.heightTwips),
  };
  const isImageSize = (pixels: number): boolean => Number.isInteger(pixels) && pixels > 0 && pixels <= 2048;
  const isSound =
    isImageSize(size.widthPixels) &&
    isImageSize(size.heightPixels) &&
    size.widthTwips >= 50 &&
    size.heightTwips >= 50;
  return isSound ? size : undefined;
}

/** The tiles that a "tile" or "tilecombine" asks for. */
export function readTiles(request: Request): Tile[] {
  const size = readTileSize(request, {
    widthPixels: 'width',
    heightPixels: 'height',
    widthTwips: 'tilewidth',
    heightTwips: 'tileheight',
  });
  if (!size) return [];
  const part = request.numberOf('part');
  const previewId = request.textOf('id') || undefined;
  const ys = request.numbersOf('tileposy');
  return request
    .numbersOf('tileposx')
    .map((x, index) => ({ ...size, part, x, y: ys[index] ?? 0, previewId }));
}

export function tileFrame(tile: Tile, image: Buffer, wireId: number): Buffer {
  const line =
    `tile: nviewid=0 part=${tile.part} width=${tile.widthPixels} height=${tile.heightPixels}` +
    ` tileposx=${tile.x} tileposy=${tile.y} tilewidth=${tile.widthTwips} tileheight=${tile.heightTwips}` +
    `${tile.previewId === undefined ? '' : ` id=${tile.previewId}`} wid=${wireId}\n`;
  return Buffer.concat([Buffer.from(line), image]);
}

/** The image of a tile, on whose canvas a unit is a twip. Where nothing is drawn, it stays transparent. */
export function paintTile(tile: Tile, draw: (context: SKRSContext2D) => void): Promise<Buffer> {
  const { x, y, widthTwips, heightTwips, widthPixels, heightPixels } = tile;
  const canvas = createCanvas(widthPixels, heightPixels);
  const context = canvas.getContext('2d');
  context.scale(widthPixels / widthTwips, heightPixels / heightTwips);
  context.translate(-x, -y);
  draw(context);
  // Encoding takes longer than painting, and this way it takes other threads.
  return canvas.encode('png');
}
