/** What the sheet calls its columns, counted from 1: A to Z, then AA and so on. */
export function columnLetters(column: number): string {
  let letters = '';
  for (let rest = column; rest > 0; rest = Math.floor((rest - 1) / 26))
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters;
  return letters;
}

/** "B12" for the cell in the second column and the twelfth row, which are counted from 0. */
export function addressOf({ x, y }: { x: number; y: number }): string {
  return `${columnLetters(x + 1)}${y + 1}`;
}
