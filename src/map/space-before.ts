/**
 * What is smaller than the view stands in its middle. `surplus` is how much smaller it is, and `taken` what a notice takes from the
 * view for a while: whatever fits into the rest stays where it was.
 */
export function spaceBefore(surplus: number, taken = 0): number {
  return Math.min((surplus + taken) / 2, surplus);
}
