import type { Bounds } from '../../base/geometry';
import { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { TableMarker } from './table-marker';

export type TableAxis = 'column' | 'row';

export interface Border {
  axis: TableAxis;
  /** The sides are named as for columns, so that the lower edge of a table is "right". */
  side: 'left' | 'middle' | 'right';
  /** Among the borders of its side. */
  index: number;
  /** Across its axis, in twips of the document. */
  place: number;
}

/** From the table to the markers of rows, in CSS pixels: behind those that select rows. */
const distance = 22;

/**
 * Stands at the end of a border, which goes where one drags it. Beside a table there is mostly room, but above it there may be text. So those
 * of columns lie on their border.
 */
export class BorderMarker extends TableMarker {
  constructor(readonly border: Border) {
    super({ className: `table-${border.axis}-resize-marker` });
  }

  /** `table` is its area in twips, and `size` that of the markers of this axis. */
  placeAt(map: DocumentMap, table: Bounds, { width, height }: { width: number; height: number }): void {
    const { axis, place } = this.border;
    const isColumn = axis === 'column';
    const end = isColumn ? new Point(place, table.min.y) : new Point(table.min.x, place);
    const { x, y } = map.project(map.docLayer!.twipsToLatLng(end));
    const corner = isColumn ? [x - width / 2, y] : [x - width - distance, y - height / 2];
    this.setLatLng(map.unproject(corner as [number, number]));
    this.dragging!.freezeX(!isColumn);
    this.dragging!.freezeY(isColumn);
  }
}
