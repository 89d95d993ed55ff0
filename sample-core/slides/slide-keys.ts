/*
 * Turns keys into moves, selections and new slides while no text is being written. Arrow-like keys
 * that nudgeOf knows move the selected shape, and the others are told apart by their code and by
 * Control and Shift. Going beyond the first or last slide does nothing, because session.goTo
 * ignores slides that do not exist.
 */
import { Key, letterKey, parseKey } from '../protocol/keys';
import type { Incoming } from '../shared/answers';
import { nudgeOf } from '../shared/nudge';
import type { Point } from '../shared/placement';
import { insertSlide } from './commands/part-commands';
import { deleteShape } from './commands/shape-commands';
import { openMenu } from './context-menu';
import { frameOf, moveFrame } from './outline';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { openText } from './writing/writing-answers';

/** What keys do while nobody writes. */
export function pressKey({ request, session, view }: Incoming<SlideSession, SlideView>): void {
  if (request.textOf('type') !== 'input') return;
  const key = parseKey(request.numberOf('key'));
  const { code, withControl, withShift } = key;
  // Asked before the codes below, so a key that nudges does nothing else.
  const by = nudgeOf(key);
  if (by) nudge(session, view, by);
  else if (code === Key.pageUp) session.goTo(view, view.part - 1);
  else if (code === Key.pageDown) session.goTo(view, view.part + 1);
  else if (code === Key.contextMenu) openMenu(session, view);
  else if (code === Key.escape) session.deselect(view);
  else if (code === Key.tab) selectNext(session, view, withShift ? -1 : 1);
  else if (code === Key.enter && withControl) openNextBox(session, view);
  else if (code === letterKey('M') && withControl && session.type === 'presentation')
    insertSlide(session, view);
  else if (code === Key.delete || code === Key.backspace) deleteShape(session, view);
}

function nudge(session: SlideSession, view: SlideView, by: Point): void {
  // Starts from the frame of the shape as it is at this moment, so repeated nudges add up.
  const move = (shape: Parameters<typeof frameOf>[0]): typeof shape => {
    const frame = frameOf(shape);
    return moveFrame(shape, { x: frame.x + by.x, y: frame.y + by.y });
  };
  if (session.shapeSelectedIn(view)?.kind === 'slice') return;
  // One object serves all nudges until the shape is deselected. The session takes it for the name
  // of a drag, so undo takes them back together.
  view.nudges ??= {};
  session.placeShape(view, move, view.nudges);
}

function selectNext(session: SlideSession, view: SlideView, by: 1 | -1): void {
  const { length } = session.slides[view.part]!.shapes;
  // With three shapes, going back from 0 gives (0 - 1 + 3) % 3 = 2. With none selected, Tab begins
  // at 0 and Shift+Tab at 2. An empty slide is left out, as the remainder by 0 is not a number.
  const from = view.selectedShape?.index ?? (by > 0 ? -1 : 0);
  if (length > 0) session.select(view, (from + by + length) % length);
}

/** Who writes a talk goes from box to box, and behind the last one begins a slide. */
function openNextBox(session: SlideSession, view: SlideView): void {
  if (view.permission !== 'edit') return;
  const { shapes } = session.slides[view.part]!;
  // With nothing selected, -1 lets the search include the first shape.
  const from = view.selectedShape?.index ?? -1;
  const next = shapes.findIndex(({ placeholder }, index) => index > from && placeholder);
  if (next >= 0) {
    // The box must be selected before openText, which gets no shape of its own and works on the
    // selection.
    session.select(view, next);
    openText(session, view);
    session.update();
  } else if (session.type === 'presentation') insertSlide(session, view);
}
