import { addressOf } from '../../base/cell-address';
import { type Bounds, Point } from '../../base/geometry';
import { createMouseEvent } from '../../base/mouse-event';
import type { PointerInput } from '../../canvas/canvas-section';
import { StyleData } from '../../canvas/style-data';
import { remindOfOutage } from '../../channel/notices';
import type { MouseMessageType } from '../../document/input-forwarding';
import type { DocumentMap } from '../../map/map';
import { readButtons } from '../../map/mouse-handler';
import { PointSet } from '../../overlay/on-canvas/point-set';
import { SelectionPaths } from '../../overlay/on-canvas/selections';
import { isStep, messageToGoToCell } from '../../typing/place/cell-steps';
import type { SheetLayer } from '../sheet-layer';

/** What that was, for all who ask what the user has done. */
const fill = 'fill';

/**
 * Somebody drags the corner of the selected cells over others, to fill them. The core hears of the whole drag at once when it is
 * over. It fills only where it still finds that corner, so nothing that others do meanwhile makes it fill with what one didn't see.
 * Until then, we show what is going to be filled.
 */
export class FillDrag {
  private pointer: MouseEvent;
  /** A finger takes hold of the corner from some way off. */
  private readonly wayToCorner: Point;
  private readonly outline: SelectionPaths;
  private hasMoved = false;
  /** Where the corner was pressed. */
  private readonly content: string;
  private readonly cell: Point;
  /** The same while the core has yet to tell where earlier steps have led. The user means the corner that they see. */
  private readonly pressed: { area: Bounds; corner: Point } | undefined;
  /** Others have moved rows or columns since then. */
  private areCellsMoved = false;
  private readonly end = new AbortController();

  constructor(
    private readonly layer: SheetLayer,
    press: PointerInput,
    /** Where the core finds that corner, in core pixels of the document. */
    private readonly findShownCorner: () => Point,
  ) {
    this.pointer = asMouse(press);
    this.content = contentOf(layer);
    this.cell = layer.cells.cursor.cell;
    const { map } = layer;
    map.on('cellsmoved', () => (this.areCellsMoved ||= !map.isAlone), this.end.signal);
    const corner = findShownCorner();
    this.wayToCorner = mode.isDesktop() ? new Point(0, 0) : corner.subtract(this.place);
    if (!app.socket!.delivery.isCellKnown) this.pressed = { area: this.shownArea, corner };
    const styleData = new StyleData(layer.elements.selectionStyle);
    this.outline = new SelectionPaths(layer.canvasOverlay, { kind: 'cell', styleData });
  }

  /** What is under the pointer, which changes when the document is scrolled. */
  private get place(): Point {
    const { layer, pointer } = this;
    const { map } = layer;
    const inView = map.limitToView(map.mouseEventToContainerPoint(pointer));
    return layer.latLngToCorePixels(map.layerPointToLatLng(map.containerPointToLayerPoint(inView)));
  }

  follow(event: PointerInput): void {
    const { map } = this.layer;
    this.pointer = asMouse(event);
    this.hasMoved = true;
    map.fire('handleautoscroll', { pos: map.mouseEventToContainerPoint(this.pointer), map });
    this.update();
  }

  /** Something has moved: the pointer, the document below it, or the selected cells. */
  update(): void {
    if (!this.hasMoved) return;
    const { min, max } = this.cellRectangleAt(this.findEnd());
    this.outline.setPointSet(PointSet.fromBounds(this.selected.extend(min).extend(max)));
  }

  cancel(): void {
    this.stopScrolling();
    this.remove();
  }

  private stopScrolling(): void {
    this.layer.map.fire('scrollvelocity', { vx: 0, vy: 0 });
  }

  private remove(): void {
    this.outline.remove();
    this.end.abort();
  }

  async finish(event: PointerInput): Promise<void> {
    const { map } = this.layer;
    this.pointer = asMouse(event);
    this.stopScrolling();
    if (mode.isDesktop()) map.focus();
    if (!this.hasMoved) this.click();
    else if (map.isAway) remindOfOutage(map);
    else if (!(await this.fill())) map.uiManager.showSnackbar(_('Nothing was filled.'));
    // By now, somebody may drag something else.
    this.remove();
  }

  /** Means the cell. A finger has other ways to go there, and the core hears of a double click as one. */
  private click(): void {
    if (!mode.isDesktop() || this.pointer.detail > 1) return;
    this.post('buttondown', this.findCorner());
    this.post('buttonup', this.findCorner());
  }

  // ---- Which cells ------------------------------------------------------------------------------------------

  private get shownArea(): Bounds {
    const { range, cursor } = this.layer.cells;
    return range.area ? range.toPixels(range.area) : cursor.corePixels!.clone();
  }

  /** As long as they are where they were. */
  private get meant(): FillDrag['pressed'] {
    return this.areCellsMoved ? undefined : this.pressed;
  }

  private get selected(): Bounds {
    return this.meant?.area.clone() ?? this.shownArea;
  }

  private findCorner(): Point {
    return this.meant?.corner ?? this.findShownCorner();
  }

  private get selectedCells(): [first: Point, last: Point] {
    const geometry = this.layer.sheetGeometry!;
    const { min, max } = this.selected;
    return [
      geometry.getCellFromPos(min.add([1, 1]), 'corepixels'),
      geometry.getCellFromPos(max.subtract([1, 1]), 'corepixels'),
    ];
  }

  /** Straight along a row or a column, whichever way the pointer has gone further. */
  private findEnd(): Point {
    const place = this.place.add(this.wayToCorner);
    const [first, last] = this.selectedCells;
    const end = this.layer.sheetGeometry!.getCellFromPos(place, 'corepixels');
    const distance = (axis: 'x' | 'y'): number => Math.max(first[axis] - end[axis], end[axis] - last[axis]);
    const corner = this.findCorner();
    return distance('y') >= distance('x') ? new Point(corner.x, place.y) : new Point(place.x, corner.y);
  }

  private cellRectangleAt(place: Point): Bounds {
    const geometry = this.layer.sheetGeometry!;
    const { x, y } = geometry.getCellFromPos(place, 'corepixels');
    return geometry.getCellRect(x, y);
  }

  // ---- What the core does -----------------------------------------------------------------------------------

  /** False when nothing has come of it. */
  private async fill(): Promise<boolean> {
    const { layer } = this;
    const { turns, delivery } = app.socket!;
    const end = this.findEnd();
    if (layer.map.textInput.isUnseen(layer.corePixelsToTwips(end))) return false;
    const isSent = await turns.take(() => Promise.resolve(() => this.tell(end)));
    if (!isSent || !delivery.hasAnswered) return isSent;
    // Where others had moved the corner, that was a click on another cell. But the user may have gone there since.
    const isLost = await isLostBeforeNews(layer.map);
    const hasGoneOn = delivery.findLast((action) => isStep(action)) !== fill;
    // Some cores take the cursor along to the last cell that they fill.
    return isLost || hasGoneOn || !this.areCellsMoved || contentOf(layer) === this.content;
  }

  /** The core has told of another cell than the one whose corner was pressed. Others may also have changed what that holds. */
  private get isElsewhere(): boolean {
    const { layer, cell, areCellsMoved } = this;
    if (this.meant) return false;
    return contentOf(layer) !== this.content && (areCellsMoved || !layer.cells.cursor.cell.equals(cell));
  }

  private tell(end: Point): void {
    if (this.layer.map.textInput.isPlaceless || this.isElsewhere)
      throw new Error('Other cells are selected.');
    const { delivery } = app.socket!;
    // The core may be elsewhere by now, since the user has just gone on, but here is the corner that they have pressed.
    if (this.meant || !delivery.isCellKnown)
      app.socket!.sendMessage(messageToGoToCell(this.selectedCells.map(addressOf).join(':')));
    this.post('buttondown', this.findCorner());
    this.post('move', end);
    this.post('buttonup', end);
    // To the core, that was the mouse, which mostly changes nothing.
    delivery.note(fill);
  }

  private post(type: MouseMessageType, place: Point): void {
    const { layer, pointer } = this;
    layer.inputForwarding.postMouse(type, layer.corePixelsToTwips(place), readButtons(pointer));
  }
}

function asMouse(event: PointerInput): MouseEvent {
  return 'touches' in event ? createMouseEvent('mousemove', event) : event;
}

/** Of the current cell. When others move, a formula calls them by other names. */
function contentOf({ lastFormula = '' }: SheetLayer): string {
  return lastFormula.startsWith('=') ? lastFormula.replaceAll(/\$?[A-Z]+\$?\d+/g, '') : lastFormula;
}

/** Whether the connection is lost before the core has told what came of all that was sent. */
function isLostBeforeNews(map: DocumentMap): Promise<boolean> {
  const waiting = new AbortController();
  return new Promise((resolve) => {
    const end = (isLost: boolean): void => {
      waiting.abort();
      resolve(isLost);
    };
    map.on('docloaded', ({ status }) => status || end(true), waiting.signal);
    app.socket!.delivery.whenTold(() => end(false));
  });
}
