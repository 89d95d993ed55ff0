/*
 * Sends sort commands to a small sheet and checks what its cells show afterwards. The tests share
 * one table: headings in row 1, data in rows 2 to 4, and a second table after the empty row 5 that
 * must not move.
 */
import { expect, test } from 'vitest';
import { readRange } from './model/places';
import { TestSheet } from './test-sheet';

const table = {
  A1: 'Name',
  B1: 'Price',
  C1: 'Twice',
  A2: 'Tea',
  B2: '3',
  C2: '=B2*2',
  A3: 'Bread',
  B3: '',
  A4: 'cake',
  B4: '10',
  C4: '=B4*2',
  A6: 'Another table',
};

test('a table is sorted below its headings, with empty cells last and formulas for their own row', () => {
  const sheet = new TestSheet(table).select('B3').send('.vyn:SortDescending');
  expect(sheet.texts('A1', 'A2', 'A3', 'A4', 'A6')).toEqual([
    'Name',
    'cake',
    'Tea',
    'Bread',
    'Another table',
  ]);
  // Tea went from row 2 to row 3, where its formula has to read B3 and still give 6.
  expect(sheet.texts('C2', 'C3', 'C4')).toEqual(['20', '6', '']);
  sheet.select('A2').send('.vyn:SortAscending');
  expect(sheet.texts('A2', 'A3', 'A4')).toEqual(['Bread', 'cake', 'Tea']);
});

test('rows that are hidden stay where they are', () => {
  const sheet = new TestSheet(table).select('A3').send('.vyn:HideRow').select('A2');
  sheet.send('.vyn:SortAscending');
  // Only rows 2 and 4 trade places, since Bread in row 3 is hidden.
  expect(sheet.texts('A2', 'A3', 'A4')).toEqual(['cake', 'Bread', 'Tea']);
});

test('a column that is selected by its header sorts the table, and its rows stay together', () => {
  const sheet = new TestSheet(table).select('B2').send('key type=input char=32 key=9476');
  expect(sheet.view.selectionOn(sheet.sheet).ranges).toEqual([readRange('B1:B1048576')]);
  sheet.send('.vyn:SortDescending');
  expect(sheet.texts('A2', 'B2', 'A3', 'B3', 'A6')).toEqual(['cake', '10', 'Tea', '3', 'Another table']);
});
