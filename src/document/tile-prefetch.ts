import { Bounds, Point } from '../base/geometry';
import { TileCoordData } from '../base/tile-coords';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { PaneBorder } from './pane-border';
import type { TileRange } from './tile-grid';
import type { TileRequests } from './tile-requests';
import { isHeard } from './told-view';

const idleMs = 5000;
const tickMs = 750;
/** While one edits, one moves about less, and the core has other things to do. */
const limits = { reading: { tiles: 10, rings: 5 }, editing: { tiles: 5, rings: 3 } };

/**
 * Fetches what lies around the view while the user is idle, so that scrolling finds it there: ring after ring, a few
 * tiles at a time.
 */
export class TilePrefetch {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private borders: PaneBorder[] = [];
  /** The view that the borders belong to. */
  private view = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
    private readonly requests: TileRequests,
  ) {}

  /** The user has done something, so we wait anew. */
  restart(forgetsBorders = false): void {
    this.cancel();
    if (forgetsBorders) this.borders = [];
    this.fetchIn(idleMs + tickMs);
  }

  cancel(): void {
    // A gliding document comes here in each display frame. Even to clear no timer takes a browser a while.
    if (this.timer === undefined) return;
    clearTimeout(this.timer);
    this.timer = undefined;
  }

  private fetchIn(delayMs: number): void {
    this.timer = setTimeout(() => {
      this.fetchIn(tickMs);
      this.fetch();
    }, delayMs);
  }

  /** Takes the next few tiles. */
  fetch(computesBorders = false): void {
    const { requests, layer, map } = this;
    if (app.file.fileBasedView) layer.fileBasedView.update();
    if (requests.store.waitingCount > 0 || !isHeard(map)) return;
    const { tiles, rings } = map.isPermissionEdit() ? limits.editing : limits.reading;
    if (app.file.fileBasedView) {
      if (layer.fileBasedView.fetchSurroundings(tiles) === 0) this.stop();
      return;
    }

    this.updateBorders(computesBorders);
    const found: TileCoordData[] = [];
    for (const border of this.borders) this.takeFrom(border, rings, tiles, found);
    if (found.length > 0) requests.addTiles(found);
    if (found.length === 0 || this.borders.every(({ ring }) => ring >= rings)) this.stop();
  }

  private stop(): void {
    this.cancel();
    this.borders = [];
  }

  /** Starts at the edge of the view again, unless nothing has moved since. */
  private updateBorders(isForced: boolean): void {
    const { map, layer } = this;
    const bounds = map.getPixelBoundsCore();
    const context = layer.getSplitPanesContext();
    const view = [
      map.getZoom(),
      layer.selectedPart,
      map.isPermissionEdit(),
      bounds,
      context?.getSplitPos(),
    ].join();
    if (!isForced && this.borders.length > 0 && view === this.view) return;
    this.view = view;
    const properties = context?.getPanesProperties?.() ?? [{ xFixed: false, yFixed: false }];
    this.borders = layer.tileGrid
      .pxBoundsToTileRanges(bounds)
      .map((range, pane) => new PaneBorder(range, properties[pane]!))
      .filter(({ isXFixed, isYFixed }) => !isXFixed || !isYFixed);
  }

  private takeFrom(border: PaneBorder, rings: number, most: number, found: TileCoordData[]): void {
    const { layer, requests } = this;
    const side = layer.tileSize;
    const zoom = Math.round(this.map.getZoom());
    const all = this.documentRange();
    while (found.length < most && border.ring < rings) {
      const places = border.tilesOfRing(all);
      if (places.length === 0) return;
      for (const { x, y } of places) {
        const coords = new TileCoordData(x * side, y * side, zoom, layer.selectedPart);
        if (!layer.tileGrid.contains(coords) || requests.store.has(coords)) continue;
        // The next tick goes on with this ring.
        if (found.length === most) return;
        found.push(coords);
      }
      border.grow();
    }
  }

  private documentRange(): TileRange {
    const { docWidthTwips, docHeightTwips, tileWidthTwips, tileHeightTwips } = this.layer;
    const last = new Point(
      Math.floor((docWidthTwips - 1) / tileWidthTwips),
      Math.floor((docHeightTwips - 1) / tileHeightTwips),
    );
    return new Bounds(new Point(0, 0), last);
  }
}
