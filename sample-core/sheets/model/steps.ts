import type { Axis, OutlineGroup } from './axis';
import type { CellContent } from './cell';
import { type ChangedFormulas, FormulaMove, type IndexMove } from './formula-move';
import { keyOf, placeOf, type Range } from './places';
import { type Run, Runs } from './runs';
import type { Sheet, SheetProperties } from './sheet';
import { changePicture, followCells, type SheetPicture } from './sheet-pictures';

export type AxisName = 'columns' | 'rows';

/** What a place counts along an axis. */
export const nameAlong = { columns: 'column', rows: 'row' } as const;

type RunsName = 'sizes' | 'hidden' | 'filtered';

/** Rows or columns that come or go, with all that is in them. */
export interface Move {
  sheet: Sheet;
  axis: AxisName;
  at: number;
  count: number;
}

/** `taken` is what was in there when they last went. */
export type MoveStep = Move & { kind: 'insert' | 'remove'; taken?: Taken };

/** Where something was among rows or columns that have been removed since, from the first of those. */
interface Covered {
  taken: Taken | undefined;
  offset: number;
  count: number;
}

interface CellChange {
  before?: CellContent;
  after?: CellContent;
}

/** A change in rows or columns that have been removed. It comes back with them, when that is undone. */
interface GoneChange {
  taken: Taken | undefined;
  axis: AxisName;
  /** Counts from the first one removed. */
  key: number;
  change: CellChange;
}

interface CellsStep {
  kind: 'cells';
  sheet: Sheet;
  /** Where cells have come to other places. */
  moved?: Range | undefined;
  cells: Map<number, CellChange>;
  gone?: GoneChange[] | undefined;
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
  | (MoveStep & { covered?: Covered[] })
  /** A sheet comes, goes or moves; an index is missing where it is not in the document. */
  | { kind: 'sheet'; sheet: Sheet; from?: number; to?: number };

interface Taken {
  /** The first of them, when they went. */
  at: number;
  contents: CellsStep;
  elements: Axis;
  /** Of the whole axis. They follow what others do to it since. */
  groups: Axis['groups'];
  formulas: ChangedFormulas;
}

export function reverse(step: Step): Step {
  switch (step.kind) {
    case 'cells': {
      const turn = ({ before, after }: CellChange): CellChange => ({ before: after, after: before });
      const cells = [...step.cells].map(([key, change]) => [key, turn(change)] as const);
      const gone = step.gone?.map((each) => ({ ...each, change: turn(each.change) }));
      return { ...step, cells: new Map(cells), gone };
    }
    case 'properties':
    case 'runs':
    case 'picture':
      return { ...step, before: step.after, after: step.before } as Step;
    case 'sheet':
      return { ...step, from: step.to, to: step.from };
    default:
      return { ...step, kind: step.kind === 'insert' ? 'remove' : 'insert', covered: undefined };
  }
}

/** How formulas read after the step. */
export function formulaMoveOf(step: MoveStep): FormulaMove {
  const known = step.kind === 'insert' ? step.taken?.formulas : undefined;
  return new FormulaMove(step.sheet, nameAlong[step.axis], indexMoveOf(step), { known });
}

export function indexMoveOf({ at, count, kind }: Pick<MoveStep, 'at' | 'count' | 'kind'>): IndexMove {
  const by = kind === 'insert' ? count : -count;
  return (index, isLast) => moveIndex(index, at, by) ?? (isLast ? at - 1 : at);
}

/**
 * Carries a step out. Returns it as it can be undone; undefined when nothing of it was left to do. Where cells move,
 * `formulas` has followed them already.
 */
export function carryOut(step: Step, sheets: Sheet[], formulas?: FormulaMove): Step | undefined {
  if (step.kind !== 'cells') step.sheet.forgetRanges();
  // Others have removed all that was inserted.
  if ('count' in step && step.count === 0) return undefined;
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
      insertElements(step, formulas!);
      return step;
    case 'remove':
      return { ...step, taken: removeElements(step, formulas!) };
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

function insertElements({ sheet, axis, at, count, taken }: MoveStep, formulas: FormulaMove): void {
  const { properties, cells } = sheet;
  moveCells(sheet, axis, at, count);
  properties[axis] = properties[axis].insert(at, count);
  if (!taken) return;
  // Others may have moved the place since.
  const by = at - taken.at;
  for (const name of ['sizes', 'hidden', 'filtered'] as const) {
    const runs = taken.elements[name].between(taken.at, taken.at + count - 1) as Run<never>[];
    const moved = runs.map((run) => ({ ...run, start: run.start + by, end: run.end + by }));
    setRuns(sheet, axis, name, moved);
  }
  const groups = bringBackGroups(properties[axis].groups, taken.groups, { at, count });
  properties[axis] = properties[axis].with({ groups });
  for (const [key, { before }] of taken.contents.cells)
    cells.set(moveKey(key, axis, by), formulas.moveCell(sheet, before!));
}

/** Those that lie in the place, or reach up to it, are again as they were. */
function bringBackGroups(
  now: Axis['groups'],
  earlier: Axis['groups'],
  { at, count }: Pick<Move, 'at' | 'count'>,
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

function removeElements({ sheet, axis, at, count }: Move, formulas: FormulaMove): Taken {
  const { properties, cells } = sheet;
  const taken = [...cells].filter(([key]) => {
    const index = indexIn(key, axis);
    return index >= at && index < at + count;
  });
  for (const [key] of taken) cells.delete(key);
  moveCells(sheet, axis, at + count, -count);
  const elements = properties[axis];
  properties[axis] = elements.remove(at, count);
  const contents = new Map(taken.map(([key, cell]) => [key, { before: cell }]));
  return {
    at,
    contents: { kind: 'cells', sheet, cells: contents },
    elements,
    groups: elements.groups,
    formulas: formulas.changed,
  };
}

function moveCells(sheet: Sheet, axis: AxisName, from: number, by: number): void {
  const moved = [...sheet.cells].filter(([key]) => indexIn(key, axis) >= from);
  for (const [key] of moved) sheet.cells.delete(key);
  const { count } = sheet.properties[axis];
  // What is pushed off the sheet is gone. Its key would be that of a cell in the next row.
  for (const [key, cell] of moved)
    if (indexIn(key, axis) + by < count) sheet.cells.set(moveKey(key, axis, by), cell);
}

function indexIn(key: number, axis: AxisName): number {
  return placeOf(key)[nameAlong[axis]];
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
export function adapt(step: Step, move: MoveStep, formulas: FormulaMove): Step {
  const { sheet, axis, at, count, kind } = move;
  if (step.kind === 'cells') return adaptCells(adaptFormulas(step, formulas), move);
  if ('count' in step) {
    const adapted = step.sheet === sheet && step.axis === axis ? adaptMove(step, move) : step;
    if (step.kind === 'remove' && step.taken) adaptTaken(step, step.taken, adapted.at, move, formulas);
    return adapted;
  }
  if (step.sheet !== sheet) return step;
  const by = kind === 'insert' ? count : -count;
  if (step.kind === 'picture') {
    const follow = (picture?: SheetPicture): SheetPicture | undefined =>
      picture && followCells(picture, axis, at, by);
    return { ...step, before: follow(step.before), after: follow(step.after) };
  }
  if ('axis' in step && step.axis === axis) {
    const moveRuns = (runs: Run<never>[]): Run<never>[] =>
      runs.flatMap((run) => {
        const start = moveIndex(run.start, at, by);
        const end = moveIndex(run.end, at, by);
        return start === undefined || end === undefined ? [] : [{ ...run, start, end }];
      });
    return { ...step, before: moveRuns(step.before), after: moveRuns(step.after) };
  }
  return step;
}

/** What was inserted is there and can be removed in part; what was removed has only a place. */
function adaptMove(
  step: MoveStep & { covered?: Covered[] },
  { at, count, kind, taken }: MoveStep,
): MoveStep & { covered?: Covered[] } {
  const covered = step.covered ?? [];
  if (kind === 'insert') {
    const before = taken && covered.find((each) => each.taken === taken);
    if (!before) return { ...step, at: moveIndex(step.at, at, count)! };
    const others = covered.filter((each) => each !== before);
    return { ...step, at: at + before.offset, count: before.count, covered: others };
  }
  const length = step.kind === 'insert' ? step.count : 1;
  const overlap = Math.min(step.at + length, at + count) - Math.max(step.at, at);
  const place = moveIndex(step.at, at, -count) ?? at;
  if (overlap <= 0) return { ...step, at: place };
  return {
    ...step,
    at: place,
    count: step.kind === 'insert' ? step.count - overlap : step.count,
    covered: [...covered, { taken, offset: step.at - at, count: step.count }],
  };
}

/** What was removed comes back where it belongs by then. `to` is where its first row or column is to come. */
function adaptTaken(step: MoveStep, taken: Taken, to: number, move: MoveStep, formulas: FormulaMove): void {
  const { sheet, axis } = move;
  const isBeside = step.sheet === sheet && step.axis === axis;
  const follow = moveAround(step, to, indexMoveOf(move));
  const earlier = isBeside ? formulas.around(follow) : formulas;
  taken.formulas = new Map(
    Array.from(taken.formulas, ([after, { own, before }]) => [
      formulas.moveCell(own, after),
      { own, before: earlier.moveCell(own, before) },
    ]),
  );
  const contents = adaptFormulas(taken.contents, formulas);
  taken.contents = isBeside ? contents : adaptCells(contents, move);
  if (isBeside)
    taken.groups = taken.groups.map((level) =>
      level
        .map((group) => ({ ...group, start: follow(group.start, false), end: follow(group.end, true) }))
        .filter(({ start, end }) => start <= end),
    );
}

/** Where everything would have moved to if the rows or columns of an earlier removal had still been there. */
function moveAround({ at, count }: Move, to: number, move: IndexMove): IndexMove {
  return (index, isLast) => {
    if (index < at) return move(index, isLast);
    return index < at + count ? to + index - at : move(index - count, isLast) + count;
  };
}

function adaptFormulas(step: CellsStep, formulas: FormulaMove): CellsStep {
  const follow = (cell?: CellContent): CellContent | undefined => cell && formulas.moveCell(step.sheet, cell);
  const adapt = ({ before, after }: CellChange): CellChange => ({
    before: follow(before),
    after: follow(after),
  });
  const cells = [...step.cells].map(([key, change]) => [key, adapt(change)] as const);
  const gone = step.gone?.map((each) => ({ ...each, change: adapt(each.change) }));
  return { ...step, cells: new Map(cells), gone };
}

function adaptCells(step: CellsStep, { sheet, axis, at, count, kind, taken }: MoveStep): CellsStep {
  if (step.sheet !== sheet) return step;
  const by = kind === 'insert' ? count : -count;
  const end = sheet.properties[axis].count;
  const cells = new Map<number, CellChange>();
  const gone: GoneChange[] = [];
  for (const [key, change] of step.cells) {
    const index = indexIn(key, axis);
    const to = moveIndex(index, at, by);
    if (to === undefined) gone.push({ taken, axis, key: moveKey(key, axis, -at), change });
    else if (to < end) cells.set(moveKey(key, axis, to - index), change);
  }
  for (const each of step.gone ?? []) {
    const index = indexIn(each.key, axis);
    const to = each.axis === axis ? index : moveIndex(index, at, by);
    if (kind === 'insert' && taken && each.taken === taken)
      cells.set(moveKey(each.key, axis, at), each.change);
    else if (to !== undefined) gone.push({ ...each, key: moveKey(each.key, axis, to - index) });
  }
  const name = nameAlong[axis];
  const follow = indexMoveOf({ at, count, kind });
  const moved = step.moved && {
    start: { ...step.moved.start, [name]: follow(step.moved.start[name], false) },
    end: { ...step.moved.end, [name]: follow(step.moved.end[name], true) },
  };
  return { ...step, cells, gone, moved };
}
