import type { OutgoingMessage } from '../../channel/transport';
import { cursorSigns, plainKeyOf } from './typed-text';

/** Stands behind such a key until it is sent. */
const mark = 'in text';
const marked = new RegExp(`(?<=^key .*\n)${mark}$`);

/** Whether an arrow key only moves the caret in the text of a cell, and leads to no other one. */
export function isInText(message: OutgoingMessage): boolean {
  return marked.test(String(message));
}

/** Leaves other messages as they are. */
export function markInText(message: OutgoingMessage): OutgoingMessage {
  return cursorSigns.has(plainKeyOf(message)) ? String(message) + mark : message;
}

export function withoutMark(message: OutgoingMessage): OutgoingMessage {
  return typeof message === 'string' ? message.replace(marked, '') : message;
}
