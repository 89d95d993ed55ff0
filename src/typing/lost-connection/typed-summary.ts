import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { countCharacters } from '../text-difference';
import { leadsOn } from './line-of-cells';
import {
  cursorSigns,
  deletionIn,
  follow,
  isUndoOrRedo,
  keyOf,
  nothing,
  plainKeyOf,
  type TypedText,
} from './typed-text';

/** Stands between texts for different places. Nobody types it. */
const leap = '\ue000';

/** Where something is typed. In cells, arrow keys lead out of the text, unless F2 was pressed before it. */
export type TypedIn = 'text' | 'cells';

/** All that was typed, for the user to read. What leads out of it begins a new line. */
export function listTyped(actions: readonly OutgoingMessage[], where: TypedIn, before = ''): string {
  return describe(actions, where, before, () => leap)
    .replace(/^\ue000+|\ue000+$/g, '')
    .replace(/\ue000+/g, '\n');
}

/** The same with a sign for each key that has its effect on the text around. */
export function showTyped(actions: readonly OutgoingMessage[], where: TypedIn): string {
  return describe(actions, where, '', signOf);
}

function describe(
  actions: readonly OutgoingMessage[],
  where: TypedIn,
  before: string,
  sign: (action: OutgoingMessage) => string,
): string {
  let done = '';
  let text: TypedText = { before, behind: '' };
  let isAmongLetters = where === 'text';
  for (const action of actions) {
    const isArrow = cursorSigns.has(plainKeyOf(action));
    const leavesCell = where === 'cells' && leadsOn(String(action)) && !(isArrow && isAmongLetters);
    if (leavesCell) text = { before: text.before + text.behind, behind: '' };
    if (leavesCell || keyOf(action) === VYNKey.F2) isAmongLetters = !leavesCell;
    const next = leavesCell && isArrow ? undefined : follow(action, text);
    if (!next) done += text.before + text.behind;
    if (!next || deletesMore(action, text)) done += sign(action);
    text = next ?? nothing;
  }
  return done + text.before + text.behind;
}

function signOf(action: OutgoingMessage): string {
  const deleted = deletionIn(action);
  if (deleted) return '⌫'.repeat(deleted.before) + '⌦'.repeat(deleted.behind);
  if (isUndoOrRedo(action)) return String(action).includes('Undo') ? '↶' : '↷';
  const key = plainKeyOf(action);
  return key === VYNKey.ESCAPE ? '' : (cursorSigns.get(key) ?? '…');
}

/** Whether it also deletes what was there before. */
function deletesMore(action: OutgoingMessage, { before, behind }: TypedText): boolean {
  const deleted = deletionIn(action);
  if (!deleted) return false;
  const left = before.slice(-2 * deleted.before);
  return deleted.before > countCharacters(left) || deleted.behind > countCharacters(behind);
}
