/** Tells the developer of a section about a mistake, even while our own logging is off. */
export function logMistake(message: string): void {
  // oxlint-disable-next-line no-console
  console.error(message);
}
