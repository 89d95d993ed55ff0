import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { messagesToWrite, messageToPress } from './cell-text';

/** Goes on in what the cell holds, and lets the arrow keys move in it. */
const f2 = messageToPress(VYNKey.F2);

/** For a core that had yet to tell. */
const unknown = 'null';

/** By the time when F2 is done again, the cell may hold what was typed after it. So it keeps what was there before. */
export function f2In(text: string | undefined): string {
  return f2 + (text === undefined ? unknown : JSON.stringify(text));
}

/** Puts that back before F2, which does the same in a text that one has just typed. */
export function restoreHeldText(message: OutgoingMessage): OutgoingMessage[] {
  if (typeof message !== 'string' || !message.startsWith(`${f2}"`)) return [message];
  const text = JSON.parse(message.slice(f2.length)) as string;
  return [...(text ? messagesToWrite(text) : [messageToPress(VYNKey.DELETE)]), f2];
}

/** Nobody knows what the cell held. */
export function isBlind(message: OutgoingMessage | undefined): boolean {
  return message === f2 + unknown;
}

/** For a cell that still holds it. */
export function withoutHeldText(message: OutgoingMessage): OutgoingMessage {
  return isBlind(message) ? f2 : message;
}
