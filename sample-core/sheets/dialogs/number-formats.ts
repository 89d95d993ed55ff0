import type { NumberFormat } from '../commands/number-commands';
import type { CellFormat } from '../model/cell';

/** What a number can be shown as, by the names in lists. */
export const numberFormats: Record<string, NumberFormat['number']> = {
  General: undefined,
  Number: 'number',
  Percent: 'percent',
  Currency: 'currency',
  Date: 'date',
  Text: 'text',
};

export function numberNameOf({ number }: CellFormat): string {
  return Object.keys(numberFormats).find((name) => numberFormats[name] === number) ?? '';
}

/** With as many decimals as usual. */
export function numberFormatNamed(name: string): NumberFormat {
  const number = numberFormats[name];
  const decimals = number === 'number' || number === 'currency' ? 2 : undefined;
  return { number, decimals, thousands: undefined };
}
