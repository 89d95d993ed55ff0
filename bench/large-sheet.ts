import { writeFile } from 'node:fs/promises';

const cellCount = 20_000;

/** Cells along the way from the first to the last one, and hidden rows between them. */
export async function writeLargeSheet(path: string): Promise<void> {
  const cells: Record<string, string> = { XFD1048576: 'The end' };
  for (let i = 0; i < cellCount; i += 1) cells[`${'ABCDEFGHIJ'[i % 10]}${1 + 50 * i}`] = String(i);
  const rows = { hidden: ['1001-101000'], sizes: { '200000-300000': 400 } };
  const sheet = { name: 'Large', frozen: { columns: 1, rows: 1 }, rows, cells };
  await writeFile(path, JSON.stringify({ sheets: [sheet] }));
}
