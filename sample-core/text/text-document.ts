import { StyledText } from '../shared/styled-text';

/** One replacement in a text, as layouts and carets need to know it. */
export interface Change {
  start: number;
  removed: string;
  inserted: StyledText;
}

/** Whoever edits, each with an undo and a redo of their own. */
export type Author = object;

/** What one author did in one go, and undoes in one go. */
interface Edit {
  isUndone: boolean;
}

/**
 * A stretch of text that has always been edited as one. Removed text stays as a hidden piece, so that undoing only
 * ever shows or hides pieces, and nobody's undo takes away what others did in the same place since.
 */
interface Piece {
  text: string;
  /** Absent for what was there from the beginning. */
  addedBy?: Edit;
  isAddedBold: boolean;
  removedBy: readonly Edit[];
  restyledBy: readonly { edit: Edit; isBold: boolean }[];
}

const untouched = { isAddedBold: false, removedBy: [], restyledBy: [] };

/** A text with its history. Offsets count UTF-16 units, as JavaScript's own texts do. */
export class TextDocument {
  private readonly pieces: Piece[];
  private shown: StyledText;
  private readonly histories = new WeakMap<Author, { done: Edit[]; undone: Edit[] }>();

  constructor(text: string) {
    this.shown = StyledText.of(text);
    this.pieces = [{ ...untouched, text }];
  }

  get content(): StyledText {
    return this.shown;
  }

  get text(): string {
    return this.shown.text;
  }

  canUndo(author: Author): boolean {
    return this.historyOf(author).done.length > 0;
  }

  canRedo(author: Author): boolean {
    return this.historyOf(author).undone.length > 0;
  }

  replace(author: Author, start: number, end: number, text: string, isBold = false): Change {
    const first = this.splitAt(start);
    const before = this.pieces[first - 1];
    const isSameWord = start === end && before !== undefined && this.continuesWord(author, before, text);
    const edit = isSameWord && before.addedBy ? before.addedBy : this.begin(author);

    for (const piece of this.shownPieces(first, this.splitAt(end)))
      piece.removedBy = [...piece.removedBy, edit];
    if (isSameWord && before.isAddedBold === isBold) before.text += text;
    else if (text) this.pieces.splice(first, 0, { ...untouched, text, addedBy: edit, isAddedBold: isBold });
    return this.apply({
      start,
      removed: this.text.slice(start, end),
      inserted: StyledText.of(text, isBold),
    });
  }

  setBold(author: Author, start: number, end: number, isBold: boolean): Change {
    const edit = this.begin(author);
    const first = this.splitAt(start);
    for (const piece of this.shownPieces(first, this.splitAt(end)))
      piece.restyledBy = [...piece.restyledBy, { edit, isBold }];
    const removed = this.text.slice(start, end);
    return this.apply({ start, removed, inserted: StyledText.of(removed, isBold) });
  }

  /** Takes back the author's last edit of which anything is left. The changes happen one after the other. */
  undo(author: Author): Change[] {
    const { done, undone } = this.historyOf(author);
    return this.toggleNext(done, undone);
  }

  redo(author: Author): Change[] {
    const { done, undone } = this.historyOf(author);
    return this.toggleNext(undone, done);
  }

  private toggleNext(from: Edit[], to: Edit[]): Change[] {
    for (let edit = from.pop(); edit; edit = from.pop()) {
      to.push(edit);
      const changes = this.toggle(edit);
      if (changes.length > 0) return changes;
    }
    return [];
  }

  private toggle(edit: Edit): Change[] {
    const before = this.pieces.map(showPiece);
    edit.isUndone = !edit.isUndone;
    const changes: Change[] = [];
    let offset = 0;
    for (const [index, piece] of this.pieces.entries()) {
      const removed = before[index] ?? nothing;
      const inserted = showPiece(piece);
      const last = changes.at(-1);
      if (removed.equals(inserted)) {
        // It was hidden before and still is, or it still shows as it did.
      } else if (last && last.start + last.inserted.length === offset) {
        last.removed += removed.text;
        last.inserted = last.inserted.plus(inserted);
      } else changes.push({ start: offset, removed: removed.text, inserted });
      offset += inserted.length;
    }
    for (const change of changes) this.apply(change);
    return changes;
  }

  private apply(change: Change): Change {
    const { start, removed, inserted } = change;
    this.shown = this.shown.replace(start, start + removed.length, inserted);
    return change;
  }

  /** Undo takes back a typed word with the blanks behind it at a time, not each letter. */
  private continuesWord(author: Author, before: Piece, text: string): boolean {
    const { done, undone } = this.historyOf(author);
    const isLastEdit = before.addedBy !== undefined && before.addedBy === done.at(-1) && undone.length === 0;
    const isUntouched = before.removedBy.length === 0 && before.restyledBy.length === 0;
    const beginsWord = /\s$/.test(before.text) && /^\S/.test(text);
    return isLastEdit && isUntouched && !beginsWord && !text.includes('\n');
  }

  private begin(author: Author): Edit {
    const edit = { isUndone: false };
    const history = this.historyOf(author);
    history.done.push(edit);
    history.undone = [];
    return edit;
  }

  private historyOf(author: Author): { done: Edit[]; undone: Edit[] } {
    let history = this.histories.get(author);
    if (!history) this.histories.set(author, (history = { done: [], undone: [] }));
    return history;
  }

  private shownPieces(first: number, end: number): Piece[] {
    return this.pieces.slice(first, end).filter((piece) => !isHidden(piece));
  }

  /** The index of the piece behind an offset, which then begins there. */
  private splitAt(offset: number): number {
    let rest = offset;
    for (const [index, piece] of this.pieces.entries()) {
      if (rest === 0) return index;
      if (isHidden(piece)) continue;
      if (rest < piece.text.length) {
        const behind = { ...piece, text: piece.text.slice(rest) };
        piece.text = piece.text.slice(0, rest);
        this.pieces.splice(index + 1, 0, behind);
        return index + 1;
      }
      rest -= piece.text.length;
    }
    return this.pieces.length;
  }
}

const nothing = StyledText.of('');

function isHidden({ addedBy, removedBy }: Piece): boolean {
  return addedBy?.isUndone === true || removedBy.some((edit) => !edit.isUndone);
}

function isBoldPiece({ isAddedBold, restyledBy }: Piece): boolean {
  return restyledBy.findLast(({ edit }) => !edit.isUndone)?.isBold ?? isAddedBold;
}

function showPiece(piece: Piece): StyledText {
  return isHidden(piece) ? nothing : StyledText.of(piece.text, isBoldPiece(piece));
}

/** Where an offset is after someone else's change. */
export function shiftOffset(offset: number, { start, removed, inserted }: Change): number {
  if (offset <= start || removed === inserted.text) return offset;
  if (offset >= start + removed.length) return offset + inserted.length - removed.length;
  return start;
}
