import type { Pair } from '../../canvas/canvas-section';

/** How wide the numbers of the rows are, and how high the letters of the columns, in CSS pixels. */
export const headerSizes: Readonly<Pair> = [48, 19];
