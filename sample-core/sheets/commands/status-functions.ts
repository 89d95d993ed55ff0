import { textOf } from '../model/cell-text';
import { isError } from '../model/formulas/values';
import { cellCountOf, isWithin, type Range } from '../model/places';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { formatAtCursor } from './change-formats';
import type { CommandEntry } from './sheet-command';

/** What the status bar tells of the selected cells, in its order. Pages add up the numbers of those they want. */
const functions: [number: number, name: string, isCount: boolean, calculate: (cells: Counts) => number][] = [
  [2, 'Average', false, ({ sum, numberCount }) => sum / numberCount],
  [8, 'CountA', true, ({ valueCount }) => valueCount],
  [4, 'Count', true, ({ numberCount }) => numberCount],
  [16, 'Maximum', false, ({ largest }) => largest],
  [32, 'Minimum', false, ({ smallest }) => smallest],
  [512, 'Sum', false, ({ sum }) => sum],
  [8192, 'Selection count', true, ({ cellCount }) => cellCount],
];

export const usualFunctions = 2 + 512;

interface Counts {
  sum: number;
  largest: number;
  smallest: number;
  numberCount: number;
  valueCount: number;
  cellCount: number;
}

export const statusCommands: CommandEntry[] = [
  [
    '.vyn:StatusBarFunc',
    {
      run: (_session, view, command) => {
        view.statusFunctions = command.numberOf('StatusBarFunc');
      },
      state: (_session, view) => view.statusFunctions,
      isForReaders: true,
    },
  ],
];

/** Such as "Average: 2; Sum: 6"; empty while no numbers are selected. */
export function describeSelection(session: SheetSession, view: SheetView): string {
  const counts = countSelection(session, view);
  const format = formatAtCursor(session, view);
  return functions
    .filter(([number]) => (view.statusFunctions & number) !== 0)
    .filter(([, , isCount]) => isCount || counts.numberCount > 0)
    .map(([, name, isCount, calculate]) => {
      const value = calculate(counts);
      return `${name}: ${isCount ? value.toLocaleString('en-US') : textOf(value, format)}`;
    })
    .join('; ');
}

/** A selection of many cells is counted once, whatever else happens. */
const counted = new WeakMap<readonly Range[], { version: number; counts: Counts }>();

function countSelection(session: SheetSession, view: SheetView): Counts {
  const { document } = session;
  const { ranges } = view.selectionOn(session.sheetOf(view));
  const known = counted.get(ranges);
  if (known?.version === document.version) return known.counts;
  const counts = count(session, view, ranges);
  counted.set(ranges, { version: document.version, counts });
  return counts;
}

function count({ document }: SheetSession, view: SheetView, ranges: readonly Range[]): Counts {
  const sheet = document.sheets[view.part]!;
  const { columns, rows } = sheet.properties;
  const counts = {
    sum: 0,
    largest: -Infinity,
    smallest: Infinity,
    numberCount: 0,
    valueCount: 0,
    cellCount: ranges.reduce((sum, range) => sum + cellCountOf(range), 0),
  };
  for (const [index, range] of ranges.entries())
    for (const [place] of sheet.cellsIn(range)) {
      const isSeen = columns.isVisible(place.column) && rows.isVisible(place.row);
      if (!isSeen || ranges.slice(0, index).some((other) => isWithin(place, other))) continue;
      const value = document.valueAt(sheet, place);
      if (value === undefined || value === '') continue;
      counts.valueCount += 1;
      if (typeof value !== 'number' || isError(value)) continue;
      counts.numberCount += 1;
      counts.sum += value;
      counts.largest = Math.max(counts.largest, value);
      counts.smallest = Math.min(counts.smallest, value);
    }
  return counts;
}
