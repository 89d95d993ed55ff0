import type { Point } from '../base/geometry';
import type { ServerCommand } from '../channel/server-command';

type Corner = Pick<Point, 'x' | 'y'>;

/** What the core calls a tile at some zoom level: a square of so many pixels that shows so much of the document. */
export interface TileShape {
  pixels: number;
  widthTwips: number;
  heightTwips: number;
}

/** The tiles that the page has asked for before there was a layer. */
export interface EarlyRequest {
  part: number;
  zoom: number;
  corners: readonly Corner[];
  shape: TileShape;
}

/** Where the view is, in twips. With frozen panes, it is split. */
export function areaMessage(topLeft: Corner, size: Corner, split: Corner): string {
  return (
    `clientvisiblearea x=${topLeft.x} y=${topLeft.y} width=${size.x} height=${size.y}` +
    ` splitx=${split.x} splity=${split.y}`
  );
}

export function zoomMessage({ pixels, widthTwips, heightTwips }: TileShape): string {
  return (
    `clientzoom tilepixelwidth=${pixels} tilepixelheight=${pixels}` +
    ` tiletwipwidth=${widthTwips} tiletwipheight=${heightTwips}`
  );
}

/** The core sends on only while we tell what we have taken in. */
export function confirmation(tile: ServerCommand): string {
  const { part, x, y, tileWidth, tileHeight, nviewid } = tile;
  return `tileprocessed tile=${[part, x, y, tileWidth, tileHeight, nviewid].join(':')}`;
}

/** Asks for the tiles at these places of a part, in twips. */
export function tilesMessage(
  part: number,
  corners: readonly Corner[],
  { pixels, widthTwips, heightTwips }: TileShape,
): string {
  return (
    `tilecombine nviewid=0 part=${part} width=${pixels} height=${pixels}` +
    ` tileposx=${corners.map(({ x }) => x).join()} tileposy=${corners.map(({ y }) => y).join()}` +
    ` tilewidth=${widthTwips} tileheight=${heightTwips}`
  );
}
