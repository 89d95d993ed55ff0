import type { Map as DocumentMap } from '../map/map';
import type { CommandState } from '../map/state-change-handler';

interface Follower {
  element: HTMLElement;
  show(state: CommandState): void;
}

const followersOf = new WeakMap<DocumentMap, Map<string, Set<Follower>>>();

/** By then, what is being built stands in the page. */
const tidyAfterMs = 1000;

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
  tidySoon(map);
  const ofCommand = followers.get(command) ?? new Set();
  followers.set(command, ofCommand.add({ element, show }));
  show(map.stateChangeHandler.getItemValue(command));
}

function listen(map: DocumentMap): Map<string, Set<Follower>> {
  const followers = new Map<string, Set<Follower>>();
  followersOf.set(map, followers);
  map.on('commandstatechanged', ({ commandName }) => {
    const ofCommand = followers.get(commandName);
    if (!ofCommand) return;
    const state = map.stateChangeHandler.getItemValue(commandName);
    for (const follower of ofCommand)
      if (follower.element.isConnected) follower.show(state);
      else ofCommand.delete(follower);
  });
  return followers;
}

const untidy = new WeakSet<DocumentMap>();

/** New elements often take the place of others, which would stay in memory. */
function tidySoon(map: DocumentMap): void {
  if (untidy.has(map)) return;
  untidy.add(map);
  setTimeout(() => {
    untidy.delete(map);
    forgetRemovedFollowers(map);
  }, tidyAfterMs);
}

/** Lets go of elements that have left the page. Those of commands whose state never changes would stay for ever. */
export function forgetRemovedFollowers(map: DocumentMap): void {
  for (const ofCommand of followersOf.get(map)?.values() ?? [])
    for (const follower of ofCommand) if (!follower.element.isConnected) ofCommand.delete(follower);
}
