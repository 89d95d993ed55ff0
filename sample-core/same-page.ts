/** Nobody opens two pages so quickly after each other. */
const longestDriftMs = 100;

/** A page tells when it was opened by two of its clocks, which drift apart, most of all on a busy machine. */
export function isSamePage(pageStartMs: number, otherPageStartMs: number): boolean {
  return Math.abs(pageStartMs - otherPageStartMs) < longestDriftMs;
}
