import type { Rectangle } from '../base/geometry';
import type { TileCoordData } from '../base/tile-coords';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { TileRequests } from './tile-requests';

/** Shows all parts of a presentation below each other, for those who only read it. */
export class FileBasedView {
  constructor(
    readonly map: Map,
    readonly layer: CanvasTileLayer,
    readonly requests: TileRequests,
  ) {}

  /** `_updateFileBasedView` of the layer, without and with `checkOnly`. */
  update(): void {}
  tilesIn(_area?: Rectangle, _zoom?: number): TileCoordData[] {
    return [];
  }
  /** `_checkSelectedPart` of the layer. */
  checkSelectedPart(): void {}
  /** `highlightCurrentPart` of the layer. */
  highlightCurrentPart(_part: number): void {}
}
