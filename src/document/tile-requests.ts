import type { Bounds, LatLng } from '../base/geometry';
import { Log } from '../base/message-log';
import { TileCoordData } from '../base/tile-coords';
import type { DecodedImage } from '../channel/incoming-message';
import type { ServerCommand } from '../channel/server-command';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { groupTiles } from './tile-groups';
import { withSurroundings } from './tile-grid';
import type { TileStore } from './tile-store';
import { isHeard } from './told-view';
import { confirmation, tilesMessage, type EarlyRequest } from './view-messages';

/** After so long without any answer, the core has lost the question. */
const patienceMs = 5000;

/**
 * Asks the core for the tiles in sight and takes in what it sends. After a change of the document it asks for nothing:
 * the core itself sends what has changed in the area that it knows of. While the document is away, we ask for nothing
 * either: as soon as it is back, the layer looks at the view again, and asks once.
 */
export class TileRequests {
  /** The keys of the tiles that the user sees, loaded or not. */
  inSight: ReadonlySet<string> = new Set();
  /** When more has come into sight; 0 once we have asked for what the core had changed there before it knew that. */
  private newSightMs = 0;
  /**
   * When we asked for the tiles that have yet to come, by their keys. We look at the view again and again, above all
   * while the bars around a document appear, and the core need not begin anew each time.
   */
  private readonly askedMs = new Map<string, number>();
  private wasWaiting = false;
  private lastNewsMs = 0;
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;
  private redrawFrame = 0;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
    readonly store: TileStore,
  ) {
    store.onSharp = ({ key }) => {
      if (this.inSight.has(key)) this.redrawSoon();
    };
  }

  /** All that is in sight is there as the core last told of it. */
  get isComplete(): boolean {
    return [...this.inSight].every((key) => this.store.tiles.get(key)?.isValid);
  }

  /** For when the layer goes. */
  remove(): void {
    clearTimeout(this.patienceTimer);
    cancelAnimationFrame(this.redrawFrame);
    this.store.clear();
  }

  /** For a display with another pixel ratio, where no tile fits any more. */
  startAnew(): void {
    this.askedMs.clear();
    this.store.clear();
  }

  // ---- What the view needs ----------------------------------------------------------------------------------

  update(center?: LatLng, zoom = Math.round(this.map.getZoom())): void {
    const { layer, map } = this;
    if (!layer.lastStatusMessage || layer.sheets?.isDrawn === false) return;
    // A frame that the host page hides has no size. We look again when it gets one.
    const { x: width, y: height } = map.getSize();
    if (width === 0 || height === 0) return;
    if (app.file.fileBasedView) {
      layer.fileBasedView.update();
      return;
    }

    const { seen, isJump } = this.look(zoom, center);
    layer.toldView.tellArea();
    layer.toldView.tellZoom();
    const mayCancel = !layer.masterPageChanged;
    layer.masterPageChanged = false;
    if (isJump && mayCancel) this.cancelTiles();
    this.addTiles(seen);
  }

  /** Shows another part in the same view, all at once. */
  showPart(): void {
    if (!this.layer.lastStatusMessage) return;
    const { seen, isJump } = this.look(Math.round(this.map.getZoom()));
    if (isJump) this.cancelTiles();
    const missing = this.takeMissing(seen);
    if (missing.length > 0) this.request(missing);
    this.checkWaiting();
    this.layer.painter.update();
  }

  /** Turns to what is in sight. */
  private look(zoom: number, center?: LatLng): { seen: TileCoordData[]; isJump: boolean } {
    const { tileGrid: grid, selectedPart: part } = this.layer;
    this.store.showLevel(zoom, part);
    const ranges = grid.pxBoundsToTileRanges(this.map.getPixelBoundsCore(center, zoom));
    const panes = ranges.map((range) => grid.tilesIn(range, zoom, part));
    const isFirst = this.inSight.size === 0;
    this.setSight(
      panes.flat(),
      ranges.flatMap((range) => grid.tilesIn(withSurroundings(range), zoom, part)),
    );
    if (isFirst) this.expectOnlyInSight();
    // Panes share the tiles that lie across their border.
    const seen = [...new Map(panes.flat().map((coords) => [coords.key(), coords])).values()];
    return { seen, isJump: this.isJump(panes) };
  }

  /**
   * True when a pane has nothing to show and the core should turn to it at once. While it works on nothing but what is
   * in sight, it had better go on.
   */
  isJump(panes: readonly TileCoordData[][]): boolean {
    if (!panes.flat().some(this.isMissing)) return false;
    const asked = [...this.askedMs.keys()];
    if (asked.length > 0 && asked.every((key) => this.inSight.has(key))) return false;
    return panes.some((tiles) => !tiles.some((coords) => this.store.tiles.get(coords.key())?.isValid));
  }

  /** Neither there nor on its way. */
  private readonly isMissing = (coords: TileCoordData): boolean => {
    const key = coords.key();
    if (this.store.tiles.get(key)?.isValid) return false;
    const askedMs = this.askedMs.get(key);
    return askedMs === undefined || Date.now() - askedMs >= patienceMs;
  };

  /** Makes all of them part of the view, and returns those to ask for. */
  takeMissing(tiles: readonly TileCoordData[]): TileCoordData[] {
    for (const coords of tiles) this.store.want(coords);
    return tiles.filter(this.isMissing);
  }

  /** What the user sees, and what scrolling may soon show. */
  setSight(inSight: readonly TileCoordData[], around: readonly TileCoordData[]): void {
    const keys = inSight.map((coords) => coords.key());
    if (keys.some((key) => !this.inSight.has(key))) this.newSightMs = Date.now();
    this.inSight = new Set(keys);
    this.store.setNear(new Set([...this.inSight, ...around.map((coords) => coords.key())]));
  }

  // ---- Asking -----------------------------------------------------------------------------------------------

  /** The page has asked for these before there was a layer. */
  expect({ part, zoom, corners, shape }: EarlyRequest): void {
    const { widthTwips: tileWidth, heightTwips: tileHeight } = shape;
    for (const { x, y } of corners)
      this.askedMs.set(this.tileKeyOf({ x, y, tileWidth, tileHeight, zoom, part }), Date.now());
  }

  /** Asks for tiles of the selected part, as far as they are not there. */
  addTiles(tiles: readonly TileCoordData[]): void {
    const missing = this.takeMissing(tiles.filter(({ part }) => part === this.layer.selectedPart));
    for (const group of groupTiles(missing, this.layer.tileSize)) this.request(group);
    this.checkWaiting();
  }

  /** Sends one request for tiles of one part. */
  request(tiles: readonly TileCoordData[]): void {
    if (!this.map.docLoaded) return;
    this.beginPatience();
    const isSent = isHeard(this.map);
    for (const coords of tiles) {
      const key = coords.key();
      if (isSent) this.askedMs.set(key, Date.now());
      const tile = this.store.tiles.get(key);
      // One answer will do, however often the tile has changed. If it changes again before that, two are to come.
      if (tile) tile.unansweredChanges = 1;
    }
    const corners = tiles.map((coords) => this.layer.coordsToTwips(coords));
    app.socket?.sendMessage(tilesMessage(tiles[0]!.part, corners, this.layer.tileShape));
  }

  /** Withdraws all that the core still has to send, as after a jump. */
  cancelTiles(): void {
    if (!this.map.docLoaded) return;
    app.socket?.sendMessage('canceltiles');
    this.map.fire('picturesdropped');
    this.askedMs.clear();
    let count = 0;
    for (const tile of this.store.tiles.values()) {
      // What is out of date but in sight is better than nothing.
      if (tile.isValid || (tile.loaded && this.inSight.has(tile.key))) continue;
      this.store.forget(tile);
      count += 1;
    }
    this.layer.tileDebugging.onCancelled(count);
  }

  // ---- What the core sends ----------------------------------------------------------------------------------

  onTileMsg(message: string, image?: DecodedImage): void {
    const answer = app.socket!.parseServerCmd(message);
    const { x, y, tileWidth, tileHeight, part } = answer;
    if (![x, y, tileWidth, tileHeight, part].every(Number.isFinite))
      app.console.error('Unexpected content in the parsed tile message.');
    const key = this.tileKeyOf(answer);
    if (answer.id !== undefined) this.passPreview(answer, image);
    else this.takeTile(key, answer, image);
    Log.log(message, 'INCOMING', key);
    if (!image?.isConfirmed) app.socket!.sendMessage(confirmation(answer));
  }

  private takeTile(key: string, answer: ServerCommand, image?: DecodedImage): void {
    const { tileWidth, zoom = NaN } = answer;
    // A tile of another size was asked for before the display's pixel ratio changed.
    const isOfOurSize = tileWidth === this.layer.tileTwipsAt(zoom).width;
    if (isOfOurSize) this.askedMs.delete(key);
    const tile = isOfOurSize ? this.store.tiles.get(key) : undefined;
    if (!tile) {
      // Nobody wants it any more.
      image?.close();
      return;
    }
    this.store.fill(tile, image);
    const { x = 0, y = 0, tileHeight = 0 } = answer;
    if (tile.isValid)
      this.map.fire('picturecame', { top: y, bottom: y + tileHeight, left: x, right: x + tileWidth! });
    this.beginPatience();
    this.layer.tileDebugging.onTile(tile, answer);
    if (this.inSight.has(key)) this.layer.painter.update();
    this.layer.graphicSelection.onTile();
    this.checkWaiting();
  }

  private passPreview({ id, width, height, part }: ServerCommand, tile?: DecodedImage): void {
    const docType = this.layer.docType;
    this.map.fire('tilepreview', { tile, id: id!, width, height, part, docType });
  }

  private tileKeyOf({
    x = NaN,
    y = NaN,
    tileWidth = NaN,
    tileHeight = NaN,
    zoom = NaN,
    part = NaN,
  }: ServerCommand) {
    const corner = this.layer.twipsToCoords({ x, y, tileWidth, tileHeight });
    return new TileCoordData(corner.x, corner.y, zoom, part).key();
  }

  /**
   * Every kind of layer calls this when the document has changed. What shows the change and is in sight stays until
   * the core sends it anew, and the rest goes.
   */
  invalidate(part: number, areaTwips: Bounds, message: string): void {
    const changed = this.store.within(part, (zoom) => this.layer.tileGrid.twipsToTileRange(areaTwips, zoom));
    const seen = changed.filter(({ key }) => this.inSight.has(key));
    for (const tile of changed) {
      tile.unansweredChanges += 1;
      if (!this.inSight.has(tile.key)) this.store.forget(tile);
    }
    // Out of sight, what is on its way may show the document as it was, and nobody sends it again.
    this.expectOnlyInSight();
    if (seen.length > 0) this.askOnceSightIsKnown();
    this.beginPatience();
    this.layer.previewRefresh.schedule();
    this.layer.tileDebugging.onInvalidated(part, areaTwips, message, seen);
    this.checkWaiting();
  }

  /** What the core has changed before it knew that one sees it, it does not send by itself. */
  private askOnceSightIsKnown(): void {
    const { delivery } = app.socket!;
    if (delivery.toldMs > this.newSightMs) return;
    this.newSightMs = 0;
    delivery.whenTold(() =>
      this.addTiles([...this.inSight].flatMap((key) => this.store.tiles.get(key)?.coords ?? [])),
    );
  }

  private expectOnlyInSight(): void {
    for (const key of this.askedMs.keys()) if (!this.inSight.has(key)) this.askedMs.delete(key);
  }

  /** What we have of each part stays its own. Answers on their way may be for either number. */
  renumberParts(partNow: (part: number) => number | undefined): void {
    this.askedMs.clear();
    this.store.renumberParts(partNow);
  }

  /** The document may have changed without us, in all its parts. */
  invalidateAll(): void {
    this.askedMs.clear();
    for (const tile of this.store.all()) {
      if (this.inSight.has(tile.key)) tile.unansweredChanges += 1;
      else this.store.forget(tile);
    }
  }

  /** Call this after tiles have come, gone or been asked for. */
  checkWaiting(): void {
    const isWaiting = this.store.waitingCount > 0;
    const isDone = this.wasWaiting && !isWaiting;
    this.wasWaiting = isWaiting;
    if (isDone) this.map.fire('statusindicator', { statusType: 'alltilesloaded' });
  }

  /** Call this when something is to come, and when it does. */
  private beginPatience(): void {
    this.lastNewsMs = Date.now();
    this.patienceTimer ??= setTimeout(() => this.askAgain(), patienceMs);
  }

  /** When all has been quiet for a while, what has not come by now was lost, or could not be asked for. */
  private askAgain(): void {
    const leftMs = this.lastNewsMs + patienceMs - Date.now();
    this.patienceTimer = leftMs > 0 ? setTimeout(() => this.askAgain(), leftMs) : undefined;
    if (leftMs > 0) return;
    const { inSight, map, store } = this;
    if (store.waitingCount === 0 && this.isComplete) return;
    this.beginPatience();
    if (!isHeard(map)) return;
    this.expectOnlyInSight();
    for (const tile of store.tiles.values()) if (!tile.loaded && !inSight.has(tile.key)) store.forget(tile);
    this.update();
  }

  private redrawSoon(): void {
    this.redrawFrame ||= requestAnimationFrame(() => {
      this.redrawFrame = 0;
      this.layer.painter.update();
    });
  }
}
