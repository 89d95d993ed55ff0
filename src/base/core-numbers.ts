/** The core counts in 32 bits. */
const largestNumber = 2 ** 31 - 1;

/** A text has no more pages, and every other document fewer parts. */
const mostParts = 2 ** 16;

/**
 * Every number of a message that tells a place, a size or an amount goes through one of these where the message is
 * read. Broken ones can be so large that a loop over tiles or cells never ends: beyond 2^53, adding 1 changes nothing.
 * What is not a number stays so.
 */
export function limitNumber(value: number, largest = largestNumber): number {
  return Math.max(-largest, Math.min(largest, value));
}

/** The same for what can't be below zero. */
export function limitSize(value: number, largest = largestNumber): number {
  return Math.max(0, Math.min(largest, value));
}

export function limitParts(value: number): number {
  return limitNumber(value, mostParts);
}
