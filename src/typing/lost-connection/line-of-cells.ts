import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { cursorSigns } from './typed-text';

/**
 * Who goes on with Tab writes a line of a table, and Enter then leads below the cell where it began. The core knows that
 * cell only from the way that was taken, so this is the way: a cell, and the keys that led on from there.
 */
export interface LineOfCells {
  address: string;
  keys: string[];
}

interface Way {
  start: { address: string; line?: LineOfCells | undefined };
  actions: readonly OutgoingMessage[];
}

/** The line that one is in after these actions, if any. */
export function lineAfter({ start, actions }: Way): LineOfCells | undefined {
  // Such a way could not be taken again without a risk.
  if (actions.some(leadsAnywhere)) return undefined;
  const { address, keys } = start.line ?? { address: start.address, keys: [] };
  const all = [...keys, ...actions.map(String).filter(isStep)];
  const isInLine = (keyOf(all.at(-1) ?? '') & ~VYNModifier.SHIFT) === VYNKey.TAB;
  return isInLine ? { address, keys: all } : undefined;
}

function leadsAnywhere(message: OutgoingMessage): boolean {
  return /^(mouse type=buttondown|setclientpart|vyn \.vyn:GoToCell)/.test(String(message));
}

/** A key that leads to another cell, and changes none. */
function isStep(message: string): boolean {
  const key = keyOf(message);
  // It begins a new line in the text of a cell.
  if (key === (VYNKey.RETURN | VYNModifier.CTRL)) return false;
  const code = key & ~(VYNModifier.SHIFT | VYNModifier.CTRL);
  return code === VYNKey.TAB || code === VYNKey.RETURN || cursorSigns.has(code);
}

function keyOf(message: string): number {
  return Number(/^key type=input char=\d+ key=(\d+)/.exec(message)?.[1] ?? 0);
}
