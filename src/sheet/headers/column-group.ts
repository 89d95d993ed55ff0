import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { GroupBase } from './group-base';

/** The outline groups of the columns, above their header. */
export class ColumnGroup extends GroupBase {
  override expand = ['left', 'right'];

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.ColumnGroup, docLayer, true);
  }
}
