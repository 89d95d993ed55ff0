import { createMouseEvent } from '../../base/mouse-event';
import { Point } from '../../base/geometry';
import type { SelectedTable } from '../../document/table-selection';
import type { DragRecord } from '../../map/draggable';
import type { DocumentMap } from '../../map/map';
import { TableMarker } from './table-marker';

/** From the corner of the table to that of the marker, in CSS pixels. */
const distance = 4;

/** Drags a table on a slide, whose inside is for the mouse of whoever writes in it. */
export class TableMoveMarker {
  /** While it is dragged, the markers beside the table stay where they are. */
  isDragged = false;
  private hasMoved = false;
  private readonly marker = new TableMarker({ className: 'table-move-marker' });

  constructor(private readonly map: DocumentMap) {
    const { marker } = this;
    const { draggable } = marker.dragging!;
    // How far the pointer had come when the drag began. It counts, too: the table stays under the pointer.
    let firstWay = new Point(0, 0);
    marker.on('dragstart', ({ originalEvent }) => {
      this.isDragged = true;
      const { x, y } = draggable.startPoint!;
      const press = new MouseEvent('mousedown', { clientX: x, clientY: y });
      const { clientX, clientY } = 'touches' in originalEvent ? originalEvent.touches[0]! : originalEvent;
      firstWay = new Point(clientX - x, clientY - y);
      this.pass('mousedown', 'onDragStart', { originalEvent: press });
    });
    draggable.on('predrag', () => (draggable.newPos = draggable.newPos.add(firstWay)));
    marker.on('drag', (event) => this.pass('mousemove', 'onDrag', event));
    marker.on('dragend', (event) => {
      this.isDragged = false;
      this.hasMoved = true;
      // The last move may still wait for its display frame.
      this.pass('mousemove', 'onDrag', event);
      this.pass('mouseup', 'onDragEnd', event);
    });
  }

  /** Whether the table was moved and the core has not answered for it yet; true only once. */
  takeHasMoved(): boolean {
    if (this.isDragged || !this.hasMoved) return false;
    this.hasMoved = false;
    return true;
  }

  /** While there is a caret in the table, it can't be dragged. */
  update({ columns, rows, rectangle }: SelectedTable): void {
    const { map, marker } = this;
    const layer = map.docLayer!;
    const isWanted = columns && rows && rectangle && layer.docType === 'presentation';
    if (!isWanted || layer.ownCaret.isVisible()) {
      this.remove();
      return;
    }
    if (marker.getMap()) return;
    map.addLayer(marker);
    const { width, height } = marker.measure();
    const corner = map.project(layer.twipsToLatLng(rectangle.min));
    marker.setLatLng(map.unproject(corner.subtract([width + distance, height + distance])));
  }

  remove(): void {
    this.map.removeLayer(this.marker);
  }

  private pass(
    type: string,
    step: 'onDragStart' | 'onDrag' | 'onDragEnd',
    { originalEvent }: DragRecord,
  ): void {
    const layer = this.map.docLayer;
    if (originalEvent instanceof MouseEvent || 'changedTouches' in originalEvent)
      layer?.graphicSelection.marker?.[step](createMouseEvent(type, originalEvent));
  }
}
