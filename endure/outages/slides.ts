/*
 * Makes up what people do in the text of a slide, once with any keys and once with whole
 * sentences. The second plot takes over the first and replaces only how the file is made, how the
 * user sits down and how the user goes on. Both open the text with a double click before they
 * write, and do so again whenever they find it closed. The sentences come from an author that is
 * made along with the file, so `createFile` has to run before `sitDown` and `act`.
 */
import type { Dice } from '../../e2e/random';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { placeText, toSlide } from '../../sample-core/slides/slide-text';
import type { SlideView } from '../../sample-core/slides/slide-view';
import { plainTextOf } from '../../sample-core/slides/text-content';
import { VYNKey } from '../../src/channel/key-codes';
import { letters } from '../letters';
import { Author } from './author';
import { backspace, clickAt, enter, press, pressAnyKey, times, toEnd, type } from './keys';
import type { Copy, Plot } from './story';
import { isAllOffered, textBeforeCaret } from './texts';

/** Others write on the first slide. */
const ownPart = 1;

const box = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000 };

function writeFile(texts: string[]): string {
  return JSON.stringify({ slides: texts.map((text) => ({ shapes: [{ ...box, text }] })) });
}

/** The page tells of the first click before it knows that there will be another one. */
const doubleClickAt = (place: Parameters<typeof clickAt>[0]): string[] => [
  ...clickAt(place),
  ...clickAt(place, 2),
];

/** Anywhere in the text of a slide. */
function pickPlace(dice: Dice, { slides }: SlideSession, part: number): Parameters<typeof clickAt>[0] {
  const shape = slides[part]!.shapes[0]!;
  const placed = placeText(shape);
  const offset = dice.chance(plainTextOf(shape.text).length + 1);
  // The layout knows the caret only within the text, while a click needs a place on the slide.
  return toSlide(shape, placed, placed.layout.caretAt(offset));
}

const isWriting = ({ user }: Copy<SlideSession>): boolean => (user as SlideView).writing?.isOpen === true;

/** People press any keys. */
export const slideKeys = (): Plot<SlideSession> => ({
  documentName: 'Talk.slides',
  lastKeys: [],

  // The line break is one sign among the letters, so a text of 30 can fall into several
  // paragraphs, some of them empty.
  createFile: (dice) =>
    writeFile(
      times(2, () => times(dice.pick([0, 5, 30, 100]), () => dice.pick([...letters.text, '\n'])).join('')),
    ),

  sitDown: () => [`setclientpart part=${ownPart}`, ...doubleClickAt({ ...box, height: 300 })],

  act(dice, copy, setting) {
    const { session, user } = copy;
    const { writing } = user as SlideView;
    if (!writing?.isOpen) return doubleClickAt(pickPlace(dice, session, ownPart));
    const text = { session: writing, user: writing.writer, other: undefined };
    // The place is worked out only if a click is chosen, as the text has to be laid out for it.
    return pressAnyKey(dice, text, setting, 0, () => clickAt(pickPlace(dice, session, ownPart)));
  },

  actBeside(dice, { session, other }) {
    if (!(other as SlideView).writing?.isOpen) return doubleClickAt(pickPlace(dice, session, 0));
    return [dice.pick([type(dice.pick(letters.text)), type(' '), enter, backspace])];
  },

  // Asked for any view, at the real core as well as at the twin. Without an open text there is no
  // caret, and the answer is empty.
  textBefore(view) {
    const { writing } = view as SlideView;
    return writing?.isOpen ? textBeforeCaret(writing.writer.caret, writing.text) : '';
  },

  /** Keys can also move or remove what a text stands in. */
  read: ({ slides }) =>
    slides[ownPart]!.shapes.map(({ x, y, text }) => `${x}/${y}: ${plainTextOf(text)}`).join('\n'),

  isOnTheWay: isAllOffered,
});

/** People write sentences. */
export function slideSentences(): Plot<SlideSession> {
  const plot = slideKeys();
  let author: Author;
  return {
    ...plot,

    createFile(dice) {
      author = new Author(dice);
      // About one slide in three starts empty, the others with a quote.
      return writeFile(times(2, () => (dice.chance(3) ? author.quote() : '')));
    },

    // The clicks come first, because the author's words need an open text to go into.
    sitDown: (dice) => [...plot.sitDown(dice), ...author.begin()],

    // Once the text is closed, the other plot gives nothing but the double click that opens it
    // again, so its random keys never get among the sentences.
    act: (dice, copy, setting) =>
      isWriting(copy)
        ? author.goOn([[enter], [enter], [toEnd], [press(VYNKey.LEFT)], [press(VYNKey.ESCAPE)]])
        : plot.act(dice, copy, setting),
  };
}
