import type { Dice } from '../../e2e/random';
import type { Rectangle } from '../../sample-core/shared/rectangle';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import { messageToPress as press, VYNKey, VYNModifier } from '../../src/channel/key-codes';
import { typingIn } from '../../src/channel/message-kinds';
import { messageToGoToCell as goTo } from '../../src/typing/place/cell-steps';
import { letters } from '../letters';
import type { Copy, Setting } from './story';

export { goTo, press };

const { LEFT, RIGHT, UP, DOWN, HOME, END, ESCAPE } = VYNKey;
export const enter = `key type=input char=13 key=${VYNKey.RETURN}\n`;
export const backspace = 'removetextcontext id=0 before=1 after=0';
const deleteKey = 'removetextcontext id=0 before=0 after=1';
export const toEnd = press(END | VYNModifier.CTRL);

export const type = (text: string): string => `textinput id=0 text=${encodeURIComponent(text)}`;
export const times = <Item>(count: number, create: () => Item): Item[] =>
  Array.from({ length: count }, create);

export function undoAndRedo(dice: Dice): string[] {
  const count = 1 + dice.chance(4);
  return ['Undo', 'Redo'].flatMap((name) => times(count, () => `vyn .vyn:${name}`));
}

export const isClick = (message: string): boolean => message.startsWith('mouse type=buttondown');

/** Where a caret would stand. */
export function clickAt({ x, y, height }: Rectangle, count = 1): string[] {
  const place = `x=${Math.round(x)} y=${Math.round(y + height / 2)} count=${count} buttons=1 modifier=0`;
  return ['buttondown', 'buttonup'].map((what) => `mouse type=${what} ${place}`);
}

/** Anything that one can do in a text. The user's part of it begins at `first`. */
export function pressAnyKey(
  dice: Dice,
  { session, user }: Copy<TextSession>,
  { isForgetful }: Setting,
  first: number,
  click?: (offset: number) => string[],
): string[] {
  if (dice.chance(8) === 0) return [...dice.pick(Object.keys(slips)), ' '].map(type);
  if (dice.chance(4) > 0) return [type(dice.pick(letters.text))];
  const { text, layout } = session;
  const { offset, wishedX } = (user as TextView).caret;
  const choices = [[enter], [press(HOME)], [press(END)], [press(RIGHT)]];
  if (offset > first) choices.push([backspace], [backspace], [press(LEFT)], [press(LEFT)]);
  if (dice.chance(4) > 0) return dice.pick(choices);
  choices.push([deleteKey], [toEnd], [press(ESCAPE)]);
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

/** What many cores write for some signs. */
const signs: Readonly<Record<string, string>> = {
  "'": '’',
  '"': '”',
  '-': '–',
  '?': '\u00a0?',
  ';': '\u00a0;',
};

/** And for some words, as soon as these are ended. */
export const slips: Readonly<Record<string, string>> = {
  teh: 'the',
  adn: 'and',
  fo: 'of',
  ot: 'to',
  ti: 'it',
  wiht: 'with',
  alot: 'a lot',
  dont: 'do not',
};

/** What such a core makes of a message when this stands before the caret. */
export function correct(message: string, before: string): string[] {
  const typed = typingIn(message)?.text ?? '';
  const corrected = signs[typed] ? type(signs[typed]) : message;
  const [slip = ''] = /\p{L}*$/u.exec(before)!;
  if (!slips[slip] || !/^\P{L}/u.test(typed)) return [corrected];
  return [`removetextcontext id=0 before=${slip.length} after=0`, type(slips[slip]), corrected];
}

/** With the signs as they were typed. */
export function uncorrect(text: string): string {
  return text.replace(/[’”–]|\u00a0./g, (sign) => typedSigns[sign] ?? sign);
}

const typedSigns = Object.fromEntries(Object.entries(signs).map(([sign, corrected]) => [corrected, sign]));
