import { VYNKey, VYNModifier } from './key-codes';
import type { OutgoingMessage } from './transport';

/** What a message does that we send. Whoever needs to know that asks here. */
export type MessageKind =
  /** Writes at the caret, or deletes letters beside it. */
  | 'typing'
  /** Puts the caret, the selection or the current cell elsewhere. */
  | 'move'
  /** Says how the next letters look, or those that are selected. */
  | 'format'
  /** Changes anything else in the document. */
  | 'change'
  | 'save'
  /** Opens, shows or copies something, and leaves the document and the caret as they are. */
  | 'view'
  /** For a window that the core paints, such as the line above a sheet; or closes one that the core has opened. */
  | 'window'
  /** Follows the pointer, or ends what another message has begun. */
  | 'release'
  /** The page says it by itself, at any time. */
  | 'own';

const kindsByName: Record<string, MessageKind> = {
  setclientpart: 'move',
  selectclientpart: 'move',
  selecttext: 'move',
  resetselection: 'move',
  setpage: 'move',
  paste: 'change',
  insertfile: 'change',
  moveselectedclientparts: 'change',
  outlinestate: 'change',
  formfieldevent: 'change',
  completefunction: 'change',
  dialogevent: 'change',
  save: 'save',
  saveas: 'view',
  downloadas: 'view',
  windowcommand: 'window',
  windowkey: 'window',
  windowmouse: 'window',
  windowgesture: 'window',
  windowselecttext: 'window',
};

/** The first that fits wins. */
const kindsOfCommands: [RegExp, MessageKind][] = [
  [
    /^(Bold|Italic|Underline\w*|Strikeout|Overline|SuperScript|SubScript|Grow|Shrink|FontHeight|CharFontName|Color|FontColor|BackColor|CharBackColor)\b/,
    'format',
  ],
  [/^(GoTo|Select|Entire)/, 'move'],
  // How the page is set up, which it asks for anew over each connection.
  [
    /^(ToolbarMode|Sidebar|PropertyDeck|SlideMasterPage|SlideChangeWindow|CustomAnimation|MasterSlidesPanel|ModifyPage|ShowResolvedAnnotations)/,
    'own',
  ],
  [/^(\w+(Dialog|Menu|Floater)$|Copy$|View|Show|Zoom|FullScreen|ControlCodes|Freeze)/, 'view'],
];

const { CTRL } = VYNModifier;
const formatKeys = [VYNKey.B, VYNKey.I, VYNKey.U].map((key) => key | CTRL);
/** To where the whole text begins and ends. */
const edgeKeys = [VYNKey.HOME, VYNKey.END].map((key) => key | CTRL);
const keysWithoutModifier = 0xfff;

/** Asks the core for all that the sidebar shows. */
export const sidebarRequest = 'dialogevent -1 {"id":"-1"}';

export function kindOf(message: OutgoingMessage): MessageKind {
  // A picture that was pasted.
  if (typeof message !== 'string') return 'change';
  if (message === sidebarRequest) return 'own';
  if (/^dialogevent \S+ \{"id":"\w*", "cmd": "close"/.test(message)) return 'window';
  const [name = ''] = /^\w*/.exec(message)!;
  if (name === 'vyn') return kindOfCommand(message.slice('vyn .vyn:'.length));
  if (name === 'mouse') return message.startsWith('mouse type=buttondown') ? 'move' : 'release';
  if (name === 'key') return kindOfKey(message);
  if (name === 'textinput' || name === 'removetextcontext')
    return message.startsWith(`${name} id=0 `) ? 'typing' : 'window';
  return Object.hasOwn(kindsByName, name) ? kindsByName[name]! : 'own';
}

/** The same for the line above a sheet: a window of the core, but one writes there as in the document. */
export function kindInLine(message: OutgoingMessage): MessageKind {
  const kind = kindOf(message);
  if (kind !== 'window') return kind;
  if (typingIn(message)) return 'typing';
  return /^window(mouse .*type=buttondown|key .*type=input)/.test(String(message)) ? 'move' : 'release';
}

/** After such a message, what one types belongs elsewhere. */
export function leadsElsewhere(kind: MessageKind): boolean {
  return kind === 'move' || kind === 'change';
}

/** Means what is at some place of the picture. */
export function isPointing(message: OutgoingMessage): boolean {
  return /^(window)?(mouse|selecttext) /.test(String(message));
}

/** Leads to what the user sees at some place or under some number. */
export function isAim(message: OutgoingMessage): boolean {
  return /^(mouse type=buttondown|selecttext|vyn \.vyn:(GoToCell|Select(Column|Row))) /.test(String(message));
}

/** Does the same wherever the caret is: it says a place, or is about a whole slide or sheet. */
export function hasOwnPlace(message: OutgoingMessage): boolean {
  const isElsewhere =
    /^(setclientpart|vyn \.vyn:(GoToCell|Name|Remove|Insert|Show|Hide|\w+Page|\w*(Annotation|Comment)\w*))\b/;
  return isPointing(message) || edgeKeys.includes(keyOf(message)) || isElsewhere.test(String(message));
}

export function isCopy(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:(Copy|Cut)$/.test(String(message));
}

function kindOfCommand(command: string): MessageKind {
  return kindsOfCommands.find(([pattern]) => pattern.test(command))?.[1] ?? 'change';
}

function kindOfKey(message: string): MessageKind {
  if (!message.startsWith('key type=input')) return 'release';
  if (typingIn(message)) return 'typing';
  const key = keyOf(message);
  if (formatKeys.includes(key)) return 'format';
  const plainKey = key & keysWithoutModifier;
  const isMove = plainKey >= VYNKey.DOWN && plainKey <= VYNKey.PAGEDOWN;
  const opensOrLeaves = [VYNKey.F2, VYNKey.ESCAPE, VYNKey.A | CTRL].includes(key);
  return isMove || opensOrLeaves ? 'move' : 'change';
}

/** The code of a key in the document, with its modifiers; 0 for all else. */
export function keyOf(message: OutgoingMessage): number {
  return Number(/^key type=input char=\d+ key=(\d+)/.exec(String(message))?.[1] ?? 0);
}

/** Deletes so many characters before and behind the caret, and then writes the text there. */
export interface Typing {
  before: number;
  behind: number;
  text: string;
}

/** In whichever window it was typed. */
export function typingIn(message: OutgoingMessage): Typing | undefined {
  if (typeof message !== 'string') return undefined;
  const [, text] = /^textinput id=\d+ text=(.*)/.exec(message) ?? [];
  if (text !== undefined) return { before: 0, behind: 0, text: decodeURIComponent(text) };
  const [, before, behind] = /^removetextcontext id=\d+ before=(\d+) after=(\d+)/.exec(message) ?? [];
  if (before !== undefined) return { before: Number(before), behind: Number(behind), text: '' };
  const [, char, key] = /^\w*key .*type=input char=(\d+) key=(\d+)/.exec(message) ?? [];
  const code = Number(key) === VYNKey.TAB ? 9 : Number(char ?? 0);
  if (code === 0) return undefined;
  return { before: 0, behind: 0, text: code === 13 ? '\n' : String.fromCodePoint(code) };
}
