/** Numbers, to see how the page copes with many rows. Whoever rushes on finds that a sheet has an end. */
export function writeNumbers(rowCount: number): string {
  const cells: Record<string, string> = { A1: 'Number', B1: 'Square', C1: 'Root', XFD1048576: 'The end' };
  for (let number = 1; number <= rowCount; number += 1) {
    cells[`A${number + 1}`] = String(number);
    cells[`B${number + 1}`] = String(number ** 2);
    cells[`C${number + 1}`] = String(Math.sqrt(number));
  }
  return JSON.stringify({ sheets: [{ name: 'Numbers', frozen: { columns: 1, rows: 1 }, cells }] });
}
