import type { Bounds, LatLng } from '../base/geometry';
import type { TileCoordData } from '../base/tile-coords';
import type { DecodedImage } from '../channel/incoming-message';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { Tile } from './tile';
import type { TileStore } from './tile-store';

/** The columns and rows of the tiles that an area touches, all included. */
export type TileRange = Bounds;

/** Asks the core for the tiles in sight and takes in what it sends. The names in quotes are the layer's. */
export class TileRequests {
  constructor(
    readonly map: Map,
    readonly layer: CanvasTileLayer,
    readonly store: TileStore,
  ) {}

  /** `_update` */
  update(_center?: LatLng, _zoom?: number): void {}
  /** `_sendClientVisibleArea` */
  sendClientVisibleArea(): void {}
  /** `_sendClientZoom` */
  sendClientZoom(): void {}
  /** `_resetClientVisArea` */
  resetClientVisArea(): void {}
  /** `_addTiles` */
  addTiles(_coords: TileCoordData[]): void {}
  /** `_sendTileCombineRequest` */
  sendTileCombineRequest(_part: number, _xTwips: string, _yTwips: string): void {}
  /** `_cancelTiles` */
  cancelTiles(): void {}
  /** `_onTileMsg` */
  onTileMsg(_message: string, _image?: DecodedImage): void {}
  /**
   * What every kind of layer does when a part of the document has changed: drops the tiles that show it and are out
   * of sight, and returns the others, which wait for what the core sends by itself. Also refreshes the previews
   * later. `message` is for the debugging of tiles.
   */
  invalidate(_part: number, _areaTwips: Bounds, _message: string): Tile[] {
    return [];
  }
  /** `_updateOnChangePart` */
  updateOnChangePart(): void {}
  /** `_isValidTile` */
  isValidTile(_coords: TileCoordData): boolean {
    return false;
  }
  /** `_pxBoundsToTileRange` */
  pxBoundsToTileRange(bounds: Bounds): TileRange {
    return bounds;
  }
  /** `_pxBoundsToTileRanges` */
  pxBoundsToTileRanges(bounds: Bounds): TileRange[] {
    return [bounds];
  }
  /** For when the layer goes. */
  remove(): void {}
}
