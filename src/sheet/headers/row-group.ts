import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { OutlineSection } from './outline-section';

/** The outline groups of the rows, beside their header. */
export class RowGroup extends OutlineSection {
  override expand = ['top', 'bottom'];

  constructor(docLayer: SheetLayer) {
    super(CSections.RowGroup, docLayer, false);
  }
}
