import type { Dice } from '../../e2e/random';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import { VYNKey } from '../../src/channel/key-codes';
import { listTyped } from '../../src/typing/place/typed-text';
import { letters } from '../letters';
import { Author } from './author';
import { backspace, clickAt, enter, press, pressAnyKey, times, toEnd, type, uncorrect } from './keys';
import type { History, Plot } from './story';

/** Above it, others write. */
const border = '=====\n';

const firstOffset = ({ text }: TextSession): number => text.indexOf(border) + border.length;

function writeFile(texts: string[]): string {
  return JSON.stringify({ paragraphs: ['', border.trim(), ...texts].map((text) => ({ text })) });
}

/** All that is missing is on offer, and perhaps some more, of which the page does not know whether it has arrived. */
export function isAllOffered(found: string, offered: string, { actions, states }: History): boolean {
  const isOffered = (typed: readonly string[]): boolean =>
    uncorrect(listTyped(typed)).trim() === offered.trim();
  // What is typed behind an Undo that has done nothing begins no line.
  const isTried = (action: string): boolean => /^vyn \.vyn:(Un|Re)do$/.test(action);
  return states.some((_, start) => {
    const typed = actions.slice(start);
    return (
      states.includes(found, start) &&
      (isOffered(typed) || isOffered(typed.filter((action) => !isTried(action))))
    );
  });
}

export function textBeforeCaret({ anchor, offset }: TextView['caret'], text: string): string {
  return (anchor ?? offset) === offset ? text.slice(0, offset) : '';
}

/** People press any keys. */
export const textKeys = (): Plot<TextSession> => ({
  documentName: 'Report.text',
  lastKeys: [type('.')],

  createFile: (dice) =>
    writeFile(
      times(1 + dice.chance(4), () =>
        times(dice.pick([0, 5, 30, 200]), () => dice.pick(letters.text)).join(''),
      ),
    ),

  sitDown: (dice) => [toEnd, ...times(dice.chance(2), () => press(VYNKey.HOME))],

  act(dice, copy, setting) {
    const click = (offset: number): string[] => clickAt(copy.session.layout.caretAt(offset));
    // Where others write, the place would move under the pointer.
    return pressAnyKey(dice, copy, setting, firstOffset(copy.session), setting.isAlone ? click : undefined);
  },

  actBeside(dice, { other }) {
    const canDelete = (other as TextView).caret.offset > 0;
    return [dice.pick([type(dice.pick(letters.text)), type(' '), enter, canDelete ? backspace : enter])];
  },

  textBefore: (view, { text }) => textBeforeCaret((view as TextView).caret, text),

  read: ({ text }) => text.slice(text.indexOf(border)) + (text.includes(border) ? '' : text),

  isOnTheWay: isAllOffered,
});

/** People write sentences, also in the middle of a text, and among others that are much alike. */
export function sentences(): Plot<TextSession> {
  let author: Author;
  return {
    ...textKeys(),

    createFile(dice) {
      author = new Author(dice);
      return writeFile(times(2 + dice.chance(3), () => author.quote()));
    },

    sitDown: (dice) => [toEnd, ...pickLine(dice), ...author.begin()],

    act(dice, { session, user }, { isAlone }) {
      const { text, layout } = session;
      const first = firstOffset(session);
      const others = [[enter], [enter], [toEnd]];
      if ((user as TextView).caret.offset > first + 1) others.push([backspace], [press(VYNKey.LEFT)]);
      if (isAlone) others.push(clickAt(layout.caretAt(first + dice.chance(text.length - first + 1))));
      return author.goOn(others);
    },
  };
}

/** A new one at the end, or in the last one. */
function pickLine(dice: Dice): string[] {
  return dice.chance(2) ? [enter] : times(1 + dice.chance(12), () => press(VYNKey.LEFT));
}
