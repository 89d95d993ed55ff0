import type { Cells } from '../e2e/typed-cells';

/** A row or a column that comes (1) or goes (-1). Columns count from 0, and rows from 1. */
export interface Shift {
  axis: 'column' | 'row';
  at: number;
  by: 1 | -1;
}

/** Where a column or a row is then; undefined when it is the one that has gone. */
export function shiftIndex(index: number, { at, by }: Shift): number | undefined {
  if (index < at) return index;
  return by < 0 && index === at ? undefined : index + by;
}

/** What the cells hold after that. */
export function shiftCells(cells: Cells, shift: Shift): void {
  const { axis } = shift;
  cells.rearrange((place) => {
    const index = shiftIndex(place[axis], shift);
    return index === undefined ? undefined : { ...place, [axis]: index };
  });
}
