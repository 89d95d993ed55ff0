import type { Bounds } from '../base/geometry';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Asks for the previews of parts anew, some time after the document has changed. */
export class PreviewRefresh {
  /** `_previewInvalidations` of the layer, in twips. */
  readonly invalidations: Bounds[] = [];

  constructor(
    readonly map: Map,
    readonly layer: CanvasTileLayer,
  ) {}

  schedule(_areaTwips: Bounds): void {}
  /** `_invalidatePreviews` of the layer. */
  refresh(): void {}
  /** For when the layer goes. */
  cancel(): void {}
}
