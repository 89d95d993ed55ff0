import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { cursorSigns } from './typed-text';

/**
 * Who goes on with Tab writes a line of a table, and Enter then leads below the cell where it began. The core knows that
 * cell only from the way that was taken. These are the Tabs of that way, back ones included; none where no line was begun.
 */
export type LineOfCells = readonly string[];

interface Way {
  start: { line: LineOfCells };
  actions: readonly OutgoingMessage[];
}

/** The line that one is in after these actions. */
export function lineAfter({ start, actions }: Way): LineOfCells {
  const steps = [...start.line, ...actions.map(String).filter(leadsOn)];
  return steps.slice(steps.findLastIndex((step) => !isTab(step)) + 1);
}

/** How many cells it has come forward. */
export function lengthOf(line: LineOfCells): number {
  return line.reduce((length, tab) => length + (keyOf(tab) === VYNKey.TAB ? 1 : -1), 0);
}

/** To another cell, as far as we know. */
export function leadsOn(message: string): boolean {
  const key = keyOf(message);
  // It begins a new line in the text of a cell.
  if (key === (VYNKey.RETURN | VYNModifier.CTRL)) return false;
  const code = key & ~(VYNModifier.SHIFT | VYNModifier.CTRL);
  const isStep = code === VYNKey.RETURN || cursorSigns.has(code) || isTab(message);
  return isStep || /^(mouse type=buttondown|setclientpart|vyn \.vyn:GoToCell)/.test(message);
}

function isTab(message: string): boolean {
  return (keyOf(message) & ~VYNModifier.SHIFT) === VYNKey.TAB;
}

function keyOf(message: string): number {
  return Number(/^key type=input char=\d+ key=(\d+)/.exec(message)?.[1] ?? 0);
}
