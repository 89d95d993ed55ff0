import { nameOf } from '../../sample-core/sheets/model/places';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import type { Dice } from '../../e2e/random';
import { cellsIn, storedCellsIn } from '../../e2e/typed-cells';
import { VYNKey, VYNModifier } from '../../src/channel/key-codes';
import { findLostLetters, letters } from '../letters';
import {
  actInText,
  backspace,
  clickAt,
  countDeleted,
  enter,
  goTo,
  hasOwnPlace,
  press,
  times,
  type,
  undoAndRedo,
} from './keys';
import type { History, Plot } from './story';

const { LEFT, UP, DOWN, HOME, END, TAB, DELETE } = VYNKey;

/** Above it, others write. */
const border = '=====\n';

/** What follows a click has its place, whatever is offered from before it. */
function mayHaveBeen(found: string, { states, actions }: History): boolean {
  return states.includes(found) || actions.slice(1).some(hasOwnPlace);
}

export const textPlot: Plot<TextSession> = {
  documentName: 'Report.text',
  lastKeys: [type('.')],

  createFile(dice) {
    const write = (): string => times(dice.pick([0, 5, 30, 200]), () => dice.pick(letters.text)).join('');
    const texts = ['', border.trim(), ...times(1 + dice.chance(4), write)];
    return JSON.stringify({ paragraphs: texts.map((text) => ({ text })) });
  },

  sitDown: (dice) => [press(END | VYNModifier.CTRL), ...times(dice.pick([0, 0, 1]), () => press(HOME))],

  act(dice, copy, setting) {
    const { text, layout } = copy.session;
    const click = (offset: number): string[] => clickAt(layout.caretAt(offset));
    // Where others write, the place would move under the pointer.
    return actInText(dice, copy, setting, {
      first: text.indexOf(border) + border.length,
      click: setting.isAlone ? click : undefined,
    });
  },

  actBeside(dice, { other }) {
    const canDelete = (other as TextView).caret.offset > 0;
    return [dice.pick([type(dice.pick(letters.text)), type(' '), enter, canDelete ? backspace : enter])];
  },

  read: ({ text }) => text.slice(text.indexOf(border)) + (text.includes(border) ? '' : text),

  isOnTheWay: (found, offered, history) =>
    mayHaveBeen(found, history) &&
    findLostLetters(history.states.at(-1)!, found, offered, countDeleted(found, history)) === '',
};

/** The same while changes are recorded: what others have written stays to be seen when one deletes it. */
export const recordedPlot: Plot<TextSession> = {
  ...textPlot,
  sitDown: (dice) => ['vyn .vyn:TrackChanges', ...textPlot.sitDown(dice)],
  act(dice, copy, setting, seen) {
    const { text } = copy.session;
    const { offset } = (copy.user as TextView).caret;
    const length = 1 + dice.chance(4);
    if (dice.chance(8) > 0 || offset - length <= text.indexOf(border) + border.length)
      return textPlot.act(dice, copy, setting, seen);
    // Such as one word after the other.
    const word = times(length, () => type(dice.pick(letters.text)));
    return [...times(length, () => backspace), ...word, ...times(length + 1, () => press(LEFT))];
  },
  // What is on offer lacks the letters that were deleted, and the document would still have them.
  isOnTheWay: (found, _offered, history) => mayHaveBeen(found, history),
};

const paragraphCommands = ['CenterPara', 'RightPara', 'LeftPara', 'DefaultBullet'];

/** The same with commands among the letters. */
export const paragraphPlot: Plot<TextSession> = {
  ...textPlot,
  act: (dice, copy, setting, seen) =>
    dice.chance(8) === 0
      ? [`vyn .vyn:${dice.pick(paragraphCommands)}`]
      : textPlot.act(dice, copy, setting, seen),

  read({ document }) {
    const { paragraphs } = document.whole;
    const first = paragraphs.findIndex(({ text }) => text.trim() === border.trim());
    const looks = paragraphs.slice(first).map((paragraph) => {
      const { align = 'left', list = 'none' } = paragraph.formatAt(0);
      return `${align} ${list} ${paragraph.text}`;
    });
    return looks.join('');
  },

  // One is told that a command may be missing, and the letters are for the plot above.
  isOnTheWay: () => true,
};

/** Puts another word in place of the last letters, as keyboards on a screen do. */
function correct(dice: Dice, text: string): string[] {
  const count = 1 + dice.chance(text.length);
  const word = times(1 + dice.chance(4), () => dice.pick(letters.cell)).join('');
  return [`removetextcontext id=0 before=${count} after=0`, type(word)];
}

/** And back, where a core may have forgotten in which cell one was. */
function goToOtherSheet(dice: Dice, cell: string | undefined): string[] {
  const otherCell = cell || dice.chance(2) === 0 ? [goTo(`B${2 + dice.chance(9)}`)] : [];
  const text = times(1 + dice.chance(3), () => type(dice.pick(letters.cell)));
  const back = cell ? [goTo(cell)] : [];
  return [enter, 'setclientpart part=1', ...otherCell, ...text, enter, 'setclientpart part=0', ...back];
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

export const sheetPlot: Plot<SheetSession> = {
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
    if (view.edit?.text) choices.push(correct(dice, view.edit.text));
    if (!view.edit) choices.push([press(DELETE)], [press(VYNKey.F2)]);
    else if (dice.chance(4) === 0) choices.push([press(VYNKey.ESCAPE)]);
    if (!isForgetful && dice.chance(4) === 0)
      choices.push([type('x'), enter, ...undoAndRedo(dice), goTo(`B${row + 2}`)]);
    if (dice.chance(3) === 0) choices.push(openCell(1 + dice.chance(3), 1 + dice.chance(9)));
    if (dice.chance(4) === 0 && !process.env.ONESHEET)
      choices.push(goToOtherSheet(dice, isForgetful ? `B${row + 1}` : undefined));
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
    const ends = [states.at(-1)!, states.at(-1 - 2 * undoneCount)!].map((state) => state.split(' '));
    // Who goes on in a cell may do that in several places.
    const hasLetters = (cell: string, others: readonly string[], more = ''): boolean => {
      const [address, text = ''] = cell.split('=');
      const other = others.find((other) => other.startsWith(`${address}=`)) ?? '';
      return findLostLetters(text, other, more, 0) === '';
    };
    const wasSo = (cell: string): boolean => states.some((state) => ` ${state}`.includes(` ${cell}`));
    return ends.some(
      (written) =>
        cells.every((cell) => wasSo(cell) || hasLetters(cell, written)) &&
        written.every((cell) => cells.includes(cell) || hasLetters(cell, cells, offered)),
    );
  },
};

const bold = ['vyn .vyn:Bold', press(VYNKey.B | VYNModifier.CTRL)];

/** The same with cells that one makes bold, and back. */
export const boldCellsPlot: Plot<SheetSession> = {
  ...sheetPlot,
  act: (dice, copy, setting, seen) =>
    dice.chance(8) === 0 && !(copy.user as SheetView).edit
      ? [dice.pick(bold)]
      : sheetPlot.act(dice, copy, setting, seen),

  read: ({ document: { json } }) =>
    [0, 1]
      .flatMap((sheet) => storedCellsIn(json, sheet).filter(([, { bold }]) => bold))
      .map(([address]) => address)
      .sort()
      .join(' '),

  // One is told that a format may be missing. No cell has one that never had it, and the letters are for the plot above.
  isOnTheWay(found, _offered, { states }) {
    const known = new Set(states.flatMap((state) => state.split(' ')));
    return found === '' || found.split(' ').every((cell) => known.has(cell));
  },
};
