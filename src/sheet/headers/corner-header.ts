import { CanvasSection, type Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';

/** Where the headers meet; it selects the whole sheet. */
export class CornerHeader extends CanvasSection {
  override size: Pair = [48 * app.dpiScale, 19 * app.dpiScale];
  override sectionProperties: { docLayer: TabuloTileLayer };

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.CornerHeader);
    this.sectionProperties = { docLayer };
  }
}
