import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Actions } from '../channel/delivery';
import type { Map } from '../map/map';
import { leaveSelection, moveCaretRight, placeCaret, readNearbyText } from './nearby-text';
import { countArrived, countArrivedAround, isTyping, lengthBehind, lengthToRead } from './typed-history';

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
  /** When the connection goes now, what we have read may still be selected. */
  private isReading = false;

  constructor(private readonly map: Map) {}

  /** How many of the uncertain actions have arrived; undefined when the caret may be anywhere. */
  async countArrived(last: LastSeen): Promise<number | undefined> {
    const { map } = this;
    const { actions, placeBefore } = last;
    const place = findPlace(map);
    if (!place || !last.place || !map.isPermissionEdit()) return undefined;
    if (!actions.uncertain.every(isTyping)) return undefined;
    const isSelected = !map._docLayer!._textCSelections.empty();
    const wasReading = this.isReading;
    this.isReading = false;
    if (wasReading && isSelected) leaveSelection('before');
    else if (isSame(placeBefore, place)) return 0;
    else if (isSelected) return undefined;

    this.isReading = true;
    const length = lengthToRead(actions);
    const text = await readNearbyText(map, 'before', length || 1);
    let count = countArrived(actions, text);
    // At the very beginning is who has just come, and not every core knows a page again that comes back.
    if (count === undefined && (length > 0 || text === ''))
      count = await this.returnToLastPlace(last, length);
    app.socket!.delivery.whenArrived(() => (this.isReading = false));
    return count;
  }

  private async returnToLastPlace({ actions, place }: LastSeen, length: number): Promise<number | undefined> {
    const { map } = this;
    if (!place || place.part !== map._docLayer!._selectedPart) return undefined;
    placeCaret(map, place.caret);
    if (length === 0) return undefined;
    const before = await readNearbyText(map, 'before', length);
    const behind = await readNearbyText(map, 'behind', lengthBehind(actions));
    const found = countArrivedAround(actions, before, behind);
    if (found) moveCaretRight(found.letters);
    return found?.count;
  }
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ _docLayer: layer, _isCursorVisible }: Map): Place | undefined {
  const caret = layer?._visibleCursor;
  return caret && _isCursorVisible ? { caret, part: layer._selectedPart } : undefined;
}

function isSame(before: Place | undefined, { part, caret }: Place): boolean {
  return before?.part === part && before.caret.north === caret.north && before.caret.west === caret.west;
}
