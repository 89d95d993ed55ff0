import { getPosition } from '../../base/element-position';
import type { Bounds, Point } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DragInput } from '../../map/draggable';
import type { DocumentMap } from '../../map/map';
import { SVGRectangle } from '../../overlay/svg/polyline';
import { thinLine } from '../../overlay/selected-shape/thin-line';
import type { BorderMarker } from './border-marker';

interface Drag {
  marker: BorderMarker;
  /** Where the pointer was pressed, and the marker's corner then, both in the map's pane. */
  pressedAt: Point;
  cornerAt: Point;
  /** Shows where the border will be. */
  guide: SVGRectangle;
}

/** Moves the borders of a table with their markers. */
export class BorderDrag {
  private drag: Drag | undefined;
  private hasMoved = false;

  constructor(private readonly map: DocumentMap) {}

  get isUnderWay(): boolean {
    return this.drag !== undefined;
  }

  /** Whether a border was moved that the core has not answered for yet; true only once. */
  takeHasMoved(): boolean {
    if (this.drag || !this.hasMoved) return false;
    this.hasMoved = false;
    return true;
  }

  /** `table` is its area in twips of the document. */
  listenTo(marker: BorderMarker, table: Bounds): void {
    const { draggable } = marker.dragging!;
    marker.on('dragstart', () => this.start(marker, table));
    // The marker stays under the pointer, however fast that begins and whatever scrolls meanwhile.
    draggable.on('predrag', ({ originalEvent }) => {
      const { drag } = this;
      if (!drag) return;
      const way = this.locate(originalEvent)._subtract(drag.pressedAt);
      if (marker.border.axis === 'column') way.y = 0;
      else way.x = 0;
      draggable.newPos = drag.cornerAt.add(way);
    });
    marker.on('drag', ({ originalEvent }) => {
      this.drag?.guide.setBounds(this.lineAcross(marker, table));
      originalEvent.preventDefault();
    });
    marker.on('dragend', () => this.end());
  }

  /** The markers go away, and the border stays where it is. */
  cancel(): void {
    if (this.drag) this.map.removeLayer(this.drag.guide);
    this.drag = undefined;
  }

  private start(marker: BorderMarker, table: Bounds): void {
    const { x, y } = marker.dragging!.draggable.startPoint!;
    const guide = new SVGRectangle(this.lineAcross(marker, table), {
      ...thinLine(true),
      className: 'table-border-guide',
    });
    this.drag = {
      marker,
      pressedAt: this.map.mouseEventToLayerPoint({ clientX: x, clientY: y }),
      cornerAt: getPosition(marker.element),
      guide,
    };
    this.map.addLayer(guide);
  }

  private end(): void {
    const { drag } = this;
    if (!drag) return;
    const { border } = drag.marker;
    const offset = this.offsetOf(drag);
    this.cancel();
    if (offset === 0) return;
    border.place += offset;
    this.hasMoved = true;
    this.map.sendVynCommand('.vyn:TableChangeCurrentBorderPosition', {
      BorderType: { type: 'string', value: `${border.axis}-${border.side}` },
      Index: { type: 'uint16', value: border.index },
      Offset: { type: 'int32', value: offset },
    });
  }

  /** How far the border has come, in twips. */
  private offsetOf({ marker, cornerAt }: Drag): number {
    const { map } = this;
    const toTwips = (point: Point): Point => map.docLayer!.latLngToTwips(map.layerPointToLatLng(point));
    const way = toTwips(getPosition(marker.element))._subtract(toTwips(cornerAt));
    return marker.border.axis === 'column' ? way.x : way.y;
  }

  /** Where the border would be, from one edge of the table to the other. */
  private lineAcross({ border }: BorderMarker, table: Bounds): LatLngBounds {
    const { map } = this;
    const layer = map.docLayer!;
    const place = border.place + (this.drag ? this.offsetOf(this.drag) : 0);
    const [start, end] = [table.min.clone(), table.max.clone()];
    if (border.axis === 'column') start.x = end.x = place;
    else start.y = end.y = place;
    return new LatLngBounds(layer.twipsToLatLng(start), layer.twipsToLatLng(end));
  }

  private locate(event: DragInput): Point {
    return this.map.mouseEventToLayerPoint('touches' in event ? event.touches[0]! : event);
  }
}
