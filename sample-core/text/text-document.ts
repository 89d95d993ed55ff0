/** One replacement in a text, as carets and the undo stack need to know it. */
export interface Change {
  start: number;
  removed: string;
  inserted: string;
}

/** A plain text with its history. Offsets count UTF-16 units, as JavaScript's own texts do. */
export class TextDocument {
  private readonly done: Change[] = [];
  private undone: Change[] = [];
  private mayExtendLast = false;

  constructor(private content: string) {}

  get text(): string {
    return this.content;
  }

  get canUndo(): boolean {
    return this.done.length > 0;
  }

  get canRedo(): boolean {
    return this.undone.length > 0;
  }

  replace(start: number, end: number, inserted: string): Change {
    const change = { start, removed: this.content.slice(start, end), inserted };
    this.apply(change);
    this.undone = [];
    const last = this.done.at(-1);
    if (last && this.mayExtendLast && continuesWord(last, change)) last.inserted += inserted;
    // A copy, so that the caller's change stays as it is when later letters join the word.
    else this.done.push({ ...change });
    this.mayExtendLast = true;
    return change;
  }

  undo(): Change | undefined {
    this.mayExtendLast = false;
    const last = this.done.pop();
    if (!last) return undefined;
    this.undone.push(last);
    return this.apply({ start: last.start, removed: last.inserted, inserted: last.removed });
  }

  redo(): Change | undefined {
    this.mayExtendLast = false;
    const next = this.undone.pop();
    if (!next) return undefined;
    this.done.push(next);
    return this.apply(next);
  }

  private apply(change: Change): Change {
    const { start, removed, inserted } = change;
    this.content = this.content.slice(0, start) + inserted + this.content.slice(start + removed.length);
    return change;
  }
}

/** Where an offset is after someone else's change. */
export function shiftOffset(offset: number, { start, removed, inserted }: Change): number {
  if (offset <= start) return offset;
  if (offset >= start + removed.length) return offset + inserted.length - removed.length;
  return start;
}

/** Undo takes back a typed word with the blanks behind it at a time, not each letter. */
function continuesWord(last: Change, next: Change): boolean {
  const isTypedBehind =
    last.removed === '' && next.removed === '' && next.start === last.start + last.inserted.length;
  const beginsWord = /\s$/.test(last.inserted) && /^\S/.test(next.inserted);
  return isTypedBehind && !beginsWord && !next.inserted.includes('\n');
}
