import type { Bounds } from '../../base/geometry';
import type { SheetLayer } from '../sheet-layer';
import { keepPicture, type SeenCell } from './seen-texts';

const pauseMs = 50;
/** A picture that takes longer may never come. */
const longestPaintingMs = 2000;

/**
 * Others have painted several rows anew. Perhaps they have sorted, so that the row of the user's cell belongs to somebody else now: the
 * core does not tell, but the picture shows it.
 */
export function watchRows(layer: SheetLayer, { min, max }: Bounds): void {
  const { map, sheetGeometry: geometry, cells, isWriting, selectedPart, tileRequests } = layer;
  if (map.isAlone || !geometry) return;
  const { twips: cell } = cells.cursor;
  const [first, last] = [min, max.subtract([1, 1])].map((place) =>
    geometry.getCellFromPos(place, 'tiletwips'),
  );
  const { x: width, y: height } = last!.subtract(first!);
  // What one types is painted over the cells beside and below.
  const isOwn = isWriting && height < 3 && min.x >= cell.min.x && min.y >= cell.min.y;
  if (width === 0 || height === 0 || isOwn) return;
  const isHere = min.y < cell.max.y && max.y > cell.min.y;
  const readBefore = isHere ? keepPicture(layer) : () => [];
  const untilPainted = async (): Promise<void> => {
    const endMs = Date.now() + longestPaintingMs;
    do await new Promise((resolve) => setTimeout(resolve, pauseMs));
    while (!tileRequests.isComplete && Date.now() < endMs);
  };
  map.fire('rowschanged', {
    painted: untilPainted(),
    haveSorted: () => layer.selectedPart === selectedPart && isSorted(readBefore(), keepPicture(layer)()),
  });
}

/**
 * Some texts have gone up, and others down. When others put rows in or take some out, all go the same way.
 * In a table that goes on out of sight, few may still be there, and most of what one sees is new.
 */
export function isSorted(before: readonly SeenCell[], now: readonly SeenCell[]): boolean {
  const [textsBefore, textsNow] = [before, now].map((cells) =>
    cells.filter(({ look }) => look !== undefined),
  ) as [SeenCell[], SeenCell[]];
  const rowsBefore = singleTexts(textsBefore);
  const ways = [...singleTexts(textsNow)].map(([look, row]) => Math.sign(row - rowsBefore.get(look)!));
  if (ways.includes(1) && ways.includes(-1)) return true;
  const rows = new Set(before.map(({ row }) => row));
  const looks = new Set(textsBefore.map(({ look }) => look));
  const stillInSight = textsNow.filter(({ row }) => rows.has(row));
  const isNew = stillInSight.filter(({ look }) => !looks.has(look));
  const goesOn = textsBefore.some(({ row }) => row === Math.max(...rows));
  return goesOn && isNew.length > stillInSight.length / 2;
}

/** The rows of those that are there only once. */
function singleTexts(cells: readonly SeenCell[]): Map<number | undefined, number> {
  const counts = new Map<number | undefined, number>();
  for (const { look } of cells) counts.set(look, (counts.get(look) ?? 0) + 1);
  return new Map(cells.filter(({ look }) => counts.get(look) === 1).map(({ look, row }) => [look, row]));
}
