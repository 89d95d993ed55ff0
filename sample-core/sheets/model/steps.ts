import type { Axis } from './axis';
import type { CellContent } from './cell';
import { keyOf, placeOf } from './places';
import { type Run, Runs } from './runs';
import type { Sheet, SheetProperties } from './sheet';

export type AxisName = 'columns' | 'rows';
type RunsName = 'sizes' | 'hidden' | 'filtered';

/** Rows or columns that come or go, with all that is in them. */
export interface Move {
  sheet: Sheet;
  axis: AxisName;
  at: number;
  count: number;
}

/** The smallest things that can happen to a document, each with what it takes to undo it. */
export type Step =
  | { kind: 'cells'; sheet: Sheet; cells: Map<number, { before?: CellContent; after?: CellContent }> }
  | { kind: 'properties'; sheet: Sheet; before: Partial<SheetProperties>; after: Partial<SheetProperties> }
  | {
      kind: 'runs';
      sheet: Sheet;
      axis: AxisName;
      name: RunsName;
      before: Run<never>[];
      after: Run<never>[];
    }
  /** `taken` is what was in there when they last went. */
  | ({ kind: 'insert' | 'remove'; taken?: Taken } & Move)
  /** A sheet comes, goes or moves; an index is missing where it is not in the document. */
  | { kind: 'sheet'; sheet: Sheet; from?: number; to?: number };

interface Taken {
  cells: [key: number, cell: CellContent][];
  elements: Axis;
}

export function reverse(step: Step): Step {
  switch (step.kind) {
    case 'cells': {
      const cells = [...step.cells].map(
        ([key, { before, after }]) => [key, { before: after, after: before }] as const,
      );
      return { ...step, cells: new Map(cells) };
    }
    case 'properties':
    case 'runs':
      return { ...step, before: step.after, after: step.before } as Step;
    case 'sheet':
      return { ...step, from: step.to, to: step.from };
    default:
      return { ...step, kind: step.kind === 'insert' ? 'remove' : 'insert' };
  }
}

/** Carries a step out. Returns it as it can be undone; undefined when nothing of it was left to do. */
export function carryOut(step: Step, sheets: Sheet[]): Step | undefined {
  if (step.kind !== 'cells') step.sheet.forgetRanges();
  switch (step.kind) {
    case 'cells':
      return changeCells(step);
    case 'properties':
      Object.assign(step.sheet.properties, step.after);
      return step;
    case 'runs':
      setRuns(step.sheet, step.axis, step.name, step.after);
      return step;
    case 'insert':
      insertElements(step);
      return step;
    case 'remove':
      return { ...step, taken: removeElements(step) };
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
function changeCells(step: Step & { kind: 'cells' }): Step | undefined {
  const { cells } = step.sheet;
  const changed = [...step.cells].filter(([key, { before }]) => cells.get(key) === before);
  for (const [key, { after }] of changed) step.sheet.setCell(key, after);
  return changed.length > 0 ? { ...step, cells: new Map(changed) } : undefined;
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

function insertElements({ sheet, axis, at, count, taken }: Move & { taken?: Taken }): void {
  const { properties, cells } = sheet;
  moveCells(sheet, axis, at, count);
  properties[axis] = properties[axis].insert(at, count);
  if (!taken) return;
  for (const name of ['sizes', 'hidden', 'filtered'] as const)
    setRuns(sheet, axis, name, taken.elements[name].between(at, at + count - 1) as Run<never>[]);
  properties[axis] = properties[axis].with({ groups: taken.elements.groups });
  for (const [key, cell] of taken.cells) cells.set(key, cell);
}

function removeElements({ sheet, axis, at, count }: Move): Taken {
  const { properties, cells } = sheet;
  const taken = [...cells].filter(([key]) => {
    const index = indexIn(key, axis);
    return index >= at && index < at + count;
  });
  for (const [key] of taken) cells.delete(key);
  moveCells(sheet, axis, at + count, -count);
  const elements = properties[axis];
  properties[axis] = elements.remove(at, count);
  return { cells: taken, elements };
}

function moveCells(sheet: Sheet, axis: AxisName, from: number, by: number): void {
  const moved = [...sheet.cells].filter(([key]) => indexIn(key, axis) >= from);
  for (const [key] of moved) sheet.cells.delete(key);
  for (const [key, cell] of moved) {
    const to = moveKey(key, axis, by);
    if (indexIn(to, axis) < sheet.properties[axis].count) sheet.cells.set(to, cell);
  }
}

function indexIn(key: number, axis: AxisName): number {
  const { column, row } = placeOf(key);
  return axis === 'columns' ? column : row;
}

function moveKey(key: number, axis: AxisName, by: number): number {
  const { column, row } = placeOf(key);
  return axis === 'columns' ? keyOf({ column: column + by, row }) : keyOf({ column, row: row + by });
}

/**
 * Where something is after rows or columns have come or gone before it; undefined when it went with them. `by` is
 * negative for those that go.
 */
export function moveIndex(index: number, at: number, by: number): number | undefined {
  if (index < at) return index;
  return by < 0 && index < at - by ? undefined : index + by;
}

/** An earlier step as it reads after somebody else has inserted or removed rows or columns. */
export function adapt(
  step: Step,
  { sheet, axis, at, count, kind }: Move & { kind: 'insert' | 'remove' },
): Step {
  if (step.sheet !== sheet) return step;
  const by = kind === 'insert' ? count : -count;
  if (step.kind === 'cells') {
    const cells = [...step.cells].flatMap(([key, change]) => {
      const index = indexIn(key, axis);
      const to = moveIndex(index, at, by);
      return to === undefined ? [] : [[moveKey(key, axis, to - index), change] as const];
    });
    return { ...step, cells: new Map(cells) };
  }
  if ('axis' in step && step.axis === axis) {
    const move = (runs: Run<never>[]): Run<never>[] =>
      runs.flatMap((run) => {
        const start = moveIndex(run.start, at, by);
        const end = moveIndex(run.end, at, by);
        return start === undefined || end === undefined ? [] : [{ ...run, start, end }];
      });
    if (step.kind === 'runs') return { ...step, before: move(step.before), after: move(step.after) };
    return { ...step, at: moveIndex(step.at, at, by) ?? at };
  }
  return step;
}
