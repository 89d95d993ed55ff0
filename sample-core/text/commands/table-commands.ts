/*
 * Inserts tables, adds and removes their rows and columns, selects their parts and moves the caret
 * between cells. A table is plain text here: each cell starts with a line break whose format holds
 * the number of columns and whether a cell or a whole table begins. Most commands go through
 * inTable, which finds the table at the caret and hands it on. The work then takes offsets from
 * the layout and changes text and formats through the session, so marks are set before the text
 * moves, and several places are changed from the last to the first.
 */
import { Key, type PressedKey } from '../../protocol/keys';
import { type ParagraphFormat, tableFormatOf } from '../../shared/format';
import { enabledIf } from '../../shared/news';
import { StyledText } from '../../shared/styled-text';
import { TableDialog } from '../dialogs/table-dialog';
import { type TablePlace, tableAt, textOf } from '../layout/tables';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';

/**
 * A larger new table is cut down to this, while insertColumn does nothing once it is reached.
 */
export const mostColumns = 12;
export const mostRows = 200;

/** Of a new table. */
export interface TableSize {
  columns: number;
  rows: number;
  hasHeading?: boolean;
}

type WorkOnTable = (session: TextSession, view: TextView, table: TablePlace) => void;

export const tableCommands: CommandEntry[] = aboutFormats([
  [
    '.vyn:InsertTable',
    {
      run: (session, view, command) => {
        const size = { columns: command.numberOf('Columns'), rows: command.numberOf('Rows') };
        // Without a number of columns the dialog asks for the size and comes back to the same
        // insertTable.
        if (size.columns > 0) insertTable(session, view, size);
        else new TableDialog({ insertTable: (size) => insertTable(session, view, size) }, view).open();
      },
      state: (_looks, session, view) => enabledIf(!session.layout.isInTable(view.caret.offset)),
    },
  ],
  ['.vyn:InsertRowsBefore', inTable((...place) => insertRow(...place, 0))],
  ['.vyn:InsertRowsAfter', inTable((...place) => insertRow(...place, 1))],
  ['.vyn:InsertColumnsBefore', inTable((...place) => insertColumn(...place, 0))],
  ['.vyn:InsertColumnsAfter', inTable((...place) => insertColumn(...place, 1))],
  ['.vyn:DeleteRows', inTable(deleteRow)],
  ['.vyn:DeleteColumns', inTable(deleteColumn)],
  ['.vyn:DeleteTable', inTable(deleteTable)],
  [
    '.vyn:EntireCell',
    inTable((...place) => select(...place, ({ rows, row, column }) => [rows[row]!.cells[column]!])),
  ],
  ['.vyn:EntireRow', inTable((...place) => select(...place, ({ rows, row }) => [rows[row]!]))],
  ['.vyn:SelectTable', inTable((...place) => select(...place, ({ rows }) => rows))],
]);

/**
 * Stays a function declaration, since tableCommands calls it while the module loads. The table is
 * looked up at each run, and all changes of one command are made within one inOneGo.
 */
function inTable(work: WorkOnTable): TextCommand {
  return {
    run: (session, view) => {
      const table = tableAt(session.layout, view.caret.offset);
      if (table) session.inOneGo(view, () => work(session, view, table));
    },
    state: (_looks, session, view) => enabledIf(session.layout.isInTable(view.caret.offset)),
  };
}

/** Puts a table behind the paragraph of the caret, or above it when it is empty. */
export function insertTable(session: TextSession, view: TextView, size: TableSize): void {
  const { layout } = session;
  const index = layout.paragraphIndexOf(view.caret.offset);
  const isTable = (other: number): boolean => layout.rowOf(other) !== undefined;
  if (!session.canFormat(view) || isTable(index)) return;

  const { start, text } = layout.paragraphAt(view.caret.offset);
  // There is always a paragraph between two tables, so that one can write there.
  const isAbove = text === '' && index > 0 && !isTable(index - 1);
  // The line break before a paragraph belongs to it. At start - 1 the table comes before that
  // break, so the empty paragraph stays below the table. With "ab", a break and an empty paragraph
  // at 3, the table goes in at 2.
  const place = isAbove ? start - 1 : start + text.length;
  // Above an empty paragraph no end is needed, because that paragraph itself follows the table.
  const needsEnd = !isAbove && (index + 1 === layout.paragraphs.length || isTable(index + 1));
  const table = createTable(size);
  session.replace(view, place, place, needsEnd ? table.plus(StyledText.of('\n')) : table);
  // Just behind the first line break, which is the start of the first cell.
  session.moveCaret(view, { offset: place + 1 });
}

/** The next cell, or the one before. Behind the last one begins a new row. False outside of tables. */
function goToCell(session: TextSession, view: TextView, step: -1 | 1): boolean {
  const table = tableAt(session.layout, view.caret.offset);
  if (!table) return false;
  const { rows, row, column } = table;
  const cells = rows.flatMap((line) => line.cells);
  // Compares objects, so the cell must come from the same table as the flat list.
  const current = cells.indexOf(rows[row]!.cells[column]!);
  const next = cells[current + step];
  if (next) {
    const { start, end } = textOf(session.layout, next);
    // The text of the cell is selected, so that typing replaces it.
    session.moveCaret(view, { anchor: start, offset: end });
  } else if (step > 0) insertRow(session, view, table, 1);
  return true;
}

/** Tab goes from cell to cell. False for all other keys. */
export function pressInTable(session: TextSession, view: TextView, key: PressedKey): boolean {
  // With Control, Tab is left to others. In the first cell, Shift+Tab moves nothing but still
  // counts as handled.
  return key.code === Key.tab && !key.withControl && goToCell(session, view, key.withShift ? -1 : 1);
}

/** With empty cells. */
export function createTable(size: TableSize): StyledText {
  // Sizes are rounded down and kept in range: 2.7 columns give 2, 0 gives 1, and 20 gives 12.
  const columns = limit(size.columns, mostColumns);
  const rows = Array.from({ length: limit(size.rows, mostRows) }, (_row, row) =>
    createRow(columns, row === 0, row === 0 && size.hasHeading),
  );
  return StyledText.join(rows);
}

/**
 * Only the first cell of the first row begins a table. A second such mark further down would split
 * it in two.
 */
function createRow(columns: number, beginsTable = false, isHeading = false): StyledText {
  const cells = Array.from({ length: columns }, (_cell, cell) =>
    StyledText.of('\n', {
      columns,
      begins: beginsTable && cell === 0 ? 'table' : 'cell',
      bold: isHeading || undefined,
    }),
  );
  return StyledText.join(cells);
}

/**
 * The new row has as many cells as the caret's row and takes over their table formats, but not the
 * row height.
 */
function insertRow(session: TextSession, view: TextView, { rows, row }: TablePlace, side: 0 | 1): void {
  const { layout } = session;
  const line = rows[row]!;
  const { start, end } = textOf(layout, line);
  // Before the row means before the line break of its first cell, behind it means after the last
  // cell's text.
  const place = side === 0 ? start - 1 : end;
  const isFirst = side === 0 && line.beginsTable;
  const cells = line.cells.map(({ first }, cell) =>
    StyledText.of('\n', {
      ...tableFormatOf(layout.paragraphs[first]!.format),
      rowHeight: undefined,
      begins: isFirst && cell === 0 ? 'table' : 'cell',
    }),
  );
  // The new row takes over the mark of the table's beginning. This comes before the insertion, as
  // start is only right until then.
  if (isFirst) setBeginning(session, view, start, 'cell');
  session.replace(view, place, place, StyledText.join(cells));
  session.moveCaret(view, { offset: place + 1 });
}

function insertColumn(session: TextSession, view: TextView, { rows, column }: TablePlace, side: 0 | 1): void {
  const { layout } = session;
  // The first row speaks for the whole table. The limit is checked before anything is changed.
  const columns = columnsOf(session, rows[0]!.first) + 1;
  if (columns > mostColumns) return;
  // The new number goes to the cells already there, and the loop gives it to the new ones. Formats
  // move no text, so the offsets of the layout still hold in the loop.
  setColumns(session, view, rows, columns);
  // From the end on, since each new cell moves what is behind it.
  for (const { cells, beginsTable } of rows.toReversed()) {
    // A row with fewer cells gets its new one beside its last cell.
    const { start, end } = textOf(layout, cells[column] ?? cells.at(-1)!);
    // Only true in the table's first row, when the new cell becomes the very first one.
    const isFirst = side === 0 && column === 0 && beginsTable;
    if (isFirst) setBeginning(session, view, start, 'cell');
    const place = side === 0 ? start - 1 : end;
    // Taken from the first cell of the row. The width is left out, as the columns share the page
    // again.
    const cell = tableFormatOf(layout.paragraphs[cells[0]!.first]!.format);
    const begins = isFirst ? 'table' : 'cell';
    session.replace(
      view,
      place,
      place,
      StyledText.of('\n', { ...cell, cellWidth: undefined, columns, begins }),
    );
  }
}

function deleteRow(session: TextSession, view: TextView, table: TablePlace): void {
  const { rows, row } = table;
  // The last row takes the table with it, so below there is always another row to carry the mark
  // on.
  if (rows.length === 1) {
    deleteTable(session, view, table);
    return;
  }
  const { layout } = session;
  const { start, end } = textOf(layout, rows[row]!);
  // The mark would vanish with the first row, so the second one gets it while its offset still
  // holds.
  if (row === 0) setBeginning(session, view, textOf(layout, rows[1]!).start, 'table');
  // From the row's first line break on, otherwise an empty paragraph would be left.
  session.replaceExactly(view, start - 1, end, StyledText.of(''));
  session.moveCaret(view, { offset: start });
}

function deleteColumn(session: TextSession, view: TextView, table: TablePlace): void {
  const { rows, column } = table;
  const columns = columnsOf(session, rows[0]!.first);
  // Below this, each full row keeps at least one cell, which cells[1] needs when the first column
  // goes.
  if (columns === 1) {
    deleteTable(session, view, table);
    return;
  }
  const { layout } = session;
  setColumns(session, view, rows, columns - 1);
  // Last row first, so that each removal leaves the offsets of the rows above as they are.
  for (const { cells, beginsTable } of rows.toReversed()) {
    const cell = cells[column];
    if (!cell) continue;
    const { start, end } = textOf(layout, cell);
    if (column === 0 && beginsTable) setBeginning(session, view, textOf(layout, cells[1]!).start, 'table');
    session.replaceExactly(view, start - 1, end, StyledText.of(''));
  }
}

function deleteTable(session: TextSession, view: TextView, { rows }: TablePlace): void {
  const { layout } = session;
  const { start } = textOf(layout, rows[0]!);
  const { end } = textOf(layout, rows.at(-1)!);
  // A text always has a paragraph.
  const isAll = start === 0 && end === session.text.length;
  session.replaceExactly(view, start - 1, end, StyledText.of(isAll ? '\n' : ''));
}

/**
 * Reaches from the first part to the last, so partsOf must give at least one part, in text order.
 */
function select(
  session: TextSession,
  view: TextView,
  table: TablePlace,
  partsOf: (table: TablePlace) => { first: number; end: number }[],
): void {
  const parts = partsOf(table);
  const { start } = textOf(session.layout, parts[0]!);
  const { end } = textOf(session.layout, parts.at(-1)!);
  session.moveCaret(view, { anchor: start, offset: end, isAboutCells: true });
}

/**
 * A paragraph without a number of columns counts as one column.
 */
function columnsOf({ layout }: TextSession, paragraphIndex: number): number {
  return layout.paragraphs[paragraphIndex]?.format.columns ?? 1;
}

/** They share the width of the page again. */
function setColumns(session: TextSession, view: TextView, rows: TablePlace['rows'], columns: number): void {
  const { start } = textOf(session.layout, rows[0]!);
  const { end } = textOf(session.layout, rows.at(-1)!);
  // Clearing the widths drops what was set by dragging borders.
  session.formatParagraphs(view, { start, end }, () => ({ columns, cellWidth: undefined }));
}

/** Of the cell whose text begins there. */
function setBeginning(
  session: TextSession,
  view: TextView,
  start: number,
  begins: ParagraphFormat['begins'],
): void {
  // An empty range, meant for the one paragraph at start.
  session.formatParagraphs(view, { start, end: start }, () => ({ begins }));
}

function limit(count: number, highest: number): number {
  return Math.max(1, Math.min(Math.floor(count), highest));
}
