/*
 * Copies, cuts and pastes cells, or letters while a cell is open for writing. Copied cells go to
 * the view's clipboard as a small sheet file. Pasting prefers that file, because it still has the
 * formulas, and otherwise takes a picture, HTML or plain text. Whatever goes into cells ends in
 * `putCells`, which repeats or crops the block, writes it in one edit and selects it. The last of
 * the selected ranges is the one that counts, for copying as for pasting.
 */
import type { StoredComment } from '../shared/comments';
import { pasteCopiedPicture } from '../shared/uploads';
import { selectedIn, typeInCell } from './cell-editing';
import { writeCellsAsHtml, writeCellsAsText } from './cells-html';
import type { CellContent } from './model/cell';
import { readInput } from './model/cell-text';
import { copyFormula } from './model/formulas/references';
import {
  cellCountOf,
  keyOf,
  nameOf,
  type Place,
  placesIn,
  type Range,
  rangeOf,
  readRange,
} from './model/places';
import { Sheet } from './model/sheet';
import { readSheetFile, writeSheetFile } from './model/sheet-file';
import { type PastedCells, readPastedHtmlCells, readPastedText } from './pasted-cells';
import { copySelectedPicture, deletePicture } from './pictures';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** Nobody copies more than this by accident. */
const mostCopiedCells = 200_000;
/** A file with only the copied cells, on a sheet that is called like their range. Formulas of cut cells stay as they are. */
const cellsType = 'application/x-sheet-cells';
/**
 * Kept apart from copied cells because pasting treats the two differently: formulas stay as
 * written, and comments may come along.
 */
const cutCellsType = 'application/x-cut-sheet-cells';

/** What is selected, as far as there is something; undefined when that is nothing, or too much. */
export function copiedRange(session: SheetSession, view: SheetView): Range | undefined {
  const sheet = session.sheetOf(view);
  const { start, end } = view.selectionOn(sheet).ranges.at(-1)!;
  const used = sheet.usedRange.end;
  // Only the end is cut back to the used cells: with five rows in use, a whole column A becomes
  // A1:A5. A selection that begins behind them gets an end before its start, which counts as
  // empty.
  const last = { column: Math.min(end.column, used.column), row: Math.min(end.row, used.row) };
  const range = { start, end: last };
  const isEmpty = last.column < start.column || last.row < start.row;
  return isEmpty || cellCountOf(range) > mostCopiedCells ? undefined : range;
}

export function selectedCellsAsText(session: SheetSession, view: SheetView): string {
  // While a cell is open, this gives the selected letters of its text, and an empty text if there
  // are none.
  if (view.edit) return view.edit.text.slice(...selectedIn(view.edit));
  const range = copiedRange(session, view);
  return range ? writeCellsAsText(session.document, session.sheetOf(view), range) : '';
}

export function selectedCellsAsHtml(session: SheetSession, view: SheetView): string | undefined {
  const range = view.edit ? undefined : copiedRange(session, view);
  return range && writeCellsAsHtml(session.document, session.sheetOf(view), range);
}

export function copyCells(session: SheetSession, view: SheetView, type = cellsType): void {
  if (!view.edit && copySelectedPicture(session, view)) return;
  session.copy(view);
  const range = view.edit ? undefined : copiedRange(session, view);
  if (!range) return;
  // Cells without a text have left what was copied before.
  for (const old of [cellsType, cutCellsType]) view.clipboard.delete(old);
  // Filtered rows are left out and the rows behind them move up. With row 2 of 1 to 4 hidden, row
  // 3 is stored as row 2, and its =A3 as =A2. Pasting reckons from the stored row, so the formula
  // ends up as if it had come straight from row 3.
  const copied = Sheet.named('Copied');
  const sheet = session.sheetOf(view);
  let next = range.start.row;
  for (let { row } = range.start; row <= range.end.row; row += 1) {
    if (sheet.isFiltered(row)) continue;
    const line = { start: { ...range.start, row }, end: { ...range.end, row } };
    for (const [place, cell] of sheet.cellsIn(line))
      copied.cells.set(keyOf({ ...place, row: next }), {
        ...cell,
        input: type === cutCellsType ? cell.input : copyFormula(cell.input, 0, next - row),
      });
    next += 1;
  }
  // `pasteCopied` reads the size of the block from this name, including empty cells at its edges.
  // `next` is already one row too far, hence the 1 less.
  copied.properties.name = `${nameOf(range.start)}:${nameOf({ ...range.end, row: next - 1 })}`;
  view.clipboard.set(type, Buffer.from(writeSheetFile([copied])));
}

export function cutCells(session: SheetSession, view: SheetView): void {
  // This has to come first, as the steps below remove what it reads.
  copyCells(session, view, cutCellsType);
  if (view.edit) {
    typeInCell(session, view, '');
    return;
  }
  if (deletePicture(session, view)) return;
  const sheet = session.sheetOf(view);
  // The same range that was copied, so a selection that was too large to copy is not emptied
  // either. Filtered rows did not come along and keep their cells.
  const range = copiedRange(session, view);
  if (range)
    session.edit(view, (editor) =>
      editor.setCells(
        sheet,
        [...sheet.cellsIn(range)]
          .filter(([{ row }]) => !sheet.isFiltered(row))
          .map(([place]) => [place, undefined]),
      ),
    );
}

/** What this page has copied last, here or in another document. */
export function pasteFromClipboard(session: SheetSession, view: SheetView): void {
  // In an open cell these files are passed over, and the plain text is typed there instead.
  for (const type of [cellsType, cutCellsType]) {
    const copied = view.clipboard.get(type);
    if (copied && !view.edit) {
      pasteCopied(session, view, copied.toString(), type === cutCellsType);
      return;
    }
  }
  // The words that come with a picture from a text are none.
  const find = (type: string): Buffer | undefined =>
    [...view.clipboard].find(([name, { length }]) => name.startsWith(type) && length > 0)?.[1];
  const html = find('text/html');
  const text = find('text/plain');
  // A picture comes before HTML, but only if there is no plain text with it. In an open cell, HTML
  // without plain text does nothing.
  if (!text && !view.edit && pasteCopiedPicture(session, view)) return;
  if (html && !view.edit) pasteContent(session, view, 'text/html', html);
  else if (text) pasteContent(session, view, 'text/plain', text);
}

/**
 * Passes over the sheet file and the HTML, so that cells arrive without their formulas and looks.
 */
export function pasteAsText(session: SheetSession, view: SheetView): void {
  const text = [...view.clipboard].find(([name]) => name.startsWith('text/plain'))?.[1];
  if (text) pasteContent(session, view, 'text/plain', text);
}

/** Content from another program. */
export function pasteContent(session: SheetSession, view: SheetView, type: string, content: Buffer): void {
  const isHtml = type.startsWith('text/html');
  if (view.permission !== 'edit' || (!isHtml && !type.startsWith('text/plain'))) return;
  const cells = isHtml ? readPastedHtmlCells(content.toString()) : readPastedText(content.toString());
  if (view.edit) {
    // An open cell takes everything as one text, with tabs and line breaks in it. Line ends become
    // a single \n, since the caret and the lines of a cell are reckoned by that.
    const text = isHtml
      ? cells.map((row) => row.map((cell) => cell?.input ?? '').join('\t')).join('\n')
      : content.toString().replaceAll(/\r\n?/g, '\n');
    typeInCell(session, view, text);
    return;
  }
  const sheet = session.sheetOf(view);
  // The rest of the cell, such as its comment, stays.
  putCells(session, view, cells, ({ input, format }, _from, to) => {
    // Plain text takes the looks of the cells that it comes into.
    const looks = isHtml ? format : (sheet.cellAt(to)?.format ?? {});
    // A number format that is already there wins. Only without one does the input itself suggest a
    // format, and the looks still go over that.
    const own = looks.number === undefined ? readInput(input, looks).format : undefined;
    return { ...sheet.cellAt(to), input, format: { ...own, ...looks } };
  });
}

function pasteCopied(session: SheetSession, view: SheetView, file: string, isCut: boolean): void {
  const [copied] = readSheetFile(file);
  const range = readRange(copied?.name ?? '');
  // Without a readable range as its name, the file has no known size, and nothing is pasted.
  if (!copied || !range || cellCountOf(range) > mostCopiedCells) return;
  const cells: PastedCells = [];
  for (let { row } = range.start; row <= range.end.row; row += 1) {
    const line: PastedCells[number] = [];
    // Goes through every place of the range, as empty cells must be in the block too: they empty
    // the cells they are pasted onto.
    for (let { column } = range.start; column <= range.end.column; column += 1)
      line.push(copied.cellAt({ column, row }));
    cells.push(line);
  }
  const sheet = session.sheetOf(view);
  putCells(session, view, cells, (cell, from, to) => {
    // How far this very cell has moved, so that each repetition in a larger selection gets its own
    // formulas. From B1 to C3 that is one column and two rows.
    const columns = to.column - range.start.column - from.column;
    const rows = to.row - range.start.row - from.row;
    const { comment } = sheet.cellAt(to) ?? {};
    // A copy leaves the comment that is already at the target. A cut brings its own, unless that
    // one still stands somewhere in the document.
    return isCut
      ? { ...cell, comment: cell.comment && isGone(session, cell.comment) ? cell.comment : comment }
      : { ...cell, comment, input: copyFormula(cell.input, columns, rows) };
  });
}

/** One can paste twice, or undo the cut before. */
function isGone({ document }: SheetSession, { id }: StoredComment): boolean {
  return !document.commentedCells.some(({ comment }) => comment.id === id);
}

/** From the selection's first cell on. A selection that they fit into several times is filled with them. */
function putCells(
  session: SheetSession,
  view: SheetView,
  cells: PastedCells,
  adapt: (cell: CellContent, from: Place, to: Place) => CellContent,
): void {
  const sheet = session.sheetOf(view);
  const { start, end } = view.selectionOn(sheet).ranges.at(-1)!;
  const height = cells.length;
  const width = cells.reduce((most, row) => Math.max(most, row.length), 0);
  // Nothing was read. Going on would divide by zero below.
  if (width === 0) return;
  const { columns, rows } = sheet.properties;
  const selected = { columns: end.column - start.column + 1, rows: end.row - start.row + 1 };
  // Who has selected a whole row or column means it, and not all the room that there is beside the cells.
  if (selected.columns === columns.count) selected.columns = width;
  if (selected.rows === rows.count) selected.rows = height;
  // One cell fits four times into B2:C3. A block two columns wide does not fit evenly into three,
  // so it is pasted once, whatever the size of the selection.
  const fits =
    selected.columns % width === 0 &&
    selected.rows % height === 0 &&
    selected.columns * selected.rows <= mostCopiedCells;
  // Places count from 0, so the last one is the count less 1. What would go beyond the edge of the
  // sheet is dropped.
  const last = {
    column: Math.min(columns.count, start.column + (fits ? selected.columns : width)) - 1,
    row: Math.min(rows.count, start.row + (fits ? selected.rows : height)) - 1,
  };
  const target = rangeOf(start, last);
  // All new cells are worked out before the edit begins, so `adapt` sees the target as it was.
  // Short rows and gaps give undefined, which empties the cell.
  const changes = Array.from(placesIn(target), (to): [Place, CellContent | undefined] => {
    const from = { column: (to.column - start.column) % width, row: (to.row - start.row) % height };
    const cell = cells[from.row]?.[from.column];
    return [to, cell && adapt(cell, from, to)];
  });
  session.edit(view, (editor) => editor.setCells(sheet, changes));
  session.select(view, target);
}
