/** How many rows and columns of a sheet are selected, from a text such as "Selected: 1,048,576 rows, 2 columns". */
export function readSelectionCounts(state: string): { rows: number; columns: number } | undefined {
  if (state.trim() && !state.startsWith('Selected')) return undefined;
  const [rows = NaN, columns = NaN] = state
    .replace('Selected:', '')
    .split(', ')
    .map((piece) => Number.parseInt(piece.trim().replaceAll(',', ''), 10));
  return { rows, columns };
}
