import { clipboardItems, type MenuItem, menuItem, writeMenu } from '../shared/context-menu';
import { isWithin, rangeOf } from './model/places';
import { statesOf } from './sheet-commands';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

const groups: MenuItem[][] = [
  [...clipboardItems, menuItem('Paste ~Special...', 'PasteSpecial')],
  [menuItem('Clone ~Formatting', 'FormatPaintbrush'), menuItem('C~lear Formatting', 'ResetAttributes')],
  [menuItem('~Format Cells...', 'FormatCellDialog')],
];

/** What one can do with the cells that one has clicked with the right button. */
export function tellContextMenu(session: SheetSession, view: SheetView): void {
  view.send(writeMenu(view.selectedPicture ? groups.slice(0, 1) : groups, statesOf(session, view)));
}

/** A click outside of what is selected means the cell there. */
export function openContextMenu(session: SheetSession, view: SheetView, x: number, y: number): void {
  const sheet = session.sheetOf(view);
  const place = view.placeAt(sheet, x, y);
  if (!view.selectionOn(sheet).ranges.some((range) => isWithin(place, range)))
    session.select(view, rangeOf(place));
  tellContextMenu(session, view);
}
