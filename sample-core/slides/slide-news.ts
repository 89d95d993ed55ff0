import { tellComments } from '../shared/comments';
import { tellStates, tellUsers } from '../shared/news';
import { type Rectangle, writeRectangle } from '../shared/rectangle';
import { partStates } from './commands/part-commands';
import { shapeStates } from './commands/shape-commands';
import { tableStates } from './commands/table-commands';
import { gluePointsFor } from './connecting';
import { describeHandles } from './handles';
import { idOf } from './identities';
import { layoutOf } from './layouts';
import { frameOf, slideOf } from './outline';
import type { Shape } from './presentation';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { isTable } from './text-content';
import { followShape } from './writing/writing-answers';
import { textStatesOf } from './writing/writing-commands';
import { tellCaret, tellCaretOf, writtenPlaceOf } from './writing/writing-news';

/** Tells all pages what they do not know yet. */
export function tellSlideNews(session: SlideSession): void {
  const views = session.presentViews;
  const { lastEditor, actors } = session;
  const causeOf = (view: SlideView): SlideView => (actors.has(view) ? view : (lastEditor ?? view));
  for (const view of views) followShape(session, view);
  const places = new Map(views.map((view) => [view, writtenPlaceOf(session, view)]));
  for (const view of views) {
    tellUsers(session, view);
    session.tellStatus(view);
    tellShape(session, view);
    view.tell('context', `context: slidra ${contextOf(session, view)}`);
    tellCaret(view, places.get(view), causeOf(view));
    tellSelectedText(session, view, places.get(view)?.selection);
    tellComments(session, view);
    for (const other of views) {
      if (other === view) continue;
      tellShapeOf(session, other, view);
      tellCaretOf(other, places.get(other), view);
    }
    for (const dialog of [...view.dialogs.values(), ...(view.writing?.writer.dialogs.values() ?? [])])
      dialog.onNews();
    tellStates(session, view, {
      ...partStates(session),
      ...shapeStates(session, view),
      ...tableStates(session, view),
      ...textStatesOf(view),
      AssignLayout: session.type === 'drawing' ? 'disabled' : layoutOf(session.slides[view.part]!),
      PageStatus: `Slide ${view.partInSight + 1} of ${session.slides.length}`,
    });
  }
  actors.clear();
}

/** The fields of "status:", and below them an identifier for each slide. */
export function statusOf(session: SlideSession, view: SlideView): string {
  const { slides, type } = session;
  const { width, height } = session.size;
  return [
    `type=${type} parts=${slides.length} current=${view.part}` +
      ` selectedparts=${[...view.selectedParts].join(',')} width=${width} height=${height} viewid=${view.id}`,
    ...slides.map(idOf),
  ].join('\n');
}

/** Pages draw a straight line along while one of its ends is dragged, and keep the proportions of a picture. */
const typeNumbers: Partial<Record<Shape['kind'], number>> = { line: 2, picture: 22 };

/** By which pages choose their tools. */
function contextOf(session: SlideSession, view: SlideView): string {
  const shape = session.shapeSelectedIn(view);
  if (isTable(shape?.text)) return 'Table';
  if (view.writing?.isOpen) return 'DrawText';
  if (!shape) return 'DrawPage';
  if (shape.kind === 'picture') return 'Graphic';
  return shape.kind === 'line' ? 'DrawLine' : 'Draw';
}

function tellShape(session: SlideSession, view: SlideView): void {
  const shape = session.shapeSelectedIn(view);
  if (shape && view.isInChart) {
    // Pages darken what lies around the last rectangle, which is to be the whole pie.
    view.tell('chart', [`graphicselection: ${writeRectangle(shape)}`, 'graphicselection: INPLACE']);
    return;
  }
  view.tell('chart', 'graphicselection: INPLACE EXIT', '');
  if (!shape || !view.selectedShape) {
    view.tell('shape', 'graphicselection: EMPTY', '');
    return;
  }
  const { part } = view.selectedShape;
  const angle = Math.round((shape.angle ?? 0) * 100);
  const info = JSON.stringify({
    id: idOf(shape),
    type: typeNumbers[shape.kind] ?? 1,
    handles: describeHandles(shape),
    GluePoints: gluePointsFor(shape, session.slides[part]!),
    ...(shape.kind === 'slice' && describeSlice(shape)),
  });
  view.tell('shape', `graphicselection: ${writeRectangle(frameOf(shape))}, ${angle}, ${info}`);
}

/** It only slides out of its pie and back. */
function describeSlice(shape: Shape): object {
  const { x, y } = slideOf(shape);
  return {
    isResizable: false,
    isRotatable: false,
    dragInfo: {
      dragMethod: 'PieSegmentDragging',
      initialOffset: Math.round((shape.offset ?? 0) * 100),
      dragDirection: [x, y],
    },
  };
}

/** What was searched for is selected like any other text. */
function tellSelectedText(session: SlideSession, view: SlideView, selected: Rectangle[] = []): void {
  const areas = view.found ? session.placesOf(view.found) : selected;
  const places = areas.map(writeRectangle);
  const endAt = (area: Rectangle | undefined, share: 0 | 1): string =>
    area ? writeRectangle({ ...area, x: area.x + share * area.width, width: 0 }) : 'EMPTY';
  const messages = [
    `textselectionstart: ${endAt(areas[0], 0)}`,
    `textselectionend: ${endAt(areas.at(-1), 1)}`,
    `textselection: ${places.join('; ') || 'EMPTY'}`,
  ];
  const text = session.selectedText(view).text;
  // The page holds the content, so it must hear of it also when only a letter inside has changed. And where one begins
  // to write, it still believes that the buttons are about the shape.
  const essence = places.length > 0 ? `${places.join('; ')} ${text}` : '';
  view.tell('selection', messages, essence || (view.writing?.isOpen ? 'caret' : ''));
}

function tellShapeOf(session: SlideSession, other: SlideView, reader: SlideView): void {
  const { id, part } = other;
  const shape = session.shapeSelectedIn(other);
  const selection = shape ? writeRectangle(frameOf(shape)) : '';
  const record = { viewId: String(id), part: String(part), selection: selection || 'EMPTY' };
  reader.tell(
    `selection ${id}`,
    `graphicviewselection: ${JSON.stringify(record)}`,
    // Another shape may have come to the same place.
    shape ? `${part}: ${idOf(shape)} ${selection}` : '',
  );
}
