import type { StoredComment } from '../../shared/comments';

/** How a cell looks. What is missing is as usual. */
export interface CellFormat {
  font?: string;
  /** In points. */
  size?: number;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  strikeout?: boolean;
  color?: string;
  fill?: string;
  align?: 'left' | 'center' | 'right' | 'justify';
  verticalAlign?: 'top' | 'middle' | 'bottom';
  wrap?: boolean;
  /** In twips, from the edge that the text stands at. */
  indent?: number;
  borderTop?: string;
  borderRight?: string;
  borderBottom?: string;
  borderLeft?: string;
  /** What a number is shown as. */
  number?: 'number' | 'percent' | 'currency' | 'date' | 'text';
  /** Of a currency; euros are usual. */
  currency?: '$' | '£';
  decimals?: number;
  thousands?: boolean;
}

/** What the user has entered. It is never changed, only replaced. */
export interface CellContent {
  /** Such as "12.5", "Rent" or "=A1*2". */
  readonly input: string;
  readonly format: CellFormat;
  /** It goes with its cell, but not with copies of it. */
  readonly comment?: StoredComment;
}

export const emptyCell: CellContent = { input: '', format: {} };

export function isEmptyCell({ input, format, comment }: CellContent): boolean {
  return input === '' && !comment && Object.values(format).every((value) => value === undefined);
}
