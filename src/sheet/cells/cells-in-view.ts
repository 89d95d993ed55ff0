import { Bounds, type LatLng, Point } from '../../base/geometry';
import { leavesCell } from '../../channel/message-kinds';
import { modifierKeys } from '../../map/browser-keys';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

/** Something is dragged near an edge of the view, in CSS pixels. */
interface DragToEdge {
  axis: 'x' | 'y';
  /** From where the view begins. */
  place: number;
  /** From where the sheet begins. */
  began: number;
  /** Towards the sheet's end, or its start. */
  way: 1 | -1;
  /** The view already moves that way. */
  isMoving: boolean;
}

/** Where the view began before a text that is longer than its cell has led it on. */
interface ViewBeforeText {
  corner: LatLng;
  part: number;
  leftMs: number;
}

/** Scrolls to what happens to cells. Everything here is in core pixels of the document. */
export class CellsInView {
  /** The last that the user did was a click or a tap in the cells, or in the headers on the canvas below them. */
  private isPointed = false;
  private beforeText: ViewBeforeText | undefined;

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
    // Whoever holds Ctrl or Shift goes on pointing, and some systems repeat these keys.
    const onKey = ({ key }: KeyboardEvent): void => {
      if (!modifierKeys.has(key)) this.isPointed = false;
    };
    window.addEventListener('keydown', onKey, options);
  }

  private get panes(): Bounds[] {
    const view = this.map.getPixelBoundsCore();
    return this.layer.getSplitPanesContext()?.getPxBoundList(view) ?? [view];
  }

  /** Beside frozen rows and columns. */
  get scrolledPane(): Bounds {
    return this.panes.at(-1)!;
  }

  /** The sheet's start is as far as it goes. */
  scrollBy({ x, y }: Point): void {
    if (!x && !y) return;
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
    this.leaveText();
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

  /** The caret of a text that is longer than its cell leads the view on, as far as that needs. False where something else has led there. */
  followText(caret: Bounds): boolean {
    const { layer, map } = this;
    const { cells, ownSteps, selectedPart: part } = layer;
    const { corePixels: cell } = cells.cursor;
    if (!cell || (!this.beforeText && !this.isPartlyInSight(cell))) return false;
    this.beforeText ??= { corner: map.getBounds().getNorthWest(), part, leftMs: Date.now() };
    // There is room for some letters more.
    const room = Math.min(cell.getSize().x, this.scrolledPane.getSize().x) / 2;
    const next = new Bounds(caret.min, caret.max.add([room, 0]));
    ownSteps.follow(() => this.scrollBy(this.distanceToCell(next)));
    return true;
  }

  /**
   * Once that text is entered, one sees the columns again that one saw before, unless one has scrolled or gone elsewhere since. For names and
   * figures one below the other, the view stays where there is room for them.
   */
  private leaveText(): void {
    const { beforeText: before, layer, map } = this;
    // Others may have moved the cell in which one still writes.
    if (!before || !app.socket!.delivery.hasJustDone(leavesCell)) return;
    this.beforeText = undefined;
    const hasScrolled = layer.ownSteps.scrolledMs >= before.leftMs;
    if (this.isPointed || hasScrolled || before.part !== layer.selectedPart) return;
    const { min } = map.getPixelBounds();
    const x = Math.round(map.project(before.corner).x);
    const width = layer.cells.cursor.corePixels?.getSize().x ?? 0;
    if (Math.abs(min.x - x) * app.dpiScale <= width) return;
    layer.ownSteps.follow(() => map.fire('scrollto', { x, y: min.y }));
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
    const { ownSteps, cells } = this.layer;
    ownSteps.follow(() => this.scrollBy(this.distanceToCell(cells.cursor.corePixels)));
  }

  /**
   * The user moves one end of a selection, or of what a formula refers to, by keyboard. A pointer is where the end is, and formats, zooms
   * and other people's rows move it without anybody going there.
   */
  followEnd(before: Bounds | undefined, after: Bounds): void {
    const { map, layer } = this;
    const { ownSteps, replay } = layer;
    if (!before || !ownSteps.last?.isCaretKey || replay.isUnderWay || map.isNewsOfOthers) return;
    ownSteps.follow(() => this.scrollBy(this.distanceToEnd(before, after)));
    this.finishScrolling();
  }

  /**
   * Whether the edge of the view cuts off the row or column that something is dragged to. The one where the drag began is where one wants to
   * be. While the view moves, the others count as cut off wherever they may be at the next moment.
   */
  isCutOff({ axis, place, began, way, isMoving }: DragToEdge): boolean {
    const { layer, map } = this;
    const frozen = layer.getSplitPanesContext()?.getSplitPos()[axis] ?? 0;
    const lines = layer.sheetGeometry?.[axis === 'x' ? 'columns' : 'rows'];
    if (!lines || place < frozen) return false;
    const { min, max } = map.getPixelBoundsCore();
    const position = min[axis] + place * app.dpiScale;
    const index = lines.getIndexFromPos(position, 'corepixels');
    const line = lines.getElementData(index);
    if (!line || index === lines.getIndexFromPos(began * app.dpiScale, 'corepixels')) return false;
    const edge = way > 0 ? max[axis] : min[axis] + frozen * app.dpiScale;
    if (isMoving) return Math.abs(edge - position) < line.size;
    return way > 0 ? line.startpos + line.size - edge >= 1 : edge - line.startpos >= 1;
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

  /** The same for the end of a selection that has moved, also when that has become smaller. */
  private distanceToEnd(before: Bounds, after: Bounds): Point {
    const pane = this.panes.at(-1)!;
    const split = pane.min.subtract(this.map.getPixelBoundsCore().min);
    const sheet = this.layer.sheetGeometry?.getSize('corepixels') ?? new Point(Infinity, Infinity);
    const distance = new Point(0, 0);
    const cell = this.layer.cells.cursor.corePixels?.getSize() ?? new Point(0, 0);
    const view = pane.getSize();
    // Both ends of the cell there are to be in sight, and the one where the selection began may be larger than the view.
    const size = new Point(Math.min(cell.x, view.x / 2), Math.min(cell.y, view.y / 2));
    const spacing = new Point(size.x / 4, size.y / 2);
    for (const axis of ['x', 'y'] as const) {
      const { [axis]: start } = after.min;
      const { [axis]: end } = after.max;
      // A cell and a selection are rounded in different ways.
      const startMoved = Math.trunc((start - before.min[axis]) / 2);
      const endMoved = Math.trunc((end - before.max[axis]) / 2);
      // Whole rows and columns have their other end at the end of the sheet, and frozen cells are in sight anyway.
      const isWhole = start <= 0 && end >= sheet[axis];
      if (isWhole || end <= split[axis] || (startMoved === 0 && endMoved === 0)) continue;
      // A selection that has grown both ways is followed to the right, and up.
      const isAtEnd = (axis === 'x' && endMoved > 0) || (startMoved >= 0 && endMoved !== 0);
      const cellStart = Math.max(isAtEnd ? end - size[axis] : start, split[axis]);
      const cellEnd = isAtEnd ? end : cellStart + size[axis];
      if (cellStart < pane.min[axis]) distance[axis] = cellStart - pane.min[axis] - spacing[axis];
      else if (cellEnd > pane.max[axis]) distance[axis] = cellEnd - pane.max[axis] + spacing[axis];
    }
    return distance;
  }
}
