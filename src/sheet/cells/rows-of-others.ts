import type { Bounds } from '../../base/geometry';
import { reactionMs } from '../../channel/aims';
import { isEdit, isUndo } from '../../channel/message-kinds';
import { tellAstray } from '../../channel/notices';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';
import { keepPicture, type SeenTexts } from './seen-texts';

const pauseMs = 50;
/** A picture that takes longer may never come. */
const latestCheckMs = 2000;

/** One at a time, as a busy colleague changes something all the time. */
const checks = new WeakMap<SheetLayer, { toldMs: number }>();

/** Others have painted several rows anew. Perhaps they have sorted: the core does not tell, but the picture shows it. */
export function watchRows(layer: SheetLayer, { min, max }: Bounds): void {
  const { map, sheetGeometry: geometry, cells, isWriting, selectedPart, tileRequests } = layer;
  if (map.isAlone || !geometry) return;
  const { twips: cell } = cells.cursor;
  const [first, last] = [min, max.subtract([1, 1])].map((place) =>
    geometry.getCellFromPos(place, 'tiletwips'),
  );
  const { x: width, y: height } = last!.subtract(first!);
  if (width === 0 || height === 0) return;
  map.fire('rowschanged');
  // What one types is painted over the cells beside and below.
  const isOwn = isWriting && height < 3 && min.x >= cell.min.x && min.y >= cell.min.y;
  if (isOwn || min.y >= cell.max.y || max.y <= cell.min.y) return;
  const check = checks.get(layer);
  if (check) {
    check.toldMs = Date.now();
    return;
  }
  const news = { toldMs: Date.now() };
  checks.set(layer, news);
  const readBefore = keepPicture(layer);
  const haveSorted = (): boolean =>
    layer.selectedPart === selectedPart && isSorted(readBefore(), keepPicture(layer)());
  const isPainted = (): boolean => tileRequests.isComplete && Date.now() > news.toldMs + pauseMs;
  void tellIfSorted(map, isWriting, { isPainted, haveSorted }).finally(() => checks.delete(layer));
}

interface Picture {
  isPainted: () => boolean;
  haveSorted: () => boolean;
}

/** What one does to a cell before one can see that its row has another place has come to somebody else's. */
export async function tellIfSorted(map: DocumentMap, isWriting: boolean, picture: Picture): Promise<void> {
  const { delivery } = app.socket!;
  const { sentCount } = delivery;
  const endMs = Date.now() + latestCheckMs;
  let isMeant = isWriting || delivery.uncertainActions.some(isEdit);
  let isOwn = false;
  const wait = async (ms: number): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, ms));
    isMeant ||= delivery.sentCount > sentCount && delivery.hasJustDone(isEdit);
    isOwn ||= delivery.hasJustDone(maySort);
  };
  do await wait(pauseMs);
  while (!picture.isPainted() && Date.now() < endMs);
  await wait(reactionMs);
  if (isMeant && !isOwn && picture.haveSorted()) tellAstray(map);
}

function maySort(action: string): boolean {
  return isUndo(action) || /Sort|^dialogevent /.test(action);
}

/** Some texts have gone up, and others down. When others put rows in or take some out, all go the same way. */
export function isSorted(before: SeenTexts, now: SeenTexts): boolean {
  const rowsBefore = singleTexts(before);
  const ways = [...singleTexts(now)].map(([look, row]) => Math.sign(row - rowsBefore.get(look)!));
  return ways.includes(1) && ways.includes(-1);
}

/** The rows of those that are there only once. */
function singleTexts(texts: SeenTexts): Map<number, number> {
  const counts = new Map<number, number>();
  for (const { look } of texts) counts.set(look, (counts.get(look) ?? 0) + 1);
  return new Map(texts.filter(({ look }) => counts.get(look) === 1).map(({ look, row }) => [look, row]));
}
