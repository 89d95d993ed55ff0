import { Key, type PressedKey } from '../protocol/keys';
import type { TextLayout } from './text-layout';

export interface Caret {
  offset: number;
  /** Where the selection began that ends at the caret. */
  anchor?: number;
  /** Where it would like to stand while it moves up and down through shorter lines. */
  wishedX?: number;
}

/** The text between a caret and its anchor. */
export function selectionOf({ offset, anchor = offset }: Caret): { start: number; end: number } {
  return { start: Math.min(offset, anchor), end: Math.max(offset, anchor) };
}

const linesPerScreen = 20;

/** Where a key takes the caret; undefined for a key that does not move it. */
export function moveCaret(
  text: string,
  layout: TextLayout,
  caret: Caret,
  key: PressedKey,
): Caret | undefined {
  const { offset } = caret;
  const line = layout.lineIndexOf(offset);
  const toLine = (index: number): Caret => {
    if (index < 0) return { offset: 0 };
    if (index >= layout.lines.length) return { offset: text.length };
    const wishedX = caret.wishedX ?? layout.caretAt(offset).x;
    return { offset: layout.offsetInLine(index, wishedX), wishedX };
  };
  switch (key.code) {
    case Key.left:
      return { offset: key.withControl ? wordStart(text, offset) : letterStart(text, offset) };
    case Key.right:
      return { offset: key.withControl ? nextWord(text, offset) : letterEnd(text, offset) };
    case Key.up:
      return toLine(line - 1);
    case Key.down:
      return toLine(line + 1);
    case Key.pageUp:
      return toLine(Math.max(0, line - linesPerScreen));
    case Key.pageDown:
      return toLine(Math.min(line + linesPerScreen, layout.lines.length - 1));
    case Key.home:
      return { offset: key.withControl ? 0 : layout.lineAt(line).start };
    case Key.end:
      return { offset: key.withControl ? text.length : layout.endOfLine(line) };
    default:
      return undefined;
  }
}

/** What a key puts in place of the text between two offsets; undefined for a key that edits nothing. */
export function editOf(
  text: string,
  offset: number,
  key: PressedKey,
  characterCode: number,
): { start: number; end: number; inserted: string } | undefined {
  switch (key.code) {
    case Key.enter:
      return { start: offset, end: offset, inserted: '\n' };
    case Key.tab:
      return key.withControl ? undefined : { start: offset, end: offset, inserted: '\t' };
    case Key.backspace:
      return {
        start: key.withControl ? wordStart(text, offset) : letterStart(text, offset),
        end: offset,
        inserted: '',
      };
    case Key.delete:
      return {
        start: offset,
        end: key.withControl ? nextWord(text, offset) : letterEnd(text, offset),
        inserted: '',
      };
    default:
      if (characterCode < 32 || characterCode > 0x10ffff || key.withControl) return undefined;
      return { start: offset, end: offset, inserted: String.fromCodePoint(characterCode) };
  }
}

/** The offset so many characters away; a character outside the basic plane counts once. */
export function stepCharacters(text: string, offset: number, count: number): number {
  const away = count < 0 ? text.slice(0, offset) : text.slice(offset);
  const characters = Array.from(count < 0 ? away.slice(2 * count) : away.slice(0, 2 * count));
  const length = (count < 0 ? characters.slice(count) : characters.slice(0, count)).join('').length;
  return count < 0 ? offset - length : offset + length;
}

// A letter can be made of many characters, but hardly of more than these.
const longestLetter = 64;
const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

function letterStart(text: string, offset: number): number {
  const before = text.slice(Math.max(0, offset - longestLetter), offset);
  return offset - (Array.from(letters.segment(before)).at(-1)?.segment.length ?? 0);
}

function letterEnd(text: string, offset: number): number {
  const [letter] = letters.segment(text.slice(offset, offset + longestLetter));
  return offset + (letter?.segment.length ?? 0);
}

function wordStart(text: string, offset: number): number {
  let start = offset;
  while (start > 0 && /\s/.test(text.charAt(start - 1))) start--;
  while (start > 0 && /\S/.test(text.charAt(start - 1))) start--;
  return start;
}

function nextWord(text: string, offset: number): number {
  return offset + (/^\S*\s*/.exec(text.slice(offset))?.[0].length ?? 0);
}
