/*
 * Takes what a page sends about slides and leads it to the function that carries it out. A message
 * is first offered to the text being written, and reaches the table of names here if that does not
 * take it. Messages named "vyn" go on to a second table, by the name of their command. The
 * functions keep what belongs to one user, such as the grip of a drag or the marked slides, in the
 * view, and leave changes of shapes to the session.
 */
import type { OfficeCommand } from '../protocol/office-command';
import { answerWith, type Incoming } from '../shared/answers';
import { answerCommands } from '../shared/commands';
import { turnAbout } from '../shared/placement';
import { moveSlides, partCommands } from './commands/part-commands';
import { deleteShape, shapeCommands } from './commands/shape-commands';
import { tableCommands } from './commands/table-commands';
import { commentCommands } from './comments';
import { canBeTiedTo } from './connecting';
import { openMenu } from './context-menu';
import { moveHandle } from './handles';
import { isHit, moveFrame } from './outline';
import { pressKey } from './slide-keys';
import { writeSvg } from './slide-painter';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { answerInText } from './writing/writing-answers';

type SlideIncoming = Incoming<SlideSession, SlideView>;

const answerSlideCommand = answerCommands<SlideSession, SlideView>([
  ...partCommands,
  ...shapeCommands,
  ...tableCommands,
  ...commentCommands,
  ['.vyn:TransformDialog', transformShape],
  ['.vyn:MoveShapeHandle', dragHandle],
]);

/**
 * Keyed by the first word of a message, while the table above is keyed by the command inside a
 * "vyn" message.
 */
const answerOnSlide = answerWith<SlideIncoming>([
  ['vyn', answerSlideCommand],
  ['key', pressKey],
  ['mouse', pressMouse],
  ['resetselection', ({ session, view }) => session.deselect(view)],
  ['rendershapeselection', tellPreview],
  ['clientvisiblearea', look],
  ['setclientpart', ({ request, session, view }) => session.follow(view, request.numberOf('part'))],
  ['selectclientpart', markSlide],
  ['removetextcontext', ({ session, view }) => deleteShape(session, view)],
  [
    'moveselectedclientparts',
    ({ request, session, view }) => moveSlides(session, view, request.numberOf('position')),
  ],
]);

export function answerSlides(incoming: SlideIncoming): void | Promise<void> {
  return answerInText(incoming) ? undefined : answerOnSlide(incoming);
}

/** Who scrolls through all slides hears which one that is. */
function look({ request, session, view }: SlideIncoming): void {
  view.setVisibleArea(request);
  if (view.showsAllSlides) session.update();
}

/**
 * A press selects and takes hold of a shape, moves drag it, and the release lets go. A right press
 * selects too, so the menu that opens on its release is about the shape under the pointer.
 */
function pressMouse({ request, session, view }: SlideIncoming): void {
  if (view.showsAllSlides) return;
  const type = request.textOf('type');
  const point = { x: request.numberOf('x'), y: request.numberOf('y') };
  if (type === 'buttondown') view.lastPress = { ...point, atMs: Date.now() };
  const isRight = request.numberOf('buttons') === rightButton;
  // Without a grip, session.dragShape ignores further moves. The grip also names the drag for
  // undo, so it must last from press to release.
  if (type === 'buttonup') {
    view.grip = undefined;
    if (isRight) openMenu(session, view);
  } else if (type === 'move') session.dragShape(view, point);
  else if (request.numberOf('count') === 2) session.openChart(view);
  else session.selectAt(view, point);
}

const rightButton = 4;

/** Moves the upright rectangle around the shape to a place, or turns the shape about a point. */
function transformShape(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  // The first case that fits is carried out alone: a command with an angle is not asked for a
  // position as well.
  if (command.has('TransformRotationDeltaAngle')) {
    const middle = {
      x: command.numberOf('TransformRotationX'),
      y: command.numberOf('TransformRotationY'),
    };
    // Angles arrive in hundredths of a degree, so 4500 turns the shape by 45.
    const degrees = command.numberOf('TransformRotationDeltaAngle') / 100;
    session.placeShape(view, (shape) => ({ ...shape, ...turnAbout(shape, middle, degrees) }));
  } else if (command.has('TransformPosX')) {
    const to = { x: command.numberOf('TransformPosX'), y: command.numberOf('TransformPosY') };
    session.placeShape(view, (shape) => moveFrame(shape, to));
  } else if (command.textOf('Action') === 'PieSegmentDragging') {
    // The offset arrives in percent, as describeSlice sends it: 25 is stored as 0.25.
    session.placeShape(view, (shape) => ({ ...shape, offset: command.numberOf('Offset') / 100 }));
  }
}

function dragHandle(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  const to = { x: command.numberOf('NewPosX'), y: command.numberOf('NewPosY') };
  const handle = command.numberOf('HandleNum');
  // Order numbers count from 1, so 1 means shapes[0]. A number that fits no shape leads to the
  // search by place, which runs from the end because later shapes are painted on top.
  const { shapes } = session.slides[view.part]!;
  // The page names a shape when the line comes close to its side. Whoever drops it on the shape means the same.
  const onto =
    shapes[command.numberOf('OrdNum') - 1] ??
    shapes.findLast((shape) => canBeTiedTo(shape) && isHit(shape, to));
  session.placeShape(view, (shape) => moveHandle(shape, { handle, to, onto }));
}

/**
 * Without a selected shape the page gets no answer.
 */
function tellPreview({ session, view }: SlideIncoming): void {
  const shape = session.shapeSelectedIn(view);
  if (shape) view.send(`shapeselectioncontent: ${writeSvg(shape, session.slides[view.part]?.color)}`);
}

function markSlide({ request, session, view }: SlideIncoming): void {
  const part = request.numberOf('part');
  // 0 takes the mark away, 1 sets it, and 2 does what is not the case yet.
  const how = request.numberOf('how');
  // With how = 2, a marked slide loses its mark here, and an unmarked one falls through to be
  // added. Adding checks that the slide exists, while removing also works for a number that no
  // longer has a slide.
  const isMarked = view.selectedParts.has(part);
  if (how === 0 || (how === 2 && isMarked)) view.selectedParts.delete(part);
  else if (session.slides[part]) view.selectedParts.add(part);
}
