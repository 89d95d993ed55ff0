import { nameOf, type Place, readPlace } from '../sample-core/sheets/model/places';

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

  /** Puts this in place of what stands before the caret, as keyboards on a screen do. */
  replaceLast(old: string, text: string): void {
    const { text: before = '' } = this;
    this.text = before.slice(0, before.length - old.length) + text;
  }

  /** Goes on with what the cell holds. */
  open(): void {
    this.text = this.texts.get(this.address) ?? '';
  }

  /** Who goes to a cell by its address begins anew there. */
  endLine(): void {
    this.line = undefined;
  }

  get isWriting(): boolean {
    return this.text !== undefined;
  }

  /** All cells, with what is being written. */
  get seen(): [address: string, text: string][] {
    return [
      ...this.texts,
      ...(this.text === undefined ? [] : [[this.address, this.text] as [string, string]]),
    ];
  }

  get address(): string {
    return addressOf(this);
  }

  /** Each cell goes to its new place, or is gone without one. */
  rearrange(findPlace: (place: Place) => Place | undefined): void {
    const move = (address: string): string | undefined => {
      const place = findPlace(placeOf(address));
      return place && addressOf(place);
    };
    const texts = [...this.texts];
    this.texts.clear();
    for (const [address, text] of texts) {
      const moved = move(address);
      if (moved !== undefined) this.texts.set(moved, text);
    }
    if (this.line) {
      const { column, end } = this.line;
      this.line = { column: findPlace({ column, row: this.row })?.column ?? column, end: move(end) ?? end };
    }
    // Who is in a row that goes finds the next one there.
    Object.assign(this, findPlace(this));
  }
}

/** Columns count from 0, and rows from 1. */
export function addressOf({ column, row }: Place): string {
  return nameOf({ column, row: row - 1 });
}

export function placeOf(address: string): Place {
  const { column, row } = readPlace(address)!;
  return { column, row: row + 1 };
}

interface StoredCell {
  input: string;
  bold?: boolean;
  italic?: boolean;
}

/** What the document's file has of a sheet. */
export function storedCellsIn(file: string, sheet = 0): [address: string, cell: StoredCell][] {
  const { sheets } = JSON.parse(file) as {
    sheets: { cells?: Record<string, Partial<StoredCell> | string> }[];
  };
  return Object.entries(sheets[sheet]!.cells ?? {}).map(([address, cell]) => [
    address,
    typeof cell === 'string' ? { input: cell } : { input: '', ...cell },
  ]);
}

/** What was entered in each cell, according to the document's file. */
export function cellsIn(file: string, sheet = 0): Record<string, string> {
  return Object.fromEntries(storedCellsIn(file, sheet).map(([address, { input }]) => [address, input]));
}
