/*
 * Rewrites a recorded step so that it still fits after a later insertion or removal of rows or
 * columns. Places, runs and pictures follow only if they are on the sheet that changed, whereas
 * formulas in cells are passed on from any sheet, since they may refer to it. An insertion or
 * removal among the steps also remembers in `lost` what a later removal took from it, so that it
 * gets this back when the removal is undone. Steps are not changed in place; new ones are returned
 * where something differs.
 */
import type { CellContent } from './cell';
import type { FormulaMove } from './formula-move';
import { type IndexMove, indexMoveOf, moveIndex, moveRange, nameAlong } from './moved-index';
import type { Run } from './runs';
import type { Sheet } from './sheet';
import { followCells } from './sheet-pictures';
import { type CellChange, followCell, growthOf, type MoveStep, type Removed, type Step } from './steps';

/**
 * An earlier step as it reads after somebody has inserted or removed rows or columns, so that it can be undone wherever its
 * cells are by then.
 */
export function adaptStep(step: Step, move: MoveStep, formulas: FormulaMove): Step {
  const { axis, at } = move;
  const isOnSheet = step.sheet === move.sheet;
  const by = growthOf(move);
  switch (step.kind) {
    case 'cells': {
      const cells = adaptCells(step.cells, step.sheet, move, formulas);
      const moved =
        step.moved && isOnSheet ? moveRange(step.moved, nameAlong[axis], indexMoveOf(at, by)) : step.moved;
      return { ...step, cells, moved };
    }
    case 'insert':
    case 'remove': {
      // Rows do not shift columns, so along the other axis the step keeps its place. The cells it
      // removed still have to be adapted, as below.
      const adapted = isOnSheet && step.axis === axis ? adaptMove(step, move) : step;
      if (step.kind === 'insert' || !step.removed) return adapted;
      return { ...adapted, removed: adaptRemoved(step, step.removed, adapted.at, move, formulas) };
    }
    case 'picture': {
      if (!isOnSheet) return step;
      const { before, after } = step;
      return {
        ...step,
        before: before && followCells(before, axis, at, by),
        after: after && followCells(after, axis, at, by),
      };
    }
    case 'runs': {
      if (!isOnSheet || step.axis !== axis) return step;
      const moveRuns = (runs: Run<never>[]): Run<never>[] =>
        runs.flatMap((run) => {
          const start = moveIndex(run.start, at, by);
          const end = moveIndex(run.end, at, by);
          // A run is dropped when its first or last index has been removed, for then there is no
          // new place for that end.
          return start === undefined || end === undefined ? [] : [{ ...run, start, end }];
        });
      return { ...step, before: moveRuns(step.before), after: moveRuns(step.after) };
    }
    default:
      return step;
  }
}

function adaptCells(
  changes: CellChange[],
  sheet: Sheet,
  move: MoveStep,
  formulas: FormulaMove,
): CellChange[] {
  // A cell that was not there stays undefined, so undoing can still empty it.
  const read = (cell?: CellContent): CellContent | undefined => cell && formulas.moveCell(sheet, cell);
  return changes.map(({ place, before, after }) => ({
    place: sheet === move.sheet ? followCell(place, move) : place,
    before: read(before),
    after: read(after),
  }));
}

/** What was inserted is there and can be removed in part; what was removed has only a place. */
function adaptMove(step: MoveStep, { at, count, kind, waitingAt }: MoveStep): MoveStep {
  const { lost = [] } = step;
  if (kind === 'insert') {
    // An insertion with the same `waitingAt` brings back what a removal took, so the step regains
    // its old extent instead of merely being shifted.
    const found = lost.find((each) => each.waitingAt === waitingAt);
    // Inserting makes no index vanish, so there is always a result.
    if (!found) return { ...step, at: moveIndex(step.at, at, count)! };
    return {
      ...step,
      at: at + found.offset,
      count: found.count,
      lost: lost.filter((each) => each !== found),
    };
  }
  // If the step's first index was itself removed, the step moves to where the gap closed.
  const place = moveIndex(step.at, at, -count) ?? at;
  // A step that removed something has no cells left in the sheet, only the point where they
  // belong, so it counts as 1 long.
  const length = step.kind === 'insert' ? step.count : 1;
  // Rows 5 to 7 were inserted and rows 6 to 9 are now removed: min(8, 10) - max(5, 6) = 2 are lost
  // and 1 remains.
  const overlap = Math.min(step.at + length, at + count) - Math.max(step.at, at);
  if (overlap <= 0) return { ...step, at: place };
  // In that example the offset is 5 - 6 = -1 and the count 3. When the four rows return at 6, the
  // step is again at 6 - 1 = 5 with 3 rows.
  return {
    ...step,
    at: place,
    count: step.kind === 'insert' ? step.count - overlap : step.count,
    lost: [...lost, { waitingAt: waitingAt!, offset: step.at - at, count: step.count }],
  };
}

/** What was removed comes back where it belongs by then. `to` is where its first row or column is to come. */
function adaptRemoved(
  step: MoveStep,
  removed: Removed,
  to: number,
  move: MoveStep,
  formulas: FormulaMove,
): Removed {
  const isBeside = step.sheet === move.sheet && step.axis === move.axis;
  // Groups and formulas from before the removal count with the removed rows still in place, so the
  // plain move would send them astray.
  const follow = moveAround(step, to, indexMoveOf(move.at, growthOf(move)));
  const earlier = isBeside ? formulas.around(follow) : formulas;
  // A group whose cells are all gone ends before it starts and is left out.
  const groups = removed.groups.map((level) =>
    level
      .map((group) => ({ ...group, start: follow(group.start, false), end: follow(group.end, true) }))
      .filter(({ start, end }) => start <= end),
  );
  // The keys of the map are formulas as they read after the removal and follow the plain move;
  // `before` is in the older numbering and needs the one around the gap.
  return {
    ...removed,
    cells: adaptCells(removed.cells, step.sheet, move, formulas),
    groups: isBeside ? groups : removed.groups,
    formulas: new Map(
      Array.from(removed.formulas, ([after, { own, before }]) => [
        formulas.moveCell(own, after),
        { own, before: earlier.moveCell(own, before) },
      ]),
    ),
  };
}

/** Where everything would have moved to if the rows or columns of an earlier removal had still been there. */
function moveAround({ at, count }: MoveStep, to: number, move: IndexMove): IndexMove {
  // Say rows 5 and 6 were removed and three rows are then inserted at 2, so `to` is 8. Index 4
  // moves to 7; 5 and 6 become 8 and 9; 7 is looked up as 5, moves to 8, and gets the 2 back,
  // which makes 10.
  return (index, isLast) => {
    if (index < at) return move(index, isLast);
    return index < at + count ? to + index - at : move(index - count, isLast) + count;
  };
}
