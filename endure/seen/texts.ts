/*
 * Gives a Story a text whose paragraphs are known by a letter and number in their words.
 * paragraphsOf derives names and offsets from the whole text; placeOf looks up the caret in them,
 * and change aims its clicks by them. The paragraph p5 has to stay, because others write in it.
 */
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import { VYNKey, VYNModifier } from '../../src/channel/key-codes';
import { backspace, clickAt, enter, press, times, type } from '../outages/keys';
import { openSession } from '../outages/line';
import type { Thing } from './judge';
import type { Scene } from './story';
import { writeOrDelete } from './writing';

const { DOWN, HOME, END } = VYNKey;
const { SHIFT } = VYNModifier;

interface Paragraph extends Thing {
  start: number;
  end: number;
}

/**
 * A line break counts as one offset, hence the start at -1: "p0 here" runs from 0 to 7, the next
 * paragraph from 8. A line without a name is numbered among its like and gets no place, so the
 * user never picks it.
 */
function paragraphsOf({ text, layout }: TextSession): Paragraph[] {
  let end = -1;
  let emptyCount = 0;
  return text.split('\n').map((line) => {
    const start = end + 1;
    end = start + line.length;
    const [name] = /[a-z]\d+/.exec(line) ?? [];
    const at = name ? layout.caretAt(end) : undefined;
    return { name: name ?? `+${(emptyCount += 1)}`, text: line, at, start, end };
  });
}

/** Paragraphs, one of them long. Others put some in above, take some out, also where the user is, and write on in the long one. */
export const paragraphs: Scene<TextSession> = {
  open(isForgetful) {
    const texts = times(12, () => 'here').map((word, index) => `p${index} ${word}`);
    texts[5] += ' and on it goes'.repeat(20);
    return openSession(
      'A.text',
      JSON.stringify({ paragraphs: texts.map((text) => ({ text })) }),
      isForgetful,
    ) as TextSession;
  },

  read: paragraphsOf,

  // A caret at the very end still belongs to that paragraph: offset 7 is in p0, 8 in p1.
  placeOf(session, view) {
    const { offset } = (view as TextView).caret;
    return paragraphsOf(session).find(({ end }) => offset <= end)!.name;
  },

  // After Enter the user is in a new paragraph, so the next deed begins with a click.
  act: (story) =>
    writeOrDelete(story, {
      end: story.dice.chance(3) === 0 ? [enter] : [],
      remove: [press(HOME), press(END | SHIFT), backspace],
      canRemove: (name) => name !== 'p5',
    }),

  change(dice, session, _place, name, { isUndoing }) {
    if (isUndoing && dice.chance(2) === 0) return ['vyn .vyn:Undo'];
    const all = paragraphsOf(session);
    const chosen = dice.pick(all);
    const click = clickAt(session.layout.caretAt(chosen.start));
    const kind = dice.chance(4);
    // The last paragraph has no line below to extend the selection to. For it and p5, a new
    // paragraph is put in above instead.
    if (kind === 0 && chosen.name !== 'p5' && chosen !== all.at(-1))
      return [...click, press(DOWN | SHIFT), backspace];
    const line = isUndoing ? [type(`${name} new\n`)] : [type(`${name} new`), enter];
    if (kind < 3) return [...click, ...line];
    const long = all.find((paragraph) => paragraph.name === 'p5')!;
    return [...clickAt(session.layout.caretAt(long.start + 100)), type('and so ')];
  },
};
