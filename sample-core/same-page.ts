/** A page tells when it was opened by two of its clocks, which drift apart by some milliseconds on a busy machine. */
export function isSamePage(pageStartMs: number, otherPageStartMs: number): boolean {
  return Math.abs(pageStartMs - otherPageStartMs) < 10;
}
