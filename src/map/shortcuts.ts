import { remindOfOutage } from '../channel/notices';
import { isMac, keyCodes } from './browser-keys';
import { isControlFocused } from './control-focus';
import type { DocumentMap } from './map';
import { mayPageSave } from './save-and-leave';

/** Who goes on with a key: nobody, since we did what it asks for; the browser; or the core. */
type Outcome = 'done' | 'browser' | 'core';
type Action = (map: DocumentMap) => Outcome;
type Shortcut = [keys: string, action: Action, condition?: (map: DocumentMap) => boolean];

const undo = command('Undo');

/**
 * The shortcuts that the page carries out itself; the first that fits wins. All others go to the core as keys. "Ctrl"
 * stands for Ctrl and for the command key of a Mac, "Mod" for the one of them that this computer uses for shortcuts,
 * and with "*" other modifiers may be held, too.
 */
const shortcuts: Shortcut[] = [
  ['Mod+Shift+*+?', openKeyboardHelp],
  ['Mod+*+K', call('showHyperlinkDialog')],
  ['Mod+Shift+Z', command('Redo'), isMac],
  ['Mod+*+Z', undo],
  ['Mod+*+Y', command('Redo')],
  ['Mod+F', search],
  ['Ctrl+P', call('print')],
  ['Ctrl+S', save],

  ['Ctrl+C', command('Copy'), isPhoneApp],
  ['Ctrl+X', command('Cut'), isPhoneApp],
  ['Ctrl+V', command('Paste'), isPhoneApp],
  ['Ctrl+C', prepareCopying],
  ['Ctrl+X', prepareCopying],
  ['Ctrl+INSERT', prepareCopying],
  // Browsers on a Mac decide as soon as the command key goes down whether there is something to copy.
  ['Ctrl+LEFTWINDOWKEY', prepareCopying],
  ['Ctrl+SELECTKEY', prepareCopying],
  ['Ctrl+Shift+Alt+V', choosePasteFormat],
  ['Mod+Shift+*+V', leaveToBrowser],
  ['Ctrl+V', leaveToBrowser],

  ['Ctrl+Alt+C', call('insertComment')],
  ['Ctrl+Alt+M', call('insertComment')],
  ['Ctrl+Alt+F', command('InsertFootnote')],
  ['Ctrl+Alt+D', command('InsertEndnote')],
  ['Ctrl+Alt+NUM5', command('Strikeout')],
  ['Ctrl+NUM5', command('Strikeout'), isSpreadsheet],
  ['Ctrl+NUM3', fitColumnWidth, isSpreadsheet],
  ['Ctrl+COMMA', command('SubScript')],
  ['Ctrl+PERIOD', command('SuperScript')],
  ['Ctrl+F1', command('NoteVisible')],
  ['Ctrl+Shift+Alt+D', toggleTileDebugging],
];

/**
 * These go on while the document is away: they leave it as it is, wait for it, or take back what does. What one searches
 * for would else be typed into the text.
 */
const looking = new Set<Action>([openKeyboardHelp, prepareCopying, leaveToBrowser, save, search, undo]);

export function runShortcut(map: DocumentMap, event: KeyboardEvent): Outcome {
  const fitting = shortcuts.find(
    ([keys, , condition]) => isPressed(keys, event) && condition?.(map) !== false,
  );
  if (!fitting) return 'core';
  const [, action] = fitting;
  if (!map.isAway || looking.has(action)) return action(map);
  remindOfOutage(map);
  return 'done';
}

/** These take back what was done in them, if anything does. */
const withOwnHistory =
  'input:not([type=checkbox], [type=radio]), textarea, [contenteditable], [popover], dialog, [role=dialog]';

/**
 * In fields, menus and dialogs, too: there, browsers would save, print and search the page around the document. From tools,
 * one takes back what they have done.
 */
export function isPageWide(event: KeyboardEvent): boolean {
  if (isPressed('Ctrl+S', event) || isPrintKey(event) || isSearchKey(event)) return true;
  const isUndoOrRedo = ['Mod+Z', 'Mod+Shift+Z', 'Mod+Y'].some((keys) => isPressed(keys, event));
  return isUndoOrRedo && event.target instanceof Element && !event.target.closest(withOwnHistory);
}

export function isPrintKey(event: KeyboardEvent): boolean {
  return isPressed('Ctrl+P', event);
}

export function isHelpKey(event: KeyboardEvent): boolean {
  return isPressed('Mod+Shift+*+?', event) || isPressed('F1', event);
}

export function isSearchKey(event: KeyboardEvent): boolean {
  return isPressed('Mod+F', event);
}

export function isSelectAllKey(event: KeyboardEvent): boolean {
  return isPressed('Mod+A', event);
}

export function presentSlides(map: DocumentMap): void {
  if (map.docLayer?.docType === 'presentation') map.fire('fullscreen');
}

function isPressed(keys: string, event: KeyboardEvent): boolean {
  const modifiers = keys.split('+');
  const name = modifiers.pop()!;
  const isKey =
    name in keyCodes ? keyCodes[name as keyof typeof keyCodes] === event.keyCode : name === event.key;
  return isKey && areHeld(modifiers, event);
}

function areHeld(modifiers: string[], event: KeyboardEvent): boolean {
  const isHeld = {
    Mod: isMac() ? event.metaKey : event.ctrlKey,
    Ctrl: event.ctrlKey || event.metaKey,
    Shift: event.shiftKey,
    Alt: event.altKey,
    '*': true,
  };
  const areOthersFree = modifiers.includes('*');
  const wantsCtrl = modifiers.includes('Ctrl') || modifiers.includes('Mod');
  return (
    modifiers.every((modifier) => isHeld[modifier as keyof typeof isHeld]) &&
    (wantsCtrl || !isHeld.Ctrl) &&
    (areOthersFree ||
      (isHeld.Shift === modifiers.includes('Shift') && isHeld.Alt === modifiers.includes('Alt')))
  );
}

// ---- What the shortcuts do ----------------------------------------------------------------------------------

function command(name: string): Action {
  return (map) => {
    send(map, `vyn .vyn:${name}`);
    return 'done';
  };
}

function send(map: DocumentMap, message: string): void {
  if (map.docLayer) app.socket?.sendMessage(message);
}

function call(name: 'print' | 'insertComment' | 'showHyperlinkDialog'): Action {
  return (map) => {
    map[name]();
    return 'done';
  };
}

function openKeyboardHelp(map: DocumentMap): Outcome {
  map.showHelp('keyboard-shortcuts');
  return 'done';
}

function search(map: DocumentMap): Outcome {
  const { uiManager } = map;
  if (!uiManager.isStatusBarVisible()) uiManager.showStatusBar();
  map.fire('focussearch');
  return 'done';
}

function save(map: DocumentMap): Outcome {
  if (mayPageSave(map, 'keyboard') && map.docLayer) map.save();
  return 'done';
}

/** The browser copies or cuts next, which it only does where something is selected. Beside the document, it asks us. */
function prepareCopying(map: DocumentMap): Outcome {
  if (isControlFocused(map)) return 'browser';
  map.focus(map.canAcceptKeyboardInput());
  map.textInput.select();
  return 'browser';
}

function choosePasteFormat(map: DocumentMap): Outcome {
  if (ThisIsAMobileApp || !map.clipboard) return 'browser';
  map.clipboard.filterExecCopyPaste('.vyn:PasteSpecial');
  return 'done';
}

/** The browser pastes, and we take what it pasted. */
function leaveToBrowser(): Outcome {
  return 'browser';
}

function fitColumnWidth(map: DocumentMap): Outcome {
  send(map, 'vyn .vyn:SetOptimalColumnWidthDirect');
  send(map, 'commandvalues command=.vyn:ViewRowColumnHeaders');
  return 'done';
}

function toggleTileDebugging(map: DocumentMap): Outcome {
  map.docLayer?.tileDebugging.toggle();
  return 'core';
}

function isPhoneApp(): boolean {
  return ThisIsAMobileApp;
}

function isSpreadsheet(map: DocumentMap): boolean {
  return map.docLayer?.docType === 'spreadsheet';
}
