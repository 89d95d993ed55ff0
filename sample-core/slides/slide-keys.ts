import { Key, parseKey } from '../protocol/keys';
import type { Incoming } from '../shared/answers';
import { insertSlide } from './commands/part-commands';
import { deleteShape } from './commands/shape-commands';
import { openMenu } from './context-menu';
import { frameOf, moveFrame } from './outline';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { openText } from './writing/writing-answers';

const ways: Record<number, [x: -1 | 0 | 1, y: -1 | 0 | 1]> = {
  [Key.left]: [-1, 0],
  [Key.right]: [1, 0],
  [Key.up]: [0, -1],
  [Key.down]: [0, 1],
};
/** A millimetre, and with Control about a pixel. */
const step = 57;
const smallStep = 15;

/** What keys do while nobody writes. */
export function pressKey({ request, session, view }: Incoming<SlideSession, SlideView>): void {
  if (request.textOf('type') !== 'input') return;
  const { code, withControl, withShift } = parseKey(request.numberOf('key'));
  const way = ways[code];
  if (way) nudge(session, view, way, withControl ? smallStep : step);
  else if (code === Key.pageUp) session.goTo(view, view.part - 1);
  else if (code === Key.pageDown) session.goTo(view, view.part + 1);
  else if (code === Key.contextMenu) openMenu(session, view);
  else if (code === Key.escape) session.deselect(view);
  else if (code === Key.tab) selectNext(session, view, withShift ? -1 : 1);
  else if (code === Key.enter && withControl) openNextBox(session, view);
  else if (code === Key.delete || code === Key.backspace) deleteShape(session, view);
}

function nudge(session: SlideSession, view: SlideView, [x, y]: [number, number], length: number): void {
  const move = (shape: Parameters<typeof frameOf>[0]): typeof shape => {
    const frame = frameOf(shape);
    return moveFrame(shape, { x: frame.x + x * length, y: frame.y + y * length });
  };
  if (session.shapeSelectedIn(view)?.kind === 'slice') return;
  view.nudges ??= {};
  session.placeShape(view, move, view.nudges);
}

function selectNext(session: SlideSession, view: SlideView, by: 1 | -1): void {
  const { length } = session.slides[view.part]!.shapes;
  const from = view.selectedShape?.index ?? (by > 0 ? -1 : 0);
  if (length > 0) session.select(view, (from + by + length) % length);
}

/** Who writes a talk goes from box to box, and behind the last one begins a slide. */
function openNextBox(session: SlideSession, view: SlideView): void {
  if (view.permission !== 'edit') return;
  const { shapes } = session.slides[view.part]!;
  const from = view.selectedShape?.index ?? -1;
  const next = shapes.findIndex(({ placeholder }, index) => index > from && placeholder);
  if (next >= 0) {
    session.select(view, next);
    openText(session, view);
    session.update();
  } else if (session.type === 'presentation') insertSlide(session, view);
}
