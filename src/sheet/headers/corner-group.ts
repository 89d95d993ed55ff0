import { CanvasSection } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { outlineThickness } from './group-base';
import { readStyle } from './header-look';
import { selectAll } from './select-all';

/** Where the outline groups of both axes meet; it selects the whole sheet. */
export class CornerGroup extends CanvasSection {
  override sectionProperties: { docLayer: TabuloTileLayer };
  private readonly hooks = new AbortController();

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.CornerGroup);
    this.sectionProperties = { docLayer };
  }

  override onInitialize(): void {
    this.backgroundColor = readStyle('spreadsheet-header-row').backgroundColor;
    this.borderColor = this.backgroundColor;
    this.update();
    const { _map: map } = this.sectionProperties.docLayer;
    // Comes before those of the groups, which have all laid out anew.
    for (const type of ['sheetgeometrychanged', 'viewrowcolumnheaders'] as const)
      map.on(type, () => this.update(), this.hooks.signal);
  }

  override onRemove(): void {
    this.hooks.abort();
  }

  private update(): void {
    const geometry = this.sectionProperties.docLayer.sheetGeometry!;
    this.size = [
      outlineThickness(geometry.getRowGroupLevels()),
      outlineThickness(geometry.getColumnGroupLevels()),
    ];
  }

  override onMouseEnter(): void {
    this.containerObject.canvas.style.cursor = 'pointer';
  }

  override onMouseLeave(): void {
    this.containerObject.canvas.style.cursor = 'default';
  }

  override onClick(): void {
    selectAll(this.sectionProperties.docLayer);
  }
}
