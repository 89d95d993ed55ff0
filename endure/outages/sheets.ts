import type { Dice } from '../../e2e/random';
import { cellsIn } from '../../e2e/typed-cells';
import { nameOf } from '../../sample-core/sheets/model/places';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import { VYNKey } from '../../src/channel/key-codes';
import { hasLettersOf, letters } from '../letters';
import { backspace, clickAt, enter, goTo, press, times, type, undoAndRedo } from './keys';
import type { Plot } from './story';

const { LEFT, UP, DOWN, TAB, DELETE, F2, ESCAPE } = VYNKey;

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

/** With what somebody is writing at that moment. */
function textsIn({ document, presentViews }: SheetSession, sheet: number): Record<string, string> {
  const edits = presentViews.flatMap(({ edit }) =>
    edit && edit.sheet === document.sheets[sheet] ? [[nameOf(edit.place), edit.text]] : [],
  );
  return { ...cellsIn(document.json, sheet), ...Object.fromEntries(edits) };
}

/** People press any keys. Others write in the first column. */
export const cellKeys = (): Plot<SheetSession> => ({
  documentName: 'Costs.sheet',
  lastKeys: [enter],

  createFile(dice) {
    const address = (): string => `${dice.pick([...'BCD'])}${2 + dice.chance(12)}`;
    const cells = times(dice.pick([0, 5, 30]), () => [
      address(),
      times(3, () => dice.pick([...'uvwxyz'])).join(''),
    ]);
    const sheets = [
      { name: 'One', cells: Object.fromEntries(cells) },
      { name: 'Two', cells: {} },
    ];
    return JSON.stringify({ sheets });
  },

  sitDown: () => [goTo('B2')],

  act(dice, { session, user }, { isForgetful }) {
    if (dice.chance(2) > 0) return [type(dice.pick(letters.cell))];
    const view = user as SheetView;
    const { column, row } = view.selectionOn(session.sheetOf(view)).cursor;
    const choices = [[enter], [enter], [enter], [press(DOWN)]];
    if (column > 1) choices.push([press(LEFT)], [press(LEFT)]);
    if (column < 3) choices.push([press(TAB)], [press(TAB)]);
    if (row > 1) choices.push([press(UP)]);
    if (view.edit?.text) choices.push(replaceEnd(dice, view.edit.text));
    if (!view.edit) choices.push([press(DELETE)], [press(F2)]);
    else if (dice.chance(4) === 0) choices.push([press(ESCAPE)]);
    if (!isForgetful && dice.chance(4) === 0)
      choices.push([type('x'), enter, ...undoAndRedo(dice), goTo(`B${row + 2}`)]);
    if (dice.chance(3) === 0) choices.push(openCell(1 + dice.chance(3), 1 + dice.chance(9)));
    return dice.pick(choices);
  },

  actBeside: (dice) => [dice.pick([type('z'), enter])],

  read(session) {
    const cells = Object.entries(textsIn(session, 0)).filter(([address]) => !address.startsWith('A'));
    const otherCells = Object.entries(textsIn(session, 1)).map(([address, text]) => [`Two!${address}`, text]);
    return [...cells, ...otherCells]
      .filter(([, text]) => text !== '')
      .map((cell) => cell.join('='))
      .sort()
      .join(' ');
  },

  // Each cell holds what it would have held at some time, or the beginning of that. What is missing is on offer, unless the
  // user has undone it, or was about to.
  isOnTheWay(found, offered, { states, actions }) {
    const undoneCount = actions.length - 1 - actions.findLastIndex((action) => !action.endsWith('Undo'));
    const cells = found.split(' ');
    const ends = [states.at(-1)!, states.at(-1 - undoneCount)!].map((state) => state.split(' '));
    // Who goes on in a cell may do that in several places.
    const hasLetters = (cell: string, others: readonly string[], more = ''): boolean => {
      const [address, text = ''] = cell.split('=');
      const other = others.find((other) => other.startsWith(`${address}=`)) ?? '';
      return hasLettersOf(text, other + more);
    };
    const wasSo = (cell: string): boolean => states.some((state) => ` ${state}`.includes(` ${cell}`));
    return ends.some(
      (written) =>
        cells.every((cell) => wasSo(cell) || hasLetters(cell, written)) &&
        written.every((cell) => cells.includes(cell) || hasLetters(cell, cells, offered)),
    );
  },
});

const words = ['Bread', 'Rent', 'paint', 'Wood', 'Tickets', 'lamp', 'Rope', 'Honey', 'Salt'];

/** People fill empty columns, and go on to the next one with Tab in so many of ten cells. */
export const filledCells = (tabs: number): Plot<SheetSession> => {
  const plot = cellKeys();
  const write = (dice: Dice): string[] =>
    [...(dice.chance(2) ? String(dice.chance(5000)) : dice.pick(words))].map(type);
  return {
    ...plot,
    createFile: (dice) =>
      plot.createFile(dice).replaceAll(/"[BCD](\d+)":/g, (_, row) => `"${dice.pick([...'GHI'])}${row}":`),
    sitDown: (dice) => [goTo('B2'), ...times(dice.pick([0, 1, 3, 6]), () => [...write(dice), enter]).flat()],
    act(dice, { session, user }) {
      const view = user as SheetView;
      const { row, column } = view.selectionOn(session.sheetOf(view)).cursor;
      if (row > 40) return [goTo(`${dice.pick([...'BCD'])}2`)];
      const slip = dice.chance(15) === 0 ? [type('x'), backspace] : [];
      const next = column < 5 && dice.chance(10) < tabs ? press(TAB) : enter;
      const leap = dice.chance(30) === 0 ? [goTo(`C${2 + dice.chance(20)}`)] : [];
      return [...write(dice), ...slip, next, ...leap];
    },
  };
};
