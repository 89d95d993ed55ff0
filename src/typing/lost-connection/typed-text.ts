import { isFormatCommand } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';

/** What was typed around the caret, as far as the user's own actions tell. */
export interface TypedText {
  before: string;
  behind: string;
}

export const nothing: TypedText = { before: '', behind: '' };

/** The cursor keys, and how a text that waits shows them. */
export const cursorSigns = new Map<number, string>([
  [VYNKey.LEFT, '←'],
  [VYNKey.RIGHT, '→'],
  [VYNKey.UP, '↑'],
  [VYNKey.DOWN, '↓'],
  [VYNKey.HOME, '⇤'],
  [VYNKey.END, '⇥'],
  [VYNKey.PAGEUP, '⇞'],
  [VYNKey.PAGEDOWN, '⇟'],
]);
const modifiers = 0xf000;
const deletion = /^removetextcontext id=0 before=(\d+) after=(\d+)/;

/** Typing and deleting in the document, as opposed to all that may put the caret elsewhere. */
export function isTyping(message: OutgoingMessage): message is string {
  return type(message, nothing) !== undefined;
}

/** Puts the caret elsewhere, and does nothing to the text. */
export function isMove(message: OutgoingMessage): message is string {
  return isClick(message) || cursorSigns.has(plainKeyOf(message));
}

export function leadsToLineEdge(message: OutgoingMessage): boolean {
  return [VYNKey.HOME, VYNKey.END].includes(keyOf(message));
}

export function leadsToOtherLine(message: OutgoingMessage): boolean {
  return [VYNKey.UP, VYNKey.DOWN, VYNKey.PAGEUP, VYNKey.PAGEDOWN].includes(plainKeyOf(message));
}

export function isUndoOrRedo(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:(Undo|Redo)/.test(String(message));
}

/** The shortcuts for bold, italic and underlined letters. */
const formatKeys = [VYNKey.B, VYNKey.I, VYNKey.U].map((key) => key | VYNModifier.CTRL);

/** Changes how the next letters look, and neither the text nor the caret. */
export function isFormat(message: OutgoingMessage): message is string {
  return typeof message === 'string' && (isFormatCommand(message) || formatKeys.includes(keyOf(message)));
}

/** To search, wherever the caret is. The core has more such keys, but those do something to what is there. */
export function opensDialog(message: OutgoingMessage): boolean {
  return keyOf(message) === (VYNKey.H | VYNModifier.CTRL);
}

/** Selects something, so that a format is for that. */
export function isSelecting(message: OutgoingMessage): boolean {
  const isDoubleClick = isClick(message) && !/ count=1 /.test(message);
  return isDoubleClick || (isMove(message) && isWithShift(message));
}

/** Puts the caret where it does not matter where it was. */
export function hasOwnPlace(message: OutgoingMessage): boolean {
  const isEdge = [VYNKey.HOME, VYNKey.END].includes(plainKeyOf(message));
  return !isWithShift(message) && (isClick(message) || (isEdge && (keyOf(message) & VYNModifier.CTRL) !== 0));
}

function isWithShift(message: OutgoingMessage): boolean {
  const held = isClick(message) ? Number(/ modifier=(\d+)/.exec(message)?.[1]) : keyOf(message);
  return (held & VYNModifier.SHIFT) !== 0;
}

/** Leaves the text and the caret as they are. Escape closes what is open. */
export function leavesAsIs(message: OutgoingMessage): boolean {
  return isFormat(message) || keyOf(message) === VYNKey.ESCAPE;
}

/** The core has no code for it, such as for Alt, which is pressed first in a shortcut with Ctrl and Alt. */
export function isUnknownKey(message: OutgoingMessage): boolean {
  const key = plainKeyOf(message);
  return key > 0 && key < VYNKey.NUM0;
}

export function isClick(message: OutgoingMessage): message is string {
  return String(message).startsWith('mouse type=buttondown');
}

/** Fills the core's clipboard. */
export function isCopy(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:(Copy|Cut)$/.test(String(message));
}

/** Of what is on the core's clipboard. */
export function isPaste(message: OutgoingMessage): boolean {
  return String(message).startsWith('vyn .vyn:Paste');
}

/** A picture that lies on the server by then, or has an address on the web. */
export function isPicture(message: OutgoingMessage): boolean {
  return String(message).startsWith('insertfile ');
}

/** How many characters the action deletes on each side of the caret; undefined for all else. */
export function deletionIn(action: OutgoingMessage): { before: number; behind: number } | undefined {
  const [, before, behind] = deletion.exec(String(action)) ?? [];
  return before === undefined ? undefined : { before: Number(before), behind: Number(behind) };
}

/** Undefined when the caret leaves the text that we know. */
export function follow(action: OutgoingMessage, text: TypedText): TypedText | undefined {
  if (leavesAsIs(action)) return text;
  return type(action, text) ?? move(keyOf(action), text);
}

/** Undefined for what is not typing. */
function type(message: OutgoingMessage, { before, behind }: TypedText): TypedText | undefined {
  if (typeof message !== 'string') return undefined;
  const [, typed] = /^textinput id=0 text=(.*)$/.exec(message) ?? [];
  if (typed !== undefined) return { before: before + decodeURIComponent(typed), behind };
  const deleted = deletionIn(message);
  if (deleted)
    return {
      before: dropCharacters(before, deleted.before),
      behind: [...behind].slice(deleted.behind).join(''),
    };
  if (keyOf(message) === VYNKey.TAB) return { before: `${before}\t`, behind };
  const [, character] = /^key type=input char=(\d+)/.exec(message) ?? [];
  if (!Number(character)) return undefined;
  return {
    before: before + (Number(character) === 13 ? '\n' : String.fromCodePoint(Number(character))),
    behind,
  };
}

function move(key: number, { before, behind }: TypedText): TypedText | undefined {
  const text = before + behind;
  const goTo = (index: number): TypedText => ({ before: text.slice(0, index), behind: text.slice(index) });
  if (key === VYNKey.LEFT && before) return goTo(before.length - lastLetterOf(before).length);
  if (key === VYNKey.RIGHT && behind) return goTo(before.length + firstLetterOf(behind).length);
  // Most lines were typed from their beginning to their end.
  if (key === VYNKey.HOME && before) return goTo(before.lastIndexOf('\n') + 1);
  if (key === VYNKey.END && text) return goTo(before.length + /^[^\n]*/.exec(behind)![0].length);
  return undefined;
}

/** The code of a key that types nothing, with its modifiers; 0 for all else. */
export function keyOf(message: OutgoingMessage): number {
  return Number(/^key type=input char=0 key=(\d+)/.exec(String(message))?.[1] ?? 0);
}

/** The same without its modifiers. */
export function plainKeyOf(message: OutgoingMessage): number {
  return keyOf(message) & ~modifiers;
}

/** To make one takes much longer than to use it. */
let segmenter: Intl.Segmenter | undefined;

/** Into what the caret steps over at once. */
export function split(text: string): string[] {
  if (/^[ -\u02ff\n\uffff]*$/.test(text)) return [...text];
  segmenter ??= new Intl.Segmenter();
  return [...segmenter.segment(text)].map(({ segment }) => segment);
}

/** An emoji may be as long as a word, but none is longer. */
const longestLetter = 32;

export function firstLetterOf(text: string): string {
  return split(text.slice(0, longestLetter))[0] ?? '';
}

export function lastLetterOf(text: string): string {
  return split(text.slice(-longestLetter)).at(-1) ?? '';
}

/** Looks only at the end: on a long journey without a connection, this is called for thousands of letters at each key. */
function dropCharacters(text: string, count: number): string {
  const end = [...text.slice(-2 * count)];
  return count > 0
    ? text.slice(0, -2 * count) + end.slice(0, Math.max(0, end.length - count)).join('')
    : text;
}

/** At the end of the text; undefined for what does something else. */
export function typeAtEnd(action: string, text: string): string | undefined {
  const [, typed] = /^textinput id=\d+ text=(.*)/.exec(action) ?? [];
  if (typed !== undefined) return text + decodeURIComponent(typed);
  const [, deleted] = /^removetextcontext id=\d+ before=(\d+) after=0/.exec(action) ?? [];
  if (deleted !== undefined) return [...text].slice(0, -Number(deleted)).join('');
  const character = Number(/^\w*key .*type=input char=(\d+)/.exec(action)?.[1] ?? 0);
  if (!character) return undefined;
  return text + (character === 13 ? '\n' : String.fromCodePoint(character));
}

/** Such as Ctrl+B, which would take back what it did. */
export function isShortcut(message: string): boolean {
  const key = keyOf(message);
  const code = key & ~(VYNModifier.CTRL | VYNModifier.SHIFT | VYNModifier.ALT);
  return (key & VYNModifier.CTRL) !== 0 && code >= VYNKey.NUM0 && code <= VYNKey.Z;
}
