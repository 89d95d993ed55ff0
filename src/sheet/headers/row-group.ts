import { CanvasSection } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';

/** The outline groups of the rows. */
export class RowGroup extends CanvasSection {
  override expand = ['bottom'];
  override sectionProperties: { docLayer: TabuloTileLayer };

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.RowGroup);
    this.sectionProperties = { docLayer };
  }
}
