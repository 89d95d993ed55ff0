import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import type { Dice } from '../../e2e/random';
import { cellsIn } from '../../e2e/typed-cells';
import { VYNKey, VYNModifier } from '../../src/map/key-codes';
import { messageToPress as press } from '../../src/typing/lost-connection/cell-text';
import { hasOwnPlace } from '../../src/typing/lost-connection/typed-text';
import { findLostLetters, letters } from '../letters';
import type { Plot } from './story';

const { LEFT, RIGHT, UP, DOWN, HOME, END, TAB, DELETE } = VYNKey;
const enter = `key type=input char=13 key=${VYNKey.RETURN}\n`;
const backspace = 'removetextcontext id=0 before=1 after=0';
const deleteKey = 'removetextcontext id=0 before=0 after=1';

const type = (text: string): string => `textinput id=0 text=${encodeURIComponent(text)}`;
const times = <Item>(count: number, create: () => Item): Item[] => Array.from({ length: count }, create);

function undoAndRedo(dice: Dice): string[] {
  const count = 1 + dice.chance(4);
  return ['Undo', 'Redo'].flatMap((name) => times(count, () => `vyn .vyn:${name}`));
}

/** Above it, others write. */
const border = '=====\n';

export const textPlot: Plot<TextSession> = {
  documentName: 'Report.text',
  lastKeys: [type('.')],

  createFile(dice) {
    const write = (): string => times(dice.pick([0, 5, 30, 200]), () => dice.pick(letters.text)).join('');
    const texts = ['', border.trim(), ...times(1 + dice.chance(4), write)];
    return JSON.stringify({ paragraphs: texts.map((text) => ({ text })) });
  },

  sitDown: (dice) => [press(END | VYNModifier.CTRL), ...times(dice.pick([0, 0, 1]), () => press(HOME))],

  act(dice, { session, user }, { isAlone, isForgetful }) {
    if (dice.chance(4) > 0) return [type(dice.pick(letters.text))];
    const { text, layout } = session;
    const { offset, wishedX } = (user as TextView).caret;
    const first = text.indexOf(border) + border.length;
    const choices = [[enter], [press(HOME)], [press(END)], [press(RIGHT)]];
    if (offset > first) choices.push([backspace], [backspace], [press(LEFT)], [press(LEFT)]);
    if (dice.chance(4) > 0) return dice.pick(choices);
    choices.push([deleteKey], [press(END | VYNModifier.CTRL)], [press(VYNKey.ESCAPE)]);
    if (offset > first + 3)
      choices.push([...times(1 + dice.chance(3), () => press(LEFT | VYNModifier.SHIFT)), type('s')]);
    // A page can't tell the core again in which column one began to go up or down.
    if (wishedX === undefined) choices.push([press(DOWN)]);
    if (wishedX === undefined && layout.lineIndexOf(offset) > layout.lineIndexOf(first))
      choices.push([press(UP)]);
    // With the view goes what one could undo.
    if (!isForgetful) choices.push([type('x'), ...undoAndRedo(dice)]);
    // Where others write, the place would move under the pointer.
    if (isAlone) {
      const { x, y, height } = layout.caretAt(first + dice.chance(text.length - first + 1));
      const place = `x=${Math.round(x)} y=${Math.round(y + height / 2)} count=1 buttons=1 modifier=0`;
      choices.push(['buttondown', 'buttonup'].map((what) => `mouse type=${what} ${place}`));
    }
    return dice.pick(choices);
  },

  actBeside(dice, { other }) {
    const canDelete = (other as TextView).caret.offset > 0;
    return [dice.pick([type(dice.pick(letters.text)), type(' '), enter, canDelete ? backspace : enter])];
  },

  read: ({ text }) => text.slice(text.indexOf(border)) + (text.includes(border) ? '' : text),

  // What follows a click has its place, whatever is offered from before it.
  isOnTheWay: (found, offered, { states, actions }) =>
    (states.includes(found) || actions.slice(1).some(hasOwnPlace)) &&
    findLostLetters(states.at(-1)!, found, offered) === '',
};

const goTo = (address: string): string =>
  `vyn .vyn:GoToCell ${JSON.stringify({ ToPoint: { type: 'string', value: address } })}`;

/** And back, where a core may have forgotten in which cell one was. */
function goToOtherSheet(dice: Dice, cell: string | undefined): string[] {
  const otherCell = cell || dice.chance(2) === 0 ? [goTo(`B${2 + dice.chance(9)}`)] : [];
  const text = times(1 + dice.chance(3), () => type(dice.pick(letters.cell)));
  const back = cell ? [goTo(cell)] : [];
  return [enter, 'setclientpart part=1', ...otherCell, ...text, enter, 'setclientpart part=0', ...back];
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
    if (!view.edit) choices.push([press(DELETE)]);
    if (!isForgetful && dice.chance(4) === 0)
      choices.push([type('x'), enter, ...undoAndRedo(dice), goTo(`B${row + 2}`)]);
    if (dice.chance(4) === 0) choices.push(goToOtherSheet(dice, isForgetful ? `B${row + 1}` : undefined));
    return dice.pick(choices);
  },

  actBeside: (dice) => [dice.pick([type('z'), enter])],

  read({ document: { json } }) {
    const cells = Object.entries(cellsIn(json)).filter(([address]) => !address.startsWith('A'));
    const otherCells = Object.entries(cellsIn(json, 1)).map(([address, text]) => [`Two!${address}`, text]);
    return [...cells, ...otherCells]
      .filter(([, text]) => text !== '')
      .map((cell) => cell.join('='))
      .sort()
      .join(' ');
  },

  // Each cell holds what it would have held at some time, or the beginning of that. What is missing is on offer, unless the user was about to undo it.
  isOnTheWay(found, offered, { states, actions }) {
    const undoneCount = actions.length - 1 - actions.findLastIndex((action) => !action.endsWith('Undo'));
    const cells = found.split(' ');
    const written = states.at(-1 - 2 * undoneCount)!.split(' ');
    return (
      cells.every((cell) => states.some((state) => ` ${state}`.includes(` ${cell}`))) &&
      written.every((cell) => cells.includes(cell) || offered.includes(cell.split('=')[1]!))
    );
  },
};
