import type { DocumentMap } from '../map/map';

/** Most connections are back by then, and nobody needs to see that they were gone. */
export const longestMomentMs = 2000;

/**
 * For whoever wants something that the document does not get while it is away. With `isAside`, as for a copy of the file, the user
 * goes on typing where they were.
 */
export function remindOfOutage(map: DocumentMap, { isAside = false } = {}): void {
  map.fire('outagereminder', { isAside });
}
