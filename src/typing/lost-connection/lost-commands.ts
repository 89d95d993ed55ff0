import { type Command, isAlignmentKey } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { effectOf } from './object-steps';
import {
  deletionIn,
  hasOwnPlace,
  isPicture,
  isShortcut,
  isTyping,
  isUndoOrRedo,
  keyOf,
  opensDialog,
} from './typed-text';

/** Comes to the same when it is done twice, and is about the paragraph with the caret. */
const sameTwice =
  /^vyn \.vyn:((Left|Center|Right|Justify)Para|CommonAlign(Left|HorizontalCenter|Right|Justified)|SpacePara\d+|Para(LeftToRight|RightToLeft)|StyleApply|RemoveBullets|ResetAttributes)\b/;

/** These open something, select something or show the document in another way. */
const look =
  /^vyn \.vyn:(\w+(Dialog|Menu|Floater)$|Select|Entire|View|Show|Zoom|FullScreen|ControlCodes|Freeze|(Next|Previous)TrackedChange|(Insert(Section|Bookmark|ReferenceField|IndexesEntry|AuthoritiesEntry|MultiIndex)|Format(Columns|Line|Area)|PageSetup|Watermark|EditRegion|OutlineBullet)$)/;

const selectAll = VYNKey.A | VYNModifier.CTRL;

/** Whether the document lacks something without it. Of what is typed, others take care. */
export function isLoss(message: OutgoingMessage): boolean {
  const text = String(message);
  // What one only opens, chooses from or closes in a dialog is gone with it.
  if (isForDialog(text))
    return /"cmd": "(change|set|value|selected|click|dragend)"/.test(text) && !isCancel(text);
  // Such as Ctrl+B.
  if (isShortcut(text)) return !opensDialog(text) && keyOf(text) !== selectAll;
  if (isPicture(text) || /^(paste |vyn \.vyn:Paste)/.test(text)) return true;
  return text.startsWith('vyn ') && !look.test(text) && !['none', 'step', undefined].includes(effectOf(text));
}

function isCancel(event: string): boolean {
  return /"id":"(cancel|close|help)"|"data": "(0|7|-7|-11)", "type": "responsebutton"/.test(event);
}

/** What one does in a dialog of the core, or in the sidebar. Both are new when the document is back. */
export function isForDialog(message: string): boolean {
  return message.startsWith('dialogevent ');
}

/** Without these, what is done next would come into other cells, or take back something older. */
export function hasLostCells(commands: readonly Command[], actions: readonly string[]): boolean {
  return commands.some(
    ({ message, index }) =>
      /^vyn \.vyn:((Insert|Delete)(Row|Column|Cell)|\w*Sort)/.test(message) ||
      (isLoss(message) && actions.slice(index).some(isUndoOrRedo)),
  );
}

/**
 * What is to be done again at the caret, which stands behind the first `arrivedCount` of the actions. A letter tells whether
 * the commands before it have arrived, and those behind a letter that is missing have not.
 */
export function repeatCommands(
  commands: readonly Command[],
  actions: readonly string[],
  arrivedCount: number,
  isPlaceKnown = true,
): { messages: string[]; lost: string[] } {
  // Letters that are gone again tell nothing.
  const isTelling = !actions.some(deletionIn);
  const hasLetters = (start: number, end: number): boolean =>
    isTelling && actions.slice(start, end).some(isTyping);
  const open = commands.filter(({ index }) => !hasLetters(index, arrivedCount));
  const canRepeat = ({ message, index }: Command): boolean =>
    isPlaceKnown &&
    index >= arrivedCount &&
    !isForDialog(message) &&
    !actions.slice(index).some(hasOwnPlace) &&
    (sameTwice.test(message) || isAlignmentKey(message) || hasLetters(arrivedCount, index));
  // What follows one that is missing may have been about what that one has made or selected.
  const firstLost = open.findIndex((command) => !canRepeat(command));
  const lost = firstLost < 0 ? [] : open.splice(firstLost).map(({ message }) => message);
  const messages = actions.slice(arrivedCount);
  for (const { message, index } of open.toReversed()) messages.splice(index - arrivedCount, 0, message);
  return { messages, lost };
}
