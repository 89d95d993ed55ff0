/** What the cells hold, and where the keys lead. */
export class Cells {
  readonly texts = new Map<string, string>();
  private text: string | undefined;
  /** Where one began to go on with Tab, and where that has led. */
  private line: { column: number; end: string } | undefined;

  /** Columns count from 0, and rows from 1. */
  constructor(
    public column: number,
    public row: number,
  ) {}

  press(key: string): void {
    if (key.length === 1) {
      this.text = (this.text ?? '') + key;
      return;
    }
    if (key === 'Delete') {
      this.texts.delete(this.address);
      return;
    }
    if (this.text !== undefined) this.texts.set(this.address, this.text);
    this.text = undefined;
    const first = this.line?.end === this.address ? this.line.column : this.column;
    if (key === 'Enter') this.column = first;
    if (key === 'Enter' || key === 'ArrowDown') this.row += 1;
    if (key === 'ArrowUp') this.row -= 1;
    if (key === 'Tab' || key === 'ArrowRight') this.column += 1;
    if (key === 'ArrowLeft') this.column = Math.max(0, this.column - 1);
    if (key === 'Enter') this.line = undefined;
    if (key === 'Tab') this.line = { column: first, end: this.address };
  }

  get isWriting(): boolean {
    return this.text !== undefined;
  }

  get address(): string {
    return `${String.fromCharCode(65 + this.column)}${this.row}`;
  }
}

/** What was entered in each cell, according to the document's file. */
export function cellsIn(file: string, sheet = 0): Record<string, string> {
  const { sheets } = JSON.parse(file) as {
    sheets: { cells: Record<string, { input?: string } | string> }[];
  };
  return Object.fromEntries(
    Object.entries(sheets[sheet]!.cells).map(([address, cell]) => [
      address,
      typeof cell === 'string' ? cell : (cell.input ?? ''),
    ]),
  );
}
