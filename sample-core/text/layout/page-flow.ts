import { cellPadding, cellWidthOf, page, pageAt, textBottom, textTop } from './page-size';
import type { Paragraph } from './paragraph';
import { styleOf } from './styles';

export interface TableRow {
  top: number;
  bottom: number;
  /** The paragraphs of each cell: the index of the first, and the one behind the last. */
  cells: { first: number; end: number }[];
  /** In the paragraphs of the text. */
  first: number;
  end: number;
  /** Whether it is the first one of its table. */
  beginsTable: boolean;
  /** Where its cells begin, and where the last one ends. */
  edges: number[];
  /** It is no lower than this, however little it holds. */
  leastHeight: number;
}

/** Where the paragraphs of a text stand on its pages. */
export interface PageFlow {
  /** Of the first line of each paragraph. */
  readonly tops: Float64Array;
  /** Of paragraphs that are not on one page alone: the lines with which they go on, and where. */
  readonly continuations: ReadonlyMap<number, { line: number; top: number }[]>;
  /** The rows of tables, by each paragraph in them. */
  readonly rows: ReadonlyMap<number, TableRow>;
  readonly pageCount: number;
}

export function flowOverPages(paragraphs: readonly Paragraph[]): PageFlow {
  return new Flow(paragraphs).run();
}

class Flow {
  private readonly tops: Float64Array;
  private readonly continuations = new Map<number, { line: number; top: number }[]>();
  private readonly rows = new Map<number, TableRow>();

  constructor(private readonly paragraphs: readonly Paragraph[]) {
    this.tops = new Float64Array(paragraphs.length);
  }

  run(): PageFlow {
    const { paragraphs, tops, continuations, rows } = this;
    let y = page.margin;
    let bottom = y;
    for (let index = 0; index < paragraphs.length;) {
      const { format } = paragraphs[index]!;
      // What is left of a table that somebody has undone is no cell any more.
      if (format.columns && format.begins) {
        const row = this.placeRow(index, y);
        index = row.end;
        y = bottom = row.bottom;
      } else {
        bottom = this.place(index, this.beginOf(index, y));
        y = bottom + this.spaceBelow(index);
        index += 1;
      }
    }
    return { tops, continuations, rows, pageCount: pageAt(bottom) + 1 };
  }

  /** Where a paragraph begins whose predecessor ends at `y`. */
  private beginOf(index: number, y: number): number {
    const { look, lines, height, format } = this.paragraphs[index]!;
    const pageIndex = pageAt(y);
    // No page begins with an empty space.
    if (y <= textTop(pageIndex)) return y;
    const begin = y + look.above;
    if (look.startsPage || begin + lines[0]!.height > textBottom(pageIndex)) return textTop(pageIndex + 1);
    const isNearEnd =
      begin + height + (this.paragraphs[index + 1]?.lines[0]?.height ?? 0) > textBottom(pageIndex);
    return isNearEnd && styleOf(format).keepsWithNext ? textTop(pageIndex + 1) : begin;
  }

  private spaceBelow(index: number): number {
    const { look } = this.paragraphs[index]!;
    const next = this.paragraphs[index + 1];
    const isInsideList = look.list !== 'none' && next !== undefined && next.look.list !== 'none';
    return isInsideList ? Math.min(look.below, closestItems) : look.below;
  }

  /** Places the lines one below the other, over as many pages as they need, and gives their bottom. */
  private place(index: number, begin: number): number {
    const { lines, height } = this.paragraphs[index]!;
    let pageIndex = pageAt(begin);
    this.tops[index] = begin;
    if (begin + height <= textBottom(pageIndex)) return begin + height;
    const continuations: { line: number; top: number }[] = [];
    let y = begin;
    for (const [line, { height: lineHeight }] of lines.entries()) {
      if (y + lineHeight > textBottom(pageIndex) && y > textTop(pageIndex)) {
        pageIndex += 1;
        y = textTop(pageIndex);
        if (line === 0) this.tops[index] = y;
        else continuations.push({ line, top: y });
      }
      y += lineHeight;
    }
    if (continuations.length > 0) this.continuations.set(index, continuations);
    return y;
  }

  private placeRow(first: number, y: number): TableRow {
    const row = this.collectRow(first);
    const height = Math.max(row.leastHeight, ...row.cells.map((cell) => this.heightOfCell(cell)));
    // A row that fits on a page is not torn apart.
    const fitsNowhere = height > textBottom(0) - textTop(0);
    row.top = y + height <= textBottom(pageAt(y)) || fitsNowhere ? y : textTop(pageAt(y) + 1);
    row.bottom = row.top;
    for (const { first: start, end } of row.cells) {
      let bottom = row.top + cellPadding.y;
      for (let index = start; index < end; index += 1) {
        bottom = this.place(index, bottom);
        this.rows.set(index, row);
      }
      row.bottom = Math.max(row.bottom, bottom + cellPadding.y);
    }
    // The rest of a row that goes on over several pages needs no room.
    if (!fitsNowhere) row.bottom = Math.max(row.bottom, row.top + row.leastHeight);
    return row;
  }

  private heightOfCell({ first, end }: { first: number; end: number }): number {
    const paragraphs = this.paragraphs.slice(first, end);
    return paragraphs.reduce((sum, { height }) => sum + height, 2 * cellPadding.y);
  }

  private collectRow(first: number): TableRow {
    const { format, margins } = this.paragraphs[first]!;
    const cells: TableRow['cells'] = [];
    let end = first;
    for (; ; end += 1) {
      const paragraph = this.paragraphs[end]?.format;
      if (paragraph?.columns !== format.columns) break;
      if (end > first && paragraph?.begins === 'table') break;
      if (end > first && !paragraph?.begins) cells.at(-1)!.end = end + 1;
      else if (cells.length < format.columns!) cells.push({ first: end, end: end + 1 });
      else break;
    }
    const beginsTable = format.begins === 'table';
    const edges = [margins.left + (format.tableLeft ?? 0)];
    for (const cell of cells)
      edges.push(edges.at(-1)! + cellWidthOf(this.paragraphs[cell.first]!.format, margins));
    return { top: 0, bottom: 0, cells, first, end, beginsTable, edges, leastHeight: format.rowHeight ?? 0 };
  }
}

const closestItems = 40;
