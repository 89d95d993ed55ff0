import { isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { leadsOn } from './line-of-cells';
import { pressKey, untilAnswered } from './nearby-text';
import { cursorSigns, isFormat, isUndoOrRedo, keyOf, plainKeyOf, typeAtEnd } from './typed-text';

/** What is done in one cell, and on the way from there to the next one that is written in. */
type CellActions = OutgoingMessage[];

/** As far as we can go the same way before anything is written. The first cell is the one where the core is. */
export function findNextCells(actions: readonly OutgoingMessage[]): CellActions[] {
  const cells: CellActions[] = [[]];
  let hasLeft = false;
  for (const action of actions) {
    if (hasLeft && writes(action)) {
      if (!leadsStraight(cells.at(-1)!)) break;
      cells.push([]);
      hasLeft = false;
    }
    hasLeft ||= leadsOn(String(action));
    cells.at(-1)!.push(action);
  }
  return cells;
}

/**
 * How many of these cells are empty, behind the first one and up to one that is not. We go through them all before the core
 * answers: on a slow line, to wait in each would take a minute.
 */
export async function countEmptyCells(map: Map, cells: CellActions[], signal: AbortSignal): Promise<number> {
  let count = 0;
  let isEmpty = true;
  map.on('selectioncontent', ({ content }) => (isEmpty &&= content === ''), signal);
  map.on('complexselection', () => (isEmpty = false), signal);
  for (const cell of cells.slice(0, -1)) {
    for (const way of cell.map(String).filter(leadsOn)) app.socket!.delivery.send(way);
    askForInput();
    app.socket!.delivery.whenArrived(() => (count += Number(isEmpty)));
  }
  await untilAnswered();
  return count;
}

/** Otherwise, the core would tell what comes of a formula, which may be nothing. */
function askForInput(): void {
  pressKey(VYNKey.F2);
  pressKey(VYNKey.HOME | VYNModifier.CTRL | VYNModifier.SHIFT);
  app.socket!.delivery.send('gettextselection mimetype=text/plain;charset=utf-8');
  pressKey(VYNKey.ESCAPE);
}

/** To the same cell, whether or not anything is written before. In a formula, an arrow key would point at a cell. */
function leadsStraight(actions: CellActions): boolean {
  const isFormula = /^[=+-]/.test(nextTextIn(actions));
  return actions.every((action) => {
    const key = plainKeyOf(action);
    const isKnown = /^(key|textinput|removetextcontext|vyn \.vyn:GoToCell) /.test(String(action));
    const isInText = key === VYNKey.F2 || (isFormula && cursorSigns.has(key));
    return isKnown && !isInText && (keyOf(action) & VYNModifier.CTRL) === 0;
  });
}

/** In this cell. An Undo may be for another one. */
export function writes(message: OutgoingMessage): boolean {
  return isAction(message) && !isFormat(message) && !isUndoOrRedo(message) && !leadsOn(String(message));
}

/** Empty unless it is finished. */
export function nextTextIn(actions: readonly OutgoingMessage[]): string {
  const end = actions.findIndex((action) => leadsOn(String(action)));
  const typed = actions.slice(0, Math.max(0, end)).map(String);
  return typed.reduce((text, action) => typeAtEnd(action, text) ?? text, '');
}
