/*
 * Turns pressed keys into new caret places and into edits, without changing anything itself.
 * moveCaret asks findPlace for the place and adds the selection; editOf gives the stretch to
 * replace and what comes there. Both give undefined for a key that is not theirs, so a caller can
 * try one after the other. They share the helpers for letters and words below, while lines and
 * paragraphs come from the layout, which must belong to the same text.
 */
import { Key, type PressedKey } from '../protocol/keys';
import { type Caret, selectionOf } from './caret';
import type { TextLayout } from './layout/text-layout';

/** Where a key takes the caret; undefined for a key that does not move it. With Shift, the selection follows it. */
export function moveCaret(
  text: string,
  layout: TextLayout,
  caret: Caret,
  key: PressedKey,
  screenHeightTwips: number,
): Caret | undefined {
  const moved = findPlace(text, layout, caret, key, screenHeightTwips);
  // A selection that begins now is anchored where the caret was, and one that exists keeps its
  // anchor. Without Shift the new caret has no anchor, which ends the selection.
  return moved && key.withShift ? { ...moved, anchor: caret.anchor ?? caret.offset } : moved;
}

function findPlace(
  text: string,
  layout: TextLayout,
  caret: Caret,
  key: PressedKey,
  screenHeightTwips: number,
): Caret | undefined {
  const { offset } = caret;
  const { start, end } = selectionOf(caret);
  // Without Shift, left and right first only leave the selection.
  const leavesSelection = start < end && !key.withShift && !key.withControl;
  const line = layout.lineIndexOf(offset);
  const place = layout.caretAt(offset);
  // Moves between lines hand this on, so a short line in between doesn't pull the caret to the
  // left. Other moves leave it out, and the next one up or down starts from where the caret really
  // is.
  const wishedX = caret.wishedX ?? place.x;
  const toLine = (index: number): Caret => ({ offset: layout.offsetInLine(index, wishedX), wishedX });
  const toLineBeside = (step: -1 | 1): Caret => {
    const next = layout.lineBeside(line, step);
    // Beyond the first or last line, the caret goes to the very beginning or end of the text.
    return next === undefined ? { offset: step < 0 ? 0 : text.length } : toLine(next);
  };
  /** At least a line away, unless the text ends there. */
  const overScreen = (step: -1 | 1): Caret => {
    const far = layout.lineIndexAt(wishedX, place.y + step * screenHeightTwips);
    // If a screen away is still the same line, the key would do nothing, so it goes one line on
    // instead.
    return far === line ? toLineBeside(step) : toLine(far);
  };
  switch (key.code) {
    case Key.left:
      if (leavesSelection) return { offset: start };
      return { offset: key.withControl ? wordStart(text, offset) : letterStart(text, offset) };
    case Key.right:
      if (leavesSelection) return { offset: end };
      return { offset: key.withControl ? nextWord(text, offset) : letterEnd(text, offset) };
    case Key.up:
      return key.withControl ? { offset: paragraphBefore(layout, offset) } : toLineBeside(-1);
    case Key.down:
      return key.withControl ? { offset: paragraphBehind(text, layout, offset) } : toLineBeside(1);
    case Key.pageUp:
      return overScreen(-1);
    case Key.pageDown:
      return overScreen(1);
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
  caret: Caret,
  key: PressedKey,
  characterCode: number,
): { start: number; end: number; inserted: string } | undefined {
  const { offset } = caret;
  const selection = selectionOf(caret);
  const isAnythingSelected = selection.start < selection.end;
  switch (key.code) {
    case Key.enter:
      // With nothing selected, start and end are both the caret, so the same edit inserts there.
      return { ...selection, inserted: '\n' };
    case Key.tab:
      return key.withControl || key.withShift ? undefined : { ...selection, inserted: '\t' };
    case Key.backspace:
      if (isAnythingSelected) return { ...selection, inserted: '' };
      return {
        start: key.withControl ? wordStart(text, offset) : letterStart(text, offset),
        end: offset,
        inserted: '',
      };
    case Key.delete:
      if (isAnythingSelected) return { ...selection, inserted: '' };
      return {
        start: offset,
        end: key.withControl ? nextWord(text, offset) : letterEnd(text, offset),
        inserted: '',
      };
    default:
      // Codes below 32 are control characters, and String.fromCodePoint throws above 0x10ffff.
      // With Ctrl, a key is no typed letter.
      if (characterCode < 32 || characterCode > 0x10ffff || key.withControl) return undefined;
      return { ...selection, inserted: String.fromCodePoint(characterCode) };
  }
}

/** The offset so many characters away; a character outside the basic plane counts once. */
export function stepCharacters(text: string, offset: number, count: number): number {
  const away = count < 0 ? text.slice(0, offset) : text.slice(offset);
  // No character has more than two units, so twice the count is enough to look at. If that cuts a
  // pair in half at the far end, the half is not counted: the units next to it already hold enough
  // characters.
  const characters = Array.from(count < 0 ? away.slice(2 * count) : away.slice(0, 2 * count));
  const length = (count < 0 ? characters.slice(count) : characters.slice(0, count)).join('').length;
  return count < 0 ? offset - length : offset + length;
}

/**
 * The v flag is needed for a property that matches whole sequences. The search runs from the left,
 * so it finds a joined emoji from its beginning, not just its last part.
 */
const emojiAtEnd = new RegExp(String.raw`\p{RGI_Emoji}$`, 'v');

/** Where a deletion of so many characters begins. One that is left of an emoji would make another one of it. */
export function deletionStart(text: string, offset: number, count: number): number {
  // Only a single deletion looks for an emoji; larger counts go by characters.
  const emoji = count === 1 && emojiAtEnd.exec(text.slice(Math.max(0, offset - longestLetter), offset));
  return emoji ? offset - emoji[0].length : stepCharacters(text, offset, -count);
}

// A letter can be made of many characters, but hardly of more than these.
const longestLetter = 64;
const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

function letterStart(text: string, offset: number): number {
  // Looking at a short stretch keeps the work the same however long the text is. At offset 0 there
  // is no segment, and the caret stays.
  const before = text.slice(Math.max(0, offset - longestLetter), offset);
  return offset - (Array.from(letters.segment(before)).at(-1)?.segment.length ?? 0);
}

function letterEnd(text: string, offset: number): number {
  const [letter] = letters.segment(text.slice(offset, offset + longestLetter));
  return offset + (letter?.segment.length ?? 0);
}

function wordStart(text: string, offset: number): number {
  // Blanks go first, then the word before them: in "one two  " it goes from 9 over 7 to 4. Line
  // feeds are blanks too, so this crosses paragraphs.
  let start = offset;
  while (start > 0 && /\s/.test(text.charAt(start - 1))) start--;
  while (start > 0 && /\S/.test(text.charAt(start - 1))) start--;
  return start;
}

function nextWord(text: string, offset: number): number {
  // The pattern also matches nothing, so at the end of the text the offset stays.
  return offset + (/^\S*\s*/.exec(text.slice(offset))?.[0].length ?? 0);
}

function paragraphBefore(layout: TextLayout, offset: number): number {
  const { start } = layout.paragraphAt(offset);
  // From within a paragraph this goes to its own beginning. From there, start - 1 is the end of
  // the one before; in the first paragraph it stays at 0.
  return start < offset ? start : layout.paragraphAt(Math.max(0, start - 1)).start;
}

function paragraphBehind(text: string, layout: TextLayout, offset: number): number {
  const paragraph = layout.paragraphAt(offset);
  // The 1 is for the line feed between paragraphs. The last one has none behind it, hence the
  // limit.
  return Math.min(paragraph.start + paragraph.text.length + 1, text.length);
}
