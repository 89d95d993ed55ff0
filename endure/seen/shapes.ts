/*
 * Gives a Story a drawing with ten boxes on a grid of twelve slots, and the deeds done to it. The
 * story reads the boxes through shapesOf, the user's deeds go through writeOrDelete, and change
 * returns the messages that somebody else sends. Nothing here adds a box, so there is a free slot
 * to move one to.
 */
import type { Rectangle } from '../../sample-core/shared/rectangle';
import { idOf } from '../../sample-core/slides/identities';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import type { SlideView } from '../../sample-core/slides/slide-view';
import { plainTextOf } from '../../sample-core/slides/text-content';
import { VYNKey } from '../../src/channel/key-codes';
import { clickAt, press, times, type } from '../outages/keys';
import { openSession } from '../outages/line';
import type { Thing } from './judge';
import type { Scene } from './story';
import { writeOrDelete } from './writing';

const size = { width: 2600, height: 1200 };
const slots = times(12, () => 0).map((_, index) => ({
  x: 600 + 3400 * (index % 4),
  y: 600 + 2200 * Math.floor(index / 4),
}));

/**
 * The middle of a box as a point without size, so that a click there hits the box. The slot at
 * 600, 600 gives 1900, 1200.
 */
const boxAt = ({ x, y }: { x: number; y: number }) => ({
  x: x + size.width / 2,
  y: y + size.height / 2,
  width: 0,
  height: 0,
});

function shapesOf({ slides }: SlideSession): (Thing & { at: Rectangle })[] {
  return slides[0]!.shapes.map((shape) => {
    return { name: idOf(shape), text: plainTextOf(shape.text), at: boxAt(shape) };
  });
}

/** The boxes of a drawing. Others move one away and another one to its place, write in some, and take some out. */
export const shapes: Scene<SlideSession> = {
  isSelectedFirst: true,

  // Where the core forgets what was selected, one sees that, and selects it again.
  open: () =>
    openSession(
      'A.slides',
      JSON.stringify({
        slides: [
          {
            shapes: slots
              .slice(2)
              .map((slot, index) => ({ kind: 'rectangle', ...slot, ...size, text: `p${index}` })),
          },
        ],
      }),
      false,
    ) as SlideSession,

  read: shapesOf,

  // With nothing selected this is empty, and change then spares no box.
  placeOf(session, view) {
    const shape = session.shapeSelectedIn(view as SlideView);
    return shape ? idOf(shape) : '';
  },

  act: (story) =>
    writeOrDelete(story, {
      end: [press(VYNKey.ESCAPE)],
      remove: [press(VYNKey.DELETE)],
      // Where one sees the caret in a text, the key means a letter.
      canRemove: () => story.targets.length > 4 && !story.page.isCursorVisible,
    }),

  // Shuffles all boxes but the user's. With six or fewer left, a deletion becomes a move. The free
  // slot is found by comparing exact middles, so a move has to end on one. The chosen box leaves
  // first, so that its place is empty when the next one comes.
  change(dice, session, taken, name) {
    const all = shapesOf(session);
    const [chosen, next] = all.filter((thing) => thing.name !== taken).toSorted(() => dice.chance(3) - 1);
    const click = clickAt(chosen!.at);
    const kind = dice.chance(4);
    if (kind === 0 && all.length > 6) return [...click, press(VYNKey.DELETE)];
    if (kind === 1) return [...click, type(` their ${name.slice(1)}`), press(VYNKey.ESCAPE)];
    const free = slots.map(boxAt).find(({ x, y }) => all.every(({ at }) => at.x !== x || at.y !== y))!;
    return [...drag(chosen!.at, free), ...drag(next!.at, chosen!.at)];
  },
};

/**
 * The move is the release with another type, so both have the same coordinates, and the box has
 * arrived before the button goes up.
 */
function drag(from: Rectangle, to: Rectangle): string[] {
  const [press, release] = [clickAt(from)[0]!, clickAt(to)[1]!];
  return [press, release.replace('type=buttonup', 'type=move'), release];
}
