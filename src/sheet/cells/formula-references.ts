import { limitParts } from '../../base/core-numbers';
import { Bounds, type Point } from '../../base/geometry';
import { outlineOf } from '../../document/selection-outline';
import { isCaretKey, keyOf } from '../../channel/message-kinds';
import type { DocumentMap } from '../../map/map';
import { CanvasPolygon } from '../../overlay/on-canvas/polygon';
import type { SheetLayer } from '../sheet-layer';
import { CornerHandle } from './corner-handle';

interface Reference {
  mark: CanvasPolygon;
  /** Its sheet. */
  part: number;
}

/** Shows the cells that a formula refers to while somebody writes it. Fingers can drag them to other cells. */
export class FormulaReferences {
  /** At the corners of the one that was written last. */
  readonly start: CornerHandle;
  readonly end: CornerHandle;
  /** Those on other sheets are drawn when one goes there. */
  private all: Reference[] = [];
  private told = '';
  /** Those on the canvas. */
  private shown: CanvasPolygon[] = [];

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    this.start = this.createHandle(1);
    this.end = this.createHandle(-1);
  }

  private createHandle(inward: 1 | -1): CornerHandle {
    const handle = new CornerHandle(this.map, inward);
    handle.on('drag', () => this.tellCore());
    handle.on('dragend', () => this.update());
    return handle;
  }

  onMessage(message: string): void {
    const { layer, last: before } = this;
    const { marks } = JSON.parse(message.slice(message.indexOf(' ') + 1)) as { marks?: unknown };
    this.all = [];
    for (const { rectangle, color, part } of Array.isArray(marks) ? marks : []) {
      const ranges = (Bounds.parseArray(String(rectangle)) ?? []).map((range) =>
        layer.convertToTileTwipsSheetArea(range),
      );
      if (ranges.length === 0) continue;
      const mark = new CanvasPolygon(outlineOf(ranges, layer), {
        fill: true,
        fillColor: `#${color}`,
        fillOpacity: 0.25,
        weight: 2 * app.dpiScale,
        opacity: 0.25,
      });
      this.all.push({ mark, part: limitParts(Number(part)) });
    }
    this.update();
    const hasChanged = message !== this.told;
    this.told = message;
    if (!this.last || !hasChanged || !this.isPointedByKey()) return;
    // Who points at cells with arrow keys wants to see them.
    layer.cells.view.followEnd(before ?? layer.cells.cursor.corePixels, this.last);
  }

  /** The cells that a formula has already are told when one opens it, and perhaps only after the first key there. */
  private isPointedByKey(): boolean {
    const { ownSteps } = this.layer;
    const isOtherStep = (action: string): boolean => !isCaretKey(keyOf(action));
    ownSteps.isPointingByKey ||=
      ownSteps.last?.isCaretKey === true && app.socket!.delivery.hasTold(isOtherStep);
    return ownSteps.isPointingByKey;
  }

  /** Also for another sheet. */
  update(): void {
    const { layer } = this;
    this.clear();
    for (const { mark, part } of this.all)
      if (part === layer.selectedPart && !this.isShown(mark)) this.show(mark);
    const last = this.last;
    if (mode.isDesktop() || !last) return;
    this.start.placeAt(this.toLatLng(last.min));
    this.end.placeAt(this.toLatLng(last.max));
  }

  /** The marks go; another sheet, or the end of a drag, brings them back. */
  clear(): void {
    for (const mark of this.shown) this.layer.canvasOverlay.removePath(mark);
    this.shown = [];
    this.start.remove();
    this.end.remove();
  }

  private show(mark: CanvasPolygon): void {
    this.layer.canvasOverlay.initPath(mark);
    this.shown.push(mark);
  }

  /** A formula may name the same cells several times. */
  private isShown(mark: CanvasPolygon): boolean {
    const bounds = mark.getBounds();
    return (
      bounds.isValid() &&
      this.shown.some((other) => other.getBounds().isValid() && other.getBounds().equals(bounds))
    );
  }

  /** The handles are for the reference that was written last. */
  private get last(): Bounds | undefined {
    return this.all.findLast(({ part }) => part === this.layer.selectedPart)?.mark.getBounds();
  }

  private tellCore(): void {
    const start = this.cellUnder(this.start);
    const end = this.cellUnder(this.end);
    if (start && end) this.layer.sendReferenceRangeCommand(start.x, start.y, end.x, end.y);
  }

  /** Of a handle that rests, the cell that it stands at must not change. */
  private cellUnder(handle: CornerHandle): Point | undefined {
    const { layer } = this;
    const { inward, isDragged } = handle;
    const place = isDragged
      ? layer.latLngToCorePixels(handle.target)
      : layer.latLngToCorePixels(handle.getLatLng())._round()._add({ x: inward, y: inward });
    return layer.sheetGeometry?.getCellFromPos(place, 'corepixels');
  }

  private toLatLng(corePixels: Point): ReturnType<DocumentMap['unproject']> {
    return this.map.unproject(this.layer.corePixelsToCss(corePixels));
  }
}
