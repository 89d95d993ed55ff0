/*
 * Gives the commands for shapes on the slide that a view shows, and the states that tell its page
 * which of them can be used. Both are built from the same small tables of names. New shapes and
 * pictures get their place from placeNewShape and go in through insertShape, while a change to the
 * selected shape goes through session.placeShape or an editor from session.edit. Without a
 * selected shape, the commands that change one do nothing. Cut is different, as it can then take
 * slides instead.
 */
import { numberOfColour, readColour } from '../../shared/colour-argument';
import type { Command } from '../../shared/commands';
import { enabledIf } from '../../shared/news';
import { sizeOfPicture } from '../../shared/pictures';
import { middleOf, turnAbout } from '../../shared/placement';
import type { Size } from '../../shared/rectangle';
import { frameOf, isLine, moveFrame } from '../outline';
import type { Shape } from '../presentation';
import { copy, paste } from '../slide-clipboard';
import type { SlideSession } from '../slide-session';
import type { SlideView } from '../slide-view';
import { insertShape } from './inserting';
import { newShapes, placeNewShape } from './new-shapes';
import { deleteSlides } from './part-commands';

type SlideCommand = Command<SlideSession, SlideView>;

/** Where a shape goes among those of its slide, of which the last lies over all others. */
const arrangements: Record<string, (index: number, last: number) => number> = {
  BringToFront: (_index, last) => last,
  // Stops at the front: of three shapes the last is 2, and the one at 2 gets min(3, 2) = 2 again.
  // shapeStates takes a place that does not change as a sign to disable the command.
  ObjectForwardOne: (index, last) => Math.min(index + 1, last),
  ObjectBackOne: (index) => Math.max(index - 1, 0),
  SendToBack: () => 0,
};

/** In degrees, counter-clockwise. */
const rotations = { RotateLeft: 90, RotateRight: -90 };

/**
 * Shares of the width that the shape leaves free. On a slide 14,400 wide, a shape of 2000 leaves
 * 12,400, and so starts at 0, 6200 or 12,400.
 */
const alignments = { ObjectAlignLeft: 0, AlignCenter: 0.5, ObjectAlignRight: 1 };

/**
 * Names from the tables become commands here and states in shapeStates, so a new entry in a table
 * needs no further line in either.
 */
export const shapeCommands: [name: string, command: SlideCommand][] = [
  ...[...newShapes].map(([name, looks]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) =>
      insertShape(session, view, placeNewShape(looks, shapesOf(session, view), session.size)),
  ]),
  ...Object.entries(alignments).map(([name, share]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) => alignShape(session, view, share),
  ]),
  ...Object.entries(arrangements).map(([name, placeFor]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) => {
      // Taken before the edit, as the place tells both which shape moves and where it starts from.
      const place = view.selectedShape;
      const last = shapesOf(session, view).length - 1;
      if (place) session.edit(view, (editor) => editor.moveShape(place, placeFor(place.index, last)));
    },
  ]),
  ...Object.entries(rotations).map(([name, degrees]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) =>
      session.placeShape(view, (shape) => ({ ...shape, ...turnAbout(shape, middleOf(shape), degrees) })),
  ]),
  ...['FillColor', 'XLineColor'].map((name): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view, command) =>
      session.placeShape(view, (shape) =>
        hasColour(shape, name) ? { ...shape, fill: readColour(command) } : shape,
      ),
  ]),
  ['.vyn:Delete', deleteShape],
  ['.vyn:Copy', copy],
  [
    '.vyn:Cut',
    (session, view) => {
      // Copying has to come first, as the deletion takes away what is selected. With no shape
      // selected the slides go, unless view.found is set: then nothing is deleted.
      copy(session, view);
      if (view.selectedShape) deleteShape(session, view);
      else if (!view.found) deleteSlides(session, view);
    },
  ],
  ['.vyn:Paste', paste],
];

/** What needs a selected shape. */
export function shapeStates(session: SlideSession, view: SlideView): Record<string, string> {
  const shape = session.shapeSelectedIn(view);
  const isForEditors = view.permission === 'edit';
  const canChange = enabledIf(shape !== undefined && isForEditors);
  // Slices only slide out of their pie.
  const canTurn = enabledIf(shape !== undefined && shape.kind !== 'slice' && isForEditors);
  // Without a selection 0 is only a filler: whatever the comparison below gives, canChange is then
  // disabled too. The same holds on an empty slide, where last is -1.
  const index = view.selectedShape?.index ?? 0;
  const last = shapesOf(session, view).length - 1;
  const placing = Object.entries(arrangements).map(([name, placeFor]) => [
    name,
    placeFor(index, last) === index ? 'disabled' : canChange,
  ]);
  // Of three shapes, the front one has BringToFront and ObjectForwardOne disabled, and the middle
  // one has all four enabled. The two colours report the present colour as a number instead of
  // just being enabled.
  return {
    InsertGraphic: enabledIf(isForEditors),
    ...Object.fromEntries(placing),
    ...Object.fromEntries(Object.keys(rotations).map((name) => [name, canTurn])),
    ...Object.fromEntries(Object.keys(alignments).map((name) => [name, canChange])),
    ...Object.fromEntries(
      ['FillColor', 'XLineColor'].map((name) => [
        name,
        shape && isForEditors && hasColour(shape, name) ? String(numberOfColour(shape.fill)) : 'disabled',
      ]),
    ),
    // Without a shape, these are about the selected slides.
    Cut: enabledIf(isForEditors && (shape !== undefined || session.slides.length > 1)),
    Copy: 'enabled',
  };
}

/** Lines have a colour, and all others what fills them. */
function hasColour(shape: Shape, command: string): boolean {
  // A line answers to XLineColor and a rectangle to FillColor, never the other way round. Both
  // commands write to `fill`, so this check is what keeps a fill command from recolouring a line.
  return !shape.picture && isLine(shape) === (command === 'XLineColor');
}

function shapesOf(session: SlideSession, view: SlideView): readonly Shape[] {
  return session.slides[view.part]!.shapes;
}

/**
 * Of each side of the slide. It bounds pictures whose size is worked out here; an ownSize is taken
 * as it is.
 */
const largestPart = 0.8;

/** Pages press the mouse where something is dropped, and then send it. */
const dropMs = 1000;

/** Where it was dropped, or else in the middle of the slide, with some of that in sight around. */
export function insertPicture(
  session: SlideSession,
  view: SlideView,
  picture: string,
  ownSize?: Size,
): boolean {
  const { width, height } = session.size;
  const size =
    ownSize ?? sizeOfPicture(picture, { width: width * largestPart, height: height * largestPart });
  const looks = { kind: 'picture', picture, ...size } as const;
  const shape = placeNewShape(looks, shapesOf(session, view), session.size);
  const { lastPress } = view;
  const isDropped = lastPress && Date.now() - lastPress.atMs < dropMs;
  // The picture is centred on the pointer and then pushed back onto the slide. One that is 4000
  // wide and dropped at 13,000 would start at 11,000, but on a slide of 14,400 it starts at
  // 10,400. If it is wider than the slide, the outer maximum puts it at 0.
  const corner = isDropped && {
    x: Math.max(0, Math.min(lastPress.x - size.width / 2, width - size.width)),
    y: Math.max(0, Math.min(lastPress.y - size.height / 2, height - size.height)),
  };
  insertShape(session, view, corner ? moveFrame(shape, corner) : shape);
  return true;
}

/**
 * Also serves Cut and the deletion of tables. Does nothing without a selected shape.
 */
export function deleteShape(session: SlideSession, view: SlideView): void {
  const place = view.selectedShape;
  if (place) session.edit(view, (editor) => editor.removeShape(place));
}

/** To a side of the slide, or to its middle. */
function alignShape(session: SlideSession, view: SlideView, share: number): void {
  session.placeShape(view, (shape) => {
    // The frame is measured rather than the shape's own x and width, and moveFrame moves the shape
    // by it too. Passing y back unchanged keeps the height at which it stands.
    const { y, width } = frameOf(shape);
    return moveFrame(shape, { x: Math.round((session.size.width - width) * share), y });
  });
}
