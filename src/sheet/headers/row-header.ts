import type { Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { Header } from './header';

/** The numbers beside the rows. */
export class RowHeader extends Header {
  override size: Pair = [48 * app.dpiScale, 0];
  override expand = ['top', 'bottom'];

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.RowHeader, docLayer);
  }
}
