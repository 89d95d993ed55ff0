import { type Actions, isSwitch } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { openingClick, opensText, type Place } from './caret-place';
import { isClick, isTyping, isUndoOrRedo, keyOf } from './typed-text';

/**
 * The text of a shape on a slide is open from a double click until Escape. What has arrived of it can only be seen while it is
 * open, so we look at the last actions as if nobody had closed it in between.
 */
export interface OpenText {
  actions: Actions;
  /** Where it can be opened. */
  place: Place | undefined;
  /** Where the caret was before these actions. */
  start: Place | undefined;
  /** What the user has done since the text was closed. */
  closing: string[];
}

interface Seen {
  /** The slide of the last double click. An Undo may have led to another one since. */
  openedPart: number | undefined;
  part: number;
  /** Where the core last told that the caret is, which may be on the slide before. */
  place: Place | undefined;
  /** Where it was when all actions before had arrived. */
  start: Place | undefined;
  /** The core had told all that came of them by then. */
  isCertain: boolean;
  /** All that was undone comes back. */
  isRedone: boolean;
}

export function findOpenText(sent: Actions, seen: Seen): OpenText {
  const { part, openedPart, place, start, isCertain, isRedone } = seen;
  // The core may have told where the caret is in a text that these have opened.
  const isOpenedNow = sent.uncertain.some(isDoubleClick);
  const wasOpenThen = isCertain
    ? start !== undefined
    : (wasOpen(sent.arrived) ?? (place !== undefined && !isOpenedNow));
  // Or that these have closed it.
  const sinceOpening = [
    ...sent.arrived.slice(sent.arrived.findLastIndex(isDoubleClick) + 1),
    ...sent.uncertain,
  ];
  const mayBeClosed = isRedone || sinceOpening.some((action) => isClosing(action) || isUndoOrRedo(action));
  const isUntold = wasOpenThen && !place && !start && !mayBeClosed;
  const actions = isUntold ? withLastOpening(sent) : sent;
  let isOpen = wasOpenThen && !isUntold;
  const text: OpenText = { actions, place: undefined, start: undefined, closing: [] };
  if (isOpen) Object.assign(text, { place: place ?? start, start });
  const uncertain: string[] = [];
  for (const action of actions.uncertain) {
    if (isClosing(action)) isOpen = false;
    // An Undo may have closed it, and a double click would select a word.
    if (isOpen && !(isRedone && isDoubleClick(action))) uncertain.push(action);
    else if (isDoubleClick(action)) {
      isOpen = true;
      const click = openingClick(action);
      uncertain.push(click);
      text.place ??= { part: openedPart ?? part, ...placeOf(click) };
      text.closing = [];
    } else if (isSwitch(action) && !uncertain.some(isTyping)) {
      // The page leads the core there when it is back.
      Object.assign(text, { place: undefined, start: undefined, closing: [] });
      uncertain.length = 0;
    } else if ((isClosing(action) && !isSwitch(action)) || isClick(action)) text.closing.push(action);
    // Other keys do something to the shape then, and what was typed on another slide can't be seen from here.
    else if (!(isRedone && isUndoOrRedo(action)))
      return { actions, place: undefined, start: undefined, closing: [] };
  }
  return { ...text, actions: { ...actions, uncertain } };
}

/** The core has yet to tell of a caret in the text that was opened last: we look as if that had not arrived. */
function withLastOpening({ arrived, uncertain, ...rest }: Actions): Actions {
  const opening = arrived.findLastIndex(isDoubleClick);
  const count = opening < 0 ? arrived.length : opening;
  return { ...rest, arrived: arrived.slice(0, count), uncertain: [...arrived.slice(count), ...uncertain] };
}

/** Undefined when these don't tell. */
export function wasOpen(actions: readonly string[]): boolean | undefined {
  const opens = (action: string): boolean => isDoubleClick(action) || opensText(action) || isTyping(action);
  const last = actions.findLast((action) => isClosing(action) || opens(action));
  return last === undefined ? undefined : !isClosing(last);
}

function isClosing(action: string): boolean {
  return keyOf(action) === VYNKey.ESCAPE || isSwitch(action);
}

export function isDoubleClick(message: OutgoingMessage): boolean {
  return isClick(message) && message.includes(' count=2 ');
}

function placeOf(click: string): { x: number; y: number } {
  const [, x, y] = / x=(\S+) y=(\S+) /.exec(click)!;
  return { x: Number(x), y: Number(y) };
}

/** Where a double click begins; -1 when there is none. */
export function findDoubleClick(messages: readonly OutgoingMessage[]): number {
  const second = messages.findIndex(isDoubleClick);
  const first = messages.slice(0, Math.max(0, second)).findLastIndex(isClick);
  return first < 0 ? second : first;
}
