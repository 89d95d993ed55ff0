/*
 * Checks where keys take the cursor on a sheet, and what undo takes back while a cell is being
 * written in. The leaps with Ctrl call moveByKey directly, while the other tests send messages
 * through a TestSheet as a page would. Hidden rows and columns lie in the way of the leaps and of
 * the walk through a selection, so a key that ended on an unseen cell would fail here.
 */
import { expect, test } from 'vitest';
import { Key } from '../protocol/keys';
import { endEdit, typeInCell } from './cell-editing';
import { moveByKey } from './moving';
import { nameOf } from './model/places';
import { TestSheet } from './test-sheet';

// From A3 the next cell is empty, so the leap looks for a filled one, passes A7 in its hidden row
// and lands on A900000. With nothing filled ahead it ends at the last visible cell, which is row
// 1048575 because 1048576 is hidden.
test.each([
  ['A1', Key.down, 'A3'],
  ['A3', Key.down, 'A900000'],
  ['A2', Key.up, 'A1'],
  ['A900000', Key.up, 'A3'],
  ['A900000', Key.down, 'A1048575'],
  ['B5', Key.up, 'B1'],
  ['B3', Key.left, 'A3'],
  ['A3', Key.right, 'XFD3'],
])('from %s, the key %i with Ctrl leaps to %s', (from, code, to) => {
  const { session, view } = new TestSheet(
    { A1: '1', A2: '2', A3: '3', A7: 'hidden', A900000: '4' },
    { rows: { hidden: ['7', '1048576'] } },
  ).select(from);
  // Just the three fields that moveByKey reads are given, hence the cast.
  moveByKey(session, view, { code, withControl: true, withShift: false } as Parameters<typeof moveByKey>[2]);
  expect(nameOf(view.selectionOn(session.sheetOf(view)).cursor)).toBe(to);
});

test.each([
  [Key.home, 'B3'],
  [Key.end, 'C5'],
])('the key %i with Ctrl leads to %s, past what is hidden', (code, to) => {
  // Columns A and D are hidden, as the numbers count from 1. The used range ends at D7, so End has
  // to come back to C5.
  const { session, view } = new TestSheet(
    { A1: 'hidden', C5: 'last', D5: 'hidden', C7: 'hidden' },
    { columns: { hidden: ['1', '4'] }, rows: { hidden: ['1-2', '6-7'] } },
  ).select('B4');
  moveByKey(session, view, { code, withControl: true, withShift: false } as Parameters<typeof moveByKey>[2]);
  expect(nameOf(view.selectionOn(session.sheetOf(view)).cursor)).toBe(to);
});

const tab = 'key type=input char=0 key=1282';
const enter = 'key type=input char=13 key=1280';

test('Enter begins the next line of a table where Tab began this one', () => {
  const test = new TestSheet().select('B2');
  const cursor = (): unknown => test.view.selectionOn(test.sheet).cursor;
  // The comma sends the keys before the cursor is read. Tab goes from B2 to D2, and Enter returns
  // to column B one row down.
  expect((test.send(tab, tab, enter), cursor())).toEqual(test.at('B3'));
  expect((test.send(tab, enter), cursor())).toEqual(test.at('B4'));
  // Somebody who has gone elsewhere begins anew.
  expect((test.send(tab).select('E9').send(enter), cursor())).toEqual(test.at('E10'));
});

test.each([
  [enter, 'A3 A4 B1 B3 B4 D1 D3 D4 A1'],
  [tab, 'B1 D1 A3 B3 D3 A4 B4 D4 A1'],
])('%s goes through a selection without what is hidden there', (key, way) => {
  // Without columns C and E and rows 2 and 5, nine cells remain, so the ninth key is back at A1.
  const hidden = { columns: { hidden: ['3', '5'] }, rows: { hidden: ['2', '5'] } };
  const test = new TestSheet({}, hidden).select('A1:E5');
  const places = way.split(' ').map(() => {
    test.send(key);
    return nameOf(test.view.selectionOn(test.sheet).cursor);
  });
  expect(places.join(' ')).toBe(way);
});

test('who undoes while writing in a cell takes back words there, and nothing that was done before', () => {
  const sheet = new TestSheet({ A1: 'old' }).select('B1');
  const type = (text: string): void => typeInCell(sheet.session, sheet.view, text);
  type('done');
  endEdit(sheet.session, sheet.view);
  sheet.select('A1');
  for (const text of ['n', 'ew', ' ', 'words']) type(text);
  const textAfterUndo = (): string | undefined => sheet.send('.vyn:Undo').view.edit?.text;
  // The space began a step of its own that "words" joined, so the first undo leaves "new" and the
  // second closes the edit.
  expect([textAfterUndo(), textAfterUndo()]).toEqual(['new', undefined]);
  expect(sheet.texts('A1', 'B1')).toEqual(['old', 'done']);
});
