import { Point } from '../base/geometry';
import { SplitPanesContext } from './split-panes';
import type { TabuloTileLayer } from './sheet-layer';

/** The frozen panes of one sheet. They end at a cell, whose place depends on the zoom. */
export class TabuloSplitPanesContext extends SplitPanesContext {
  /** The first column and row that are not frozen. */
  readonly _splitCell = new Point(0, 0);

  constructor(
    layer: TabuloTileLayer,
    readonly _part: number,
  ) {
    super(layer);
  }

  /** Tells whether it is another column. */
  setSplitCol(column: number): boolean {
    return this.isIndex(column) && this._splitCell.setX(column);
  }

  setSplitRow(row: number): boolean {
    return this.isIndex(row) && this._splitCell.setY(row);
  }

  private isIndex(index: number): boolean {
    if (Number.isFinite(index)) return true;
    app.console.error('invalid argument type');
    return false;
  }

  /** Goes to the cell's corner, or as far towards it as the view has room. */
  setSplitPosFromCell(forceSplittersUpdate = false): void {
    const { min } = this._docLayer.sheetGeometry!.getCellRect(this._splitCell.x, this._splitCell.y);
    this.setSplitPos(min.x, min.y, forceSplittersUpdate);
  }
}
