import type { Rectangle } from '../base/geometry';
import { edgeColor } from '../canvas/page-backgrounds';
import { groundColor } from '../canvas/section-drawing';
import type { ServerCommand } from '../channel/server-command';
import type { DocumentType } from '../document/document-layer';
import type { EarlyRequest } from '../document/view-messages';
import type { Permission } from '../frame/permissions';
import { findRoom } from './early-room';

export interface EarlyTile {
  /** What the core said of it. */
  tile: ServerCommand;
  picture: Promise<ImageBitmap>;
}

/**
 * One sees the document while the browser still reads the longest script. Its picture lies over the layer's canvas until
 * that one shows the same.
 */
export async function showEarlyPicture(
  status: ServerCommand,
  permission: Permission,
  { shape }: EarlyRequest,
  tiles: readonly EarlyTile[],
): Promise<void> {
  const type = status.type as DocumentType;
  // On phones and tablets the bars still move, a sheet needs its headers, and readers see all slides below each other.
  if (!mode.isDesktop() || (type !== 'text' && (type === 'spreadsheet' || permission === 'readonly'))) return;
  const pictures = await Promise.all(tiles.map(({ picture }) => picture));
  // The language may turn the page around.
  await globalThis.translationsLoading;
  if (isApplicationThere()) return;

  const [left, top, width, height] = findRoom(type, permission);
  const canvas = document.createElement('canvas');
  canvas.id = 'early-picture';
  canvas.width = Math.round(width * devicePixelRatio);
  canvas.height = Math.round(height * devicePixelRatio);
  canvas.style.cssText = `left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
  const context = canvas.getContext('2d', { alpha: false })!;
  context.fillStyle = groundColor;
  context.fillRect(0, 0, canvas.width, canvas.height);

  const pixelsOfTwip = shape.pixels / shape.widthTwips;
  const x = startOf(status.width! * pixelsOfTwip, width);
  const y = startOf(status.height! * pixelsOfTwip, height);
  const placeOf = (place: Rectangle): Rectangle => {
    const [left, top, width, height] = place.map((side) => side * pixelsOfTwip) as Rectangle;
    return [Math.round(left + x), Math.round(top + y), Math.round(width), Math.round(height)];
  };
  const pages: Rectangle[] =
    type === 'text' ? (status.pageRectangleList ?? []) : [[0, 0, status.width!, status.height!]];
  context.fillStyle = 'white';
  context.strokeStyle = edgeColor;
  const line = (context.lineWidth = Math.round(devicePixelRatio));
  for (const page of pages.map(placeOf)) {
    const [left, top, width, height] = page;
    if (type === 'text') context.fillRect(...page);
    context.strokeRect(left - line / 2, top - line / 2, width + line, height + line);
  }
  for (const [i, { tile }] of tiles.entries())
    context.drawImage(
      pictures[i]!,
      Math.round(tile.x! * pixelsOfTwip) + x,
      Math.round(tile.y! * pixelsOfTwip) + y,
    );
  document.getElementById('map')?.before(canvas);
}

/** A document that is smaller than its room stands in the middle. */
function startOf(documentPixels: number, room: number): number {
  const before = Math.floor((documentPixels / devicePixelRatio - room) / 2);
  return Math.round(Math.max(0, -before) * devicePixelRatio);
}

function isApplicationThere(): boolean {
  return Boolean(globalThis.socket && 'handle' in globalThis.socket);
}
