import { addressOf, type Cells, placeOf } from '../e2e/typed-cells';

/** A row or a column that comes (1) or goes (-1). Columns count from 0, and rows from 1. */
export interface Shift {
  sheet: string;
  axis: 'column' | 'row';
  at: number;
  by: 1 | -1;
}

/** "B3", "B3:C5" or "'Own 1'!B3". */
const reference = /(?:'([^']+)'!)?\b([A-Z]+\d+)(?::([A-Z]+\d+))?/g;

/** Where a column or a row is then; undefined when it is the one that has gone. */
export function shiftIndex(index: number, { at, by }: Shift): number | undefined {
  if (index < at) return index;
  return by < 0 && index === at ? undefined : index + by;
}

/** What the cells of a sheet hold after that, be it on theirs or on another one. */
export function shiftCells(cells: Cells, sheet: string, shift: Shift): void {
  const { axis } = shift;
  cells.rearrange(
    (place) => {
      if (sheet !== shift.sheet) return place;
      const index = shiftIndex(place[axis], shift);
      return index === undefined ? undefined : { ...place, [axis]: index };
    },
    (text) => shiftFormula(text, sheet, shift),
  );
}

/** Formulas go on meaning the same cells. */
function shiftFormula(formula: string, own: string, shift: Shift): string {
  if (!formula.startsWith('=')) return formula;
  const { axis, at } = shift;
  return formula.replace(reference, (written, sheet: string | undefined, first: string, last = first) => {
    if ((sheet ?? own) !== shift.sheet) return written;
    const start = placeOf(first);
    const end = placeOf(last);
    start[axis] = shiftIndex(start[axis], shift) ?? at;
    end[axis] = shiftIndex(end[axis], shift) ?? at - 1;
    return end[axis] < start[axis] ? '#REF!' : write(sheet, addressOf(start), addressOf(end));
  });
}

/** As it reads so many rows further down, when it is filled into the cells there. */
export function fillDown(formula: string, rows: number): string {
  if (!formula.startsWith('=')) return formula;
  const move = (address: string): string => {
    const place = placeOf(address);
    return addressOf({ ...place, row: place.row + rows });
  };
  return formula.replace(reference, (_, sheet: string | undefined, first: string, last = first) =>
    write(sheet, move(first), move(last)),
  );
}

function write(sheet: string | undefined, first: string, last: string): string {
  return (sheet ? `'${sheet}'!` : '') + (first === last ? first : `${first}:${last}`);
}

/** What a cell shows: a number, or none for a text and an error. Formulas are like "=SUM(B3,C4:D5,2)*3". */
export function numberIn(
  text: string,
  own: string,
  textAt: (sheet: string, address: string) => string,
): number | undefined {
  if (!text.startsWith('=')) return text === '' || Number.isNaN(Number(text)) ? undefined : Number(text);
  if (text.includes('#REF!')) return undefined;
  const [, sum = '', factor] = /^=SUM\((.*)\)\*(\d+)$/.exec(text)!;
  let total = 0;
  let isError = false;
  const rest = sum.replace(reference, (_, sheet: string | undefined, first: string, last = first) => {
    const start = placeOf(first);
    const end = placeOf(last);
    for (let { row } = start; row <= end.row; row += 1)
      for (let { column } = start; column <= end.column; column += 1) {
        const there = textAt(sheet ?? own, addressOf({ column, row }));
        const number = numberIn(there, sheet ?? own, textAt);
        total += number ?? 0;
        isError ||= there.startsWith('=') && number === undefined;
      }
    return '0';
  });
  for (const number of rest.split(',')) total += Number(number);
  return isError ? undefined : total * Number(factor);
}
