import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { withRelease } from './caret-place';
import { messagesToWrite, messageToPress } from './cell-text';
import { isDoubleClick } from './open-text';
import { keyOf } from './typed-text';

const f2 = messageToPress(VYNKey.F2);
const escape = messageToPress(VYNKey.ESCAPE);

/** Leads into what a cell holds. From then on, arrow keys move in its text. */
export function opensCell(message: OutgoingMessage): message is string {
  return keyOf(message) === VYNKey.F2 || isDoubleClick(message);
}

/** After Enter, the core would not know any more in which line of cells one writes. */
const enterAndStay = [VYNKey.TAB, VYNKey.TAB | VYNModifier.SHIFT].map(messageToPress);

/** What the Delete key does in a cell. */
const emptying = 'removetextcontext id=0 before=0 after=1';

/** Stands behind what has opened a cell, or given up its text, and before its text, as far as that was known. */
const mark = ' held ';

/** By the time when this is done again, the cell may hold what was typed there. So this keeps what was there before. */
export function withHeldText(opening: string, text: string | undefined): string {
  return opening + mark + (text === undefined ? '' : JSON.stringify(text));
}

/** Puts that back before the cell is opened. */
export function restoreHeldText(message: OutgoingMessage): OutgoingMessage[] {
  const [opening, held] = partsOf(message);
  if (!held) return [message];
  const text = JSON.parse(held) as string;
  // A click in an open cell leaves it open, and the text has what was typed there before.
  const restored = [escape, ...(text ? messagesToWrite(text) : [emptying])];
  if (opening === escape) return [...restored, ...(text ? enterAndStay : [])];
  // In a text that one has just typed, F2 does the same.
  if (opening === f2) return [...restored, f2];
  const click = withRelease(opening.replace(' count=2 ', ' count=1 '));
  return [...restored, ...(text ? enterAndStay : []), ...click, opening];
}

/** It opens a cell, and nobody knows what that held. */
export function isBlind(message: OutgoingMessage | undefined): boolean {
  return message !== undefined && partsOf(message)[1] === '';
}

/** For a cell that still holds it. */
export function withoutHeldText(message: OutgoingMessage): OutgoingMessage {
  return isBlind(message) ? partsOf(message)[0] : message;
}

/** What has opened a cell, or Escape, and its text. Only the first mark is ours, as the text may have the same words. */
function partsOf(message: OutgoingMessage): [opening: string, held?: string] {
  const text = String(message);
  const end = text.indexOf(mark);
  const opening = text.slice(0, Math.max(0, end));
  return opensCell(opening) || opening === escape ? [opening, text.slice(end + mark.length)] : [text];
}
