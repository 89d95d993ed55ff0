import { type Bounds, Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { TableAxis } from './border-marker';
import { TableMarker } from './table-marker';

/** Between the table and its markers, and how thick these are, in CSS pixels. */
const distance = 6;
const thickness = 24;
/** Between two neighbours. */
const gap = 2;
/** How far inside of the cells the selection begins and ends, in twips. */
const inset = 5;

/** Lies beside a column or a row, and selects it with a click. */
export class PartMarker extends TableMarker {
  /** `area` is that of the column or row, in twips of the document. */
  constructor(map: DocumentMap, axis: TableAxis, area: Bounds) {
    const layer = map.docLayer!;
    const [start, end] = [area.min, area.max].map((corner) => map.project(layer.twipsToLatLng(corner)));
    const isColumn = axis === 'column';
    const length = isColumn ? end!.x - start!.x : end!.y - start!.y;
    const along = Math.max(0, length - gap);
    super({
      className: `table-select-marker table-select-marker--${axis}`,
      size: isColumn ? [along, thickness] : [thickness, along],
    });
    const away = distance + thickness;
    this.setLatLng(map.unproject(start!.subtract(isColumn ? new Point(0, away) : new Point(away, 0))));

    const { element: icon, dragging } = this;
    dragging!.freezeX(true);
    dragging!.freezeY(true);
    dragging!.draggable.forgivesShaking = true;
    const select = (): void => {
      layer.textSelections.moveEnd('start', area.min.x + inset, area.min.y + inset);
      layer.textSelections.moveEnd('end', area.max.x - inset, area.max.y - inset);
    };
    icon.addEventListener('click', (event) => {
      if (!(event instanceof PointerEvent) || event.pointerType !== 'touch') select();
    });
    // The map keeps the browser from making clicks of a finger's taps. Fingers shake, but stay on the marker.
    for (const type of ['up', 'dragend'] as const)
      this.on(type, ({ originalEvent }) => {
        if (originalEvent.type !== 'touchend' || !('changedTouches' in originalEvent)) return;
        if (this.isAt(originalEvent.changedTouches[0]!)) select();
      });
  }
}
