/*
 * Lets a user and somebody else work on one slide with three cards, and judges what is there after
 * an outage. The dice choose each step from what is selected in the session and from whether it
 * has a frame on the page. States are compared as text, one line for each shape, so the judging
 * relies on the form in which the shapes are described.
 */
import { frameOf } from '../../sample-core/slides/outline';
import type { Shape } from '../../sample-core/slides/presentation';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import type { SlideView } from '../../sample-core/slides/slide-view';
import { plainTextOf } from '../../sample-core/slides/text-content';
import type { Dice } from '../../e2e/random';
import { VYNKey } from '../../src/map/key-codes';
import { isClick } from '../../src/typing/lost-connection/typed-text';
import { backspace, clickAt, press, times, undoAndRedo } from './keys';
import type { Copy, Plot } from './story';

const { LEFT, RIGHT, UP, DOWN, DELETE, ESCAPE } = VYNKey;

const size = { width: 2400, height: 1200 };
/** The last one belongs to somebody else, who moves it over the others. */
const cards = ['mine', 'mine, too', 'theirs'].map((text, index) => ({
  ...{ kind: 'rectangle', text, fill: '#2b7a4b' },
  ...{ x: 900 + 4500 * index, y: 1200, ...size },
}));

/**
 * Selects the first card. isOnTheWay leaves these messages out when it looks for clicks.
 */
const sitDown = clickAt(cards[0]!);

const long = (value: number): object => ({ type: 'long', value });
const moveTo = (x: number, y: number): string =>
  `vyn .vyn:TransformDialog  ${JSON.stringify({ TransformPosX: long(x), TransformPosY: long(y) })}`;
const pickPlace = (dice: Dice): [x: number, y: number] => [300 * dice.chance(38), 300 * dice.chance(22)];

/** What one does to the selected card. */
function change(dice: Dice, shape: Shape): string[] {
  // The point for handle 8 is free in both directions, the one for handle 5 stays at half the
  // height.
  const { x, y, width, height } = frameOf(shape);
  const [handle, to] = dice.pick([
    [8, [x + 900 + 300 * dice.chance(8), y + 900 + 300 * dice.chance(4)]],
    [5, [x + 900 + 300 * dice.chance(8), y + height / 2]],
    // Past the other side, which turns the card over.
    [5, [x - 600, y + height / 2]],
  ] as const);
  // Turns about the middle: a card at 900, 1200 of 2400 by 1200 turns about 2100, 1800.
  const turn = {
    TransformRotationDeltaAngle: long(100 * dice.chance(90)),
    TransformRotationX: long(Math.round(x + width / 2)),
    TransformRotationY: long(Math.round(y + height / 2)),
  };
  // The choices are functions, so that only the picked one throws its dice. A move is listed twice
  // to come more often, and takes the place of resizing for a card that is turned.
  return dice.pick([
    () => [moveTo(...pickPlace(dice))],
    () => [moveTo(...pickPlace(dice))],
    () => times(1 + dice.chance(5), () => press(dice.pick([LEFT, RIGHT, UP, DOWN]))),
    () =>
      shape.angle
        ? [moveTo(...pickPlace(dice))]
        : [
            `vyn .vyn:MoveShapeHandle ${JSON.stringify({ HandleNum: long(handle), NewPosX: long(to[0]), NewPosY: long(to[1]) })}`,
          ],
    () => [`vyn .vyn:FillColor ${JSON.stringify({ FillColor: long(dice.chance(256)) })}`],
    () => (dice.chance(4) === 0 ? [`vyn .vyn:TransformDialog  ${JSON.stringify(turn)}`] : []),
    () => (dice.chance(6) === 0 ? [dice.pick(['vyn .vyn:ObjectBackOne', 'vyn .vyn:RotateLeft'])] : []),
  ])();
}

/**
 * Gives 'mine: 900 1200 2400 1200 0 #2b7a4b'. A shape without text goes by its kind.
 */
function describe(shape: Shape): string {
  const { x, y, width, height, angle = 0, fill } = shape;
  return `${plainTextOf(shape.text) || shape.kind}: ${[x, y, width, height, angle].map(Math.round).join(' ')} ${fill}`;
}

/** Each with the name of its card. */
function coloursIn(state: string): string[] {
  // Cuts from the first colon to the last blank, which leaves 'mine: #2b7a4b'.
  return state.split('\n').map((card) => card.replace(/:.* /, ': '));
}

function selectedIn({ session, user }: Copy<SlideSession>): Shape | undefined {
  return session.shapeSelectedIn(user as SlideView);
}

export const cardsPlot: Plot<SlideSession> = {
  documentName: 'Talk.slides',
  lastKeys: [],

  createFile: () => JSON.stringify({ slides: [{ shapes: cards }] }),

  sitDown: () => sitDown,

  act(dice, copy, { isAlone, isForgetful }, { hasFrame }) {
    const selected = selectedIn(copy);
    // Undoing is left out with a core that forgets who comes back.
    if (!isForgetful && hasFrame && dice.chance(30) === 0) return undoAndRedo(dice);
    // When it is not known whether there is a frame, one in ten goes on as if there were.
    if (selected && (hasFrame ?? dice.chance(10) === 0) && dice.chance(20) > 0) return change(dice, selected);
    // Others may have put theirs there.
    if (!isAlone) return [];
    if (selected && hasFrame) {
      const { session } = copy;
      // Deletes only while there are more than two shapes, so that the slide does not run empty.
      const isEnough = session.slides[0]!.shapes.length > 2;
      return dice.pick([
        [press(ESCAPE)],
        isEnough ? [dice.pick([press(DELETE), backspace])] : [],
        ['vyn .vyn:BasicShapes.ellipse'],
      ]);
    }
    const shape = dice.pick(copy.session.slides[0]!.shapes);
    return clickAt({ ...frameOf(shape) });
  },

  /** It lies over all others. */
  actBeside(dice, { session, other }) {
    const theirs = session.slides[0]!.shapes.find((shape) => plainTextOf(shape.text) === 'theirs')!;
    // The first step selects the card, later ones move it.
    return (other as SlideView).selectedShape ? [moveTo(...pickPlace(dice))] : clickAt(frameOf(theirs));
  },

  read: ({ slides }) => slides[0]!.shapes.map(describe).join('\n'),

  /** What the user has not touched is as it would have been, and no card has a colour that it never had. */
  isOnTheWay(found, _offered, { states, actions }) {
    const [first = '', last = ''] = [states[0], states.at(-1)];
    // A card is untouched if its whole line, with place and colour, stands in every state.
    const untouched = first.split('\n').filter((card) => states.every((state) => state.includes(card)));
    const isTheirs = (card: string): boolean => card.startsWith('theirs');
    // Without a further click the user cannot have selected the other's card, so it has to be
    // where the last state has it.
    if (!actions.slice(sitDown.length).some(isClick)) untouched.push(last.split('\n').find(isTheirs)!);
    // A card filled anew in the second state may come back in either colour, but not in a third,
    // nor in one that only another card had.
    const colours = new Set(states.flatMap(coloursIn));
    return (
      untouched.every((card) => found.includes(card)) && coloursIn(found).every((each) => colours.has(each))
    );
  },
};
