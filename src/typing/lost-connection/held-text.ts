import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { withRelease } from './caret-place';
import { messagesToWrite, messageToPress } from './cell-text';
import { isDoubleClick } from './open-text';

const f2 = messageToPress(VYNKey.F2);

/** Leads into what a cell holds. From then on, arrow keys move in its text. */
export function opensCell(message: OutgoingMessage): message is string {
  return message === f2 || isDoubleClick(message);
}

/** What the Delete key does in a cell. */
const emptying = 'removetextcontext id=0 before=0 after=1';

/** Stands behind what has opened a cell, and before its text, as far as that was known. */
const mark = ' held ';

/** By the time when the cell is opened again, it may hold what was typed there. So this keeps what was there before. */
export function withHeldText(opening: string, text: string | undefined): string {
  return opening + mark + (text === undefined ? '' : JSON.stringify(text));
}

/** Puts that back before the cell is opened. */
export function restoreHeldText(message: OutgoingMessage): OutgoingMessage[] {
  const [opening, held] = partsOf(message);
  if (!held) return [message];
  const text = JSON.parse(held) as string;
  // In a text that one has just typed, F2 does the same.
  if (opening === f2) return [...(text ? messagesToWrite(text) : [emptying]), f2];
  const click = withRelease(opening.replace(' count=2 ', ' count=1 '));
  return [
    ...(text ? [...messagesToWrite(text), messageToPress(VYNKey.RETURN)] : [emptying]),
    ...click,
    opening,
  ];
}

/** It opens a cell, and nobody knows what that held. */
export function isBlind(message: OutgoingMessage | undefined): boolean {
  return message !== undefined && partsOf(message)[1] === '';
}

/** For a cell that still holds it. */
export function withoutHeldText(message: OutgoingMessage): OutgoingMessage {
  return isBlind(message) ? partsOf(message)[0] : message;
}

/** What has opened a cell, and its text. Only the first mark is ours, as the text may have the same words. */
function partsOf(message: OutgoingMessage): [opening: string, held?: string] {
  const text = String(message);
  const end = text.indexOf(mark);
  const opening = text.slice(0, Math.max(0, end));
  return opensCell(opening) ? [opening, text.slice(end + mark.length)] : [text];
}
