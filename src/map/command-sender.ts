import type { Sidebar } from '../frame/sidebar';
import type { DocumentMap } from './map';

/** The arguments of a command by their names, each with the core's name for the type of its value. */
export type CommandArguments = Record<string, { type: string; value: unknown }>;

/** Commands that open a deck of the sidebar. */
const deckCommands =
  /^\.vyn:(Sidebar(?!Show)|SlideMasterPage|SlideChangeWindow|CustomAnimation|MasterSlidesPanel|ModifyPage)/;

/** What one may do without the right to edit. */
const allowedToReaders = new Set([
  '.vyn:Save',
  '.vyn:WordCountDialog',
  '.vyn:EditAnnotation',
  '.vyn:InsertAnnotation',
  '.vyn:DeleteAnnotation',
  '.vyn:Signature',
  '.vyn:ShowResolvedAnnotations',
  '.vyn:ToolbarMode?Mode:string=folibar_online.ui',
  '.vyn:ToolbarMode?Mode:string=Default',
  '.vyn:ResolveComment',
]);

/** The page shows at once what these do, and sees to it that they are about the slide that is shown. */
const slideCommands: Record<string, (map: DocumentMap) => void> = {
  '.vyn:InsertPage': (map) => map.insertPage(),
  '.vyn:DuplicatePage': (map) => map.duplicatePage(),
  '.vyn:DeletePage': (map) => map.deletePage(),
};

/** Returns whether the command has gone out. What can't be done now is dropped. */
export function sendVynCommand(map: DocumentMap, command: string, args?: CommandArguments | null): boolean {
  // Who writes a comment takes back words of that, as by key.
  if (/^\.vyn:(Un|Re)do$/.test(command) && !args && app.view.commentHasFocus)
    return document.execCommand(command.slice('.vyn:'.length));
  if (deckCommands.test(command) && map.sidebar && !openDeck(map.sidebar, command)) return false;
  if (command.startsWith('.vyn:SpellOnline') && !args) rememberSpellChecking(map);

  if (map.uiManager.isUIBlocked()) return false;
  if (map.coreWindows.hasOpenedDialog() && !command.startsWith('.vyn:ToolbarMode')) {
    map.coreWindows.blinkOpenDialog();
    return false;
  }
  if (!map.isPermissionEdit() && !allowedToReaders.has(command)) return false;
  if (map.messageNeedsToBeRedirected(command)) return false;
  if (map.docLayer?.slides && Object.hasOwn(slideCommands, command)) slideCommands[command]!(map);
  else {
    map.docLayer?.toldView.tell();
    send(command, args);
  }
  // Newer cores know it under another name.
  if (command === '.vyn:InsertZWNBSP') send('.vyn:InsertWJ', args);
  return true;
}

function send(command: string, args?: CommandArguments | null): void {
  app.socket?.sendMessage(`vyn ${command}${args ? ` ${JSON.stringify(args)}` : ''}`);
}

/** True when the command itself must still be sent to the sidebar, which is open already. */
function openDeck(sidebar: Sidebar, command: string): boolean {
  const isOpen = sidebar.isVisible();
  if (!isOpen) send('.vyn:SidebarShow');
  // This one names no deck. Sent as well, it would close what has just opened.
  if (command === '.vyn:Sidebar') return isOpen;
  // Once the sidebar's content comes, it goes to its target deck by itself.
  if (!isOpen && !sidebar.getTargetDeck()) send(command);
  sidebar.setupTargetDeck(command);
  return isOpen;
}

/** The command switches the automatic spell checking, and the next document starts with what the user chose last. */
function rememberSpellChecking(map: DocumentMap): void {
  const state = map.stateChangeHandler.getItemValue('SpellOnline');
  if (state !== undefined && isLocalStorageAllowed)
    localStorage.setItem('SpellOnline', String(state !== 'true'));
}
