import type { Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { Corner } from './corner';
import { headerSizes } from './header-sizes';

/** Where the headers meet. */
export class CornerHeader extends Corner {
  constructor(docLayer: SheetLayer) {
    super(CSections.CornerHeader, docLayer);
  }

  override measure(): Pair {
    const [width, height] = headerSizes;
    return [width * app.dpiScale, height * app.dpiScale];
  }

  /** Only where it meets the headers: on the outer sides are the lines of the bars. */
  override onDraw(): void {
    const line = app.roundedDpiScale;
    const [width, height] = this.size;
    this.context.fillStyle = this.look.borderTopColor;
    this.context.fillRect(this.isSheetRTL() ? -line : width, 0, line, height + line);
    this.context.fillRect(0, height, width, line);
  }
}
