import type { DocumentMap } from '../map/map';
import type { CommandState } from '../map/state-change-handler';

interface Follower {
  element: HTMLElement;
  show(state: CommandState): void;
}

const followersOf = new WeakMap<DocumentMap, Map<string, Set<WeakRef<Follower>>>>();

/** Only its element holds a follower, so what has left the page leaves the memory, too. */
const heldBy = new WeakMap<HTMLElement, Follower[]>();

/**
 * Shows the state of an office command now and whenever it changes, as long as the element is in the page. States
 * change by the dozen with each step of the caret, so one listener serves all elements.
 */
export function followCommandState(
  map: DocumentMap,
  command: string,
  element: HTMLElement,
  show: (state: CommandState) => void,
): void {
  const followers = followersOf.get(map) ?? listen(map);
  const ofCommand = followers.get(command) ?? new Set();
  // The states of some commands never change.
  for (const reference of ofCommand) if (!reference.deref()) ofCommand.delete(reference);
  const follower = { element, show };
  heldBy.set(element, [...(heldBy.get(element) ?? []), follower]);
  followers.set(command, ofCommand.add(new WeakRef(follower)));
  show(map.stateChangeHandler.getItemValue(command));
}

function listen(map: DocumentMap): Map<string, Set<WeakRef<Follower>>> {
  const followers = new Map<string, Set<WeakRef<Follower>>>();
  followersOf.set(map, followers);
  map.on('commandstatechanged', ({ commandName }) => {
    const ofCommand = followers.get(commandName);
    if (!ofCommand) return;
    const state = map.stateChangeHandler.getItemValue(commandName);
    for (const reference of ofCommand) {
      const follower = reference.deref();
      if (follower?.element.isConnected) follower.show(state);
      else ofCommand.delete(reference);
    }
  });
  return followers;
}
