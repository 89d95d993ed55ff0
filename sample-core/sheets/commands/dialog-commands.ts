/*
 * Binds command names to dialogs, which are built anew at each call from the session and the view.
 * A running cell edit is ended before a dialog opens, except for symbols, whose dialog leaves the
 * edit as it is. Width and height commands that bring their size skip the dialog and go straight
 * to the setters that also serve dragged borders.
 */
import type { Dialog } from '../../shared/dialogs/dialog';
import { SymbolDialog } from '../../shared/dialogs/symbol-dialog';
import { endEdit } from '../cell-editing';
import { BordersDialog, FormatCellsDialog } from '../dialogs/format-cells-dialog';
import { ColumnWidthDialog, RowHeightDialog } from '../dialogs/size-dialogs';
import { SortDialog } from '../dialogs/sort-dialog';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { setHeight, setWidth } from './element-commands';
import type { CommandEntry, SheetCommand } from './sheet-command';

export const dialogCommands: CommandEntry[] = [
  ['.vyn:FormatCellDialog', opens(FormatCellsDialog)],
  ['.vyn:FormatCellBorders', opens(BordersDialog)],
  ['.vyn:DataSort', opens(SortDialog)],
  // The headers tell the size, and menus ask for it.
  ['.vyn:ColumnWidth', opensWithout('ColumnWidth', ColumnWidthDialog, setWidth)],
  ['.vyn:RowHeight', opensWithout('RowHeight', RowHeightDialog, setHeight)],
  ['.vyn:InsertSymbol', { run: (session, view) => new SymbolDialog(session, view).open() }],
];

type KindOfDialog = new (session: SheetSession, view: SheetView) => Dialog<SheetSession, SheetView>;

function opens(Kind: KindOfDialog): SheetCommand {
  return {
    run: (session, view) => {
      endEdit(session, view);
      new Kind(session, view).open();
    },
  };
}

/** Asks only whoever has not told it yet. */
function opensWithout(parameter: string, Kind: KindOfDialog, run: SheetCommand['run']): SheetCommand {
  return {
    // A `ColumnWidth` command with its argument runs `setWidth` at once and leaves ending the edit
    // to it; without the argument, `opens` ends the edit and asks.
    run: (session, view, command) => {
      if (command.has(parameter)) run(session, view, command);
      else opens(Kind).run(session, view, command);
    },
  };
}
