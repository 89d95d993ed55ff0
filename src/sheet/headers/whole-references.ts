import { untilTold } from '../../channel/answers';
import type { SheetLayer } from '../sheet-layer';

/** Columns or rows from one to another, in any order. */
interface WholeEntries {
  isColumn: boolean;
  from: number;
  to: number;
}

/** The user writes a formula, which may wait for cells. */
export function isWritingFormula({ isWriting, lastFormula, map }: SheetLayer): boolean {
  return isWriting && Boolean(lastFormula?.startsWith('=')) && !map.coreWindows.hasOpenedDialog();
}

/** One has just put something into the formula by a header, and may choose more. */
export function isPointingOn(): boolean {
  const { turns, delivery } = app.socket!;
  const last = turns.waiting.at(-1) ?? delivery.findLast(() => true);
  return String(last).startsWith('vyn .vyn:CurrentFormulaRange');
}

/**
 * Puts whole columns or rows into the formula that one writes. Only the core knows whether it takes any at the caret. So we click on one of
 * their cells, which goes into the formula or else ends it, and `select` is for who has ended it.
 */
export function pointAtWhole(
  layer: SheetLayer,
  entries: WholeEntries,
  { isLonger, select }: { isLonger: boolean; select: () => void },
): void {
  const { turns } = app.socket!;
  void turns.take(async () => {
    if (!layer.isWriting) return select;
    turns.goAhead(() => {
      if (!isLonger) clickIn(layer, entries);
      tellRange(layer, entries);
    });
    // What one types next belongs behind it, or to what is selected then.
    if (!isLonger) await untilTold();
    return layer.isWriting ? undefined : select;
  });
}

/** For a double click: both clicks have pointed at the same, or the first one has ended the formula. */
export function unlessPointing(layer: SheetLayer, act: () => void): void {
  if (!isWritingFormula(layer)) act();
  else void app.socket!.turns.take(async () => (layer.isWriting ? undefined : act));
}

/** In sight, and not in the row of the formula, which may cover the cells behind its own. */
function clickIn(layer: SheetLayer, { isColumn, from }: WholeEntries): void {
  const geometry = layer.sheetGeometry!;
  const { min, max } = layer.cells.view.scrolledPane;
  const first = geometry.getCellFromPos(min.add([1, 1]), 'corepixels');
  const last = geometry.getCellFromPos(max.subtract([1, 1]), 'corepixels');
  const { y: ownRow } = layer.cells.cursor.cell;
  const otherRow = first.y < ownRow ? first.y : last.y;
  const column = isColumn ? Math.max(from, first.x) : first.x;
  const row = isColumn || from === ownRow ? otherRow : Math.max(from, first.y);
  const place = layer.corePixelsToTwips(geometry.getCellRect(column, row).getCenter());
  for (const type of ['buttondown', 'buttonup'] as const) layer.inputForwarding.postMouse(type, place);
  layer.map.focus();
}

function tellRange(layer: SheetLayer, { isColumn, from, to }: WholeEntries): void {
  const { columns, rows } = layer.sheetGeometry!;
  const [first, last] = [Math.min(from, to), Math.max(from, to)];
  if (isColumn) layer.sendReferenceRangeCommand(first, 0, last, rows.getMaxIndex());
  else layer.sendReferenceRangeCommand(0, first, columns.getMaxIndex(), last);
}
