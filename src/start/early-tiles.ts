import { findFittingZoom, fullSizeZoom } from '../base/fitting-zoom';
import { Point, readWholeNumbers, Simple } from '../base/geometry';
import { decodePng } from '../channel/decode-png';
import { readFrame } from '../channel/frame';
import { parseRecord } from '../channel/json-payload';
import { parseServerCommand, type ServerCommand } from '../channel/server-command';
import type { Transport } from '../channel/transport';
import type { DocumentType } from '../document/document-layer';
import { areaMessage, confirmation, tilesMessage, zoomMessage } from '../document/view-messages';
import type { Permission } from '../frame/permissions';
import { askedPermission } from './asked-permission';
import { showEarlyPicture, type EarlyTile } from './early-picture';
import { findRoom } from './early-room';

const twipsOfPixel = 15;

/**
 * Asks for the first tiles as soon as the core has told what the document is, decodes them and shows them, all while the
 * browser still reads the longest script. Should the view be another one in the end, its layer asks for what is missing.
 */
export class EarlyTiles {
  private permission = askedPermission();
  private fileName = '';
  private status: ServerCommand | undefined;
  private isAsked = false;
  private readonly tiles: EarlyTile[] = [];

  constructor(private readonly transport: Transport) {}

  /** Sees all that comes before the application can take it. */
  onMessage(data: string | ArrayBuffer): void {
    const message = typeof data === 'string' ? { textMsg: data } : readFrame(data);
    if (message.undecoded) this.takeTile(message.textMsg, message.undecoded);
    else if (!this.isAsked) this.onText(message.textMsg);
  }

  private onText(message: string): void {
    // The core may allow less than the address asks for, never more.
    if (message.startsWith('perm: ') && this.permission === 'edit')
      this.permission = message.slice('perm: '.length).trim() as Permission;
    // The host's address of a document need not tell what kind of file it is.
    if (message.startsWith('wopi: ')) this.fileName = String(parseRecord(message).BaseFileName ?? '');
    if (message.startsWith('status: ')) this.status = parseServerCommand(message);
    if (!this.status) return;
    // A sheet opens where its cell cursor is.
    const isSheet = this.status.type === 'spreadsheet';
    if (isSheet && !message.startsWith('cellcursor: ')) return;
    this.isAsked = true;
    const [x = Infinity, y = Infinity] = isSheet ? readWholeNumbers(message) : [0, 0];
    const [, , width, height] = findRoom(this.status.type as DocumentType, this.permission, this.fileName);
    if (x < width * twipsOfPixel && y < height * twipsOfPixel)
      this.ask(this.status, new Point(width, height));
  }

  /** The browser has little else to do now. Later, a burst of tiles would hold up the page. */
  private takeTile(message: string, png: Uint8Array<ArrayBuffer>): void {
    const picture = decodePng({ png, isUrgent: true });
    // The tile's reader handles the error. Without this line, the browser would report it as unhandled.
    picture.catch(() => undefined);
    globalThis.earlyPictures ??= new WeakMap();
    globalThis.earlyPictures.set(png.buffer, picture);
    const tile = parseServerCommand(message);
    this.transport.send(confirmation(tile));
    this.tiles.push({ tile, picture });
    const { earlyRequest } = globalThis;
    if (this.tiles.length === earlyRequest?.corners.length)
      showEarlyPicture(this.status!, this.permission, this.fileName, earlyRequest, this.tiles).catch(
        (error: unknown) => app.console.log('The document shows only later: ', error),
      );
  }

  private ask({ type, selectedPart = 0, width = 0, height = 0 }: ServerCommand, view: Point): void {
    const isFitted = type !== 'spreadsheet' && (type !== 'text' || mode.isMobile());
    const isWhole = type === 'presentation' && mode.isMobile() && this.permission !== 'readonly';
    const zoom = isFitted
      ? findFittingZoom(view.multiplyBy(twipsOfPixel), new Point(width, height), { isWhole })
      : fullSizeZoom;
    const scale = Simple.scale(fullSizeZoom - zoom);
    const pixels = globalThis.tileSize ?? 256;
    const side = Math.round((pixels * twipsOfPixel * scale) / devicePixelRatio);
    const shape = { pixels, widthTwips: side, heightTwips: side };
    const viewTwips = view.multiplyBy(twipsOfPixel * scale)._round();
    const corners: Point[] = [];
    for (let y = 0; y <= Math.min(height, viewTwips.y); y += side)
      for (let x = 0; x <= Math.min(width, viewTwips.x); x += side) corners.push(new Point(x, y));
    const part = type === 'text' ? 0 : selectedPart;

    const start = new Point(0, 0);
    this.transport.send(areaMessage(start, viewTwips, start));
    this.transport.send(zoomMessage(shape));
    this.transport.send(tilesMessage(part, corners, shape));
    globalThis.earlyRequest = { part, zoom, corners, shape };
  }
}
