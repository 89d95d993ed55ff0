import { Bounds, Point } from '../base/geometry';
import type { SplitPanes } from '../document/document-layer';
import type { SheetLayer } from './sheet-layer';

/** Frozen rows and columns must leave room for those that scroll. */
const largestShare = 0.7;

/** What does not scroll, in one direction or in both, is a pane of its own. */
interface Pane {
  /** Shows the document from its left edge on, however far the rest has scrolled. */
  xFixed: boolean;
  yFixed: boolean;
}

/** Divides the view of one sheet where columns and rows are frozen. They end at a cell, whose place depends on the zoom. */
export class SheetPanes implements SplitPanes {
  /** The first column and row that are not frozen. */
  readonly splitCell = new Point(0, 0);
  /** In core pixels of the document; 0 where nothing is frozen. */
  private readonly split = new Point(0, 0);

  constructor(private readonly layer: SheetLayer) {}

  getSplitPos(): Point {
    return this.split.divideBy(app.dpiScale);
  }

  /** Goes to the cell's corner, or as far towards it as the view has room. */
  followCell(): void {
    const { layer, splitCell, split } = this;
    const { min } = layer.sheetGeometry!.getCellRect(splitCell.x, splitCell.y);
    const size = layer.map.getSize();
    const isNewX = split.setX(limit(min.x, size.x, (x) => layer.getSnapDocPosX(x)));
    const isNewY = split.setY(limit(min.y, size.y, (y) => layer.getSnapDocPosY(y)));
    layer.splitterLines.update();
    if (isNewX || isNewY) layer.map.fire('splitposchanged');
  }

  // ---- The panes, the one that scrolls in both directions last ----------------------------------------------

  getPanesProperties(): Pane[] {
    const isSplitX = this.split.x > 0;
    const isSplitY = this.split.y > 0;
    const panes: Pane[] = [{ xFixed: false, yFixed: false }];
    if (isSplitX) panes.unshift({ xFixed: true, yFixed: false });
    if (isSplitY) panes.unshift({ xFixed: false, yFixed: true });
    if (isSplitX && isSplitY) panes.unshift({ xFixed: true, yFixed: true });
    return panes;
  }

  /** In core pixels of the document. `view` is what would be in sight without frozen panes. */
  getPxBoundList({ min, max }: Bounds = this.layer.map.getPixelBoundsCore()): Bounds[] {
    const { split } = this;
    return this.getPanesProperties().map(({ xFixed, yFixed }) => {
      const start = new Point(xFixed ? 0 : min.x + split.x, yFixed ? 0 : min.y + split.y);
      return new Bounds(start, [xFixed ? split.x : max.x, yFixed ? split.y : max.y]);
    });
  }
}

/** The edge of a row or column, not too far from the start. */
function limit(position: number, viewPixels: number, snap: (position: number) => number): number {
  if (position <= 0) return 0;
  const largest = snap(Math.floor(viewPixels * app.dpiScale * largestShare));
  return position >= largest ? largest : snap(position);
}
