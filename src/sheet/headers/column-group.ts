import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { OutlineSection } from './outline-section';

/** The outline groups of the columns, above their header. */
export class ColumnGroup extends OutlineSection {
  override expand = ['left', 'right'];

  constructor(docLayer: SheetLayer) {
    super(CSections.ColumnGroup, docLayer, true);
  }
}
