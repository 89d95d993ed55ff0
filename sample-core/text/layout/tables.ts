import type { Stretch } from '../../shared/search';
import type { TableRow } from './page-flow';
import type { TextLayout } from './text-layout';

/** The table that a place is in, with the row and the column of the place. */
export interface TablePlace {
  rows: TableRow[];
  row: number;
  column: number;
}

export function tableAt(layout: TextLayout, offset: number): TablePlace | undefined {
  const paragraph = layout.paragraphIndexOf(offset);
  const here = layout.rowOf(paragraph);
  if (!here) return undefined;
  const rows = [here];
  while (!rows[0]!.beginsTable) {
    const above = layout.rowOf(rows[0]!.first - 1);
    if (!above) break;
    rows.unshift(above);
  }
  for (let below = layout.rowOf(here.end); below && !below.beginsTable; below = layout.rowOf(below.end))
    rows.push(below);
  const column = here.cells.findIndex(({ end }) => paragraph < end);
  return { rows, row: rows.indexOf(here), column };
}

/** From the beginning of the first paragraph's text to the end of the last one's. */
export function textOf(layout: TextLayout, { first, end }: { first: number; end: number }): Stretch {
  const last = layout.paragraphs[end - 1];
  return { start: layout.startOf(first), end: layout.startOf(end - 1) + (last?.content.length ?? 0) };
}

/**
 * What can be removed from a stretch without tearing a table apart: cells lose their text, and only a table that is
 * selected as a whole goes away.
 */
export function removableIn(layout: TextLayout, start: number, end: number): Stretch[] {
  const stretches: Stretch[] = [];
  let from = start;
  const last = layout.paragraphIndexOf(end);
  for (let index = layout.paragraphIndexOf(start) + 1; index <= last; index += 1) {
    const row = layout.rowOf(index);
    const opening = layout.startOf(index) - 1;
    if (row?.beginsTable && row.first === index) {
      const { rows } = tableAt(layout, opening + 1)!;
      const behind = rows.at(-1)!.end;
      // Whoever selects it as a whole selects the end of the paragraph above, and something behind it.
      if (behind <= last) {
        index = behind;
        continue;
      }
    }
    const isFixed = layout.paragraphs[index]!.format.begins || (!row && layout.rowOf(index - 1));
    if (!isFixed) continue;
    stretches.push({ start: from, end: opening });
    from = opening + 1;
  }
  return [...stretches, { start: from, end }];
}
