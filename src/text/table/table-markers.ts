import { Bounds } from '../../base/geometry';
import type { SelectedTable, TableLines, TableSelection } from '../../document/table-selection';
import type { DocumentMap } from '../../map/map';
import { BorderDrag } from './border-drag';
import { type Border, BorderMarker, type TableAxis } from './border-marker';
import { PartMarker } from './part-marker';
import type { TableMarker } from './table-marker';
import { TableMoveMarker } from './table-move-marker';

/** The markers around the table that one writes in: they move its borders and select its columns and rows. */
export class TableMarkers {
  private readonly markers: TableMarker[] = [];
  private readonly moveMarker: TableMoveMarker;
  private readonly drag: BorderDrag;
  /** What the core had said when the markers were put there; absent while there are none. */
  private shownText: string | undefined;
  private isZooming = false;

  constructor(private readonly map: DocumentMap) {
    this.moveMarker = new TableMoveMarker(map);
    this.drag = new BorderDrag(map);
  }

  /** From now on they are there whenever the user writes in a table. */
  follow(): void {
    const { map } = this;
    map.on('messagesdone', () => this.update());
    map.on('tableselected', () => {
      // The core may have left the border or the table where it was, while its marker has moved.
      const hasMoved = [this.drag, this.moveMarker].map((mover) => mover.takeHasMoved());
      if (hasMoved.includes(true)) this.shownText = undefined;
    });
    map.on('updatepermission', () => this.update());
    map.on('zoomstart', () => {
      this.isZooming = true;
      this.clear();
    });
    map.on('zoomend', () => {
      this.isZooming = false;
      this.clear();
      this.update();
    });
    map.on('docloaded', ({ status }) => {
      // When the document comes back, the core tells of the table anew.
      if (status) return;
      this.selection?.forget();
      this.clear();
    });
  }

  private get selection(): TableSelection | undefined {
    return this.map.docLayer?.tableSelection;
  }

  private update(): void {
    const { selection, map } = this;
    if (!map.isPermissionEdit()) {
      this.clear();
      return;
    }
    if (!selection?.table || this.isZooming) return;
    if (this.drag.isUnderWay || this.moveMarker.isDragged) return;
    if (selection.text !== this.shownText) {
      this.clear();
      this.shownText = selection.text;
      this.build(selection.table);
    }
    this.moveMarker.update(selection.table);
  }

  private clear(): void {
    this.shownText = undefined;
    this.drag.cancel();
    for (const marker of this.markers.splice(0)) this.map.removeLayer(marker);
    this.moveMarker.remove();
  }

  private build({ columns, rows }: SelectedTable): void {
    if (!columns || !rows) return;
    const columnPlaces = placesOf(columns);
    const rowPlaces = placesOf(rows);
    const table = new Bounds([columnPlaces[0]!, rowPlaces[0]!], [columnPlaces.at(-1)!, rowPlaces.at(-1)!]);
    const areEdgesFixed = this.map.docLayer!.docType === 'presentation';
    this.addBorders(table, bordersOf('column', columnPlaces, !areEdgesFixed));
    this.addParts(table, 'column', columnPlaces);
    this.addBorders(table, bordersOf('row', rowPlaces, false));
    this.addParts(table, 'row', rowPlaces);
  }

  private addBorders(table: Bounds, borders: Border[]): void {
    const markers = borders.map((border) => new BorderMarker(border));
    for (const marker of markers) this.add(marker);
    // They are all of one size, and only the page's styles know it.
    const size = markers[0]!.measure();
    for (const marker of markers) {
      marker.placeAt(this.map, table, size);
      this.drag.listenTo(marker, table);
    }
  }

  private addParts({ min, max }: Bounds, axis: TableAxis, places: number[]): void {
    for (const [index, end] of places.slice(1).entries()) {
      const start = places[index]!;
      const area =
        axis === 'column'
          ? new Bounds([start, min.y], [end, max.y])
          : new Bounds([min.x, start], [max.x, end]);
      this.add(new PartMarker(this.map, axis, area));
    }
  }

  private add(marker: TableMarker): void {
    this.markers.push(marker);
    this.map.addLayer(marker);
  }
}

function placesOf({ offset, positions }: TableLines): number[] {
  return positions.map((position) => offset + position);
}

function bordersOf(axis: TableAxis, places: number[], canMoveFirst: boolean): Border[] {
  const last = places.length - 1;
  const borders = places.map((place, index): Border => {
    if (index === 0) return { axis, side: 'left', index: 0, place };
    return index === last
      ? { axis, side: 'right', index: 0, place }
      : { axis, side: 'middle', index: index - 1, place };
  });
  return canMoveFirst ? borders : borders.slice(1);
}
