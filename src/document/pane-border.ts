import { Bounds, Point } from '../base/geometry';
import type { TileRange } from './tile-grid';

/** The ring of tiles around a pane of the view, and then the ones around that. */
export class PaneBorder {
  readonly isXFixed: boolean;
  readonly isYFixed: boolean;
  /** How many rings are behind us. */
  ring = 0;
  private range: TileRange;

  constructor(pane: TileRange, { xFixed, yFixed }: { xFixed: boolean; yFixed: boolean }) {
    this.isXFixed = xFixed;
    this.isYFixed = yFixed;
    this.range = new Bounds(pane.min.subtract([1, 1]), pane.max.add([1, 1]));
  }

  /**
   * Columns and rows, in the order of need: below, above, to the right, to the left. Where the pane can't scroll or the
   * document has ended, there is nothing.
   */
  tilesOfRing(all: TileRange): Point[] {
    const { min, max } = this.range;
    const { min: first, max: last } = all.clamp(this.range);
    const tiles: Point[] = [];
    const addRow = (row: number): void => {
      for (let column = first.x; column <= last.x; column += 1) tiles.push(new Point(column, row));
    };
    const addColumn = (column: number): void => {
      for (let row = first.y; row <= last.y; row += 1) tiles.push(new Point(column, row));
    };
    if (!this.isYFixed) {
      if (last.y === max.y) addRow(max.y);
      if (first.y === min.y) addRow(min.y);
    }
    if (!this.isXFixed) {
      if (last.x === max.x) addColumn(max.x);
      if (first.x === min.x) addColumn(min.x);
    }
    return tiles;
  }

  grow(): void {
    const x = this.isXFixed ? 0 : 1;
    const y = this.isYFixed ? 0 : 1;
    const { min, max } = this.range;
    this.range = new Bounds(min.subtract([x, y]), max.add([x, y]));
    this.ring += 1;
  }
}
