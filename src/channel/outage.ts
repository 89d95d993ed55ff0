import type { DocumentMap } from '../map/map';

/** Most connections are back by then, and nobody needs to see that they were gone. */
export const longestMomentMs = 2000;

/** For whoever wants something that the document does not get while it is away. */
export function remindOfOutage(map: DocumentMap): void {
  map.fire('outagereminder');
}
