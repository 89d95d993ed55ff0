/*
 * Sends sheet commands as a page would and compares the names of the sheets in their order, with a
 * second view joined where it matters who looks at what. The document starts with the single sheet
 * Costs.
 */
import { expect, test } from 'vitest';
import { TestSheet } from '../test-sheet';

const names = ({ session }: TestSheet): string => session.document.sheets.map(({ name }) => name).join(' ');
const insert = (name: string, index: number): string =>
  `.vyn:Insert {"Name":{"type":"string","value":"${name}"},"Index":{"type":"long","value":${index}}}`;
const remove = (index: number): string => `.vyn:Remove {"Index":{"type":"long","value":${index}}}`;
const moveTo = (index: number): string =>
  `.vyn:Move?Copy:bool=false&UseCurrentDocument:bool=true&Index=${index}`;

test('sheets come, move and go, and all of it can be undone', () => {
  // The empty name becomes Sheet3, as two sheets exist by then. The view is on that new sheet, so
  // it is the one that moves to the front.
  const sheet = new TestSheet().send(insert('B', 2), insert('', 3), moveTo(1));
  expect(names(sheet)).toBe('Sheet3 Costs B');
  // Place 4 is behind the last of three sheets, which gives Costs B Sheet3; the second one, B,
  // then goes.
  sheet.send(moveTo(4), remove(2));
  expect(names(sheet)).toBe('Costs Sheet3');
  // Five steps for two inserts, two moves and one removal.
  for (let step = 0; step < 5; step += 1) sheet.send('.vyn:Undo');
  expect(names(sheet)).toBe('Costs');
});

test('everybody goes on looking at the same sheet, and the last one stays', () => {
  const sheet = new TestSheet().send(insert('B', 2), insert('C', 3));
  const other = sheet.join();
  sheet.session.goTo(other, 1);
  sheet.send(insert('A', 1));
  expect(sheet.session.sheetOf(other).name).toBe('B');
  // The order is A Costs B C here, so B goes and its viewer lands on C, which takes its place.
  sheet.send(remove(3));
  expect(sheet.session.sheetOf(other).name).toBe('C');
  // The third removal is refused, because C is then alone.
  sheet.send(remove(1), remove(1), remove(1));
  expect(names(sheet)).toBe('C');
});

test('whoever opens a document sees the first sheet that is not hidden', () => {
  const sheet = new TestSheet().send(insert('B', 2), '.vyn:Hide {"nTabNumber":{"type":"long","value":0}}');
  expect(sheet.session.sheetOf(sheet.join()).name).toBe('B');
});

test('an undo does not bring another sheet down when the own one is gone', () => {
  const sheet = new TestSheet().send(insert('B', 2));
  const other = sheet.join();
  // The other view removes the sheet that the first one inserted, so the undo finds nothing of its
  // own to take back and must spare Costs.
  sheet.session.edit(other, (editor) => editor.removeSheet(sheet.session.document.sheets[1]!));
  sheet.send('.vyn:Undo');
  expect(names(sheet)).toBe('Costs');
});

test('formulas follow a sheet to its new name, and no name is taken twice', () => {
  const sheet = new TestSheet({ A1: '7' }).send(insert('B', 2));
  sheet.session.edit(sheet.view, (editor) => editor.enter(sheet.sheet, { column: 0, row: 0 }, '=Costs!A1'));
  const rename = (name: string): string =>
    `.vyn:Name {"Name":{"type":"string","value":"${name}"},"Index":{"type":"long","value":1}}`;
  // The first name is refused because B has it in another case. The 7 shows that the formula still
  // finds its sheet after the second.
  sheet.send(rename('b'), rename('All costs'));
  expect([names(sheet), ...sheet.texts('A1')]).toEqual(['All costs B', '7']);
});
