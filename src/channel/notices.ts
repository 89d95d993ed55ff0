import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';

/** Most connections are back by then, and nobody needs to see that they were gone. */
export const longestMomentMs = 2000;

/**
 * For whoever wants something that the document does not get while it is away. With `isAside`, as for a copy of the file, the user
 * goes on typing where they were.
 */
export function remindOfOutage(map: DocumentMap, reminder: Partial<MapEvents['outagereminder']> = {}): void {
  map.fire('outagereminder', { isAside: false, ...reminder });
}

/** For what came to nothing while the document was there: others have moved or deleted what the user meant. */
export function tellMoved({ uiManager }: DocumentMap): void {
  uiManager.showSnackbar(_('What you clicked has moved, so nothing has changed.'));
}

/** For what was under way when others moved or deleted what it was meant for. */
export function tellAstray({ uiManager }: DocumentMap): void {
  uiManager.showSnackbar(
    _('What you were working on has moved or is gone, so something else may have changed.'),
  );
}

/** For what can't be offered, such as that something was deleted. */
export function tellLoss({ uiManager }: DocumentMap): void {
  uiManager.showSnackbar(_('The last steps before the document was away may be missing.'));
}
