/*
 * Changes the columns and rows of a sheet: their sizes, inserting, deleting and hiding. Commands
 * are built by small factories that take the axis, so columns and rows share one path. A command
 * that works on the selection goes through `changeSelected`, which ends the cell edit, reads the
 * selected spans and changes them within a single `session.edit`. The states use the same
 * selection and disable what would hide or delete a whole axis or push texts off the sheet.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { enabledIf } from '../../shared/news';
import { endEdit } from '../cell-editing';
import type { CellContent } from '../model/cell';
import { type Place, placeOf, type Span } from '../model/places';
import type { Sheet } from '../model/sheet';
import type { Editor } from '../model/sheet-document';
import { type AxisName, nameAlong } from '../model/moved-index';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { fitColumns, fitRows } from './optimal-sizes';
import { countOf, selectedSpans } from './selected-elements';
import type { CommandEntry, SheetCommand } from './sheet-command';

/**
 * About one metre, at 1440 twips to the inch. Larger sizes are cut down to it.
 */
const largestSizeTwips = 56_693;
/**
 * Counted as formatted cells times new lines. Beyond it the lines are still inserted, but without
 * a look.
 */
const mostCopiedLooks = 100_000;
/**
 * The keys are there with undefined as value, so that spreading them over a format overwrites its
 * borders. An empty object would leave them.
 */
const noBorders = {
  borderTop: undefined,
  borderRight: undefined,
  borderBottom: undefined,
  borderLeft: undefined,
};

/** Columns and rows: how large they are, where they come and go, and which ones are hidden. */
export const elementCommands: CommandEntry[] = [
  ['.vyn:SetOptimalColumnWidth', fit('columns', fitColumns)],
  ['.vyn:SetOptimalColumnWidthDirect', fit('columns', fitColumns)],
  ['.vyn:SetOptimalRowHeight', fit('rows', fitRows)],
  ['.vyn:InsertColumns', insert('columns', 'before')],
  ['.vyn:InsertColumnsBefore', insert('columns', 'before')],
  ['.vyn:InsertColumnsAfter', insert('columns', 'after')],
  ['.vyn:InsertRows', insert('rows', 'before')],
  ['.vyn:InsertRowsBefore', insert('rows', 'before')],
  ['.vyn:InsertRowsAfter', insert('rows', 'after')],
  ['.vyn:DeleteColumns', remove('columns')],
  ['.vyn:DeleteRows', remove('rows')],
  ['.vyn:HideColumn', hide('columns', true)],
  ['.vyn:ShowColumn', hide('columns', false)],
  ['.vyn:HideRow', hide('rows', true)],
  ['.vyn:ShowRow', hide('rows', false)],
];

/**
 * These are bare `run` functions, so that the dialog commands can call them once a size is known.
 */
export const setWidth = setSize('columns', 'ColumnWidth', 'Column');
export const setHeight = setSize('rows', 'RowHeight', 'Row');

/** Does the same to each stretch of columns or rows that is selected, from the last to the first. */
export function changeSelected(
  session: SheetSession,
  view: SheetView,
  axis: AxisName,
  change: (editor: Editor, sheet: Sheet, span: Span) => void,
): void {
  // The edit has to be over before columns or rows move under it.
  endEdit(session, view);
  const sheet = session.sheetOf(view);
  // Going backwards keeps the indexes of the spans still to come valid. With A and C selected,
  // inserting before A first would move C from index 2 to 3.
  const spans = selectedSpans(session, view, axis).toReversed();
  // One edit around all spans makes them one step to undo.
  session.edit(view, (editor) => {
    for (const span of spans) change(editor, sheet, span);
  });
}

/** Those without a size are hidden. Whoever gives one to a hidden column wants to see it. */
export function resize(
  editor: Editor,
  sheet: Sheet,
  axis: AxisName,
  { first, last }: Span,
  size: number,
): void {
  // Anything that rounds to 0 or less hides. The stored size is then left alone, so showing the
  // column again brings its old width back.
  const twips = Math.min(Math.round(size), largestSizeTwips);
  if (twips > 0) editor.setElements(sheet, axis, { first, last }, { sizes: twips });
  editor.setElements(sheet, axis, { first, last }, { hidden: twips <= 0 });
}

/** Sizes come in hundredths of a millimetre, and the column or row counts from 1. */
function setSize(axis: AxisName, sizeName: string, indexName: string): SheetCommand['run'] {
  return (session, view, command: OfficeCommand) => {
    // An inch has 2540 hundredths of a millimetre and 1440 twips, and 1440 / 2540 is 72 / 127. So
    // 1270 becomes 720.
    const size = (command.numberOf(sizeName) * 72) / 127;
    const index = command.numberOf(indexName) - 1;
    const { count } = session.sheetOf(view).properties[axis];
    // Without an index the size is for the selection. With one, just that column or row changes
    // and a running edit goes on; an index that is broken or off the sheet is ignored.
    if (!command.has(indexName))
      changeSelected(session, view, axis, (editor, sheet, span) => resize(editor, sheet, axis, span, size));
    else if (Number.isInteger(index) && index >= 0 && index < count)
      session.edit(view, (editor) =>
        resize(editor, session.sheetOf(view), axis, { first: index, last: index }, size),
      );
  };
}

/** As large as the texts need. */
function fit(axis: AxisName, fitElements: typeof fitRows): SheetCommand {
  return {
    run: (session, view) =>
      changeSelected(session, view, axis, (editor, sheet, span) =>
        fitElements(editor, session.document, sheet, span),
      ),
  };
}

/** As many as are selected. No text or comment can be pushed off the sheet; cells that only look different can. */
function insert(axis: AxisName, side: 'before' | 'after'): SheetCommand {
  // With 1,048,576 rows and one wanted, index 1,048,575 is the first to be lost, so a text in the
  // last row already forbids it. The spans are added up, because all of them push towards the end.
  const hasRoom = (session: SheetSession, view: SheetView): boolean => {
    const { writtenRange, cells, properties } = session.sheetOf(view);
    const wanted = selectedSpans(session, view, axis).reduce((sum, span) => sum + countOf(span), 0);
    const firstLost = properties[axis].count - wanted;
    const name = nameAlong[axis];
    return (
      writtenRange.end[name] < firstLost &&
      [...cells.commented].every((key) => placeOf(key)[name] < firstLost)
    );
  };
  return {
    run: (session, view) => {
      // A command can arrive while its button is disabled, so the check is repeated here.
      if (!hasRoom(session, view)) return;
      changeSelected(session, view, axis, (editor, sheet, span) => {
        const count = countOf(span);
        // For columns 1 to 2, inserting before puts the new ones at 1 to 2 and takes the look from
        // 3, where the old column 1 now is. Inserting after puts them at 3 to 4 and takes the look
        // from 2, which has not moved.
        const at = side === 'before' ? span.first : span.last + 1;
        editor.insertElements(sheet, axis, at, count);
        copyLook(editor, sheet, axis, side === 'before' ? at + count : span.last, {
          first: at,
          last: at + count - 1,
        });
      });
    },
    state: (session, view) => enabledIf(hasRoom(session, view)),
  };
}

/** What is new in a table looks like the rest of it. Borders stay where they were drawn. */
function copyLook(editor: Editor, sheet: Sheet, axis: AxisName, from: number, to: Span): void {
  const name = nameAlong[axis];
  const { start, end } = sheet.usedRange;
  // Narrows the used range to the one line whose look is copied, so cells beyond the table are not
  // visited.
  const line = { start: { ...start, [name]: from }, end: { ...end, [name]: from } };
  const cells = [...sheet.cellsIn(line)].filter(([, { format }]) => Object.keys(format).length > 0);
  if (cells.length * countOf(to) > mostCopiedLooks) return;
  const copies: [Place, CellContent][] = [];
  for (let at = to.first; at <= to.last; at += 1)
    for (const [place, { format }] of cells)
      copies.push([
        { ...place, [name]: at },
        { input: '', format: { ...format, ...noBorders } },
      ]);
  editor.setCells(sheet, copies);
}

function remove(axis: AxisName): SheetCommand {
  return {
    run: (session, view) =>
      changeSelected(session, view, axis, (editor, sheet, { first, last }) => {
        // Filtered rows are kept. If rows 0 to 9 are selected and 3 to 5 are filtered out, 6 to 9
        // go first and then 0 to 2, again backwards so that the indexes hold.
        for (const { value, start, end } of sheet.properties[axis].filtered.between(first, last).toReversed())
          if (!value) editor.removeElements(sheet, axis, start, end - start + 1);
      }),
    state: (session, view) => enabledIf(!isAllSelected(session, view, axis)),
  };
}

function hide(axis: AxisName, isHidden: boolean): SheetCommand {
  return {
    run: (session, view) =>
      changeSelected(session, view, axis, (editor, sheet, { first, last }) =>
        editor.setElements(sheet, axis, { first, last }, { hidden: isHidden }),
      ),
    state: (session, view) => {
      const { hidden } = session.sheetOf(view).properties[axis];
      // There must be something to change: hiding needs a visible one among the selected, showing
      // needs a hidden one.
      const isThere = selectedSpans(session, view, axis).some(({ first, last }) =>
        hidden.between(first, last).some(({ value }) => value !== isHidden),
      );
      // Nobody finds a way back to a sheet of which nothing can be seen.
      return enabledIf(isThere && !(isHidden && isAllSelected(session, view, axis)));
    },
  };
}

function isAllSelected(session: SheetSession, view: SheetView, axis: AxisName): boolean {
  const { count } = session.sheetOf(view).properties[axis];
  // True only if a single span is as long as the axis; several spans are not added up.
  return selectedSpans(session, view, axis).some((span) => countOf(span) === count);
}
