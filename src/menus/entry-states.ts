/*
 * Brings the entries of one menu list up to date by setting classes and texts on its anchors.
 * `showStates` goes through the list and splits by `data-type`: commands are looked up in the
 * state handler, while actions mostly depend on the page, the comments or the slides. No state is
 * kept here between calls, so a menu shows what was true at the last call.
 */
import { decodeOrKeep } from '../base/safe-decode';
import type { DocumentMap } from '../map/map';
import { isLooking } from '../map/rest-while-away';
import { allowedViewModeActions } from './menus';
import { slideCommands } from '../slides/slide-commands';

/**
 * The match is the command without whatever follows it, and that is the name under which its state
 * is looked up.
 */
const headerOrFooter = /^\.vyn:InsertPage(Header|Footer)/;

/** Enables, ticks and names the entries of a menu by what the core and the page say at the moment. */
export function showStates(map: DocumentMap, menu: HTMLUListElement): void {
  const canEdit = map.isPermissionEdit();
  // Only the list's own entries: an anchor with another element beside it, such as a submenu, is
  // passed over.
  for (const anchor of menu.querySelectorAll<HTMLAnchorElement>(':scope > li > a:only-child')) {
    const { type, id = '' } = anchor.dataset;
    if (type === 'vyncommand') {
      if (canEdit) showCommandState(map, anchor);
      else setDisabled(anchor, true);
    } else if (type === 'action') {
      setDisabled(anchor, canEdit ? isActionDisabled(map, id) : !isForReaders(map, id));
      showActionState(map, anchor, id);
    }
    // This comes last, as the branches above may just have enabled the entry.
    if (map.isAway && !isLooking(anchor)) setDisabled(anchor, true);
  }
}

function showCommandState(map: DocumentMap, anchor: HTMLAnchorElement): void {
  const command = anchor.dataset.vyn ?? '';
  const state = map.stateChangeHandler.getItemValue(command);
  // Of a command with arguments, the core tells the state without them.
  const isOff = [state, map.stateChangeHandler.getItemValue(command.split('?')[0]!)].includes('disabled');
  // The core does not know what the clipboard of the user's computer holds.
  setDisabled(anchor, isOff && !command.startsWith('.vyn:Paste'));
  setChecked(anchor, isChecked(map, anchor, command, state));
}

function isChecked(map: DocumentMap, anchor: HTMLAnchorElement, command: string, state: unknown): boolean {
  const { stateChangeHandler: states } = map;
  if (command.startsWith('.vyn:LanguageStatus')) return isCurrentLanguage(map, command);
  const [placeCommand] = headerOrFooter.exec(command) ?? [];
  if (!placeCommand) return state === 'true';
  // Here the state is an object with one value per tag, so the entry's own tag decides. `String`
  // lets true count as well as 'true'.
  const places = states.getItemValue(placeCommand);
  const tag = anchor.dataset.tag ?? '';
  return (
    typeof places === 'object' &&
    places !== null &&
    Object.hasOwn(places, tag) &&
    String((places as Record<string, unknown>)[tag]) === 'true'
  );
}

/** Whether the command sets the language that is in use at the caret. */
export function isCurrentLanguage({ stateChangeHandler: states }: DocumentMap, command: string): boolean {
  const [language] = String(states.getItemValue('.vyn:LanguageStatus') ?? '').split(';');
  // A missing or empty status must stop here, or any command that ends in an underscore would
  // match.
  if (!language) return false;
  // The underscore makes the whole name count: 'German' fits '_German', but not '_Swiss German'.
  return decodeOrKeep(command).endsWith(`_${language === '[None]' ? 'LANGUAGE_NONE' : language}`);
}

function isActionDisabled(map: DocumentMap, id: string): boolean {
  if (id === 'fullscreen') return !document.fullscreenEnabled;
  // Only texts have one.
  if (id === 'showruler') return !document.querySelector('.mivo-ruler');
  // If the map has no comments object, this is false, since undefined is not 0.
  if (id === 'showresolved') return map.comments?.list.all.length === 0;
  // The core knows better than the page what is possible with slides.
  const command = slideCommands.find((slideCommand) => slideCommand.id === id)?.page;
  const isPresentation = map.docLayer?.docType === 'presentation';
  // A command whose state is not known counts as enabled.
  return isPresentation && !!command && map.stateChangeHandler.getItemValue(command) === 'disabled';
}

function isForReaders(map: DocumentMap, id: string): boolean {
  if (id === 'insertcomment') return map.docLayer?.docType === 'drawing';
  const isAllowed = allowedViewModeActions.has(id) || id.startsWith('downloadas-');
  return isAllowed && !isActionDisabled(map, id);
}

function showActionState({ uiManager, comments }: DocumentMap, anchor: HTMLAnchorElement, id: string): void {
  if (id === 'fullscreen') setChecked(anchor, uiManager.isFullscreen());
  else if (id === 'showruler') setChecked(anchor, uiManager.isRulerVisible());
  else if (id === 'showstatusbar') setChecked(anchor, uiManager.isStatusBarVisible());
  else if (id === 'showresolved') setChecked(anchor, comments?.showsResolved);
  else if (id === 'toggleuimode')
    anchor.textContent = uiManager.shouldUseFolibarMode() ? _('Use Compact view') : _('Use Tabbed view');
}

function setDisabled(anchor: HTMLAnchorElement, isDisabled: boolean): void {
  anchor.classList.toggle('disabled', isDisabled);
}

/**
 * The default matters: `showsResolved` is undefined without comments, and `toggle` would then flip
 * the class at each call instead of removing it.
 */
function setChecked(anchor: HTMLAnchorElement, isChecked = false): void {
  anchor.classList.toggle('qo-menu-item-checked', isChecked);
}
