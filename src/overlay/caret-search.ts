import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Actions } from '../channel/delivery';
import type { Map } from '../map/map';
import { leaveSelection, moveCaretRight, placeCaret, readNearbyText } from './nearby-text';
import { countArrived, countArrivedAround, isTyping, lengthToRead } from './typed-history';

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
}

/** Finds out over a new connection what the core got over the last one, and puts the caret behind that. */
export class CaretSearch {
  /** Also while the connection is away that went in the middle: what we read is then still selected. */
  private isReading = false;

  constructor(private readonly map: Map) {}

  /** How many of the uncertain actions have arrived; undefined when the caret may be anywhere. */
  async countArrived(last: LastSeen, signal: AbortSignal): Promise<number | undefined> {
    const { map } = this;
    const { actions, placeBefore } = last;
    if (!map.isPermissionEdit() || !actions.uncertain.every(isTyping)) return undefined;
    const isSelected = !map._docLayer!._textCSelections.empty();
    if (this.isReading && isSelected) leaveSelection('before');
    else if (isSame(placeBefore, findPlace(map))) return 0;
    else if (isSelected) return undefined;

    const length = lengthToRead(actions);
    if (length === 0) return undefined;
    this.isReading = true;
    const text = await readNearbyText(map, 'before', length, signal);
    const count = countArrived(actions, text) ?? (await this.returnToLastPlace(last, length, signal));
    this.isReading = false;
    return count;
  }

  /** Not every core knows a page again that comes back. */
  private async returnToLastPlace(
    { actions, place }: LastSeen,
    length: number,
    signal: AbortSignal,
  ): Promise<number | undefined> {
    const { map } = this;
    if (signal.aborted || !place || place.part !== map._docLayer!._selectedPart) return undefined;
    placeCaret(map, place.caret);
    const before = await readNearbyText(map, 'before', length, signal);
    const behind = await readNearbyText(map, 'behind', length, signal);
    const found = countArrivedAround(actions, before, behind);
    if (found && !signal.aborted) moveCaretRight(found.letters);
    return found?.count;
  }
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ _docLayer: layer, _isCursorVisible }: Map): Place | undefined {
  const caret = layer?._visibleCursor;
  return caret && _isCursorVisible ? { caret, part: layer._selectedPart } : undefined;
}

function isSame(one: Place | undefined, other: Place | undefined): boolean {
  if (!one || !other || one.part !== other.part) return false;
  return one.caret.north === other.caret.north && one.caret.west === other.caret.west;
}
