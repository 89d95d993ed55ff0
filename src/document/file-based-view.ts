import { intersectionOf, Point, type Rectangle } from '../base/geometry';
import { TileCoordData } from '../base/tile-coords';
import type { PaintedDocument } from '../canvas/painted-document';
import { partStride } from '../canvas/stacked-parts';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { TileRequests } from './tile-requests';

/**
 * Shows all parts of a presentation below each other, for those who only read it. Its tiles count from the corner of
 * their part.
 */
export class FileBasedView {
  /** Everybody who paints or scrolls asks for the same list again and again. */
  private last: { question: string; tiles: TileCoordData[] } = { question: '', tiles: [] };

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
    private readonly requests: TileRequests,
  ) {}

  /** Asks for what is missing in sight. */
  update(): void {
    const { layer, requests } = this;
    const tiles = this.tilesInSight();
    if (tiles.length > 0) {
      requests.store.showLevel(tiles[0]!.z);
      requests.setSight(tiles, this.tilesAround());
      if (requests.isJump([tiles])) requests.cancelTiles();
    }
    layer.toldView.tellArea();
    layer.toldView.tellZoom();
    this.fetch(tiles);
  }

  /** Asks for at most so many tiles that scrolling may soon show, and tells for how many. */
  fetchSurroundings(most: number): number {
    const missing = this.tilesAround().filter((coords) => !this.requests.store.has(coords));
    this.fetch(missing.slice(0, most));
    return Math.min(missing.length, most);
  }

  /** One by one, so that they come in the order in which they are read. */
  private fetch(tiles: readonly TileCoordData[]): void {
    const { requests } = this;
    for (const coords of requests.takeMissing(tiles)) requests.request([coords]);
    requests.checkWaiting();
  }

  /** Top down, and from left to right. */
  tilesInSight(): TileCoordData[] {
    if (this.layer.isZooming) return [];
    const area = app.file.viewedRectangle;
    const level = Math.round(this.map.getZoom());
    const question = [area, level, this.documentSize(level)].join();
    if (question !== this.last.question) this.last = { question, tiles: this.listTiles(area, level) };
    return this.last.tiles;
  }

  private listTiles(area: Rectangle, zoom: number): TileCoordData[] {
    const side = this.layer.tileSize;
    const stride = partStride(this.layer, zoom);
    const seen = intersectionOf(area, [0, 0, ...this.documentSize(zoom)]);
    if (!seen) return [];
    const [left, top, seenWidth, seenHeight] = seen;
    const startOfTile = (position: number): number => Math.floor(position / side) * side;
    const firstPart = Math.floor(top / stride);
    const lastPart = Math.ceil((top + seenHeight) / stride) - 1;
    const firstY = startOfTile(area[1] - firstPart * stride);
    const lastY = startOfTile(area[1] + area[3] - lastPart * stride);
    // One row more than a part needs.
    const endOfPart = Math.ceil(stride / side) * side;
    const tiles: TileCoordData[] = [];
    for (let part = firstPart; part <= lastPart; part += 1)
      for (let y = part === firstPart ? Math.max(0, firstY) : 0; y <= endOfPart; y += side) {
        if (part === lastPart && y > lastY) break;
        for (let x = startOfTile(left); x <= startOfTile(left + seenWidth); x += side)
          tiles.push(new TileCoordData(x, y, zoom, part));
      }
    return tiles;
  }

  /** What half a view more above and below would show. */
  private tilesAround(): TileCoordData[] {
    const [x, y, width, height] = app.file.viewedRectangle;
    return this.listTiles([x, y - height / 2, width, 2 * height], Math.round(this.map.getZoom()));
  }

  /** In core pixels; nothing before the first status. */
  private documentSize(zoom: number): [width: number, height: number] {
    const { partWidthTwips = 0, partHeightTwips = 0, partCount }: PaintedDocument = this.layer;
    if (partHeightTwips === 0) return [0, 0];
    const { width } = this.layer.tileTwipsAt(zoom);
    return [
      Math.round((partWidthTwips * this.layer.tileSize) / width),
      partCount * partStride(this.layer, zoom),
    ];
  }

  /** From the top of the document to that of a part, in twips; the core counts from the part. */
  startOfPart(part: number): Point {
    const { partHeightTwips = 0, spaceBetweenPartsTwips = 0 }: PaintedDocument = this.layer;
    return new Point(0, app.file.fileBasedView ? part * (partHeightTwips + spaceBetweenPartsTwips) : 0);
  }

  // ---- The part that the user reads -------------------------------------------------------------------------

  /** The part that one sees most of becomes the selected one. */
  checkSelectedPart(): void {
    const tiles = this.tilesInSight();
    if (tiles.length === 0) return;
    const part = this.mostVisiblePart(tiles);
    if (part === this.layer.selectedPart) return;
    this.layer.selectedPart = part;
    this.layer.slides?.strip.scrollToPart();
    this.highlightCurrentPart(part);
    app.socket?.sendMessage(`setclientpart part=${part}`);
  }

  private mostVisiblePart(tiles: readonly TileCoordData[]): number {
    const zoom = Math.round(this.map.getZoom());
    const [width] = this.documentSize(zoom);
    const stride = partStride(this.layer, zoom);
    let most = { part: 0, area: 0 };
    for (const part of new Set(tiles.map((coords) => coords.part))) {
      const place: Rectangle = [0, part * stride, width, stride];
      const seen = intersectionOf(place, app.file.viewedRectangle);
      const area = seen ? seen[2] * seen[3] : 0;
      if (area > most.area) most = { part, area };
    }
    return most.part;
  }

  /** Frames the part's preview. */
  highlightCurrentPart(part: number): void {
    for (const frame of document.querySelectorAll<HTMLElement>('.preview-frame'))
      frame.style.border = frame.id === `preview-frame-part-${part}` ? '2px solid darkgrey' : 'none';
  }
}
