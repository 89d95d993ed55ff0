import { CanvasSection } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';

/** Where the outline groups of both axes meet. */
export class CornerGroup extends CanvasSection {
  override sectionProperties: { docLayer: TabuloTileLayer };

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.CornerGroup);
    this.sectionProperties = { docLayer };
  }
}
