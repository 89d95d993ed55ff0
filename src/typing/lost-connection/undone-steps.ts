import { type Actions, isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { messageToPress } from './cell-text';
import { isChange } from './object-steps';
import { isDoubleClick } from './open-text';
import type { TypedIn } from './typed-summary';
import { isClick, isTyping, isUndoOrRedo } from './typed-text';

const redo = 'vyn .vyn:Redo';

/**
 * No text tells how many steps of an Undo or Redo have arrived. But a Redo too many does nothing: enough of them lead back
 * to before the first step, as long as nothing else has changed the document in between.
 */
export interface UndoneSteps {
  /** So many are enough. */
  redos: string[];
  /** The actions without the steps that have no effect after these. */
  actions: Actions;
  /** The last steps, which are to be taken again. */
  again: string[];
}

/**
 * Of the last actions, `sinceCommandCount` came after the last command that is none of them. With `isRepeated`, what was typed
 * before these steps will be done again, so that they must be, too, even those that have arrived.
 */
export function findUndoneSteps(
  actions: Actions,
  sinceCommandCount: number,
  isRepeated = false,
): UndoneSteps {
  const untouched = { redos: [], actions, again: [] };
  const all = [...actions.arrived, ...actions.uncertain];
  const first = Math.max(actions.arrived.findLastIndex(isTyping) + 1, all.length - sinceCommandCount);
  const firstToRepeat = isRepeated ? first : Math.max(first, actions.arrived.length);
  if (!all.slice(firstToRepeat).some(isUndoOrRedo)) return untouched;
  const end = Math.max(first, all.findLastIndex(isOtherAction) + 1);
  const found = findIdleSteps(all.slice(0, end), first);
  if (!found) return untouched;
  const { idle, redoneCount } = found;
  const keep = (start: number, stop: number): string[] =>
    all.filter((_action, index) => index >= start && index < Math.min(stop, end) && !idle.has(index));
  return {
    redos: Array.from({ length: redoneCount + all.slice(first).filter(isUndo).length }, () => redo),
    actions: {
      ...actions,
      arrived: keep(0, actions.arrived.length),
      uncertain: keep(actions.arrived.length, end),
    },
    again: all.slice(end),
  };
}

/**
 * Steps there and back leave the caret at the last change, which is where it was if the user has just typed. Undefined when
 * the user has gone on without what was undone, and must not get it back.
 */
function findIdleSteps(
  actions: readonly string[],
  first: number,
): { idle: Set<number>; redoneCount: number } | undefined {
  const idle = new Set<number>();
  let undoneCount = 0;
  // Of what was undone before.
  let redoneCount = 0;
  for (let index = first; index < actions.length; index += 1) {
    const action = actions[index]!;
    if (!isUndoOrRedo(action)) {
      if (undoneCount > 0) return undefined;
      continue;
    }
    if (isUndo(action)) undoneCount += 1;
    else if (undoneCount > 0) undoneCount -= 1;
    else redoneCount += 1;
    if (idle.has(index - 1) || isTyping(actions[index - 1] ?? '')) idle.add(index);
  }
  return { idle, redoneCount };
}

function isUndo(action: string): boolean {
  return isUndoOrRedo(action) && action !== redo;
}

export function withoutLastSteps(messages: readonly OutgoingMessage[], count: number): OutgoingMessage[] {
  const steps = [...messages.keys()].filter((index) => isUndoOrRedo(messages[index]!));
  const last = steps.slice(Math.max(0, steps.length - count));
  return messages.filter((_message, index) => !last.includes(index));
}

/**
 * Without each Undo that would take back what was done before these messages. The core may take back a whole word at once.
 * Such an Undo may have closed the text of a shape, which the user has then opened again.
 */
export function withoutOlderSteps(
  messages: readonly OutgoingMessage[],
  typedIn: TypedIn = 'text',
): OutgoingMessage[] {
  let doneCount = 0;
  let leftOutCount = 0;
  let mayBeOpen = false;
  return messages.flatMap((message, index) => {
    const isSameWord = isTyping(message) && isTyping(messages[index - 1] ?? '');
    if (isUndoOrRedo(message)) {
      const step = message === redo ? 1 : -1;
      const isOlder = step > 0 ? leftOutCount > 0 : doneCount === 0;
      if (isOlder) leftOutCount -= step;
      else doneCount += step;
      mayBeOpen ||= isOlder && typedIn === 'text';
      return isOlder ? [] : [message];
    }
    if ((isTyping(message) || isChange(message)) && !isSameWord) doneCount += 1;
    if (!mayBeOpen || !isClick(message)) return [message];
    const next = messages.slice(index + 1).find(isClick);
    if (!next || !isDoubleClick(next)) return [message];
    mayBeOpen = false;
    return [messageToPress(VYNKey.ESCAPE), message];
  });
}

/** Takes out those that come before all other actions. */
export function takeFirstSteps(messages: OutgoingMessage[]): OutgoingMessage[] {
  const end = messages.findIndex(isOtherAction);
  const first = messages.splice(0, end < 0 ? Infinity : end);
  messages.unshift(...first.filter((message) => !isUndoOrRedo(message)));
  return first.filter(isUndoOrRedo);
}

function isOtherAction(message: OutgoingMessage): boolean {
  return isAction(message) && !isUndoOrRedo(message);
}
