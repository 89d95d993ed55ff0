import type { Rectangle } from '../shared/rectangle';
import type { Range } from './model/places';
import type { Sheet } from './model/sheet';

/** Exact twips. A cell is one twip short, or it would reach into the next one. */
export function printedArea({ properties }: Sheet, { start, end }: Range): Rectangle {
  const columns = properties.columns.layoutAt();
  const rows = properties.rows.layoutAt();
  const x = columns.positionOf(start.column);
  const y = rows.positionOf(start.row);
  return {
    x,
    y,
    width: Math.max(0, columns.positionOf(end.column + 1) - x - 1),
    height: Math.max(0, rows.positionOf(end.row + 1) - y - 1),
  };
}
