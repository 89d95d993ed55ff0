import { CanvasSection } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';

/** The outline groups of the columns. */
export class ColumnGroup extends CanvasSection {
  override expand = ['right'];
  override sectionProperties: { docLayer: TabuloTileLayer };

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.ColumnGroup);
    this.sectionProperties = { docLayer };
  }
}
