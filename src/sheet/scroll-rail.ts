import type { Pair, PointerInput } from '../canvas/canvas-section';
import { railCssPixels } from '../canvas/scroll-bar-geometry';
import { CSections } from '../canvas/sections-table';
import { SheetMargin } from './headers/sheet-margin';
import type { SheetLayer } from './sheet-layer';

/** The room in which a scroll bar moves. It lies beside the cells, so that all that looks like a cell is one. */
export class ScrollRail extends SheetMargin {
  constructor(
    docLayer: SheetLayer,
    private readonly isVertical: boolean,
  ) {
    super(isVertical ? CSections.VerticalRail : CSections.HorizontalRail, docLayer);
  }

  override measure(): Pair {
    const breadth = railCssPixels * app.roundedDpiScale;
    return this.isVertical ? [breadth, 0] : [0, breadth];
  }

  /** The line towards the cells, in the gap that the layout leaves there. */
  override onDraw(): void {
    const line = app.roundedDpiScale;
    const [width, height] = this.size;
    this.context.fillStyle = this.look.borderTopColor;
    if (this.isVertical) this.context.fillRect(this.isSheetRTL() ? width : -line, 0, line, height);
    else this.context.fillRect(0, -line, width, line);
  }

  /** The keyboard stays with the document, also where the bar does not go. */
  override onMouseDown(_point: Pair, event: PointerInput): void {
    if (event.type === 'mousedown') event.preventDefault();
  }
}
