import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { GroupBase } from './group-base';

/** The outline groups of the rows, beside their header. */
export class RowGroup extends GroupBase {
  override expand = ['top', 'bottom'];

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.RowGroup, docLayer, false);
  }
}
