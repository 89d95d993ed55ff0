/*
 * Tells a page where the borders of the table around the caret lie, and shifts one of them when
 * the page sends a command for it. Both ways start from the table that the layout finds at the
 * caret. A shift is first kept within limits, then written as cell widths or a row height into the
 * formats of the paragraphs in the cells. In the end the page is told again, whether or not
 * anything has moved.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import type { TableFormat } from '../../shared/format';
import { page, textBottom, textTop } from '../layout/page-size';
import { type TablePlace, tableAt, textOf } from '../layout/tables';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { aboutFormats, type CommandEntry } from './text-command';

/** Pages drag the borders of the table with the caret. */
export const tableBorderCommands: CommandEntry[] = aboutFormats([
  ['.vyn:TableChangeCurrentBorderPosition', { run: moveBorder }],
]);

const narrowest = 400;
const lowest = 300;

/** Tells where the borders of the table with the caret are. */
export function tellTable({ layout }: TextSession, view: TextView): void {
  const table = tableAt(layout, view.caret.offset);
  view.tell(
    'table',
    `tableselected: ${JSON.stringify(table ? describe(table) : {})}`,
    table ? undefined : '',
  );
}

/**
 * Columns come from the caret's row alone, rows from the whole table: its top and then the bottom
 * of each row.
 */
function describe({ rows, row }: TablePlace): object {
  const { top } = rows[0]!;
  const { edges } = rows[row]!;
  const heights = rows.map(({ bottom }) => bottom);
  return {
    columns: describeLines(edges, narrowest),
    rows: describeLines([top, ...heights], lowest),
  };
}

/** The first and the last one are the edges of the table. */
function describeLines(lines: number[], least: number): object {
  const [offset = 0] = lines;
  // Places count from the first line. Edges 1000, 3000 and 6000 become 0, 2000 and 5000, so the
  // one inner border stands at 2000 and may go from 400 to 4600.
  const places = lines.map((line) => Math.round(line - offset));
  return {
    left: '0',
    right: String(places.at(-1)),
    tableOffset: String(Math.round(offset)),
    entries: places.slice(1, -1).map((position, index) => ({
      position: String(position),
      min: String(places[index]! + least),
      max: String(places[index + 2]! - least),
    })),
  };
}

function moveBorder(session: TextSession, view: TextView, command: OfficeCommand): void {
  const table = tableAt(session.layout, view.caret.offset);
  if (!table) return;
  const type = command.textOf('BorderType');
  const index = command.numberOf('Index');
  // A distance from where the border is now, not a new place.
  const offset = Math.round(command.numberOf('Offset'));
  if (type.startsWith('column-')) moveColumnBorder(session, view, table, { type, index, offset });
  else if (type === 'row-middle' || type === 'row-right')
    moveRowBorder(session, view, table.rows[type === 'row-right' ? table.rows.length - 1 : index], offset);
  // The page has moved its marker already, and must hear also when nothing has come of it.
  view.repeat('table');
}

interface ColumnBorder {
  type: string;
  index: number;
  offset: number;
}

function moveColumnBorder(
  session: TextSession,
  view: TextView,
  { rows, row }: TablePlace,
  { type, index, offset }: ColumnBorder,
): void {
  const edges = [...rows[row]!.edges];
  // Edges include both outer ones, so inner border 0 is edge 1. An unknown type or an index beyond
  // the edges ends the work below.
  const moved = { 'column-left': 0, 'column-middle': index + 1, 'column-right': edges.length - 1 }[type];
  if (moved === undefined || edges[moved] === undefined) return;
  const least = moved === 0 ? 0 : edges[moved - 1]! + narrowest;
  // Without a next edge the limit comes out as the page width itself.
  const most = (edges[moved + 1] ?? page.width + narrowest) - narrowest;
  // With edges 1000, 3000 and 5000, moving the middle one by 1800 asks for 4800 but stops at 4600.
  edges[moved] = Math.round(Math.max(least, Math.min(edges[moved] + offset, most)));

  const columnsOfCells = rows.flatMap(({ cells }) => cells.map((_cell, column) => column));
  // Counts cells while the formats pass by. Only the first paragraph of a cell has begins, so
  // further paragraphs get the width of the same cell. This needs the paragraphs in text order.
  let cell = -1;
  formatTable(session, view, rows, ({ begins }) => {
    if (begins) cell += 1;
    const [left = 0, right = 0] = edges.slice(columnsOfCells[cell]);
    return {
      tableLeft: Math.round(edges[0]! - session.layout.margins.left) || undefined,
      cellWidth: Math.round(right - left),
    };
  });
}

function moveRowBorder(
  session: TextSession,
  view: TextView,
  row: TablePlace['rows'][number] | undefined,
  offset: number,
): void {
  if (!row) return;
  const highest = textBottom(0) - textTop(0);
  // A row is at most as high as the text area of the first page.
  const rowHeight = Math.round(Math.max(lowest, Math.min(row.bottom - row.top + offset, highest)));
  formatTable(session, view, [row], () => ({ rowHeight }));
}

function formatTable(
  session: TextSession,
  view: TextView,
  rows: TablePlace['rows'],
  change: (format: TableFormat) => TableFormat,
): void {
  const { start } = textOf(session.layout, rows[0]!);
  const { end } = textOf(session.layout, rows.at(-1)!);
  session.formatParagraphs(view, { start, end }, change);
}
