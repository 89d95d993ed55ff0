import { type Bounds, Point } from '../../base/geometry';
import { createMouseEvent } from '../../base/mouse-event';
import type { PointerInput } from '../../canvas/canvas-section';
import { StyleData } from '../../canvas/style-data';
import { untilTold } from '../../channel/answers';
import { remindOfOutage } from '../../channel/outage';
import type { MouseMessageType } from '../../document/input-forwarding';
import type { DocumentMap } from '../../map/map';
import { readButtons } from '../../map/mouse-handler';
import { PointSet } from '../../overlay/on-canvas/point-set';
import { SelectionPaths } from '../../overlay/on-canvas/selections';
import type { SheetLayer } from '../sheet-layer';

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
  /** Where it was seen while the core has yet to tell where it is, since the user has just gone to another cell, for example. */
  private readonly doubtfulCorner: Point | undefined;

  constructor(
    private readonly layer: SheetLayer,
    press: PointerInput,
    /** Where the core finds that corner, in core pixels of the document. */
    private readonly findCorner: () => Point,
  ) {
    this.pointer = asMouse(press);
    this.doubtfulCorner = app.socket!.delivery.isCellKnown ? undefined : findCorner();
    this.wayToCorner = mode.isDesktop() ? new Point(0, 0) : findCorner().subtract(this.place);
    const styleData = new StyleData(layer.elements.selectionStyle);
    this.outline = new SelectionPaths(layer.canvasOverlay, { kind: 'cell', styleData });
  }

  /** What is under the pointer, which changes when the document is scrolled. */
  private get place(): Point {
    const { layer, pointer } = this;
    return layer.latLngToCorePixels(layer.map.mouseEventToLatLng(pointer));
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
    this.layer.map.fire('scrollvelocity', { vx: 0, vy: 0 });
    this.outline.remove();
  }

  async finish(event: PointerInput): Promise<void> {
    const { map } = this.layer;
    this.pointer = asMouse(event);
    map.fire('scrollvelocity', { vx: 0, vy: 0 });
    if (mode.isDesktop()) map.focus();
    if (!this.hasMoved) this.click();
    else if (map.isAway) remindOfOutage(map);
    else if (!(await this.fill())) map.uiManager.showSnackbar(_('Nothing was filled.'));
    this.outline.remove();
  }

  /** Means the cell. A finger has other ways to go there. */
  private click(): void {
    if (!mode.isDesktop()) return;
    this.post('buttondown', this.findCorner());
    this.post('buttonup', this.findCorner());
  }

  // ---- Which cells ------------------------------------------------------------------------------------------

  private get selected(): Bounds {
    const { range, cursor } = this.layer.cells;
    return range.area ? range.toPixels(range.area) : cursor.corePixels!.clone();
  }

  /** Straight along a row or a column, whichever way the pointer has gone further. */
  private findEnd(): Point {
    const { sheetGeometry: geometry } = this.layer;
    const place = this.place.add(this.wayToCorner);
    const { min, max } = this.selected;
    const [first, last, end] = [min.add([1, 1]), max.subtract([1, 1]), place].map((point) =>
      geometry!.getCellFromPos(point, 'corepixels'),
    ) as [Point, Point, Point];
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
    const { map } = layer;
    const { turns, delivery } = app.socket!;
    const end = this.findEnd();
    if (map.textInput.isUnseen(layer.corePixelsToTwips(end))) return false;
    let isFilled: Promise<boolean> | undefined;
    await turns.take(async (signal) => {
      if (this.doubtfulCorner) await untilTold();
      signal.throwIfAborted();
      turns.goAhead(() => this.tell(end));
      const content = contentOf(layer);
      // Where others had moved the corner, that was a click on another cell.
      const check = async (): Promise<boolean> =>
        (await isLost(map)) || map.isAlone || contentOf(layer) === content;
      isFilled = delivery.hasAnswered ? check() : Promise.resolve(true);
      // The user may go to another cell meanwhile.
      if (!map.isAlone) await isFilled;
    });
    return isFilled ?? false;
  }

  private tell(end: Point): void {
    const corner = this.findCorner();
    if (this.layer.map.textInput.isPlaceless || this.doubtfulCorner?.equals(corner) === false)
      throw new Error('Other cells are selected.');
    this.post('buttondown', corner);
    this.post('move', end);
    this.post('buttonup', end);
    // To the core, that was the mouse, which mostly changes nothing.
    app.socket!.delivery.note('fill');
  }

  private post(type: MouseMessageType, place: Point): void {
    const { layer, pointer } = this;
    layer.inputForwarding.postMouse(type, layer.corePixelsToTwips(place), readButtons(pointer));
  }
}

function asMouse(event: PointerInput): MouseEvent {
  return 'touches' in event ? createMouseEvent('mousemove', event) : event;
}

/** Of the current cell. When its row moves, a formula counts the others anew. */
function contentOf({ lastFormula = '' }: SheetLayer): string {
  return lastFormula.startsWith('=') ? lastFormula.replaceAll(/\d+/g, '') : lastFormula;
}

/** Whether the connection is lost before the core has told what came of all that was sent. */
function isLost(map: DocumentMap): Promise<boolean> {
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
