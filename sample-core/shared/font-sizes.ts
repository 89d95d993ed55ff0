import { readNumber } from './read-number';

/** All sizes of letters are in points. */
const smallestSize = 2;
export const largestSize = 200;

/** Those that lists offer. */
export const fontSizes = '8 9 10 11 12 14 16 18 20 24 30 36 48 60 72'.split(' ');

/** The steps in which letters grow. */
const steps = [6, 7, 8, 9, 10, 11, 12, 13, 14, 16, 18, 20, 24, 28, 32, 36, 40, 48, 60, 72, 96];

/** Undefined for what is no size. */
export function readSize(text: string): number | undefined {
  const size = Math.min(readNumber(text), largestSize);
  return size >= smallestSize ? size : undefined;
}

export function nextSize(size: number, step: -1 | 1): number {
  const next = step > 0 ? steps.find((other) => other > size) : steps.findLast((other) => other < size);
  return next ?? size;
}
