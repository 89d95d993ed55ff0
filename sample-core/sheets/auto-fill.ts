import type { Rectangle } from '../shared/rectangle';
import { type CellContent, emptyCell } from './model/cell';
import { copyFormula } from './model/formulas/references';
import { isWithin, type Place, placesIn, type Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** Pages show their handle smaller than this, also on sharp displays. */
const cornerPixels = 10;

/** Where one grasps the selected cells to fill others, in tile twips. */
export function fillCornerOf(view: SheetView, sheet: Sheet): Rectangle {
  const area = view.areaOf(sheet, view.selectionOn(sheet).ranges.at(-1)!);
  const width = Math.min(area.width, Math.floor(cornerPixels * view.twipsPerPixel.x));
  const height = Math.min(area.height, Math.floor(cornerPixels * view.twipsPerPixel.y));
  return { x: area.x + area.width - width, y: area.y + area.height - height, width, height };
}

export function beginFill(view: SheetView, sheet: Sheet, x: number, y: number): boolean {
  const corner = fillCornerOf(view, sheet);
  const isInCorner =
    x >= corner.x && y >= corner.y && x < corner.x + corner.width && y < corner.y + corner.height;
  if (isInCorner && view.permission === 'edit')
    view.fill = { source: view.selectionOn(sheet).ranges.at(-1)!, target: undefined };
  return view.fill !== undefined;
}

/** The selection shows what is going to be filled. */
export function extendFill(session: SheetSession, view: SheetView, to: Place): void {
  const fill = view.fill!;
  const { cursor } = view.selectionOn(session.sheetOf(view));
  fill.target = stretch(fill.source, to);
  session.select(view, fill.target, cursor);
}

/** False for a press without a drag, which is a click like any other. */
export function endFill(session: SheetSession, view: SheetView): boolean {
  const { source, target } = view.fill!;
  view.fill = undefined;
  if (!target) return false;
  const sheet = session.sheetOf(view);
  session.edit(view, (editor) => {
    for (const place of placesIn(target))
      if (!isWithin(place, source) && !sheet.isFiltered(place.row))
        editor.setCell(sheet, place, { ...sheet.cellAt(place), ...filledCell(sheet, source, place) });
  });
  return true;
}

/** One fills along a row or a column, whichever way the pointer has gone further. */
function stretch({ start, end }: Range, to: Place): Range {
  const columns = Math.max(start.column - to.column, to.column - end.column);
  const rows = Math.max(start.row - to.row, to.row - end.row);
  const name = rows >= columns ? 'row' : 'column';
  return {
    start: { ...start, [name]: Math.min(start[name], to[name]) },
    end: { ...end, [name]: Math.max(end[name], to[name]) },
  };
}

function filledCell(sheet: Sheet, { start, end }: Range, place: Place): CellContent {
  const isAlongRow = place.column < start.column || place.column > end.column;
  const name = isAlongRow ? 'column' : 'row';
  const length = end[name] - start[name] + 1;
  const at = place[name] - start[name];
  const line = Array.from(
    { length },
    (_, i) => sheet.cellAt({ ...place, [name]: start[name] + i }) ?? emptyCell,
  );
  const from = ((at % length) + length) % length;
  const { input, format } = line[from]!;
  if (!input.startsWith('=')) {
    const next = continueNumbers(
      line.map((cell) => cell.input),
      at,
    );
    return { input: next ?? input, format };
  }
  const distance = at - from;
  return { input: copyFormula(input, isAlongRow ? distance : 0, isAlongRow ? 0 : distance), format };
}

/** What stands so many cells behind the first number, if they grow in even steps. */
export function continueNumbers(inputs: readonly string[], at: number): string | undefined {
  const numbers = inputs.map((input) => (input ? Number(input) : NaN));
  const [first = NaN, second = first + 1] = numbers;
  const step = second - first;
  const isEven = numbers.every((number, i) => Math.abs(number - first - i * step) < 1e-9);
  return isEven ? String(Number((first + at * step).toPrecision(12))) : undefined;
}
