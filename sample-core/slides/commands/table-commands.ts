/*
 * Puts tables on slides and takes them away again. A table is a text shape whose text holds a
 * table, so deleting it is deleting its shape. The size comes with the command or from a dialog,
 * and both ways end in insertTable, which leaves the user writing in the new table.
 */
import type { Command } from '../../shared/commands';
import { enabledIf } from '../../shared/news';
import { createTable, type TableSize } from '../../text/commands/table-commands';
import { TableDialog } from '../../text/dialogs/table-dialog';
import type { Shape } from '../presentation';
import type { SlideSession } from '../slide-session';
import { fitToText } from '../slide-text';
import type { SlideView } from '../slide-view';
import { isTable, writeShapeText } from '../text-content';
import { openText } from '../writing/writing-answers';
import { insertShape } from './inserting';
import { placeNewShape } from './new-shapes';
import { deleteShape } from './shape-commands';

/** Of a slide. */
const width = 0.75;

/** What changes only its cells is done to the text in it. */
export const tableCommands: [name: string, command: Command<SlideSession, SlideView>][] = [
  [
    '.vyn:InsertTable',
    (session, view, command) => {
      const size = { columns: command.numberOf('Columns'), rows: command.numberOf('Rows') };
      // Without a positive number of columns the user is asked, and the dialog hands its size to
      // the same function.
      if (size.columns > 0) insertTable(session, view, size);
      else new TableDialog({ insertTable: (size) => insertTable(session, view, size) }, view).open();
    },
  ],
  ['.vyn:DeleteTable', deleteShape],
];

export function tableStates(session: SlideSession, view: SlideView): Record<string, string> {
  const isForEditors = view.permission === 'edit';
  return {
    InsertTable: enabledIf(isForEditors),
    DeleteTable: enabledIf(isForEditors && isTable(session.shapeSelectedIn(view)?.text)),
  };
}

function insertTable(session: SlideSession, view: SlideView, size: TableSize): void {
  const text = writeShapeText(createTable(size), true);
  // The width is three quarters of the slide, 10,800 of 14,400. The height of 1 is only a start,
  // from which fitToText makes room for the rows.
  const shape: Shape = { kind: 'text', x: 0, y: 0, width: session.size.width * width, height: 1, text };
  const { shapes } = session.slides[view.part]!;
  insertShape(session, view, placeNewShape(fitToText(shape, shape), shapes, session.size));
  // Is given no shape and so relies on the selection that insertShape leaves. The caret can be set
  // only after this, once there is a writer.
  openText(session, view);
  // One begins in the first cell.
  if (view.writing) view.writing.writer.caret = { offset: 0 };
}
