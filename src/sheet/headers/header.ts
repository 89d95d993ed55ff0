import { CanvasSection, type Pair } from '../../canvas/canvas-section';
import type { SectionKind } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';

/** What the headers of rows and columns have in common. */
export abstract class Header extends CanvasSection {
  override sectionProperties: { docLayer: TabuloTileLayer };
  override size: Pair = [0, 0];

  constructor(kind: SectionKind, docLayer: TabuloTileLayer) {
    super(kind);
    this.sectionProperties = { docLayer };
  }

  /** What the entries show has changed. */
  _updateCanvas(): void {
    this.containerObject.requestReDraw();
  }
}
