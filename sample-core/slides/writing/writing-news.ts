/*
 * Finds where a user writes on a slide and tells pages about it. The caret and selection come from
 * the text layout and are turned into places on the slide. That result, or undefined while no text
 * is open, is then the input for both telling functions: one for a view's own caret, one for the
 * caret that a reader sees of another view.
 */
import { type Rectangle, writeRectangle } from '../../shared/rectangle';
import { selectionOf } from '../../text/caret';
import type { SlideSession } from '../slide-session';
import { placesOfText, toSlide } from '../slide-text';
import type { SlideView } from '../slide-view';

/** Where a user writes. */
interface WrittenPlace {
  caret: Rectangle;
  selection: Rectangle[];
}

export function writtenPlaceOf(session: SlideSession, view: SlideView): WrittenPlace | undefined {
  const shape = session.shapeSelectedIn(view);
  const { writing } = view;
  if (!shape || !writing?.isOpen) return undefined;
  const { placed, writer } = writing;
  return {
    caret: toSlide(shape, placed, placed.layout.caretAt(writer.caret.offset)),
    selection: placesOfText(shape, selectionOf(writer.caret), placed),
  };
}

export function tellCaret(view: SlideView, place: WrittenPlace | undefined, cause: SlideView): void {
  if (place) {
    const rectangle = writeRectangle(place.caret);
    const record = { viewId: String(cause.id), rectangle, mispelledWord: '0' };
    view.tell('caret', `invalidatecursor: ${JSON.stringify(record)}`, rectangle);
  } else view.forget('caret');
  view.tell('caret is shown', `cursorvisible: ${place !== undefined}`, place ? 'shown' : '');
}

/** Others see the caret, and what is selected with it. */
export function tellCaretOf(other: SlideView, place: WrittenPlace | undefined, reader: SlideView): void {
  const record = { viewId: String(other.id), part: String(other.part) };
  const rectangle = place && writeRectangle(place.caret);
  // Without a place, or with a selection of no rectangles, the joined string is missing or empty,
  // and both cases are sent as EMPTY.
  const selection = place?.selection.map(writeRectangle).join('; ') || 'EMPTY';
  const messages = [
    ...(place ? [`invalidateviewcursor: ${JSON.stringify({ ...record, rectangle })}`] : []),
    `viewcursorvisible: ${JSON.stringify({ ...record, visible: String(place !== undefined) })}`,
    `textviewselection: ${JSON.stringify({ ...record, selection })}`,
  ];
  // The other view's id is part of the key, so the carets of several users stay apart for one
  // reader.
  reader.tell(`caret ${other.id}`, messages, place ? messages.join() : '');
}
