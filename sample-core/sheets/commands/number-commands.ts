/*
 * Chooses how numbers are shown: their kind, their decimals and the separators between thousands.
 * The cell with the cursor decides what a command does, such as switching on or off or the new
 * count of decimals, and `formatSelected` then applies it to the whole selection.
 */
import type { CellFormat } from '../model/cell';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { formatAtCursor, formatSelected } from './change-formats';
import type { CommandEntry, SheetCommand } from './sheet-command';

export type NumberFormat = Pick<CellFormat, 'number' | 'decimals' | 'thousands'>;

/**
 * The undefined values are needed: spread over or applied to a format, they remove what an earlier
 * kind has left.
 */
const standard: NumberFormat = { number: undefined, decimals: undefined, thousands: undefined };
const mostDecimals = 20;

/** What numbers are shown as. */
export const numberCommands: CommandEntry[] = [
  [
    '.vyn:NumberFormatStandard',
    {
      run: (session, view) => formatSelected(session, view, standard),
      state: (session, view) => formatAtCursor(session, view).number === undefined,
    },
  ],
  ['.vyn:NumberFormatDecimal', kind({ number: 'number', decimals: 2 })],
  ['.vyn:NumberFormatPercent', kind({ number: 'percent', decimals: 0 })],
  ['.vyn:NumberFormatCurrency', kind({ number: 'currency', decimals: 2 })],
  ['.vyn:NumberFormatDate', kind({ number: 'date' })],
  [
    '.vyn:NumberFormatThousands',
    {
      run: (session, view) => {
        // Decided once by the cell with the cursor, so that a mixed selection ends up the same
        // everywhere.
        const isOn = hasThousands(formatAtCursor(session, view));
        formatSelected(session, view, ({ number = 'number' }) => ({ number, thousands: !isOn }));
      },
      state: (session, view) => hasThousands(formatAtCursor(session, view)),
    },
  ],
  ['.vyn:NumberFormatIncDecimals', changeDecimals(1)],
  ['.vyn:NumberFormatDecDecimals', changeDecimals(-1)],
];

function hasThousands({ number, thousands }: CellFormat): boolean {
  // Currency has separators unless they were switched off; other kinds need them switched on.
  return thousands ?? number === 'currency';
}

function kind(format: NumberFormat): SheetCommand {
  const isOn = (session: SheetSession, view: SheetView): boolean =>
    formatAtCursor(session, view).number === format.number;
  // Choosing the kind that is already there goes back to standard. Otherwise old settings are
  // cleared first, so currency with thousands becomes percent with 0 decimals and no separators of
  // its own.
  return {
    run: (session, view) =>
      formatSelected(session, view, { ...standard, ...(isOn(session, view) ? {} : format) }),
    state: isOn,
  };
}

/** All cells get as many as the one with the cursor then has. */
function changeDecimals(by: 1 | -1): SheetCommand {
  const next = (session: SheetSession, view: SheetView): number => decimalsAtCursor(session, view) + by;
  return {
    run: (session, view) => {
      const decimals = Math.max(0, Math.min(next(session, view), mostDecimals));
      // Cells without a kind become plain numbers, and the others keep theirs.
      formatSelected(session, view, ({ number = 'number' }) => ({ number, decimals }));
    },
    state: (session, view) => {
      const { number } = formatAtCursor(session, view);
      // Checked before clamping: at 0 the next lower count is -1, which disables the command.
      const isPossible = next(session, view) >= 0 && next(session, view) <= mostDecimals;
      return isPossible && number !== 'date' && number !== 'text' ? 'enabled' : 'disabled';
    },
  };
}

function decimalsAtCursor(session: SheetSession, view: SheetView): number {
  const { number, decimals } = formatAtCursor(session, view);
  if (decimals !== undefined) return decimals;
  // These kinds show two decimals when none are set.
  if (number === 'number' || number === 'currency') return 2;
  const sheet = session.sheetOf(view);
  const text = session.document.textAt(sheet, view.selectionOn(sheet).cursor);
  // Otherwise the decimals are counted in the text as shown: `1.5` has 1, `-1,234.50%` has 2, and
  // `12` or any text that is not a number has 0.
  return /^-?[\d,]*\.(\d+)%?$/.exec(text)?.[1]?.length ?? 0;
}
