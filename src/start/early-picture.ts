import { afterFrame } from '../base/after-frame';
import type { Rectangle } from '../base/geometry';
import { edgeColor } from '../canvas/page-backgrounds';
import { groundColor } from '../canvas/section-drawing';
import type { ServerCommand } from '../channel/server-command';
import { isSocket } from '../channel/transport';
import type { DocumentType } from '../document/document-layer';
import type { EarlyRequest } from '../document/view-messages';
import type { Permission } from '../frame/permissions';
import type { DocumentMap } from '../map/map';
import { headerSizes } from '../sheet/headers/header-sizes';
import { keepEarlyInput } from './early-input';
import { findRoom } from './early-room';

export interface EarlyTile {
  /** What the core said of it. */
  tile: ServerCommand;
  picture: Promise<ImageBitmap>;
}

/** From then on, one works on the document and has to see what one does, even if something is still missing. */
const longestStayMs = 500;

/** One sees the document while the browser still reads the longest script. */
export async function showEarlyPicture(
  status: ServerCommand,
  permission: Permission,
  fileName: string,
  { shape }: EarlyRequest,
  tiles: readonly EarlyTile[],
): Promise<void> {
  if (!isPlaceKnown(status, permission)) return;
  const pictures = await Promise.all(tiles.map(({ picture }) => picture));
  // The language may turn the page around.
  await globalThis.translationsLoading;
  if (isSocket(globalThis.socket)) return;

  const [left, top, width, height] = findRoom(status.type as DocumentType, permission, fileName);
  const canvas = document.createElement('canvas');
  canvas.id = 'early-picture';
  canvas.width = Math.round(width * devicePixelRatio);
  canvas.height = Math.round(height * devicePixelRatio);
  canvas.style.cssText = `left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
  const context = canvas.getContext('2d', { alpha: false })!;
  context.fillStyle = groundColor;
  context.fillRect(0, 0, canvas.width, canvas.height);
  const pixelsOfTwip = shape.pixels / shape.widthTwips;
  if (status.type === 'spreadsheet') {
    // Behind each header is a line.
    const [x, y] = headerSizes.map((side) => Math.round((side + 1) * devicePixelRatio));
    context.translate(x!, y!);
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
  } else {
    context.translate(
      startOf(status.width! * pixelsOfTwip, width),
      startOf(status.height! * pixelsOfTwip, height),
    );
    drawPages(context, status, pixelsOfTwip);
  }
  for (const [i, { tile }] of tiles.entries())
    context.drawImage(pictures[i]!, Math.round(tile.x! * pixelsOfTwip), Math.round(tile.y! * pixelsOfTwip));
  document.getElementById('map')?.before(canvas);
  globalThis.earlyInput = keepEarlyInput();
}

/** On phones and tablets the bars still move, readers see all slides below each other, and some sheets are mirrored. */
function isPlaceKnown({ type, rtlParts = [] }: ServerCommand, permission: Permission): boolean {
  if (!mode.isDesktop()) return false;
  if (type === 'spreadsheet') return rtlParts.length === 0;
  return type === 'text' || permission !== 'readonly';
}

/** A document that is smaller than its room stands in the middle. */
function startOf(documentPixels: number, room: number): number {
  const before = Math.floor((documentPixels / devicePixelRatio - room) / 2);
  return Math.round(Math.max(0, -before) * devicePixelRatio);
}

/** Texts have white pages below their tiles, while a slide is all picture. */
function drawPages(context: CanvasRenderingContext2D, status: ServerCommand, pixelsOfTwip: number): void {
  const isText = status.type === 'text';
  const slide: Rectangle = [0, 0, status.width!, status.height!];
  const line = Math.round(devicePixelRatio);
  context.fillStyle = 'white';
  context.strokeStyle = edgeColor;
  context.lineWidth = line;
  for (const page of isText ? (status.pageRectangleList ?? []) : [slide]) {
    const [x, y, width, height] = page.map((side) => Math.round(side * pixelsOfTwip)) as Rectangle;
    if (isText) context.fillRect(x, y, width, height);
    context.strokeRect(x - line / 2, y - line / 2, width + line, height + line);
  }
}

/** Once the layer shows the same. A sheet needs its headers for that. */
export function replaceEarlyPicture(map: DocumentMap): void {
  const picture = document.getElementById('early-picture');
  if (!picture) return;
  const hooks = new AbortController();
  const { signal } = hooks;
  const remove = (): void => {
    hooks.abort();
    picture.remove();
  };
  let areTilesThere = false;
  const look = (): void => {
    const { docLayer: layer } = map;
    const isSame = areTilesThere && (!layer?.isSpreadsheet() || layer.sheetGeometry);
    if (isSame) afterFrame(remove);
  };
  map.on(
    'statusindicator',
    ({ statusType }) => {
      areTilesThere ||= statusType === 'alltilesloaded';
      look();
    },
    signal,
  );
  map.on('sheetgeometrychanged', look, signal);
  map.on('docloaded', () => setTimeout(remove, longestStayMs), signal);
}
