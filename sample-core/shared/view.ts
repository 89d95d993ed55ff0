import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';
import type { Request } from '../protocol/request';
import type { Dialog } from './dialogs/dialog';
import { hull, type Rectangle } from './rectangle';
import { readTiles, readTileSize, type Tile, tileFrame, type TileSize } from './tile';
import { TileDelivery } from './tile-delivery';
import { Uploads } from './uploads';

export type Permission = 'edit' | 'view' | 'readonly';

/** What a view needs to know of its document. */
export interface PaintedDocument {
  paint(tile: Tile): Promise<Buffer>;
}

/** How one page shows the document: what it sees, and what it already knows. */
export abstract class View {
  permission: Permission = 'edit';
  /** Who it is. Whoever loads the page anew is the same one, though that is another view. */
  person = 0;
  /** The page's, such as "de". */
  language = '';
  isPhone = false;
  /** By phones and tablets. */
  isTouched = false;
  /** The slide or sheet where the user is. */
  part = 0;
  /** The user looks after a server that is out of date. */
  isAdministrator = false;
  /** Others have taken away the cell or shape in which the user writes, and the page may not have heard of it yet. */
  hasLostText = false;
  /** The newest key first. Content copied under the one before is still ours. */
  clipboardKeys: string[] = [];
  /** The content that the page put on its clipboard here, by type. */
  clipboard = new Map<string, Buffer>();

  /** Of the document, as the page knows it. */
  documentAddress = '';
  /** Where pages fetch the clipboard's content from. */
  clipboardAddress = '';
  /** The windows that are open, by their ids. */
  readonly dialogs = new Map<number, Dialog>();

  readonly uploads = new Uploads();

  private connection: Connection | undefined;
  private tiles: TileDelivery | undefined;
  private readonly told = new Map<string, string>();
  private isActive = true;
  /** What the page shows of the document at once. */
  visibleArea: Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  protected tileSize: TileSize = {
    widthPixels: 256,
    heightPixels: 256,
    widthTwips: 3840,
    heightTwips: 3840,
  };
  /** What looks different than the page knows, by part. */
  private readonly changedAreas = new Map<number, Rectangle>();
  /** Also the wire id of the last tile. */
  private tileCount = 0;

  constructor(
    readonly id: number,
    /** When the page was opened. It stays the same for as long as the page lives, whatever its connection does. */
    readonly pageStartMs: number,
    private readonly document: PaintedDocument,
    private readonly disturbances: Disturbances,
  ) {}

  /** How far down a part begins in what the page shows; undefined when it does not show the part at all. */
  protected abstract topOf(part: number): number | undefined;

  get isPresent(): boolean {
    return this.connection !== undefined;
  }

  get renderedTiles(): number {
    return this.tileCount;
  }

  connect(connection: Connection): void {
    this.connection = connection;
    this.tiles = new TileDelivery(
      (tile) => this.document.paint(tile),
      {
        send: (tile, image) => connection.send(tileFrame(tile, image, ++this.tileCount)),
        onChangesTaken: () => this.tellChanges(),
      },
      this.disturbances,
    );
    // A new connection knows nothing of what the last one was told, nor of its windows.
    this.told.clear();
    this.dialogs.clear();
    this.uploads.forgetIds();
    this.isActive = true;
    this.changedAreas.clear();
  }

  disconnect(): void {
    this.connection = undefined;
    this.tiles?.cancel();
    this.tiles = undefined;
  }

  send(message: string | Buffer): void {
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

  /** What a button shows. There are many, so nothing is put together for those that stay as they are. */
  tellState(name: string, state: unknown): void {
    const essence = String(state);
    if (!this.isActive || this.told.get(name) === essence) return;
    this.told.set(name, essence);
    this.send(`statechanged: .vyn:${name}=${essence}`);
  }

  /** The page no longer knows these things. */
  forget(...things: string[]): void {
    for (const thing of things) this.told.delete(thing);
  }

  /** The page is told of it again, also when there is nothing any more. */
  repeat(thing: string): void {
    this.told.set(thing, 'to be repeated');
  }

  /** The page may or may not know any more what it has heard of these things. */
  doubt(...things: string[]): void {
    for (const thing of things) if (this.told.get(thing)) this.repeat(thing);
  }

  /** While nobody looks, changes only add up. */
  setActive(isActive: boolean): void {
    this.isActive = isActive;
    if (isActive) this.tiles?.confirmAll();
    // A page that nobody looks at shows no selection.
    else this.forget('selection');
    this.tellChanges();
  }

  /** Right after the document was opened. */
  beginAt(part: number): void {
    this.part = part;
  }

  showChange(part: number, area: Rectangle): void {
    const before = this.changedAreas.get(part);
    this.changedAreas.set(part, before ? hull(before, area) : area);
    this.tellChanges();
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
    const size = readTileSize(request, {
      widthPixels: 'tilepixelwidth',
      heightPixels: 'tilepixelheight',
      widthTwips: 'tiletwipwidth',
      heightTwips: 'tiletwipheight',
    });
    if (size) this.tileSize = size;
  }

  requestTiles(request: Request): void {
    this.tiles?.request(readTiles(request));
  }

  confirmTile(): void {
    this.tiles?.confirm();
  }

  cancelTiles(): void {
    this.tiles?.cancel();
    this.tellChanges();
  }

  /**
   * The page does not ask for what has changed in its sight, so the new tiles follow. Further changes add up until
   * these are on their way: a slow page is not to fall behind.
   */
  private tellChanges(): void {
    if (!this.isActive || !this.tiles || this.tiles.hasChanges) return;
    for (const [part, area] of this.changedAreas) {
      const { x, y, width, height } = area;
      this.send(`invalidatetiles: part=${part} x=${x} y=${y} width=${width} height=${height}`);
      this.tiles.renew(this.visibleTilesIn(part, area));
    }
    this.changedAreas.clear();
  }

  /** What the page shows of the document; several areas where rows or columns are frozen. */
  protected get visibleAreas(): Rectangle[] {
    return [this.visibleArea];
  }

  private visibleTilesIn(part: number, area: Rectangle): Tile[] {
    const top = this.topOf(part);
    if (top === undefined) return [];
    const tiles = this.visibleAreas.flatMap((seen) => this.tilesIn(part, area, seen, top));
    // Areas next to each other share those that lie across their border.
    return [...new Map(tiles.map((tile) => [`${tile.x}:${tile.y}`, tile])).values()];
  }

  /** Tiles that only touch the area are included, since the page counts them as changed, too. */
  private tilesIn(part: number, area: Rectangle, seen: Rectangle, top: number): Tile[] {
    const { widthTwips, heightTwips } = this.tileSize;
    const [firstColumn, lastColumn] = indexesIn(
      [area.x, area.x + area.width],
      [seen.x, seen.x + seen.width],
      widthTwips,
    );
    const [firstRow, lastRow] = indexesIn(
      [area.y, area.y + area.height],
      [seen.y - top, seen.y - top + seen.height],
      heightTwips,
    );
    const tiles: Tile[] = [];
    for (let row = firstRow; row <= lastRow; row += 1)
      for (let column = firstColumn; column <= lastColumn; column += 1)
        tiles.push({ ...this.tileSize, part, x: column * widthTwips, y: row * heightTwips });
    return tiles;
  }
}

type Stretch = [start: number, end: number];

/** The first and the last tile of a row or column that touch a change and are in sight. */
function indexesIn([changeStart, changeEnd]: Stretch, [seenStart, seenEnd]: Stretch, size: number): Stretch {
  return [
    Math.max(0, Math.ceil(changeStart / size) - 1, Math.floor(seenStart / size)),
    Math.min(Math.floor(changeEnd / size), Math.floor(seenEnd / size)),
  ];
}
