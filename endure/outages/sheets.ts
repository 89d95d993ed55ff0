import type { Dice } from '../../e2e/random';
import { cellsIn } from '../../e2e/typed-cells';
import { formulaWindowId } from '../../sample-core/sheets/formula-line/formula-window';
import { nameOf, type Place, readPlace } from '../../sample-core/sheets/model/places';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import { VYNKey } from '../../src/channel/key-codes';
import { hasLettersOf, letters } from '../letters';
import { backspace, clickAt, enter, goTo, press, times, type, undoAndRedo } from './keys';
import type { Plot } from './story';

const { LEFT, UP, DOWN, END, TAB, DELETE, F2 } = VYNKey;

/** Others put rows above this text and columns beside it, and the user writes below. */
const heading = 'HEADING';

/** Puts another word in place of the last letters, as keyboards on a screen do. */
function replaceEnd(dice: Dice, text: string): string[] {
  const count = 1 + dice.chance(text.length);
  const word = times(1 + dice.chance(4), () => dice.pick(letters.cell)).join('');
  return [`removetextcontext id=0 before=${count} after=0`, type(word)];
}

/** With a double click, which leads into its text. */
function openCell(column: number, row: number): string[] {
  const place = { x: 1280 * column + 1200, y: 256 * row, width: 0, height: 256 };
  return [...clickAt(place), ...clickAt(place, 2)];
}

/** A key for who writes in the line above the sheet. */
const inLine = (message: string): string =>
  message.replace(/^key /, 'windowkey id=0 ').replace(/^(\w+ id=)0 /, `$1${formulaWindowId} `);

/** Behind the text in that line, also where the core takes two clicks for a double one. */
const goToLine = [
  ...['buttondown', 'buttonup'].map(
    (what) => `windowmouse id=${formulaWindowId} type=${what} x=50 y=10 count=1 buttons=1 modifier=0`,
  ),
  inLine(press(END)),
];

function findHeading(texts: Record<string, string>): Place {
  return readPlace(Object.keys(texts).find((address) => texts[address] === heading)!)!;
}

/** With what somebody is writing at that moment. Each cell is named as if nobody had moved them. */
function textsIn({ document, presentViews }: SheetSession): [address: string, text: string][] {
  const edits = presentViews.flatMap(({ edit }) => (edit ? [[nameOf(edit.place), edit.text]] : []));
  const texts: Record<string, string> = { ...cellsIn(document.json), ...Object.fromEntries(edits) };
  const corner = findHeading(texts);
  return Object.entries(texts).map(([address, text]) => {
    const { column, row } = readPlace(address)!;
    return [nameOf({ column: column - corner.column + 1, row: row - corner.row }), text];
  });
}

/**
 * People press any keys but Escape: what that brings back depends on what the core has entered when the connection was lost. Others
 * write in the first column, and some move the cells.
 */
export const cellKeys = (): Plot<SheetSession> => {
  const moved = { Rows: false, Columns: false };
  let areMovers = false;
  return {
    documentName: 'Costs.sheet',
    lastKeys: [enter],

    isRestless: () => areMovers,

    createFile(dice) {
      areMovers = dice.chance(3) === 0;
      const address = (): string => `${dice.pick([...'BCD'])}${2 + dice.chance(12)}`;
      const cells = times(dice.pick([0, 5, 30]), () => [
        address(),
        times(3, () => dice.pick([...'uvwxy'])).join(''),
      ]);
      return JSON.stringify({
        sheets: [{ name: 'One', cells: { B1: heading, ...Object.fromEntries(cells) } }],
      });
    },

    sitDown: () => [goTo('B2')],

    act(dice, { session, user }, { isForgetful, isAlone }) {
      const view = user as SheetView;
      if (view.edit?.isInWindow)
        return [
          inLine(dice.pick([type(dice.pick(letters.cell)), backspace, press(LEFT), press(END), enter])),
        ];
      if (dice.chance(2) > 0) return [type(dice.pick(letters.cell))];
      const { column, row } = view.selectionOn(session.sheetOf(view)).cursor;
      const corner = findHeading(cellsIn(session.document.json));
      const choices = [[enter], [enter], [enter], [press(DOWN)], goToLine];
      if (column > corner.column) choices.push([press(LEFT)], [press(LEFT)]);
      if (column < corner.column + 2) choices.push([press(TAB)], [press(TAB)]);
      if (row > corner.row + 1) choices.push([press(UP)]);
      if (view.edit?.text) choices.push(replaceEnd(dice, view.edit.text));
      if (!view.edit) choices.push([press(DELETE)], [press(F2)]);
      // Where others move the cells, such a place may be another one when the core hears of it.
      if (!isAlone) return dice.pick(choices);
      if (!isForgetful && dice.chance(4) === 0)
        choices.push([type('x'), enter, ...undoAndRedo(dice), goTo(`B${row + 2}`)]);
      if (dice.chance(3) === 0) choices.push(openCell(1 + dice.chance(3), 1 + dice.chance(9)));
      return dice.pick(choices);
    },

    actBeside(dice) {
      if (!areMovers || dice.chance(40) > 0) return [dice.pick([type('z'), enter])];
      const what = dice.pick(['Rows', 'Columns'] as const);
      moved[what] = !moved[what];
      return [goTo('A1'), `vyn .vyn:${moved[what] ? 'Insert' : 'Delete'}${what}`];
    },

    textBefore: (view) => (view as SheetView).edit?.text ?? '',

    read: (session) =>
      textsIn(session)
        .filter(([, text]) => !/^z*$/.test(text))
        .map((cell) => cell.join('='))
        .sort()
        .join(' '),

    // Each cell holds what it would have held at some time, or the beginning of that. What is missing is on offer, or belongs to
    // an Undo or Redo that is lost, as the page says.
    isOnTheWay(found, offered, { states, actions }) {
      const cells = found.split(' ');
      const written = states.at(-1)!.split(' ');
      const known = new Set(states.flatMap((state) => state.split(' ')));
      const undone = new Set(
        actions.flatMap((action, index) =>
          action.endsWith('Undo') ? states.slice(index, index + 2).flatMap((state) => state.split(' ')) : [],
        ),
      );
      const hasLetters = (cell: string, others: readonly string[], more = ''): boolean => {
        const [address, text = ''] = cell.split('=');
        const other = others.find((other) => other.startsWith(`${address}=`)) ?? '';
        return hasLettersOf(text, other + more);
      };
      return (
        cells.every((cell) => known.has(cell) || hasLetters(cell, written)) &&
        written.every((cell) => cells.includes(cell) || undone.has(cell) || hasLetters(cell, cells, offered))
      );
    },
  };
};

const words = ['Bread', 'Rent', 'paint', 'Wood', 'Tickets', 'lamp', 'Rope', 'Honey', 'Salt'];

/** People fill empty columns, and go on to the next one with Tab in so many of ten cells. */
export const filledCells = (tabs: number): Plot<SheetSession> => {
  const plot = cellKeys();
  const write = (dice: Dice): string[] =>
    [...(dice.chance(2) ? String(dice.chance(5000)) : dice.pick(words))].map(type);
  return {
    ...plot,
    createFile: (dice) =>
      plot
        .createFile(dice)
        .replaceAll(/"[BCD](\d+)":"(?!HEADING)/g, (_, row) => `"${dice.pick([...'IJK'])}${row}":"`),
    sitDown: (dice) => [goTo('B2'), ...times(dice.pick([0, 1, 3, 6]), () => [...write(dice), enter]).flat()],
    act(dice, { session, user }, { isAlone }) {
      const view = user as SheetView;
      const { column } = view.selectionOn(session.sheetOf(view)).cursor;
      const slip = dice.chance(15) === 0 ? [type('x'), backspace] : [];
      const next = column < 5 && dice.chance(10) < tabs ? press(TAB) : enter;
      const leap = isAlone && dice.chance(30) === 0 ? [goTo(`C${2 + dice.chance(20)}`)] : [];
      return [...write(dice), ...slip, next, ...leap];
    },
  };
};
