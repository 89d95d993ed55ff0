/** A page tells when it was opened by two of its clocks, which differ by up to a millisecond at each reading. */
export function isSamePage(pageStartMs: number, otherPageStartMs: number): boolean {
  return Math.abs(pageStartMs - otherPageStartMs) < 1.5;
}
