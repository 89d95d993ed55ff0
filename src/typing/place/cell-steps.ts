import { VYNKey } from '../../channel/key-codes';
import { isTyping, keyOf, kindOf, leadsElsewhere, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import { listTyped } from './typed-text';

const arrowKeys = [VYNKey.LEFT, VYNKey.RIGHT, VYNKey.UP, VYNKey.DOWN];

/** It may change a cell or lead to another one. */
export function isStep(message: OutgoingMessage): boolean {
  return isTyping(message) || leadsElsewhere(message);
}

/** What is typed in cells, with the keys that lead to the next one. */
export function isInCells(message: OutgoingMessage): boolean {
  return isTyping(message) || arrowKeys.includes(keyOf(message));
}

export function messageToGoToCell(address: string): string {
  return `vyn .vyn:GoToCell ${JSON.stringify({ ToPoint: { type: 'string', value: address } })}`;
}

/** From the same cell, it leads to the same. In the line above the sheet, that depends on the place in the text. */
export function isRepeatable(message: OutgoingMessage): boolean {
  const text = String(message);
  const isInLine = /^(window|\w+ id=[1-9])/.test(text);
  return (isInCells(message) && !isInLine) || text.startsWith('vyn .vyn:GoToCell ');
}

/** Before the first letter, something has led into the text that the cell held. */
export function isInCellText(steps: readonly OutgoingMessage[]): boolean {
  const first = steps.find((step) => opensCell(step) || typingIn(step)?.text);
  return first !== undefined && opensCell(first);
}

/** F2, a double click, or a click on the line above the sheet. */
export function opensCell(step: OutgoingMessage): boolean {
  return keyOf(step) === VYNKey.F2 || /^(windowmouse|mouse .*count=2) /.test(String(step));
}

/** It writes or deletes in the cell, or in the line above the sheet. */
export function isLetter(message: OutgoingMessage): boolean {
  const typing = typingIn(message);
  return typing !== undefined && !/[\n\t]/.test(typing.text);
}

/** With Control, it would break the line. */
export function isEnter(message: OutgoingMessage): boolean {
  return keyOf(message) === VYNKey.RETURN;
}

export function isTab(message: OutgoingMessage): boolean {
  return keyOf(message) === VYNKey.TAB;
}

export function endsRow(message: OutgoingMessage): boolean {
  return isEnter(message) || (kindOf(message) === 'move' && keyOf(message) === 0);
}

/** Each with the key that leads to the next one. */
export function cellsIn(steps: readonly OutgoingMessage[]): OutgoingMessage[][] {
  const cells: OutgoingMessage[][] = [[]];
  for (const step of steps) {
    cells.at(-1)!.push(step);
    if (!isLetter(step)) cells.push([]);
  }
  return cells;
}

/** All that the cell may hold by now. */
export function textsIn(cell: OutgoingMessage[]): string[] {
  return cell.map((_, index) => listTyped(cell.slice(0, index + 1)).trimEnd());
}

/** Cores write some of it in capitals, and phones a blank behind each word. */
export function isSame(one: string, other: string): boolean {
  return one.trimEnd().toUpperCase() === other.trimEnd().toUpperCase();
}
