import { familiesOf, Ruler } from '../shared/fonts';
import { getOrCreate } from '../shared/get-or-create';
import type { CellFormat } from './model/cell';

const twipsPerPoint = 20;
/** Between the text and the cell's edge. */
export const paddingTwips = 45;
export const usualFont = 'DejaVu Sans';
export const usualSize = 10;

const rulers = new Map<string, Ruler>();

/** The font for a canvas on which a unit is a twip. */
export function fontOf({ font = usualFont, size = usualSize, bold, italic }: CellFormat): string {
  return `${size * twipsPerPoint}px ${familiesOf(font, bold ?? false, italic ?? false)}`;
}

export function lineHeightOf({ size = usualSize }: CellFormat): number {
  return Math.round(size * twipsPerPoint * 1.18);
}

/** Where a text begins in a cell, given the height that it leaves free there. */
export function textTop({ verticalAlign = 'bottom' }: CellFormat, freeTwips: number): number {
  const margin = Math.max(0, Math.min(freeTwips / 2, 35));
  return { top: margin, middle: freeTwips / 2, bottom: freeTwips - margin }[verticalAlign];
}

export function widthOf(text: string, format: CellFormat): number {
  const font = fontOf(format);
  return getOrCreate(rulers, font, () => new Ruler(font)).measure(text);
}

/** The lines of a text that has only so much room. */
export function breakLines(text: string, format: CellFormat, widthTwips: number): string[] {
  return text.split('\n').flatMap((paragraph) => {
    const lines: string[] = [];
    let line = '';
    for (const word of paragraph.split(/(?<= )/)) {
      if (line && widthOf((line + word).trimEnd(), format) > widthTwips) {
        lines.push(line);
        line = '';
      }
      line += word;
    }
    return [...lines, line];
  });
}
