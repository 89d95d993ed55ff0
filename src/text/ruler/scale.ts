import { writeDecimal } from '../../base/translation';

/** Where things stand on the ruler. Lengths of the document are in 1/100 mm, places in CSS pixels of the face. */

/** What the core tells of the page. */
export interface RulerRecord {
  leftMargin: number;
  rightMargin: number;
  pageWidth: number;
}

/** A page wider than this is a mistake, and would take long to draw. */
const mostDivisions = 500;

/** A number of two digits, with some room around it. */
const numberPixels = 18;

/** Undefined for a record that tells nothing of the margins. */
export function readRulerRecord(record: Record<string, unknown>): RulerRecord | undefined {
  const [margin1, textWidth, leftMargin, pageWidth] = ['margin1', 'margin2', 'leftOffset', 'pageWidth'].map(
    (name) => parseInt(String(record[name]), 10),
  ) as [number, number, number, number];
  if ([margin1, textWidth, leftMargin, pageWidth].some(Number.isNaN) || pageWidth <= 0) return undefined;
  return { leftMargin, rightMargin: pageWidth - leftMargin - textWidth, pageWidth };
}

/**
 * The texts of the scale, one for each centimetre. They count from the left margin, which itself has none. Where the page
 * is shown so small that they would run into each other, some are left out.
 */
export function numbersOf({ pageWidth, leftMargin }: RulerRecord, pixelsPerMm100: number): string[] {
  const count = Math.min(Math.floor(pageWidth / 1000) + 2, mostDivisions);
  const zero = Math.trunc(leftMargin / 1000);
  const step = [1, 2, 5].find((centimetres) => centimetres * 1000 * pixelsPerMm100 >= numberPixels) ?? 10;
  return Array.from({ length: count }, (_division, index) => {
    const number = Math.abs(index - zero);
    return number === 0 || number % step !== 0 ? '' : String(number);
  });
}

/** Where the first division begins: a number stands in the middle of its division. */
export function scaleStart({ leftMargin }: RulerRecord, pixelsPerMm100: number): number {
  return 1 - pixelsPerMm100 * (500 - (leftMargin % 1000));
}

export function writeCentimetres(length: number): string {
  // Adding 0 makes 0 of -0.
  return `${writeDecimal(String(Math.round(length / 100) / 10 + 0))} cm`;
}

export interface Indents {
  left: number;
  right: number;
  /** Counts from the left indent. */
  firstLine: number;
}

/** The state of the paragraph at the caret, as the core tells it: in inches, or in 1/100 mm. */
export function readIndents(state: unknown): Indents | undefined {
  if (typeof state !== 'object' || state === null) return undefined;
  const { left, right, firstline, unit } = state as Record<string, unknown>;
  const scale = unit === 'inch' ? 2540 : 1;
  const read = (value: unknown): number => parseFloat(String(value).replace(',', '.')) * scale;
  const indents = { left: read(left), right: read(right), firstLine: read(firstline) };
  return Object.values(indents).some(Number.isNaN) ? undefined : indents;
}
