import type { Axis } from './axis';
import type { CellContent } from './cell';
import { type ChangedFormulas, FormulaMove } from './formula-move';
import { type AxisName, indexMoveOf, moveIndex, nameAlong } from './moved-index';
import { isOnSheet, keyOf, type Place, placeOf, type Range } from './places';
import { type Run, Runs } from './runs';
import type { Sheet, SheetProperties } from './sheet';
import { changePicture, type SheetPicture } from './sheet-pictures';

type RunsName = 'sizes' | 'hidden' | 'filtered';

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
interface MoveStep {
  kind: 'insert' | 'remove';
  sheet: Sheet;
  axis: AxisName;
  at: number;
  count: number;
  /** What was in those that have gone, or come back. */
  removed?: Removed;
  /** How formulas read before it, by how they read now. */
  formulas?: ChangedFormulas;
}

interface Removed {
  cells: [Place, CellContent][];
  elements: Axis;
  /** Of the whole axis. */
  groups: Axis['groups'];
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
      return { ...step, kind: step.kind === 'insert' ? 'remove' : 'insert' };
  }
}

/** How many more rows or columns there are after the step. */
export function growthOf({ kind, count }: Pick<MoveStep, 'kind' | 'count'>): number {
  return kind === 'insert' ? count : -count;
}

/** How formulas read after the step. */
export function formulaMoveOf(step: MoveStep): FormulaMove {
  return new FormulaMove(
    step.sheet,
    nameAlong[step.axis],
    indexMoveOf(step.at, growthOf(step)),
    step.formulas,
  );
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
      return { ...insertElements(step, formulas!), formulas: formulas!.changed };
    case 'remove':
      return { ...removeElements(step), formulas: formulas!.changed };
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

/** What others have written into a cell since stays there. */
function changeCells(step: CellsStep): Step | undefined {
  const { sheet } = step;
  const cells = step.cells.filter(({ place, before }) => sheet.cellAt(place) === before);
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
  sheet.properties[axis] = removed ? elements.with({ groups: removed.groups }) : elements;
  for (const [place, cell] of removed?.cells ?? [])
    sheet.cells.set(keyOf(place), formulas.moveCell(sheet, cell));
  return step;
}

function removeElements(step: MoveStep): MoveStep {
  const { sheet, axis, at, count } = step;
  const before = sheet.properties[axis];
  const cells = moveCells(step);
  sheet.properties[axis] = before.remove(at, count);
  return { ...step, removed: { cells, elements: before.slice(at, count), groups: before.groups } };
}

/** Returns the cells that go. What is pushed off the sheet is gone for good. */
function moveCells(step: MoveStep): [Place, CellContent][] {
  const { sheet, axis, at } = step;
  const name = nameAlong[axis];
  const moving = Array.from(
    sheet.cells,
    ([key, cell]) => [placeOf(key), cell] as [Place, CellContent],
  ).filter(([place]) => place[name] >= at);
  for (const [place] of moving) sheet.cells.delete(keyOf(place));
  return moving.filter(([place, cell]) => {
    const index = moveIndex(place[name], at, growthOf(step));
    const moved = { ...place, [name]: index };
    if (index !== undefined && isOnSheet(moved)) sheet.cells.set(keyOf(moved), cell);
    return index === undefined;
  });
}
