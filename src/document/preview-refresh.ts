import { Bounds } from '../base/geometry';
import type { Map as DocumentMap } from '../map/map';
import type { DocumentPreview } from '../map/optional-features';
import type { CanvasTileLayer } from './canvas-tile-layer';

const restMs = 1000;

/** Asks for the previews of parts anew, once the document has not changed for a while. */
export class PreviewRefresh {
  /** `_previewInvalidations` of the layer, in twips. */
  private invalidations: Bounds[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  schedule(areaTwips: Bounds): void {
    this.invalidations.push(areaTwips);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.refresh(), restMs);
  }

  /** For when the layer goes. */
  cancel(): void {
    clearTimeout(this.timer);
  }

  /** `_invalidatePreviews` of the layer. */
  refresh(): void {
    const { layer, map } = this;
    const areas = this.invalidations;
    this.invalidations = [];
    if (areas.length === 0) return;
    const parts = [layer._selectedPart];
    if (layer._prevSelectedPartNeedsUpdate) parts.push(layer._prevSelectedPart);
    const outdated = Object.values(map._docPreviews ?? {}).filter(
      (preview) => preview.invalid || (parts.includes(partOf(preview)) && showsAny(preview, areas)),
    );
    if (outdated.some((preview) => partOf(preview) === layer._prevSelectedPart))
      layer._prevSelectedPartNeedsUpdate = false;
    for (const preview of outdated) if (preview.autoUpdate) this.request(preview);
  }

  private request(preview: DocumentPreview): void {
    const { map } = this;
    const options = { autoUpdate: true };
    if ('index' in preview) {
      map.getPreview(preview.id, preview.index, preview.maxWidth, preview.maxHeight, options);
      return;
    }
    const { id, part, width, height, tilePosX, tilePosY, tileWidth, tileHeight } = preview;
    map.getCustomPreview(id, part, width, height, tilePosX, tilePosY, tileWidth, tileHeight, options);
  }
}

function partOf(preview: DocumentPreview): number {
  return 'index' in preview ? preview.index : preview.part;
}

/** The preview of a whole part shows all that changes there. */
function showsAny(preview: DocumentPreview, areas: readonly Bounds[]): boolean {
  if ('index' in preview) return true;
  const { tilePosX: x, tilePosY: y, tileWidth, tileHeight } = preview;
  return new Bounds([x, y], [x + tileWidth, y + tileHeight]).intersectsAny(areas);
}
