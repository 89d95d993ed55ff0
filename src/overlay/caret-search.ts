import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Actions } from '../channel/delivery';
import type { Map } from '../map/map';
import { leaveSelection, moveCaretRight, placeCaret, readNearbyText, untilAnswered } from './nearby-text';
import { countArrived, countArrivedAround, isTyping, lengthBehind, lengthToRead } from './typed-history';

const longestWaitMs = 5000;

export interface Place {
  part: number;
  caret: LatLngBounds;
}

/** What we know from before the connection went. */
export interface LastSeen {
  actions: Actions;
  /** Where the caret was last, and where it was before the actions that may not have arrived. */
  place: Place | undefined;
  placeBefore: Place | undefined;
  /** How far a search came before the connection went again: it was reading at the caret, or had moved it. */
  searched?: 'here' | 'elsewhere';
}

/**
 * Finds out over a new connection what the core got over the last one, and puts the caret behind that. The answer is how
 * many of the uncertain actions have arrived; undefined when the caret may be anywhere. It never comes when the connection
 * is lost, which also aborts `signal`.
 */
export async function searchCaret(
  map: Map,
  last: LastSeen,
  signal: AbortSignal,
): Promise<number | undefined> {
  const { actions, searched } = last;
  if (!last.place || !(await isCaretTold(map, signal))) return undefined;
  const place = findPlace(map);
  if (!place || !map.isPermissionEdit() || !actions.uncertain.every(isTyping)) return undefined;
  const isSelected = !map._docLayer!._textCSelections.empty();
  if (searched === 'here' && isSelected) leaveSelection('before');
  else if (searched !== 'elsewhere') {
    if (isSame(last.placeBefore, place)) return 0;
    // The next letter would take the place of what the user has selected.
    if (isSelected) return undefined;
  }

  last.searched = 'here';
  const length = lengthToRead(actions);
  const text = searched === 'elsewhere' ? '' : await readNearbyText(map, 'before', length || 1);
  let count = countArrived(actions, text);
  // At the very beginning is who has just come, and not every core knows a page again that comes back.
  if (count === undefined && (length > 0 || text === '')) count = await searchLastPlace(map, last, length);
  // Whoever asks next where the caret is wants to hear where it has come to rest.
  await untilAnswered();
  return count;
}

/** False when the core does not tell where it is. What the user does must not wait for ever. */
async function isCaretTold(map: Map, signal: AbortSignal): Promise<boolean> {
  const told = new Promise<void>((resolve) => map.on('caretplaced', resolve, signal));
  const isTold = Promise.all([untilAnswered(), told]).then(() => true);
  const isTooLate = new Promise<false>((resolve) => setTimeout(() => resolve(false), longestWaitMs));
  return Promise.race([isTold, isTooLate]);
}

async function searchLastPlace(map: Map, last: LastSeen, length: number): Promise<number | undefined> {
  const { actions, place } = last;
  if (place?.part !== map._docLayer!._selectedPart) return undefined;
  last.searched = 'elsewhere';
  placeCaret(map, place.caret);
  if (length === 0) return undefined;
  const before = await readNearbyText(map, 'before', length);
  const behind = await readNearbyText(map, 'behind', lengthBehind(actions));
  const found = countArrivedAround(actions, before, behind);
  if (found) moveCaretRight(found.letters);
  return found?.count;
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ _docLayer: layer, _isCursorVisible }: Map): Place | undefined {
  const caret = layer?._visibleCursor;
  return caret && _isCursorVisible ? { caret, part: layer._selectedPart } : undefined;
}

function isSame(before: Place | undefined, { part, caret }: Place): boolean {
  return before?.part === part && before.caret.north === caret.north && before.caret.west === caret.west;
}
