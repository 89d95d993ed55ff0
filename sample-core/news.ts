import type { DocumentSession } from './document-session';
import { selectionOf } from './text/caret';
import { page, type Rectangle } from './text/text-layout';
import { userOf } from './users';
import type { View } from './view';

/** Where a user is, as others see it. */
interface Place {
  view: View;
  caret: string;
  /** Empty when nothing is selected. */
  selection: string;
}

/**
 * Tells all pages what they do not know yet. `area` looks different than before, and `causeOf` names the one whose
 * action moved a view's caret.
 */
export function tellNews(
  session: DocumentSession,
  area: Rectangle | undefined,
  causeOf: (view: View) => View,
): void {
  const views = session.presentViews;
  const users = `viewinfo: ${JSON.stringify(views.map(userOf))}`;
  const places = views.map((view) => placeOf(session, view));
  for (const place of places) {
    const { view } = place;
    // Pages only take note of carets and selections of users whom they know.
    view.tell('users', users);
    view.tell('pages', `statusupdate: ${statusOf(session, view)}`, String(session.layout.pages.length));
    view.showChange(area);
    tellOwnPlace(session, place, causeOf(view));
    for (const other of places) if (other !== place) tellPlaceOf(other, view);
    tellStates(session, view);
  }
}

/** The fields of "status:". */
export function statusOf({ layout }: DocumentSession, view: View): string {
  const rectangles = layout.pages.map(({ x, y, width, height }) => [x, y, width, height].join(',')).join(';');
  return (
    `type=text parts=${layout.pages.length} current=${layout.pageOf(view.caret.offset)}` +
    ` width=${page.width} height=${layout.height} viewid=${view.id} pagerectangles=${rectangles}`
  );
}

function placeOf({ layout }: DocumentSession, view: View): Place {
  const { start, end } = selectionOf(view.caret);
  return {
    view,
    caret: writeRectangle(layout.caretAt(view.caret.offset)),
    selection: layout.rectanglesBetween(start, end).map(writeRectangle).join('; '),
  };
}

function tellOwnPlace(session: DocumentSession, { view, caret, selection }: Place, cause: View): void {
  const { layout } = session;
  const record = { viewId: String(cause.id), rectangle: caret, mispelledWord: '0' };
  view.tell('caret', `invalidatecursor: ${JSON.stringify(record)}`, caret);
  view.tell('page', `setpart: ${layout.pageOf(view.caret.offset)}`);

  const { start, end } = selectionOf(view.caret);
  const endAt = (offset: number): string => (selection ? writeRectangle(layout.caretAt(offset)) : 'EMPTY');
  const messages = [
    `textselectionstart: ${endAt(start)}`,
    `textselectionend: ${endAt(end)}`,
    `textselection: ${selection || 'EMPTY'}`,
  ];
  // The page holds the content of its selection, so it must hear of it also when only a letter inside has changed.
  view.tell('selection', messages, selection && selection + session.selectionAsText(view));
}

function tellPlaceOf({ view: { id }, caret, selection }: Place, reader: View): void {
  const record = { viewId: String(id), part: '0' };
  const caretRecord = { ...record, rectangle: caret };
  reader.tell(`caret ${id}`, `invalidateviewcursor: ${JSON.stringify(caretRecord)}`);
  const selectionRecord = { ...record, selection: selection || 'EMPTY' };
  reader.tell(`selection ${id}`, `textviewselection: ${JSON.stringify(selectionRecord)}`, selection);
}

function tellStates(session: DocumentSession, view: View): void {
  const { pages } = session.layout;
  const { start, end } = selectionOf(view.caret);
  const canEdit = view.permission === 'edit';
  const enabledIf = (isEnabled: boolean): string => (isEnabled ? 'enabled' : 'disabled');
  const states = {
    ModifiedStatus: session.isModified,
    Undo: enabledIf(canEdit && session.canUndo(view)),
    Redo: enabledIf(canEdit && session.canRedo(view)),
    Cut: enabledIf(canEdit && start < end),
    Copy: enabledIf(start < end),
    Bold: session.isBold(view),
    StatePageNumber: `Page ${session.layout.pageOf(view.caret.offset) + 1} of ${pages.length}`,
  };
  for (const [name, state] of Object.entries(states)) view.tell(name, `statechanged: .vyn:${name}=${state}`);
  if (session.lastEditor) view.tell('editor', `editor: ${session.lastEditor.id}`);
}

function writeRectangle({ x, y, width, height }: Rectangle): string {
  return `${x}, ${y}, ${width}, ${height}`;
}
