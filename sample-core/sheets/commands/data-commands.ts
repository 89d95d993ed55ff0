/*
 * Sorts rows of data and turns the sheet's filter on, off or back to showing all rows. The filter
 * is kept in the sheet's properties as a range and what is left out of it, and the states of the
 * filter commands are read from there. Changes go through session.edit.
 */
import { endEdit } from '../cell-editing';
import { dataToSort, hasHeading, regionAround, selectedData } from '../data-region';
import { applyFilter, removeFilter } from '../filtering';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { sortRows } from '../sorting';
import type { CommandEntry } from './sheet-command';

export const dataCommands: CommandEntry[] = [
  ['.vyn:SortAscending', { run: (session, view) => sort(session, view, false) }],
  ['.vyn:SortDescending', { run: (session, view) => sort(session, view, true) }],
  [
    '.vyn:DataFilterAutoFilter',
    { run: toggleFilter, state: (session, view) => session.sheetOf(view).properties.filter !== undefined },
  ],
  [
    '.vyn:DataFilterRemoveFilter',
    {
      run: showAllRows,
      // Without a filter, or with one that leaves nothing out, there is nothing to show again.
      state: (session, view) =>
        Object.keys(session.sheetOf(view).properties.filter?.leftOut ?? {}).length > 0
          ? 'enabled'
          : 'disabled',
    },
  ],
];

/** By the column with the cursor. */
function sort(session: SheetSession, view: SheetView, isDescending: boolean): void {
  // An open edit ends before the cells are looked at, as the range and its heading depend on them.
  endEdit(session, view);
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  const { start, end } = dataToSort(session, view);
  // A heading stays in place: data in rows 1 to 10 with a heading is sorted from row 2 on.
  const first = hasHeading(session.document, sheet, { start, end }) ? start.row + 1 : start.row;
  const range = { start: { ...start, row: first }, end };
  session.edit(view, (editor) =>
    sortRows(session.document, editor, sheet, range, [{ column: cursor.column, isDescending }]),
  );
}

function toggleFilter(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  session.edit(view, (editor) => {
    if (sheet.properties.filter) removeFilter(editor, sheet);
    else {
      const selected = selectedData(session, view);
      // A selection within one row is too little to filter, so the region around the cursor is
      // taken instead.
      const range = selected.start.row === selected.end.row ? regionAround(sheet, cursor) : selected;
      // A new filter leaves nothing out, so no row disappears when it is turned on.
      editor.set(sheet, { filter: { range, leftOut: {} } });
    }
  });
}

function showAllRows(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { filter } = sheet.properties;
  // The filter itself and its range stay; only what it leaves out is emptied.
  if (filter)
    session.edit(view, (editor) => applyFilter(session.document, editor, sheet, { ...filter, leftOut: {} }));
}
