import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Actions } from '../channel/delivery';
import type { Map } from '../map/map';
import {
  isAnswered,
  leaveSelection,
  moveCaretRight,
  placeCaret,
  readNearbyText,
  tooLate,
  untilAnswered,
} from './nearby-text';
import { countArrived, countArrivedAround, lengthsToRead } from './typed-history';
import { deletesBehind, isMove, isTyping } from './typed-text';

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
  const { uncertain } = last.actions;
  if (!last.place || !(await isCaretTold(map, signal))) return undefined;
  const place = findPlace(map);
  if (!place || !map.isPermissionEdit() || !uncertain.every((action) => isTyping(action) || isMove(action)))
    return undefined;
  // Whether the last moves have arrived does not matter: from where they began, they can be made again.
  const actions = { ...last.actions, uncertain: uncertain.slice(0, uncertain.findLastIndex(isTyping) + 1) };
  const hasMoved = actions.uncertain.length < uncertain.length;
  const isSelected = !map._docLayer!._textCSelections.empty();
  if (last.searched === 'here' && isSelected) leaveSelection('before');
  else if (last.searched !== 'elsewhere') {
    if (isSame(last.placeBefore, place)) {
      // What the Delete key takes away does not move the caret. Better one letter too many than one too few.
      if (uncertain.length > 0 && uncertain.every(deletesBehind)) return uncertain.length;
      // With moves in between, more text can stand around the same place.
      const isUntouched = !uncertain.some((action) => isMove(action) || deletesBehind(action));
      if (isUntouched || actions.uncertain.length === 0) return 0;
    }
    // The next letter would take the place of what the user has selected.
    if (isSelected && !hasMoved) return undefined;
  }

  const isPerhapsHere = !hasMoved && last.searched !== 'elsewhere';
  const found = isPerhapsHere ? await searchHere(map, last) : undefined;
  const count = found === undefined ? await searchLastPlace(map, last, actions) : found.count;
  // Whoever asks next where the caret is wants to hear where it has come to rest.
  await untilAnswered();
  return count;
}

/** False when the core does not tell where it is. */
async function isCaretTold(map: Map, signal: AbortSignal): Promise<boolean> {
  const told = new Promise<true>((resolve) => map.on('caretplaced', () => resolve(true), signal));
  return (await isAnswered()) && Promise.race([told, tooLate()]);
}

/** Undefined when it is worth looking elsewhere. */
async function searchHere(map: Map, last: LastSeen): Promise<{ count: number | undefined } | undefined> {
  last.searched = 'here';
  const lengths = lengthsToRead(last.actions);
  const before = await readNearbyText(map, 'before', lengths.before || 1);
  const behind = lengths.behind > 0 ? await readNearbyText(map, 'behind', lengths.behind) : '';
  const count = countArrived(last.actions, before, behind);
  const isNothingTyped = lengths.before + lengths.behind === 0;
  // At the very beginning is who has just come, and not every core knows a page again that comes back.
  return count !== undefined || (isNothingTyped && before !== '') ? { count } : undefined;
}

async function searchLastPlace(map: Map, last: LastSeen, actions: Actions): Promise<number | undefined> {
  const hasMoved = actions.uncertain.length < last.actions.uncertain.length;
  const place = (hasMoved && last.placeBefore) || last.place;
  if (place?.part !== map._docLayer!._selectedPart) return undefined;
  last.searched = 'elsewhere';
  placeCaret(map, place.caret);
  const lengths = lengthsToRead(actions);
  // Nothing was typed at this place, but it is the right one if the user has only just left it.
  if (lengths.before + lengths.behind === 0)
    return place === last.placeBefore && actions.uncertain.length === 0 && hasMoved ? 0 : undefined;
  const shift = actions.uncertain.length + lengths.before;
  const before = await readNearbyText(map, 'before', lengths.before + shift);
  const behind = await readNearbyText(map, 'behind', lengths.behind + shift);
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
