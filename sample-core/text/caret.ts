import type { LetterFormat } from '../shared/format';
import { type Change, shiftOffset } from './text-document';

/** Where a user types, and what is selected. */
export interface Caret {
  offset: number;
  /** Where the selection began that ends at the caret. */
  anchor?: number;
  /** The word, line or paragraph of a multiple click, from which a drag goes on by the same. */
  clicked?: { start: number; end: number; count: number };
  /** Where it would like to stand while it moves up and down through shorter lines. */
  wishedX?: number;
  /** The ends of the selection, as long as the user drags them past each other by their handles. */
  handles?: { start: number; end: number };
  /** Where the selection goes from one cell of a table to another, it is of whole cells. */
  isAboutCells?: boolean;
  /** How the next letter is to look, if not like the one before. */
  letters?: LetterFormat;
}

/** The text between a caret and its anchor. */
export function selectionOf({ offset, anchor = offset }: Caret): { start: number; end: number } {
  return { start: Math.min(offset, anchor), end: Math.max(offset, anchor) };
}

/** The same place in the text after someone else's change. */
export function shiftCaret(caret: Caret, change: Change): Caret {
  const { offset, anchor = offset, wishedX, letters, isAboutCells } = caret;
  const { start, end } = selectionOf(caret);
  // What others write right before a selection is no part of it.
  const isBefore = start < end && change.start === start && change.removed === '';
  const shift = (place: number): number =>
    isBefore ? place + change.inserted.length : shiftOffset(place, change);
  return { offset: shift(offset), anchor: shift(anchor), wishedX, letters, isAboutCells };
}
