/*
 * Handles mouse events on the sheet. pressMouse offers an event first to an open edit, then to a
 * picture, the right button and the filter buttons; what is left selects cells, fills, applies the
 * brush or begins an edit. The helpers answer whether the event is used up. A drag spans several
 * events, so its state stays in the view between them: the fill, the pressed filter button, or the
 * cells that the edit points at.
 */
import { parseKey } from '../protocol/keys';
import { beginFill, endFill, extendFill } from './auto-fill';
import { beginEdit, endEdit, moveCaret, offsetInCell } from './cell-editing';
import { applyBrush } from './commands/clear-commands';
import { openContextMenu } from './context-menu';
import { FilterPopup } from './filter-popup';
import { filterButtonAt } from './filtering';
import { canPoint, pointAt } from './formula-line/pointing';
import { keyOf, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import { pressPicture } from './picture-mouse';
import type { SheetIncoming } from './sheet-answers';

export function pressMouse(incoming: SheetIncoming): void {
  const { request, session, view } = incoming;
  if (view.edit && pressWhileWriting(incoming)) return;
  if (pressPicture(incoming)) return;
  const isRightButton = request.numberOf('buttons') === 4;
  if (isRightButton) {
    if (request.textOf('type') === 'buttondown')
      openContextMenu(session, view, request.numberOf('x'), request.numberOf('y'));
    // Every event with the right button ends here, though only the press opens the menu, so that
    // none of them changes the selection.
    return;
  }
  const sheet = session.sheetOf(view);
  if (pressFilterButton(incoming, sheet)) return;
  const place = view.placeAt(sheet, request.numberOf('x'), request.numberOf('y'));
  const { withControl, withShift } = parseKey(request.numberOf('modifier'));
  const type = request.textOf('type');
  const { cursor } = view.selectionOn(sheet);
  const isLeftButton = request.numberOf('buttons') === 1;
  // A fill goes on only while the mouse moves with the left button down. Any other event that gets
  // here ends it.
  if (view.fill && type === 'move' && isLeftButton) extendFill(session, view, place);
  else if (view.fill) {
    // Somebody who only clicked there meant the cell.
    if (!endFill(session, view)) session.select(view, rangeOf(place), place, withControl);
  } else if (type === 'move') {
    // The cursor stays where the drag began and is one corner of the range.
    if (isLeftButton && !view.edit) session.select(view, rangeOf(cursor, place), cursor);
  } else if (type === 'buttonup') applyBrush(session, view);
  else if (type === 'buttondown') {
    if (request.numberOf('count') === 2) beginEdit(session, view);
    else {
      // An edit is still open here when pressWhileWriting could not point at a cell. It ends
      // before the selection changes.
      endEdit(session, view);
      view.line = undefined;
      const isFilling =
        isLeftButton && !withShift && beginFill(view, sheet, request.numberOf('x'), request.numberOf('y'));
      if (isFilling) return;
      if (withShift) session.select(view, rangeOf(cursor, place), cursor);
      else session.select(view, rangeOf(place), place, withControl);
    }
  }
}

/** The release counts: pages close what is open below the mouse with it. */
function pressFilterButton({ request, session, view }: SheetIncoming, sheet: Sheet): boolean {
  const type = request.textOf('type');
  const heading = filterButtonAt(view, sheet, request.numberOf('x'), request.numberOf('y'));
  const wasPressed = view.pressedFilter;
  if (type === 'buttondown') {
    // Without permission to edit, nothing is remembered, so the press goes on and selects the cell
    // below the button.
    view.pressedFilter = view.permission === 'edit' ? heading : undefined;
    if (view.pressedFilter) endEdit(session, view);
  } else if (type === 'buttonup') {
    view.pressedFilter = undefined;
    // The popup opens only if the release is over the button of the column that was pressed;
    // sliding off the button cancels it.
    if (heading && wasPressed?.column === heading.column) new FilterPopup(session, view, heading).open();
  }
  // The field is already cleared on release, so the earlier value is asked too. Otherwise the
  // release would go on to the cells.
  return view.pressedFilter !== undefined || wasPressed !== undefined;
}

/** In the text itself, the mouse moves the caret; elsewhere it points at cells for the formula. */
function pressWhileWriting({ request, session, view }: SheetIncoming): boolean {
  const edit = view.edit!;
  const type = request.textOf('type');
  const x = request.numberOf('x');
  const y = request.numberOf('y');
  const { withShift } = parseKey(request.numberOf('modifier'));
  if (type === 'buttonup') {
    // While the caret is above the sheet, pages tell only where a drag ends.
    const { pointed } = edit;
    const end = view.placeAt(session.sheetOf(view), x, y);
    if (pointed && keyOf(end) !== keyOf(pointed.to)) pointAt(session, view, pointed.from, end);
    // The page gives the keyboard to the document with each click there.
    view.forget('formula window caret');
    session.update();
    return true;
  }
  const isPressed = type === 'buttondown' || request.numberOf('buttons') === 1;
  if (!isPressed) return true;
  // Once the edit points at cells, the text is no longer asked, so a drag that crosses it goes on
  // pointing.
  const offset = edit.pointed ? undefined : offsetInCell(session, view, x, y);
  if (offset !== undefined) {
    // From now on arrow keys move the caret instead of pointing at cells or leaving the cell.
    edit.isTyped = false;
    moveCaret(session, view, offset, withShift || type === 'move');
    return true;
  }
  if (type === 'move' && !edit.pointed) return true;
  // Answering false lets pressMouse go on with the event, and a press there ends the edit and
  // selects.
  if (!canPoint(view)) return false;
  const place = view.placeAt(session.sheetOf(view), x, y);
  // Dragging or shift keeps the first corner: a press on B2 and a drag to C4 point at B2 to C4. A
  // plain press starts again with one cell.
  const isLonger = (type === 'move' || withShift) && edit.pointed !== undefined;
  pointAt(session, view, isLonger ? edit.pointed!.from : place, place);
  return true;
}
