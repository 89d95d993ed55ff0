import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import { findPart, isSameList, type PartNames } from './find-part';

/** Call this when parts have come, gone or moved: what we have painted of each stays its own. */
export function renumberTiles(
  { tileRequests }: CanvasTileLayer,
  before: PartNames,
  now: PartNames,
  toldPart?: number,
): void {
  // While a document opens, its first tiles can be there before the names of its parts.
  if (before.length === 0 || isSameList(before, now)) return;
  // Sheets may get other names.
  const isRenamed = (part: number): boolean => before.length === now.length && !before.includes(now[part]!);
  const parts = before.map(
    (_name, part) => findPart(part, before, now, toldPart) ?? (isRenamed(part) ? part : undefined),
  );
  tileRequests.renumberParts((part) => parts[part]);
}
