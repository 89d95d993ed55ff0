import { type Bounds, Point } from '../../base/geometry';
import { VYNKey, VYNModifier } from '../../channel/key-codes';
import { keyOf } from '../../channel/message-kinds';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

const toStart = VYNKey.HOME | VYNModifier.CTRL;

/** Scrolls to what happens to cells. Everything here is in core pixels of the document. */
export class CellsInView {
  /** The last that the user did was a click or a tap in the cells, or in the headers on the canvas below them. */
  private isPointed = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    const options = { signal: layer.ended.signal, capture: true };
    const onPress = ({ target }: Event): void => {
      const { canvas } = layer.elements;
      this.isPointed = target === canvas || (target instanceof Node && map.getContainer().contains(target));
    };
    window.addEventListener('pointerdown', onPress, options);
    window.addEventListener('keydown', () => (this.isPointed = false), options);
  }

  private get panes(): Bounds[] {
    const view = this.map.getPixelBoundsCore();
    return this.layer.getSplitPanesContext()?.getPxBoundList(view) ?? [view];
  }

  /**
   * The core has yet to tell that the user is at the start. Its news is of cells before that, and the first cell may be a frozen one,
   * which is in sight wherever the others are.
   */
  private get isGoingToStart(): boolean {
    const step = app.socket!.delivery.stepUnderWay;
    return step !== undefined && (keyOf(step) & ~VYNModifier.SHIFT) === toStart;
  }

  /** The sheet's start is as far as it goes. */
  scrollBy({ x, y }: Point): void {
    if (this.isGoingToStart) this.map.fire('scrollto', { x: 0, y: 0 });
    else if (x || y) this.scrollFromHere(x, y);
  }

  private scrollFromHere(x: number, y: number): void {
    const { min } = this.map.getPixelBounds();
    const target = min.add(this.layer.corePixelsToCss(new Point(x, y)));
    this.map.fire('scrollto', {
      x: Math.round(Math.max(0, target.x)),
      y: Math.round(Math.max(0, target.y)),
    });
  }

  /** Others have moved cells that the user had left out of sight. Who reads elsewhere stays there. */
  isMovedByOthers(before: Bounds | undefined): boolean {
    return before !== undefined && !this.isPartlyInSight(before) && this.map.isNewsOfOthers;
  }

  /**
   * The user has gone to another cell. What one has clicked stays under the pointer, or a second click would hit the one
   * beside it.
   */
  followCursor(): void {
    if (!this.isPointed || !this.isPartlyInSight(this.layer.cells.cursor.corePixels)) this.showCursor();
    this.finishScrolling();
  }

  /**
   * Who writes in a cell that is partly in sight sees the whole of it, and so mostly the caret, too. Some cores tell only of that.
   */
  showCellAround(caret: Bounds | undefined): void {
    const cell = this.layer.cells.cursor.corePixels;
    if (!caret || !cell?.intersects(caret) || !this.isPartlyInSight(cell)) return;
    this.showCursor();
    this.finishScrolling();
  }

  private isPartlyInSight(cell: Bounds | undefined): boolean {
    return cell !== undefined && this.panes.some((pane) => pane.intersects(cell));
  }

  /** The core tells much at once. What comes next, such as the caret, is in sight or not where the view has gone with this. */
  private finishScrolling(): void {
    app.sectionContainer?.getSectionWithName('scroll')?.completePendingScroll();
  }

  /** Goes to the cell that the user is in, unless it is in sight. */
  showCursor(): void {
    // In a hidden frame, even the first cell would count as out of sight.
    if (this.map.getSize().x === 0) return;
    this.scrollBy(this.distanceToCell(this.layer.cells.cursor.corePixels));
  }

  /** How far the view must go for the whole cell to be in the pane that scrolls. Frozen cells are in sight anyway. */
  distanceToCell(cell: Bounds | undefined): Point {
    const { panes } = this;
    if (!cell || panes.some((pane) => pane.contains(cell))) return new Point(0, 0);
    const pane = panes.at(-1)!;
    const split = this.layer.cssPixelsToCore(
      this.layer.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0),
    );
    const spacing = cell.getSize()._divideBy(4);
    const distance = new Point(0, 0);
    if (cell.max.x > split.x) {
      const isNarrower = cell.getSize().x < pane.getSize().x;
      if (cell.min.x < pane.min.x) distance.x = cell.min.x - pane.min.x - spacing.x;
      else if (isNarrower && cell.max.x > pane.max.x) distance.x = cell.max.x - pane.max.x + spacing.x;
    }
    if (cell.max.y > split.y) {
      if (cell.min.y < pane.min.y) distance.y = cell.min.y - pane.min.y - spacing.y;
      else if (cell.max.y > pane.max.y) distance.y = cell.max.y - pane.max.y + spacing.y;
    }
    return distance;
  }

  /** The same for a selection, but only towards where it has grown. */
  distanceToSelection(before: Bounds, after: Bounds, cursor: Bounds | undefined): Point {
    const view = this.map.getPixelBoundsCore();
    const distance = new Point(0, 0);
    if (view.contains(after) || after.equals(before)) return distance;
    const size = cursor?.getSize() ?? new Point(0, 0);
    const spacing = new Point(size.x / 4, size.y / 2);
    for (const axis of ['x', 'y'] as const) {
      const isAhead = after.max[axis] > view.max[axis] && after.max[axis] > before.max[axis];
      const isBehind = after.min[axis] < view.min[axis] && after.min[axis] < before.min[axis];
      const ahead = after.max[axis] - view.max[axis] + spacing[axis];
      const behind = after.min[axis] - view.min[axis] - spacing[axis];
      // A selection that has grown both ways is followed to the right, and up.
      if (axis === 'x') distance.x = isAhead ? ahead : isBehind ? behind : 0;
      else distance.y = isBehind ? behind : isAhead ? ahead : 0;
    }
    return distance;
  }
}
