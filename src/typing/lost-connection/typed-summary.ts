import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { countCharacters } from '../text-difference';
import {
  cursorSigns,
  deletionIn,
  follow,
  isUndoOrRedo,
  nothing,
  plainKeyOf,
  type TypedText,
} from './typed-text';

/** Stands between texts for different places. Nobody types it. */
const leap = '\ue000';

/** All that was typed, for the user to read. What leads out of it begins a new line. */
export function listTyped(actions: readonly OutgoingMessage[], before = ''): string {
  return describe(actions, before, () => leap)
    .replace(/^\ue000+|\ue000+$/g, '')
    .replace(/\ue000+/g, '\n');
}

/** The same with a sign for each key that has its effect on the text around. */
export function showTyped(actions: readonly OutgoingMessage[]): string {
  return describe(actions, '', signOf);
}

function describe(
  actions: readonly OutgoingMessage[],
  before: string,
  sign: (action: OutgoingMessage) => string,
): string {
  let done = '';
  let text: TypedText = { before, behind: '' };
  for (const action of actions) {
    const next = follow(action, text);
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
