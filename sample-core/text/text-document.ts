import type { Format, PageMargins } from '../shared/format';
import { getOrCreate } from '../shared/get-or-create';
import type { Author } from '../shared/history';
import { StyledText } from '../shared/styled-text';

/** One replacement in a text, as layouts and carets need to know it. */
export interface Change {
  start: number;
  removed: string;
  inserted: StyledText;
}

/** What one author did in one go, and undoes in one go. */
interface Edit {
  isUndone: boolean;
  madeAt: Date;
}

/** An edit as one can tell somebody of it. */
export interface EditSummary {
  madeAt: Date;
  added: string;
  removed: string;
}

interface History {
  done: Edit[];
  undone: Edit[];
  /** While several things are done in one go. */
  open?: Edit;
}

/**
 * A stretch of text that has always been edited as one. Removed text stays as a hidden piece, so that undoing only
 * ever shows or hides pieces, and nobody's undo takes away what others did in the same place since.
 */
interface Piece {
  text: string;
  format: Format;
  /** Absent for what was there from the beginning. */
  addedBy?: Edit;
  removedBy: readonly Edit[];
  /** Fields that are undefined go back to what the style says. */
  restyledBy: readonly { edit: Edit; fields: Format }[];
}

const longestSummary = 50;

const untouched = { removedBy: [], restyledBy: [] };

/**
 * A text with its history. Offsets count UTF-16 units, as JavaScript's own texts do. Each paragraph begins with a line
 * feed, which holds its format. That of the first one is at offset -1 and always there.
 */
export class TextDocument {
  private pieces: Piece[];
  /** All but the first line feed. */
  content!: StyledText;
  private readonly histories = new WeakMap<Author, History>();

  constructor(private shown: StyledText) {
    this.pieces = shown.runs.map((run) => ({ ...untouched, ...run }));
    this.show(shown);
  }

  /** With the line feed that begins the first paragraph. */
  get whole(): StyledText {
    return this.shown;
  }

  get text(): string {
    return this.content.text;
  }

  canUndo(author: Author): boolean {
    return this.historyOf(author).done.length > 0;
  }

  canRedo(author: Author): boolean {
    return this.historyOf(author).undone.length > 0;
  }

  /** The same for all that the author would undo in one go. */
  lastEditOf(author: Author): object | undefined {
    return this.historyOf(author).done.at(-1);
  }

  /** What the author could undo and redo, the next one first. */
  summariesOf(author: Author): { done: EditSummary[]; undone: EditSummary[] } {
    const { done, undone } = this.historyOf(author);
    const summarize = (edits: Edit[]): EditSummary[] =>
      edits
        .slice(-longestSummary)
        .reverse()
        .map((edit) => ({
          madeAt: edit.madeAt,
          added: this.textOf((piece) => piece.addedBy === edit),
          removed: this.textOf((piece) => piece.removedBy.includes(edit)),
        }));
    return { done: summarize(done), undone: summarize(undone) };
  }

  /** The format of the paragraph that an offset is in. */
  paragraphFormatAt(offset: number): Format {
    return this.shown.formatAt(this.openingOf(offset) + 1);
  }

  /** The offset of the line feed that begins the paragraph. */
  openingOf(offset: number): number {
    return this.shown.text.lastIndexOf('\n', offset) - 1;
  }

  /** A piece of the text, with the line feed of its first paragraph in front. */
  excerpt(start: number, end: number): StyledText {
    return StyledText.of('\n', this.paragraphFormatAt(start)).plus(this.content.slice(start, end));
  }

  replace(author: Author, start: number, end: number, inserted: StyledText): Change {
    const first = this.splitAt(start);
    const before = this.pieces[first - 1];
    // Who goes back into a word begins anew, and is there again after a redo.
    const isInside = before?.addedBy !== undefined && this.pieces[first]?.addedBy === before.addedBy;
    const isSameWord =
      start === end && before !== undefined && !isInside && this.continuesWord(author, before, inserted.text);
    const edit = isSameWord && before.addedBy ? before.addedBy : this.begin(author);

    for (const piece of this.pieces.slice(first, this.splitAt(end)))
      if (!isHidden(piece)) piece.removedBy = [...piece.removedBy, edit];
    const added = inserted.runs.map((run) => ({ ...untouched, ...run, addedBy: edit }));
    const [run] = added;
    if (isSameWord && run && added.length === 1 && run.format === before.format) before.text += run.text;
    else this.pieces.splice(first, 0, ...added);
    return this.apply({ start, removed: this.shown.text.slice(start + 1, end + 1), inserted });
  }

  /** Changes the looks of letters. `change` gives the fields that become different. */
  formatLetters(
    author: Author,
    start: number,
    end: number,
    change: (letters: Format, paragraph: Format) => Format,
  ): Change {
    return this.restyle(author, start, end, change);
  }

  /** Changes all paragraphs of which something is in a stretch. `change` gives the fields that become different. */
  formatParagraphs(
    author: Author,
    start: number,
    end: number,
    change: (paragraph: Format) => Format,
  ): Change {
    return this.restyle(
      author,
      this.openingOf(start),
      Math.max(start, end),
      (_format, paragraph, isOpening) => (isOpening ? withoutMargins(change(paragraph)) : {}),
    );
  }

  /** They are kept with the first paragraph, which is always there. */
  setMargins(author: Author, pageMargins: PageMargins): Change {
    return this.restyle(author, -1, 0, () => ({ pageMargins }));
  }

  /** What happens in `work` is undone in one go. */
  inOneGo<Result>(author: Author, work: () => Result): Result {
    const history = this.historyOf(author);
    if (history.open) return work();
    const doneBefore = history.done.length;
    const open = this.begin(author);
    history.open = open;
    try {
      return work();
    } finally {
      history.open = undefined;
      // Nothing happened, so there is nothing to undo.
      if (!this.pieces.some((piece) => isTouchedBy(piece, open))) history.done.length = doneBefore;
    }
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

  private textOf(isMeant: (piece: Piece) => boolean): string {
    return this.pieces
      .filter(isMeant)
      .map((piece) => piece.text)
      .join('');
  }

  private restyle(
    author: Author,
    start: number,
    end: number,
    change: (format: Format, paragraph: Format, isOpening: boolean) => Format,
  ): Change {
    const edit = this.begin(author);
    let paragraph = this.paragraphFormatAt(start);
    const first = this.splitAt(start);
    const last = this.splitAt(end);
    const pieces = this.pieces.slice(first, last).flatMap(splitAtLineFeeds);
    for (const piece of pieces) {
      if (isHidden(piece)) continue;
      const format = formatOfPiece(piece);
      const isOpening = piece.text === '\n';
      if (isOpening) paragraph = format;
      const fields = change(format, paragraph, isOpening);
      if (Object.keys(fields).length > 0) piece.restyledBy = [...piece.restyledBy, { edit, fields }];
    }
    this.pieces = [...this.pieces.slice(0, first), ...pieces, ...this.pieces.slice(last)];
    return this.apply({
      start,
      removed: this.shown.text.slice(start + 1, end + 1),
      inserted: StyledText.join(pieces.map(showPiece)),
    });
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
    let offset = -1;
    for (const [index, piece] of this.pieces.entries()) {
      const removed = before[index] ?? nothing;
      const inserted = isTouchedBy(piece, edit) ? showPiece(piece) : removed;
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
    const start = change.start + 1;
    this.show(this.shown.replace(start, start + change.removed.length, change.inserted));
    return change;
  }

  private show(whole: StyledText): void {
    this.shown = whole;
    this.content = whole.slice(1);
  }

  /** Undo takes back a typed word with the blanks behind it at a time, not each letter. */
  private continuesWord(author: Author, before: Piece, text: string): boolean {
    const { done, undone, open } = this.historyOf(author);
    const isLastEdit =
      !open && before.addedBy !== undefined && before.addedBy === done.at(-1) && undone.length === 0;
    const isUntouched = before.removedBy.length === 0 && before.restyledBy.length === 0;
    const beginsWord = /\s$/.test(before.text) && /^\S/.test(text);
    return isLastEdit && isUntouched && !beginsWord && !text.includes('\n');
  }

  private begin(author: Author): Edit {
    const history = this.historyOf(author);
    if (history.open) return history.open;
    const edit = { isUndone: false, madeAt: new Date() };
    history.done.push(edit);
    history.undone = [];
    return edit;
  }

  private historyOf(author: Author): History {
    return getOrCreate(this.histories, author, () => ({ done: [], undone: [] }));
  }

  /** The index of the piece behind an offset, which then begins there. */
  private splitAt(offset: number): number {
    let rest = offset + 1;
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

/** The margins of the pages stay, whatever format the first paragraph takes on. */
function withoutMargins({ pageMargins: _margins, ...fields }: Format): Format {
  return fields;
}

function isHidden({ addedBy, removedBy }: Piece): boolean {
  return addedBy?.isUndone === true || removedBy.some((edit) => !edit.isUndone);
}

function isTouchedBy({ addedBy, removedBy, restyledBy }: Piece, edit: Edit): boolean {
  return (
    addedBy === edit || removedBy.includes(edit) || restyledBy.some((restyling) => restyling.edit === edit)
  );
}

function formatOfPiece({ format, restyledBy }: Piece): Format {
  if (restyledBy.length === 0) return format;
  const fields = restyledBy.filter(({ edit }) => !edit.isUndone).map((restyling) => restyling.fields);
  return Object.assign({}, format, ...fields);
}

function showPiece(piece: Piece): StyledText {
  return isHidden(piece) ? nothing : StyledText.of(piece.text, formatOfPiece(piece));
}

function splitAtLineFeeds(piece: Piece): Piece[] {
  const texts = piece.text.match(/\n|[^\n]+/g) ?? [];
  return texts.length > 1 ? texts.map((text) => ({ ...piece, text })) : [piece];
}

/** Where an offset is after someone else's change. */
export function shiftOffset(offset: number, { start, removed, inserted }: Change): number {
  if (offset <= start || removed === inserted.text) return offset;
  if (offset >= start + removed.length) return offset + inserted.length - removed.length;
  return start;
}
