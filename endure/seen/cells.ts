/*
 * Supplies the table that a story plays in: how it is opened, how its cells are told apart, and
 * what the user and a colleague do to it. A cell goes by the texts at the heads of its row and
 * column, looked up anew at each read, so the name moves along when rows are inserted, deleted or
 * sorted. Both sides delete only while more than `fewCells` cells can be clicked.
 */
import { nameOf, type Place, placeOf } from '../../sample-core/sheets/model/places';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import { enter, goTo, type } from '../outages/keys';
import { openSession } from '../outages/line';
import type { Thing } from './judge';
import type { Scene } from './story';
import { writeOrDelete } from './writing';

interface Cell extends Thing {
  place: Place;
}

/** The first cell of a row or column names it. */
function nameAt({ document }: SheetSession, { column, row }: Place): string {
  const textAt = (place: Place): string => document.sheets[0]!.cellAt(place)?.input ?? '';
  // B3 becomes "r2 c1". The head of a row or column has one part only, and the trim leaves "r2" or
  // "c1".
  return [row > 0 ? textAt({ column: 0, row }) : '', column > 0 ? textAt({ column, row: 0 }) : '']
    .join(' ')
    .trim();
}

function cellsOf(session: SheetSession): Cell[] {
  return [...session.document.sheets[0]!.cells].map(([key, { input }]) => {
    const place = placeOf(key);
    const name = nameAt(session, place);
    // A point within the column: column 2, row 3 gives x 3160 and y 768. Heads, and cells whose
    // row or column has no name yet, get none.
    const at = { x: 1280 * place.column + 600, y: 256 * place.row, width: 0, height: 256 };
    return { name, text: input, at: /^r.* c/.test(name) ? at : undefined, place };
  });
}

/** More than two columns have: something is left to click when two people delete one each. */
export const fewCells = 30;

/** A table whose rows and columns have names. Others put some in and take some out. */
export const cells: Scene<SheetSession> = {
  open(isForgetful) {
    const table: Record<string, string> = {};
    for (let column = 0; column < 5; column += 1)
      for (let row = 0; row < 12; row += 1)
        table[nameOf({ column, row })] =
          row === 0 ? `c${column}` : column === 0 ? `r${row}` : `old ${row}/${column}`;
    return openSession(
      'A.sheet',
      JSON.stringify({ sheets: [{ name: 'One', cells: table }] }),
      isForgetful,
    ) as SheetSession;
  },

  read: cellsOf,

  // A cell that is being edited goes before the cursor.
  placeOf(session, view) {
    const { edit } = view as SheetView;
    return nameAt(
      session,
      edit?.place ?? (view as SheetView).selectionOn(session.document.sheets[0]!).cursor,
    );
  },

  act: (story) =>
    writeOrDelete(story, {
      end: [enter],
      remove: ['vyn .vyn:DeleteRows'],
      canRemove: () => story.targets.length > fewCells,
      nameOfAll: (name) => name.split(' ')[0]!,
      isStillThere(name) {
        const seen = (story.seenThings as Cell[]).find((cell) => cell.name === name);
        // When others sort, the cursor stays where it is.
        return !story.habit.isSorting || !seen || nameOf(seen.place) === story.page.selectedCells;
      },
    }),

  change(dice, session, taken, name, { isSorting }) {
    const all = cellsOf(session).filter(({ at }) => at);
    // The range begins at row 2, so the names of the columns stay on top, and at column A, so each
    // row takes its name along.
    if (isSorting && dice.chance(2) === 0)
      return [goTo('A2:Z99'), `vyn .vyn:Sort${dice.pick(['Ascending', 'Descending'])}`];
    const { name: thing, place } = dice.pick(all);
    const isRow = dice.chance(3) > 0;
    const what = isRow ? 'Rows' : 'Columns';
    const go = goTo(nameOf(place));
    const kind = dice.chance(4);
    // When too few cells are left, or the cell is the one in `taken`, the choice falls through to
    // the insertion below.
    if (kind === 0 && all.length > fewCells) return [go, `vyn .vyn:Delete${what}`];
    if (kind === 1 && thing !== taken) return [go, type(`theirs ${name}`), enter];
    // Without a name at its head, nothing in the new row or column could be clicked.
    const head = isRow ? { column: 0, row: place.row } : { column: place.column, row: 0 };
    return [go, `vyn .vyn:Insert${what}`, goTo(nameOf(head)), type(`${isRow ? 'r' : 'c'}${name}`), enter];
  },
};
