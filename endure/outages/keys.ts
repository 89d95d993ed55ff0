import type { Rectangle } from '../../sample-core/shared/rectangle';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import type { Dice } from '../../e2e/random';
import { VYNKey, VYNModifier } from '../../src/channel/key-codes';
import {
  messageToGoToCell as goTo,
  messageToPress as press,
} from '../../src/typing/lost-connection/cell-text';
import { keyOf, typingIn } from '../../src/channel/message-kinds';
import { letters } from '../letters';
import type { Copy, History, Setting } from './story';

export { goTo, press };

const { LEFT, RIGHT, UP, DOWN, HOME, END } = VYNKey;
export const enter = `key type=input char=13 key=${VYNKey.RETURN}\n`;
export const backspace = 'removetextcontext id=0 before=1 after=0';
const deleteKey = 'removetextcontext id=0 before=0 after=1';

export const type = (text: string): string => `textinput id=0 text=${encodeURIComponent(text)}`;
export const times = <Item>(count: number, create: () => Item): Item[] =>
  Array.from({ length: count }, create);

export function undoAndRedo(dice: Dice): string[] {
  const count = 1 + dice.chance(4);
  return ['Undo', 'Redo'].flatMap((name) => times(count, () => `vyn .vyn:${name}`));
}

/** So many letters, since the document was as it is found. What has come to its place after a click was never so. */
export function countDeleted(found: string, { states, actions }: History): number {
  // There are two states for each action: before and after it.
  const first = Math.ceil(Math.max(0, states.indexOf(found)) / 2);
  // Each of the others selects a letter, and the next one is written over it.
  return actions.slice(first).filter((action) => isDeletion(action) || isSelectingByKey(action)).length;
}

function isDeletion(action: string): boolean {
  const { before = 0, behind = 0 } = typingIn(action) ?? {};
  return before + behind > 0;
}

export const isClick = (message: string): boolean => message.startsWith('mouse type=buttondown');

const isSelectingByKey = (action: string): boolean => (keyOf(action) & VYNModifier.SHIFT) !== 0;

export function hasOwnPlace(message: string): boolean {
  const key = keyOf(message);
  return isClick(message) || [HOME, END].some((edge) => key === (edge | VYNModifier.CTRL));
}

export const isUndoOrRedo = (message: string): boolean => /^vyn \.vyn:(Undo|Redo)/.test(message);

/** Where a caret would stand. */
export function clickAt({ x, y, height }: Rectangle, count = 1): string[] {
  const place = `x=${Math.round(x)} y=${Math.round(y + height / 2)} count=${count} buttons=1 modifier=0`;
  return ['buttondown', 'buttonup'].map((what) => `mouse type=${what} ${place}`);
}

/** The user's part of the text begins at `first`. */
export function actInText(
  dice: Dice,
  { session, user }: Copy<TextSession>,
  { isForgetful }: Setting,
  { first, click }: { first: number; click: ((offset: number) => string[]) | undefined },
): string[] {
  if (dice.chance(4) > 0) return [type(dice.pick(letters.text))];
  const { text, layout } = session;
  const { offset, wishedX } = (user as TextView).caret;
  const choices = [[enter], [press(HOME)], [press(END)], [press(RIGHT)]];
  if (offset > first) choices.push([backspace], [backspace], [press(LEFT)], [press(LEFT)]);
  if (dice.chance(4) > 0) return dice.pick(choices);
  choices.push([deleteKey], [press(END | VYNModifier.CTRL)], [press(VYNKey.ESCAPE)]);
  if (offset > first + 3)
    choices.push([...times(1 + dice.chance(3), () => press(LEFT | VYNModifier.SHIFT)), type('s')]);
  // A page can't tell the core again in which column one began to go up or down.
  if (wishedX === undefined) choices.push([press(DOWN)]);
  if (wishedX === undefined && layout.lineIndexOf(offset) > layout.lineIndexOf(first))
    choices.push([press(UP)]);
  // With the view goes what one could undo.
  if (!isForgetful) choices.push([type('x'), ...undoAndRedo(dice)]);
  if (click) choices.push(click(first + dice.chance(text.length - first + 1)));
  return dice.pick(choices);
}
