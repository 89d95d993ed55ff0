import type { Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { Header } from './header';

/** The letters above the columns. */
export class ColumnHeader extends Header {
  override size: Pair = [0, 19 * app.dpiScale];
  override expand = ['right'];

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.ColumnHeader, docLayer);
  }
}
