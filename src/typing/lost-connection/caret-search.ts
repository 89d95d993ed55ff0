import type { LatLngBounds } from '../../base/lat-lng-bounds';
import type { Actions } from '../../channel/delivery';
import type { Map } from '../../map/map';
import {
  isAnswered,
  leaveSelection,
  moveCaretRight,
  placeCaret,
  readNearbyText,
  type Side,
  tooLate,
  untilAnswered,
} from './nearby-text';
import {
  countArrived,
  countArrivedAround,
  countArrivedFrom,
  isComplete,
  lastTyped,
  leastArrived,
  lengthsToRead,
  type Origin,
} from './typed-history';
import {
  deletesBehind,
  follow,
  hasOwnPlace,
  isClick,
  isFormat,
  isMove,
  isSelecting,
  isTyping,
  leadsUpOrDown,
  nothing,
  type TypedText,
} from './typed-text';

export interface Place {
  part: number;
  caret: LatLngBounds;
}

/** What we know from before the connection went. */
export interface LastSeen {
  actions: Actions;
  /** Where the caret was last. */
  place: Place | undefined;
  /** Where it was when the core last had everything, and how many actions have arrived since. */
  settled: { place: Place | undefined; arrivedCount: number } | undefined;
  wasSelected: boolean;
  /** Where the core had its caret when it came back. */
  origin?: Origin;
  returnedTo?: Place;
  /** At least so many of the uncertain actions have arrived, according to the text there. */
  leastCount?: number;
  /** How far a search came before the connection went again: it was reading beside the caret, or had moved it. */
  searched?: Side | 'elsewhere';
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
  const { arrived, uncertain } = last.actions;
  if (!last.place || !(await isCaretTold(map, signal))) return undefined;
  const place = findPlace(map);
  const canBeFollowed = uncertain.every((action) => isTyping(action) || isMove(action) || isFormat(action));
  if (!place || !map.isPermissionEdit() || !canBeFollowed) return undefined;
  const isSelected = !map.docLayer!.textSelections.text.empty();
  // What was selected may look different already, and would change back.
  const isAboutSelection = isSelected || last.wasSelected || uncertain.some(isSelecting);
  if (uncertain.some(isFormat) && isAboutSelection) return undefined;
  // Whether the last moves have arrived does not matter: from where they began, they can be made again.
  const actions = { ...last.actions, uncertain: uncertain.slice(0, uncertain.findLastIndex(isTyping) + 1) };
  const hasMoved = actions.uncertain.length < uncertain.findLastIndex((action) => !isFormat(action)) + 1;
  const { searched } = last;
  if (searched && searched !== 'elsewhere' && isSelected) leaveSelection(searched);
  else if (searched !== 'elsewhere') {
    last.returnedTo = place;
    last.origin = originOf(last, place);
    if (last.origin === 'unmoved') {
      // What the Delete key takes away does not move the caret. Better one letter too many than one too few.
      if (uncertain.length > 0 && uncertain.every(deletesBehind)) return uncertain.length;
      // With moves in between, more text can stand around the same place.
      const isUntouched = !uncertain.some((action) => isMove(action) || deletesBehind(action));
      if (isUntouched || actions.uncertain.length === 0) {
        // The format of the next letter is chosen again, and must not be there twice.
        if ([...arrived, ...uncertain].some(isFormat) && !isAboutSelection)
          await readNearbyText(map, 'before', 1);
        return 0;
      }
    }
    // The next letter would take the place of what the user has selected.
    if (isSelected && !hasMoved) return undefined;
  }

  const isPerhapsHere =
    (!hasMoved || (isAtSameLetter(last) && !isAboutSelection)) && last.searched !== 'elsewhere';
  const count =
    (isPerhapsHere ? await searchHere(map, last) : undefined) ??
    (await searchOwnPlace(map, last, actions)) ??
    (await searchLastPlace(map, last, actions, hasMoved)) ??
    (await searchBeginning(map, last));
  // Whoever asks next where the caret is wants to hear where it has come to rest.
  await untilAnswered();
  // Of the letters at another place, some may have stood there before.
  const isWrong = count === 'unknown' || Number(count) < (last.leastCount ?? 0);
  return isWrong ? undefined : count;
}

/** False when the core does not tell where it is. */
async function isCaretTold(map: Map, signal: AbortSignal): Promise<boolean> {
  const told = new Promise<true>((resolve) => map.on('caretplaced', () => resolve(true), signal));
  return (await isAnswered()) && Promise.race([told, tooLate()]);
}

/** Undefined when it is worth looking elsewhere. */
async function searchHere(map: Map, last: LastSeen): Promise<number | 'unknown' | undefined> {
  last.searched = 'before';
  const lengths = lengthsToRead(last.actions);
  const before = await readNearbyText(map, 'before', lengths.before || 1);
  last.searched = 'behind';
  const behind = lengths.behind > 0 ? await readNearbyText(map, 'behind', lengths.behind) : '';
  const count = countArrived(last.actions, before, behind, last.origin);
  if (count !== undefined) return count;
  last.leastCount = leastArrived(last.actions, before, behind);
  // At the very beginning is who has just come, and not every core knows a page again that comes back.
  if (before === '') return undefined;
  // Others have changed the text above, and nothing has arrived, unless that would look the same. All lines begin at the
  // same place.
  const { uncertain } = last.actions;
  const mayLookSame =
    uncertain.some((action) => leadsUpOrDown(action) || deletesBehind(action)) ||
    (before.endsWith('\n') && !staysInLine(uncertain));
  if (isAtSameLetter(last) && !map.isAlone && !mayLookSame) return 0;
  if (uncertain.length > 0) return undefined;
  // The page may have heard too late of the last step within the line.
  return last.origin === 'typed on' ? 0 : 'unknown';
}

/** The core has its caret where it was in its line, wherever that is now. */
function isAtSameLetter({ settled, returnedTo }: LastSeen): boolean {
  return settled?.arrivedCount === 0 && settled.place?.caret.west === returnedTo?.caret.west;
}

/** Also where lines are empty, none of these leads to another one. */
function staysInLine(actions: string[]): boolean {
  let text: TypedText | undefined = nothing;
  for (const action of actions) text &&= follow(action, text);
  return text !== undefined && !`${text.before}${text.behind}`.includes('\n');
}

/**
 * Who has clicked somewhere, or gone to an end of the document, and written there: the way there can be taken again, and
 * shows whether the core had heard of it.
 */
async function searchOwnPlace(
  map: Map,
  last: LastSeen,
  { arrived, uncertain }: Actions,
): Promise<number | 'unknown' | undefined> {
  const start = uncertain.findLastIndex(hasOwnPlace);
  if (start < 0) return undefined;
  // It leads there only when the text is as it was at that time.
  const typedCount = uncertain.slice(0, start).findLastIndex(isTyping) + 1;
  if (typedCount > 0) {
    const earlier = { arrived, uncertain: uncertain.slice(0, typedCount) };
    if (await isNothingTypedHere(map, last, earlier.uncertain)) return 0;
    const count = await searchLastPlace(map, last, earlier, true);
    if (count === undefined) return 'unknown';
    if (!isComplete(earlier, count)) return count;
  }
  last.searched = 'elsewhere';
  withRelease(uncertain[start]!).forEach((message) => app.socket!.delivery.send(message));
  const count = await searchFromHere(map, uncertain.slice(start + 1), 0);
  if (count === undefined) return 'unknown';
  return count === 0 ? start : start + 1 + count;
}

/** The core's caret is still where these letters began, and none of them is there. */
async function isNothingTypedHere(map: Map, last: LastSeen, actions: string[]): Promise<boolean> {
  const isHere = last.origin === 'unmoved' && last.searched !== 'elsewhere';
  return isHere && isTypedOn(actions) && (await searchFromHere(map, actions, 0)) === 0;
}

/** Who has typed only a few letters so far: they stand where the caret was when the core last had everything. */
async function searchBeginning(map: Map, last: LastSeen): Promise<number | undefined> {
  const { settled } = last;
  const actions = actionsSince(last);
  if (settled?.place?.part !== map.docLayer!.selectedPart || !isTypedOn(actions)) return undefined;
  placeCaret(map, settled.place.caret);
  const count = await searchFromHere(map, actions, settled.arrivedCount);
  if (count !== 0) return count && count - settled.arrivedCount;
  // Without a letter behind it, the place itself may have moved.
  const before = lastTyped(last.actions.arrived);
  const isThere = before !== '' && (await readNearbyText(map, 'before', before.length)).endsWith(before);
  return isThere ? 0 : undefined;
}

/** The caret is where these actions began. */
async function searchFromHere(
  map: Map,
  actions: string[],
  arrivedCount: number,
): Promise<number | undefined> {
  const { before, behind } = lengthsToRead({ arrived: [], uncertain: actions }, true);
  const textBefore = await readNearbyText(map, 'before', 1);
  const found = countArrivedFrom(
    actions,
    arrivedCount,
    textBefore,
    await readNearbyText(map, 'behind', before + behind + 1),
  );
  if (found) moveCaretRight(found.letters);
  return found?.count;
}

async function searchLastPlace(
  map: Map,
  last: LastSeen,
  actions: Actions,
  hasMoved: boolean,
): Promise<number | undefined> {
  const placeBefore = last.settled?.arrivedCount === 0 ? last.settled.place : undefined;
  const place = (hasMoved && placeBefore) || last.place;
  if (place?.part !== map.docLayer!.selectedPart) return undefined;
  last.searched = 'elsewhere';
  placeCaret(map, place.caret);
  const lengths = lengthsToRead(actions);
  // Nothing was typed at this place, but it is the right one if the user has only just left it.
  if (lengths.before + lengths.behind === 0) {
    const isLeft = place === placeBefore && actions.uncertain.length === 0 && hasMoved;
    if (!isLeft || !(await isCaretAt(map, place)) || !(await leadsToReturn(map, last))) return undefined;
    placeCaret(map, place.caret);
    return 0;
  }
  const shift = actions.uncertain.length + lengths.before;
  const before = await readNearbyText(map, 'before', lengths.before + shift);
  const behind = await readNearbyText(map, 'behind', lengths.behind + shift);
  const found = countArrivedAround(actions, before, behind);
  if (found) moveCaretRight(found.letters);
  return found?.count;
}

/** Where others have moved the text, a click rarely puts the caret exactly where it was. */
async function isCaretAt(map: Map, { caret }: Place): Promise<boolean> {
  // What the core tells of a click may come right behind its first answer.
  for (let time = 0; time < 2; time += 1) await untilAnswered();
  const found = findPlace(map)?.caret;
  return found?.west === caret.west && found.north === caret.north;
}

/** So many moves can have arrived without an answer. */
const mostMoves = 5;

/**
 * The core's caret was on the way that the user went from here. Otherwise, others have put this line where another one
 * was.
 */
async function leadsToReturn(map: Map, { actions, returnedTo }: LastSeen): Promise<boolean> {
  if (map.isAlone || !returnedTo) return map.isAlone;
  for (const move of actions.uncertain.filter(isMove).slice(0, mostMoves)) {
    app.socket!.delivery.send(move);
    if (await isCaretAt(map, returnedTo)) return true;
  }
  return false;
}

/** The release of a button may have gone with the press, and without it the next move would select. */
export function withRelease(message: string): string[] {
  return isClick(message) ? [message, message.replace('buttondown', 'buttonup')] : [message];
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ docLayer: layer, isCursorVisible }: Map): Place | undefined {
  const caret = layer?.ownCaret.bounds;
  return caret && isCursorVisible ? { caret, part: layer.selectedPart } : undefined;
}

function originOf(last: LastSeen, { part, caret }: Place): Origin {
  const { settled } = last;
  const before = settled?.place;
  if (before?.part !== part || before.caret.north !== caret.north) return 'moved';
  if (before.caret.west === caret.west && settled!.arrivedCount === 0) return 'unmoved';
  return isTypedOn(actionsSince(last)) ? 'typed on' : 'moved';
}

function isTypedOn(actions: string[]): boolean {
  return actions.every((action) => isTyping(action) || isFormat(action));
}

/** All that was done since the core had told where the caret was. */
function actionsSince({ settled, actions: { arrived, uncertain } }: LastSeen): string[] {
  const start = Math.max(0, arrived.length - (settled?.arrivedCount ?? 0));
  return [...arrived.slice(start), ...uncertain];
}
