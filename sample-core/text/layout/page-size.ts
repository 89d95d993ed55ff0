import type { Format, PageMargins } from '../../shared/format';

/** Everything here is in twips, 1440 to the inch. */
export const page = { width: 12240, height: 15840, margin: 1440, gap: 300 };

export const usualMargins: PageMargins = { left: page.margin, right: page.margin };

/** What fits on a page together with the rest of its line. */
export const highestPicture = page.height - 2 * page.margin - 600;

export function textWidthOf({ left, right }: PageMargins): number {
  return page.width - left - right;
}

/** Between the text of a table's cell and its border. */
export const cellPadding = { x: 110, y: 60 };

export const borderWidth = 10;

/** A border is a whole pixel at least, and that is much where the page is shown small. */
export const borderReach = 60;

export function cellWidthOf({ columns = 1, cellWidth }: Format, margins: PageMargins): number {
  return cellWidth ?? textWidthOf(margins) / columns;
}

/** How much room the lines of a paragraph have. */
export function columnWidthOf(format: Format, margins: PageMargins): number {
  return format.columns ? cellWidthOf(format, margins) - 2 * cellPadding.x : textWidthOf(margins);
}

const stride = page.height + page.gap;

/** The page that a height belongs to, with the gap below the page. */
export function pageAt(y: number): number {
  return Math.max(0, Math.floor(y / stride));
}

export function pageTop(index: number): number {
  return index * stride;
}

/** Where the text of a page begins and ends. */
export function textTop(pageIndex: number): number {
  return pageTop(pageIndex) + page.margin;
}

export function textBottom(pageIndex: number): number {
  return pageTop(pageIndex) + page.height - page.margin;
}
