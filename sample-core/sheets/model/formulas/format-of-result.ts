import type { CellFormat } from '../cell';
import type { Sheet } from '../sheet';
import { readReference } from './references';
import { readTokens } from './tokens';

/** These give something of the same kind as what they are given. */
const keepingKind = new Set(['SUM', 'AVERAGE', 'MIN', 'MAX', 'ROUND']);

/** A sum of money is money, too: how to show the result of a new formula, from the first cell that it names. */
export function formatOfResult(
  formula: string,
  own: Sheet,
  sheets: readonly Sheet[],
): CellFormat | undefined {
  const tokens = readTokens(formula.slice(1)) ?? [];
  const first = tokens.find(({ kind }) => kind === 'reference');
  const isOfSameKind = tokens.every(({ kind, text }) =>
    kind === 'name' ? keepingKind.has(text.toUpperCase()) : kind !== 'text' && !/^[/^&=<>%]/.test(text),
  );
  if (!first || !isOfSameKind) return undefined;
  const { sheetName, start } = readReference(first.text);
  const sheet = sheets.find(({ name }) => name.toLowerCase() === sheetName?.toLowerCase()) ?? own;
  const { number, decimals, thousands, currency } = sheet.cellAt(start)?.format ?? {};
  // From one date to another it is a number of days.
  const isSpan = number === 'date' && tokens.some(({ text }) => text === '-');
  return number === undefined || number === 'text' || isSpan
    ? undefined
    : { number, decimals, thousands, currency };
}
