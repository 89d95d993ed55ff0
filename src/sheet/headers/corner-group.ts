import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { Corner } from './corner';
import { outlineThickness } from './outline-section';

/** Where the outline groups of both axes meet. */
export class CornerGroup extends Corner {
  private readonly hooks = new AbortController();

  constructor(docLayer: SheetLayer) {
    super(CSections.CornerGroup, docLayer);
  }

  override onInitialize(): void {
    this.borderColor = this.backgroundColor;
    this.update();
    const { map } = this.docLayer;
    // Comes before those of the groups, which have all laid out anew.
    for (const type of ['sheetgeometrychanged', 'viewrowcolumnheaders'] as const)
      map.on(type, () => this.update(), this.hooks.signal);
  }

  override onRemove(): void {
    this.hooks.abort();
  }

  private update(): void {
    const geometry = this.docLayer.sheetGeometry!;
    this.size = [
      outlineThickness(geometry.getRowGroupLevels()),
      outlineThickness(geometry.getColumnGroupLevels()),
    ];
  }
}
