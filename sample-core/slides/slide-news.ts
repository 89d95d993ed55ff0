import { tellStates, tellUsers } from '../shared/news';
import { writeRectangle } from '../shared/rectangle';
import { boundsOf, handlesOf } from './placement';
import { type Shape, slideSize } from './presentation';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';

/** Tells all pages what they do not know yet. */
export function tellSlideNews(session: SlideSession): void {
  const views = session.presentViews;
  for (const view of views) {
    tellUsers(session, view);
    session.tellStatus(view);
    tellShape(session, view);
    tellFound(session, view);
    for (const other of views) if (other !== view) tellShapeOf(session, other, view);
    tellStates(session, view, { PageStatus: `Slide ${view.part + 1} of ${session.slides.length}` });
  }
}

/** The fields of "status:", and below them a name for each slide. */
export function statusOf({ slides }: SlideSession, view: SlideView): string {
  const { width, height } = slideSize;
  return [
    `type=presentation parts=${slides.length} current=${view.part}` +
      ` selectedparts=${[...view.selectedParts].join(',')} width=${width} height=${height} viewid=${view.id}`,
    ...slides.map((_slide, part) => `slide-${part}`),
  ].join('\n');
}

function tellShape(session: SlideSession, view: SlideView): void {
  const shape = session.shapeSelectedIn(view);
  if (!shape || !view.selectedShape) {
    view.tell('shape', 'graphicselection: EMPTY', '');
    return;
  }
  const { part, index } = view.selectedShape;
  const angle = Math.round((shape.angle ?? 0) * 100);
  const info = JSON.stringify({ id: `shape-${part}-${index}`, type: 1, handles: describeHandles(shape) });
  view.tell('shape', `graphicselection: ${writeRectangle(boundsOf(shape))}, ${angle}, ${info}`);
}

function describeHandles(shape: Shape): object {
  const rectangle = Object.fromEntries(
    handlesOf(shape).map(({ id, point }) => [id, [{ id, kind: id, point }]]),
  );
  return { kinds: { rectangle, poly: '', custom: '', anchor: '' } };
}

/** The text that was searched for is selected like any other. */
function tellFound(session: SlideSession, view: SlideView): void {
  const places = view.found ? session.placesOf(view.found).map(writeRectangle) : [];
  const messages = [
    `textselectionstart: ${places[0] ?? 'EMPTY'}`,
    `textselectionend: ${places.at(-1) ?? 'EMPTY'}`,
    `textselection: ${places.join('; ') || 'EMPTY'}`,
  ];
  view.tell('selection', messages, places.join('; '));
}

function tellShapeOf(session: SlideSession, other: SlideView, reader: SlideView): void {
  const { id, part } = other;
  const shape = session.shapeSelectedIn(other);
  const selection = shape ? writeRectangle(boundsOf(shape)) : '';
  const record = { viewId: String(id), part: String(part), selection: selection || 'EMPTY' };
  reader.tell(
    `selection ${id}`,
    `graphicviewselection: ${JSON.stringify(record)}`,
    selection && `${part}: ${selection}`,
  );
}
