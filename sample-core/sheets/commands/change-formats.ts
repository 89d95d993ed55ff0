import { emptied } from '../../shared/records';
import type { CellFormat } from '../model/cell';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { keepRowsFitting } from './optimal-sizes';
import type { SheetCommand } from './sheet-command';

/** Buttons show the look of the cell with the cursor, whatever else is selected. */
export function formatAtCursor(session: SheetSession, view: SheetView): CellFormat {
  const sheet = session.sheetOf(view);
  return sheet.cellAt(view.selectionOn(sheet).cursor)?.format ?? {};
}

/** Changes all cells that are selected. Rows that were just high enough stay so. */
export function formatSelected(
  session: SheetSession,
  view: SheetView,
  change: CellFormat | ((format: CellFormat) => CellFormat),
): void {
  const sheet = session.sheetOf(view);
  const { ranges } = view.selectionOn(sheet);
  session.edit(view, (editor) => {
    for (const range of ranges)
      keepRowsFitting(editor, session.document, sheet, { first: range.start.row, last: range.end.row }, () =>
        editor.format(sheet, range, typeof change === 'function' ? change : () => change),
      );
  });
}

/** Pressed when the cell with the cursor is so, and pressed again it makes all usual again. */
export function toggle(format: CellFormat): SheetCommand {
  const isOn = (session: SheetSession, view: SheetView): boolean => {
    const current = formatAtCursor(session, view);
    return Object.entries(format).every(([key, value]) => current[key as keyof CellFormat] === value);
  };
  const none = emptied(format);
  return {
    run: (session, view) => formatSelected(session, view, isOn(session, view) ? none : format),
    state: isOn,
  };
}
