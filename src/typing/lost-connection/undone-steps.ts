import { type Actions, isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { isTyping, isUndoOrRedo } from './typed-text';

const redo = 'vyn .vyn:Redo';

/**
 * No text tells how many steps of an Undo or Redo have arrived. But a Redo too many does nothing: after enough of them,
 * all is as it was before the first step.
 */
export interface UndoneSteps {
  /** Leads there. */
  redos: string[];
  /** The actions without the steps that have no effect then. */
  actions: Actions;
  /** The last steps, which are to be taken again. */
  again: string[];
}

export function findUndoneSteps(actions: Actions): UndoneSteps {
  const untouched = { redos: [], actions, again: [] };
  if (!actions.uncertain.some(isUndoOrRedo)) return untouched;
  const first = actions.arrived.findLastIndex(isTyping) + 1;
  const arrived = actions.arrived.slice(0, first);
  const uncertain: string[] = [];
  const all = [...actions.arrived, ...actions.uncertain];
  const end = countBeforeLastSteps(all);
  let undoneCount = 0;
  let isBehindTyping = first > 0;
  for (let index = first; index < end; index += 1) {
    const action = all[index]!;
    const isStep = isUndoOrRedo(action);
    if (isStep) undoneCount = action === redo ? Math.max(0, undoneCount - 1) : undoneCount + 1;
    // The user has gone on without these steps, and must not get them back.
    else if (undoneCount > 0) return untouched;
    else isBehindTyping = isTyping(action);
    // They have left the caret where the last change was.
    if (!isStep || !isBehindTyping) (index < actions.arrived.length ? arrived : uncertain).push(action);
  }
  return {
    redos: all.slice(first).flatMap((action) => (isUndoOrRedo(action) && action !== redo ? [redo] : [])),
    actions: { ...actions, arrived, uncertain },
    again: all.slice(end),
  };
}

export function countBeforeLastSteps(messages: readonly OutgoingMessage[]): number {
  return messages.findLastIndex(isOtherAction) + 1;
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
