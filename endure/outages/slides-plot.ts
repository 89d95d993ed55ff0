/*
 * Plays somebody who writes on the second of three slides while others write on the first. A story
 * first asks for the file, then for the messages that sit the user down, then for one short run of
 * messages after another; each run depends on whether the text is open for writing in the copy it
 * is handed. Afterwards the user's slides are read as one string, which leaves the first slide
 * out, and a result that differs is weighed against the states and actions of the history.
 */
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { placeText, toSlide } from '../../sample-core/slides/slide-text';
import type { SlideView } from '../../sample-core/slides/slide-view';
import { plainTextOf } from '../../sample-core/slides/text-content';
import type { Dice } from '../../e2e/random';
import { VYNKey } from '../../src/channel/key-codes';
import { findLostLetters, letters } from '../letters';
import {
  actInText,
  backspace,
  clickAt,
  countDeleted,
  enter,
  hasOwnPlace,
  isUndoOrRedo,
  press,
  times,
  type,
  undoAndRedo,
} from './keys';
import type { Plot } from './story';

/** Others write on the first slide. */
const [ownPart, nextPart] = [1, 2];

const box = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000 };

/** The page tells of the first click before it knows that there will be another one. */
const doubleClickAt = (place: Parameters<typeof clickAt>[0]): string[] => [
  ...clickAt(place),
  ...clickAt(place, 2),
];

/**
 * The low height keeps the click near the top: it covers y 600 to 900 of a box that reaches down
 * to 6600. `isOnTheWay` skips as many actions as this has messages, so both have to use the same
 * list.
 */
const sitDown = [`setclientpart part=${ownPart}`, ...doubleClickAt({ ...box, height: 300 })];

/** Anywhere in the text of a slide. */
function pickPlace(dice: Dice, { slides }: SlideSession, part: number): Parameters<typeof clickAt>[0] {
  const shape = slides[part]!.shapes[0]!;
  const placed = placeText(shape);
  // One more than the length, so that the place behind the last letter can come up too. An empty
  // text leaves only offset 0.
  const offset = dice.chance(plainTextOf(shape.text).length + 1);
  return toSlide(shape, placed, placed.layout.caretAt(offset));
}

/** And back. */
function goToNextSlide(dice: Dice, session: SlideSession): string[] {
  const text = times(1 + dice.chance(5), () => type(dice.pick(letters.text)));
  // Both places are picked before a letter is typed. That does no harm to the way back, since the
  // letters go into the other slide.
  const [there, back] = [nextPart, ownPart].map((part) => [
    `setclientpart part=${part}`,
    ...doubleClickAt(pickPlace(dice, session, part)),
  ]);
  return [...there!, ...text, ...back!];
}

export const slidesPlot: Plot<SlideSession> = {
  documentName: 'Talk.slides',
  lastKeys: [],

  createFile(dice) {
    const write = (): string => times(dice.pick([0, 5, 30, 100]), () => dice.pick(letters.text)).join('');
    // By index: an empty slide for the others, one to three paragraphs for the user, and one
    // paragraph for the visits to the next slide.
    const texts = ['', times(1 + dice.chance(3), write).join('\n'), write()];
    return JSON.stringify({ slides: texts.map((text) => ({ shapes: [{ ...box, text }] })) });
  },

  sitDown: () => sitDown,

  act(dice, { session, user }, setting, seen) {
    const { writing, part } = user as SlideView;
    if (writing?.isOpen) {
      if (dice.chance(150) === 0) return times(1 + dice.chance(2), () => press(VYNKey.ESCAPE));
      if (dice.chance(100) === 0) return goToNextSlide(dice, session);
      // An open text is a session of its own with its own writer, so the actions for plain text
      // can be used on it. Nobody else is named in it.
      const copy = { session: writing, user: writing.writer, other: undefined };
      return actInText(dice, copy, setting, {
        first: 0,
        click: () => clickAt(pickPlace(dice, session, ownPart)),
      });
    }
    if (!setting.isForgetful && dice.chance(3) === 0) return undoAndRedo(dice);
    // An Undo leads to the slide where it changes something.
    const way = part === ownPart && seen.part === ownPart ? [] : [`setclientpart part=${ownPart}`];
    return [...way, ...doubleClickAt(pickPlace(dice, session, ownPart))];
  },

  actBeside(dice, { session, other }) {
    if (!(other as SlideView).writing?.isOpen) return doubleClickAt(pickPlace(dice, session, 0));
    return [dice.pick([type(dice.pick(letters.text)), type(' '), enter, backspace])];
  },

  /** Keys can also move or remove what a text stands in. */
  read: ({ slides }) =>
    slides
      .slice(ownPart)
      .flatMap(({ shapes }) => shapes.map(({ x, y, text }) => `${x}/${y}: ${plainTextOf(text)}`))
      .join('\n'),

  /** One is told that the last steps back may not have been taken. */
  isOnTheWay(found, offered, history) {
    const { states, actions } = history;
    const deletedCount = countDeleted(found, history);
    // Steps back and forth at the end don't count: after two letters and an Undo, this is the
    // index of the second letter.
    const lastChange = actions.findLastIndex((action) => !isUndoOrRedo(action));
    return (
      (states.includes(found) || actions.slice(sitDown.length).some(hasOwnPlace)) &&
      states
        .slice(2 * lastChange + 1)
        .some((state) => findLostLetters(state, found, offered, deletedCount) === '')
    );
  },
};
