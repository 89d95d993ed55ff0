/*
 * Renames a sheet and, in the same edit, rewrites the formulas that refer to it. A name that
 * cannot be used opens a dialog with the reason instead, and its OK button leads back into the
 * same check, so the question returns until a name fits or the dialog is left without OK.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { column, label, textField, type Widget } from '../../shared/dialogs/widgets';
import { changeReferences } from '../model/formulas/references';
import type { Sheet } from '../model/sheet';
import type { Editor, SheetDocument } from '../model/sheet-document';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { objectionTo } from './place-sheet';

/** Asks for another name when this one cannot be. */
export function renameSheet(session: SheetSession, view: SheetView, sheet: Sheet, asked: string): void {
  const { document } = session;
  const name = asked.trim();
  // The sheet itself is passed along so that its own present name is no objection.
  const objection = objectionTo(document, name, sheet);
  if (objection) {
    new OtherNameDialog(session, view, sheet, name, objection).open();
    return;
  }
  session.edit(view, (editor) => {
    // Formulas come first, while sheet.name is still the old name to look for.
    renameInFormulas(document, editor, sheet.name, name);
    editor.set(sheet, { name });
  });
}

/** Formulas go on meaning the same sheet. */
function renameInFormulas(document: SheetDocument, editor: Editor, before: string, name: string): void {
  // Case is ignored. A reference that names no sheet is left as it is.
  const isMeant = (other = ''): boolean => other.toLowerCase() === before.toLowerCase();
  // The cells are copied into an array before the walk, because setCell changes the sheet that is
  // being walked through.
  for (const sheet of document.sheets)
    for (const [place, cell] of [...sheet.cellsIn(sheet.usedRange)]) {
      const input = changeReferences(cell.input, (reference) =>
        isMeant(reference.sheetName) ? { ...reference, sheetName: name } : reference,
      );
      if (input !== cell.input) editor.setCell(sheet, place, { ...cell, input });
    }
}

class OtherNameDialog extends Dialog<SheetSession, SheetView> {
  override readonly title = 'Rename Sheet';

  constructor(
    session: SheetSession,
    view: SheetView,
    private readonly sheet: Sheet,
    private readonly name: string,
    private readonly objection: string,
  ) {
    super(session, view);
  }

  protected override describe(): Widget {
    // The field starts with the refused name, so that one can correct it instead of typing it
    // anew.
    this.values.set('name', this.name);
    return column(label(this.objection), textField('name', this.name));
  }

  protected override onOk(): void {
    const { session, view, sheet } = this;
    // Others may have removed it.
    if (session.document.sheets.includes(sheet)) renameSheet(session, view, sheet, this.textOf('name'));
  }
}
