import { CanvasSection, type Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { TabuloTileLayer } from '../sheet-layer';
import { readStyle } from './header-look';
import { selectAll } from './select-all';

/** Where the headers meet; it selects the whole sheet. */
export class CornerHeader extends CanvasSection {
  override size: Pair = [48 * app.dpiScale, 19 * app.dpiScale];
  override sectionProperties: { docLayer: TabuloTileLayer };

  private lineColor = '';

  constructor(docLayer: TabuloTileLayer) {
    super(CSections.CornerHeader);
    this.sectionProperties = { docLayer };
  }

  override onInitialize(): void {
    const { backgroundColor, borderTopColor } = readStyle('spreadsheet-header-row');
    this.backgroundColor = backgroundColor;
    this.lineColor = borderTopColor;
  }

  /** Only where it meets the headers: on the outer sides are the lines of the bars. */
  override onDraw(): void {
    const line = app.roundedDpiScale;
    const [width, height] = this.size;
    this.context.fillStyle = this.lineColor;
    this.context.fillRect(this.isTabuloRTL() ? -line : width, 0, line, height + line);
    this.context.fillRect(0, height, width, line);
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
