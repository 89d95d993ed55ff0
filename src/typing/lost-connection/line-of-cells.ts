import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { isInText } from './moves-in-text';
import { isDoubleClick } from './open-text';
import { cursorSigns, isMove, typeAtEnd } from './typed-text';

/**
 * Who goes on with Tab writes a line of a table, and Enter then leads below the cell where it began. The core knows that
 * cell only from the way that was taken. These are the steps from there: Tabs, back ones included, and arrow keys, as one
 * may come back to the line. None where no line was begun.
 */
export type LineOfCells = readonly string[];

interface Way {
  start: { line: LineOfCells };
  actions: readonly OutgoingMessage[];
}

/** Who has gone so far with arrow keys hardly comes back. */
const longestDetour = 10;

const oppositeArrows = new Map<number, number>([
  [VYNKey.LEFT, VYNKey.RIGHT],
  [VYNKey.RIGHT, VYNKey.LEFT],
  [VYNKey.UP, VYNKey.DOWN],
  [VYNKey.DOWN, VYNKey.UP],
]);

/** The line that one is in after these actions. */
export function lineAfter({ start, actions }: Way): LineOfCells {
  const steps = [...start.line, ...stepsIn(actions.map(String))];
  const way = steps.slice(
    steps.findLastIndex((step) => !isTab(step) && !oppositeArrows.has(keyOf(step))) + 1,
  );
  const line = way.slice(way.findIndex(isTab));
  return way.some(isTab) && line.length - line.findLastIndex(isTab) <= longestDetour ? line : [];
}

/** A formula that needs an address next: clicks and arrow keys point at cells for it, and one stays where it is written. */
export const openFormula = /^=(.*[-=(,;:+*/^&<> ])?$/s;

function stepsIn(actions: readonly string[]): string[] {
  let text = '';
  return actions.filter((action) => {
    if (isMove(action) && openFormula.test(text)) return false;
    const isStep = leadsOn(action);
    text = isStep ? '' : (typeAtEnd(action, text) ?? text);
    return isStep;
  });
}

/** The arrow keys that lead back to where it began. */
export function keysToStart(line: LineOfCells, isRightToLeft: boolean): number[] {
  return line.toReversed().map((step) => {
    const isForward = keyOf(step) === VYNKey.TAB;
    return oppositeArrows.get(keyOf(step)) ?? (isForward === isRightToLeft ? VYNKey.RIGHT : VYNKey.LEFT);
  });
}

/** To another cell, as far as we know. */
export function leadsOn(message: string): boolean {
  if (isInText(message) || isDoubleClick(message)) return false;
  const key = keyOf(message);
  // It begins a new line in the text of a cell.
  if (key === (VYNKey.RETURN | VYNModifier.CTRL)) return false;
  const code = key & ~(VYNModifier.SHIFT | VYNModifier.CTRL);
  const isStep = code === VYNKey.RETURN || cursorSigns.has(code) || isTab(message);
  return isStep || /^(mouse type=buttondown|setclientpart|vyn \.vyn:GoToCell)/.test(message);
}

/** To a cell further down, or to the next one in the row. */
export function leadsOnward(message: string): boolean {
  return [VYNKey.RETURN, VYNKey.TAB, VYNKey.DOWN].includes(keyOf(message));
}

function isTab(message: string): boolean {
  return (keyOf(message) & ~VYNModifier.SHIFT) === VYNKey.TAB;
}

function keyOf(message: string): number {
  return Number(/^key type=input char=\d+ key=(\d+)/.exec(message)?.[1] ?? 0);
}
