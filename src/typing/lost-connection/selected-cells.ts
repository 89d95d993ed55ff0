import { columnLetters, columnNumber, columnOfAddress, rowOfAddress } from '../../base/cell-address';

/** To press so many keys would take too long. */
const mostSteps = 200;

interface Way {
  from: string;
  right: number;
  down: number;
}

/**
 * One writes in the cell from which others were selected. The core names them from the first to the last, and whoever goes to
 * them by that address writes in the first one. Undefined where that comes to the same.
 */
export function wayToSelect(address: string, [column, row]: readonly [number, number]): Way | undefined {
  const [first, last] = address.split(':').map((corner) => ({
    column: columnNumber(columnOfAddress(corner)) - 1,
    row: rowOfAddress(corner) - 1,
  }));
  if (!first || !last) return undefined;
  const right = toOtherEnd(column, first.column, last.column);
  const down = toOtherEnd(row, first.row, last.row);
  if ((right >= 0 && down >= 0) || Math.abs(right) + Math.abs(down) > mostSteps) return undefined;
  return { from: `${columnLetters(column + 1)}${row + 1}`, right, down };
}

function toOtherEnd(index: number, start: number, end: number): number {
  return (index === end ? start : end) - index;
}
