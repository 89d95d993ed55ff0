import type { Axis, OutlineGroup } from './axis';
import type { CellContent } from './cell';
import { type ChangedFormulas, FormulaMove } from './formula-move';
import { type AxisName, indexMoveOf, moveIndex, nameAlong } from './moved-index';
import { isOnSheet, keyOf, type Place, placeOf, type Range } from './places';
import { type Run, Runs } from './runs';
import type { Sheet, SheetProperties } from './sheet';
import { changePicture, type SheetPicture } from './sheet-pictures';

type RunsName = 'sizes' | 'hidden' | 'filtered';

/**
 * Removed rows and columns wait here, each in a place of its own, so that steps can still name their cells. No cell that
 * others push off the sheet gets so far.
 */
const waitingRoom = 2 ** 40;
let nextWaiting = waitingRoom;

export interface CellChange {
  place: Place;
  before?: CellContent | undefined;
  after?: CellContent | undefined;
}

interface CellsStep {
  kind: 'cells';
  sheet: Sheet;
  cells: CellChange[];
  /** Where cells have come to other places. */
  moved?: Range | undefined;
}

/** Rows or columns come or go, with all that is in them. */
export interface MoveStep {
  kind: 'insert' | 'remove';
  sheet: Sheet;
  axis: AxisName;
  at: number;
  count: number;
  /** The place in the waiting room of the first one that goes, or comes back. */
  waitingAt?: number;
  /** What was in there when they last went. */
  removed?: Removed;
  /** Where these were among others that have been removed since. So they are again when those come back. */
  lost?: { waitingAt: number; offset: number; count: number }[];
}

export interface Removed {
  cells: CellChange[];
  elements: Axis;
  /** Of the whole axis. */
  groups: Axis['groups'];
  /** All that named the cells. */
  formulas: ChangedFormulas;
}

/** The smallest things that can happen to a document, each with what it takes to undo it. */
export type Step =
  | CellsStep
  | { kind: 'properties'; sheet: Sheet; before: Partial<SheetProperties>; after: Partial<SheetProperties> }
  | {
      kind: 'runs';
      sheet: Sheet;
      axis: AxisName;
      name: RunsName;
      before: Run<never>[];
      after: Run<never>[];
    }
  /** A picture comes, goes or changes. */
  | { kind: 'picture'; sheet: Sheet; before?: SheetPicture; after?: SheetPicture }
  | MoveStep
  /** A sheet comes, goes or moves; an index is missing where it is not in the document. */
  | { kind: 'sheet'; sheet: Sheet; from?: number; to?: number };

export function reverse(step: Step): Step {
  switch (step.kind) {
    case 'cells': {
      const cells = step.cells.map(({ place, before, after }) => ({ place, before: after, after: before }));
      return { ...step, cells };
    }
    case 'properties':
    case 'runs':
    case 'picture':
      return { ...step, before: step.after, after: step.before } as Step;
    case 'sheet':
      return { ...step, from: step.to, to: step.from };
    default:
      return { ...step, kind: step.kind === 'insert' ? 'remove' : 'insert', lost: [] };
  }
}

/** How many more rows or columns there are after the step. */
export function growthOf({ kind, count }: Pick<MoveStep, 'kind' | 'count'>): number {
  return kind === 'insert' ? count : -count;
}

/** How formulas read after the step. */
export function formulaMoveOf(step: MoveStep): FormulaMove {
  const known = step.kind === 'insert' ? step.removed?.formulas : undefined;
  return new FormulaMove(step.sheet, nameAlong[step.axis], indexMoveOf(step.at, growthOf(step)), { known });
}

/**
 * Carries a step out. Returns it as it can be undone; undefined when nothing of it was left to do. Where cells move,
 * `formulas` has followed them already.
 */
export function carryOut(step: Step, sheets: Sheet[], formulas?: FormulaMove): Step | undefined {
  if (step.kind !== 'cells') step.sheet.forgetRanges();
  switch (step.kind) {
    case 'cells':
      return changeCells(step);
    case 'picture':
      return changePicture(step);
    case 'properties':
      Object.assign(step.sheet.properties, step.after);
      return step;
    case 'runs':
      setRuns(step.sheet, step.axis, step.name, step.after);
      return step;
    case 'insert':
      return insertElements(step, formulas!);
    case 'remove':
      // Others may have removed all that was inserted.
      return step.count > 0 ? removeElements(step, formulas!) : undefined;
    default:
      // Others may have removed the sheet since, or brought it back, or have left no other one.
      if (sheets.includes(step.sheet) !== (step.from !== undefined)) return undefined;
      if (step.to === undefined && sheets.every((other) => other === step.sheet || other.properties.isHidden))
        return undefined;
      if (step.from !== undefined) sheets.splice(sheets.indexOf(step.sheet), 1);
      if (step.to !== undefined) sheets.splice(step.to, 0, step.sheet);
      return step;
  }
}

/** What others have written into a cell since stays there, and removed cells stay as they are. */
function changeCells(step: CellsStep): Step | undefined {
  const { sheet } = step;
  const cells = step.cells.filter(({ place, before }) => isOnSheet(place) && sheet.cellAt(place) === before);
  for (const { place, after } of cells) sheet.setCell(keyOf(place), after);
  return cells.length > 0 ? { ...step, cells } : undefined;
}

/** The runs ascend. What lies between them stays as it is. */
function setRuns(sheet: Sheet, axis: AxisName, name: RunsName, runs: readonly Run<never>[]): void {
  const { properties } = sheet;
  const elements: Axis = properties[axis];
  const before = elements[name] as Runs<never>;
  let next = 0;
  const pieces = runs.flatMap((run) => {
    const between = before.between(next, run.start - 1);
    next = run.end + 1;
    return [...between, run];
  });
  const after = new Runs([...pieces, ...before.between(next, before.count - 1)]);
  properties[axis] = elements.with({ [name]: after });
}

function insertElements(step: MoveStep, formulas: FormulaMove): MoveStep {
  const { sheet, axis, at, count, removed } = step;
  moveCells(step);
  const elements = sheet.properties[axis].insert(at, count, removed?.elements);
  const groups = removed ? bringBackGroups(elements.groups, removed.groups, step) : elements.groups;
  sheet.properties[axis] = elements.with({ groups });
  for (const { place, before } of removed?.cells ?? []) {
    const back = followCell(place, step);
    if (isOnSheet(back)) sheet.cells.set(keyOf(back), formulas.moveCell(sheet, before!));
  }
  return step;
}

/** Those that lie in the place, or reach up to it, are again as they were. */
function bringBackGroups(
  now: Axis['groups'],
  earlier: Axis['groups'],
  { at, count }: MoveStep,
): Axis['groups'] {
  const isNear = ({ start, end }: OutlineGroup): boolean => start <= at + count && end >= at - 1;
  const levels = now.length > earlier.length ? now : earlier;
  return levels
    .map((_, level) => {
      const others = (now[level] ?? []).filter((group) => !isNear(group));
      return [...others, ...(earlier[level] ?? []).filter(isNear)].sort((a, b) => a.start - b.start);
    })
    .filter((level) => level.length > 0);
}

function removeElements(step: MoveStep, formulas: FormulaMove): MoveStep {
  const { sheet, axis, at, count } = step;
  const before = sheet.properties[axis];
  const done = { ...step, waitingAt: nextWaiting };
  nextWaiting += count;
  const cells = moveCells(done);
  sheet.properties[axis] = before.remove(at, count);
  const elements = before.slice(at, count);
  return { ...done, removed: { cells, elements, groups: before.groups, formulas: formulas.changed } };
}

/** Returns the cells that go. What is pushed off the sheet is gone for good. */
function moveCells(step: MoveStep): CellChange[] {
  const { cells } = step.sheet;
  const name = nameAlong[step.axis];
  const moving = [...cells].filter(([key]) => placeOf(key)[name] >= step.at);
  for (const [key] of moving) cells.delete(key);
  const moved = moving.map(([key, before]) => ({ place: followCell(placeOf(key), step), before }));
  for (const { place, before } of moved) if (isOnSheet(place)) cells.set(keyOf(place), before);
  return moved.filter(({ place }) => place[name] >= waitingRoom);
}

/** Where a cell is after the step: on the sheet, or where removed ones wait. */
export function followCell(place: Place, step: MoveStep): Place {
  const { axis, at, count, kind, waitingAt = Infinity } = step;
  const name = nameAlong[axis];
  const index = place[name];
  const isBack = kind === 'insert' && index >= waitingAt && index < waitingAt + count;
  if (isBack) return { ...place, [name]: at + index - waitingAt };
  if (index >= waitingRoom) return place;
  const moved = moveIndex(index, at, growthOf(step));
  return { ...place, [name]: moved ?? waitingAt + index - at };
}
