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
  /** For a dialog that the core paints, where somebody may type a password; or closes one that the core has opened. */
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
  // Never sent: it stands for a drag that has filled cells.
  fill: 'change',
  save: 'save',
  saveas: 'view',
  downloadas: 'view',
  windowcommand: 'window',
  windowselecttext: 'move',
  windowgesture: 'release',
};

/** The lines above a sheet, by the core's numbers: each connection has its own. */
const lines = new Set<number>();

/** The core has opened a window that it paints. In the line above a sheet, one writes as in the document. */
export function noteWindow(id: number, isLine: boolean): void {
  if (isLine) lines.add(id);
  else lines.delete(id);
}

/** What a message is about. */
export type Target =
  /** The caret, or what is selected. */
  | 'caret'
  /** What the user sees at some place, or under some address. */
  | 'seen'
  /** Something that it names, such as a whole slide or the end of the text. */
  | 'named'
  /** The last change, or a comment. The user stays where they are. */
  | 'aside';

interface CommandGroup {
  kind: MessageKind;
  /** The caret, unless it says something else. */
  target?: Target;
  names: string;
}

/**
 * What office commands do, by their whole names. Each that is not here counts as a change at the caret or of what is selected, which is
 * right for most, and safe for all.
 */
const commandGroups: CommandGroup[] = [
  {
    kind: 'format',
    names: `
      Bold Italic Underline UnderlineDouble Strikeout Overline SuperScript SubScript Shadowed OutlineFont SmallCaps Spacing
      CharFontName FontHeight Grow Shrink Color FontColor BackColor CharBackColor`,
  },
  { kind: 'move', target: 'seen', names: 'GoToCell SelectColumn SelectRow' },
  {
    kind: 'move',
    names: `
      SelectAll SelectTable EntireCell EntireColumn EntireRow EnterGroup LeaveGroup JumpDownThisLevel JumpUpThisLevel
      NextTrackedChange PreviousTrackedChange ExecuteSearch`,
  },
  // Whole slides and sheets.
  {
    kind: 'change',
    target: 'named',
    names: 'InsertPage DuplicatePage DeletePage AssignLayout Insert Remove Name Move Show Hide',
  },
  // Comments, and the last change.
  {
    kind: 'change',
    target: 'aside',
    names: `
      Undo Redo
      InsertAnnotation EditAnnotation DeleteAnnotation ReplyToAnnotation ReplyComment ResolveComment ResolveCommentThread
      DeleteComment DeleteCommentThread DeleteNote`,
  },
  { kind: 'save', names: 'Save' },
  // How the page is set up, which it asks for anew over each connection.
  {
    kind: 'own',
    names: `
      ToolbarMode Sidebar SidebarDeck SidebarHide SidebarShow SlideMasterPage SlideChangeWindow CustomAnimation
      MasterSlidesPanel ModifyPage ShowResolvedAnnotations`,
  },
  { kind: 'view', names: 'Copy CopyHyperlinkLocation QOKSidebarProselPage' },

  // The others open a dialog and do nothing else. In a sheet, that also enters the cell in which one writes, and what one types next
  // takes its place, so those are changes; and so are those for spelling and the like, which select what they are about.

  // For texts.
  {
    kind: 'view',
    names: `
      AccessibilityCheck WordCountDialog
      FontDialog FontDialogForParagraph ParagraphDialog OutlineBullet ChapterNumberingDialog LineNumberingDialog
      PageDialog TitlePageDialog FormatColumns Watermark EditRegion EditStyle FootnoteDialog
      TableDialog TableNumberFormatDialog
      InsertAuthoritiesEntry InsertBookmark InsertBreak InsertCaptionDialog InsertFieldCtrl InsertIndexesEntry
      InsertMultiIndex InsertReferenceField InsertSection InsertSymbol`,
  },
  // For slides.
  { kind: 'view', names: 'HeaderAndFooter PageSetup RenameMasterPage SlideSetup' },
  // For shapes, pictures and charts.
  {
    kind: 'view',
    names: `
      FormatArea FormatLine TransformDialog TextWrap FontworkGalleryFloater GraphicDialog CompressGraphic ContourDialog
      DataRanges DiagramData DiagramType FormatAxis FormatChartArea FormatDataLabel FormatDataLabels FormatDataPoint
      FormatDataSeries FormatFloor FormatLegend FormatMajorGrid FormatMeanValue FormatMinorGrid FormatSelection
      FormatStockGain FormatStockLoss FormatTitle FormatTrendline FormatTrendlineEquation FormatWall FormatXErrorBars
      FormatYErrorBars InsertRemoveAxes InsertTitles InsertTrendline InsertXErrorBars InsertYErrorBars View3D`,
  },
];

const groupsByName = new Map(
  commandGroups.flatMap((group) => group.names.match(/\w+/g)!.map((name) => [name, group])),
);

const { CTRL } = VYNModifier;
const selectAllKey = VYNKey.A | CTRL;
const formatKeys = [VYNKey.B, VYNKey.I, VYNKey.U].map((key) => key | CTRL);
/** To where the whole text begins and ends. */
const edgeKeys = [VYNKey.HOME, VYNKey.END].map((key) => key | CTRL);
const keysWithoutModifier = 0xfff;

/** Asks the core for all that the sidebar shows. */
export const sidebarRequest = 'dialogevent -1 {"id":"-1"}';

export function kindOf(message: OutgoingMessage): MessageKind {
  // The page around ours pastes something.
  if (message instanceof Blob) return 'change';
  // Bytes begin with a word, too.
  if (typeof message !== 'string') return kindOf(new TextDecoder().decode(message.slice(0, 10)));
  if (message === sidebarRequest) return 'own';
  if (/^dialogevent \S+ \{"id":"\w*", "cmd": "close"/.test(message)) return 'window';
  const [, name = '', windowId = 0] = /^(\w*)(?: id=(\S+))?/.exec(message)!;
  const isInDocument = Number(windowId) === 0 || lines.has(Number(windowId));
  if (!isInDocument) return 'window';
  if (name === 'vyn') return kindOfCommand(message);
  if (name === 'mouse' || name === 'windowmouse')
    return message.includes(' type=buttondown ') ? 'move' : 'release';
  if (name === 'key' || name === 'windowkey') return kindOfKey(message);
  if (name === 'textinput' || name === 'removetextcontext') return 'typing';
  return Object.hasOwn(kindsByName, name) ? kindsByName[name]! : 'own';
}

/** After such a message, what one types belongs elsewhere. */
export function leadsElsewhere(message: OutgoingMessage): boolean {
  return ['move', 'change'].includes(kindOf(message));
}

/** The same for cells: a line break or a tab ends what is written there. */
export function leavesCell(message: OutgoingMessage): boolean {
  return leadsElsewhere(message) || /[\n\t]/.test(typingIn(message)?.text ?? '');
}

export function isTyping(message: OutgoingMessage): boolean {
  return kindOf(message) === 'typing';
}

/** What is in the document may be different after such a message. */
export function isEdit(message: OutgoingMessage): boolean {
  return ['typing', 'format', 'change'].includes(kindOf(message));
}

/** Leads to another slide or sheet. */
export function leadsToPart(message: OutgoingMessage): boolean {
  return /^(set|select)clientpart\b/.test(String(message));
}

export function targetOf(message: OutgoingMessage): Target {
  const text = String(message);
  if (/^(mouse type=buttondown|selecttext) /.test(text)) return 'seen';
  const isInLine = /^window(mouse .*type=buttondown|selecttext) /.test(text);
  const isAtEdge = edgeKeys.includes(keyOf(message));
  return isInLine || isAtEdge || leadsToPart(message) ? 'named' : (groupOf(message)?.target ?? 'caret');
}

/** It says where it belongs. What one takes back was done where the user is, and a new comment is about what is selected there. */
export function hasOwnPlace(message: OutgoingMessage): boolean {
  const isAboutCaret = isUndo(message) || String(message).startsWith('vyn .vyn:InsertAnnotation');
  return targetOf(message) !== 'caret' && !isAboutCaret;
}

/** Where it points, in twips. Phones have fractions of them. */
export function placeIn(message: OutgoingMessage): { x: number; y: number } | undefined {
  const [place, x, y] = / x=(-?[\d.]+) y=(-?[\d.]+)/.exec(String(message)) ?? [];
  return place ? { x: Number(x), y: Number(y) } : undefined;
}

/** Also what does again what one has taken back. */
export function isUndo(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:(Un|Re)do\b/.test(String(message));
}

export function isCopy(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:(Copy|Cut)$/.test(String(message));
}

export function selectsAll(message: OutgoingMessage): boolean {
  return /^vyn \.vyn:SelectAll\b/.test(String(message)) || keyOf(message) === selectAllKey;
}

function groupOf(message: OutgoingMessage): CommandGroup | undefined {
  const [, name = ''] = /^vyn \.vyn:(\w+)/.exec(String(message)) ?? [];
  return groupsByName.get(name);
}

function kindOfCommand(message: string): MessageKind {
  const kind = groupOf(message)?.kind ?? 'change';
  // With arguments, it does at once what one would choose in its dialog.
  const hasArguments = !/^vyn \.vyn:\w+$/.test(message);
  return kind === 'view' && hasArguments ? 'change' : kind;
}

function kindOfKey(message: string): MessageKind {
  if (!message.includes(' type=input ')) return 'release';
  if (typingIn(message)) return 'typing';
  const key = keyOf(message);
  if (formatKeys.includes(key)) return 'format';
  // The core has no code for Alt by itself, and gets the browser's.
  if ((key & keysWithoutModifier) < VYNKey.NUM0) return 'release';
  const opensOrLeaves = [VYNKey.F2, VYNKey.ESCAPE, selectAllKey].includes(key);
  return isCaretKey(key) || opensOrLeaves ? 'move' : 'change';
}

/** Arrow keys, Home, End and the like, with any modifiers. */
export function isCaretKey(key: number): boolean {
  const plainKey = key & keysWithoutModifier;
  return plainKey >= VYNKey.DOWN && plainKey <= VYNKey.PAGEDOWN;
}

/** What was selected before is so no more. */
export function movesCaretOnly(message: OutgoingMessage): boolean {
  const key = keyOf(message);
  return isCaretKey(key) && (key & VYNModifier.SHIFT) === 0;
}

/** Part of a single one with the left button, or of a drag. */
export function isClick(message: OutgoingMessage): boolean {
  return /^mouse .* count=1 buttons=1 modifier=0$/.test(String(message));
}

/** The code of a key, with its modifiers; 0 for all else. */
export function keyOf(message: OutgoingMessage): number {
  return Number(/^(?:window)?key .*type=input char=\d+ key=(\d+)/.exec(String(message))?.[1] ?? 0);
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
