/*
 * Opens dialogs by command, operates their widgets by id as a page would, and checks the cells or
 * column widths after OK.
 */
import { expect, test } from 'vitest';
import { TestSheet } from '../test-sheet';

const ok = ['ok', 'click', '1', 'responsebutton'] as const;

test('the cells dialog changes only what one has chosen', () => {
  // The bold letters are there to show that OK leaves alone what the dialog did not change.
  const sheet = new TestSheet({ A1: { input: '5', bold: true } }).select('A1:A2');
  // A list sends the index and the name of its entry; Currency has index 3, counted from 0.
  sheet.send('.vyn:FormatCellDialog').use('number', 'selected', '3;Currency', 'combobox');
  sheet
    .use('borders-outer', 'change', 'true', 'radiobutton')
    .use('align-center', 'change', 'true', 'radiobutton');
  sheet.use(...ok);
  expect(sheet.sheet.cellAt(sheet.at('A1'))?.format).toMatchObject({
    bold: true,
    align: 'center',
    number: 'currency',
    borderTop: '#1f2328',
    borderBottom: undefined,
  });
  expect(sheet.texts('A1')).toEqual(['€5.00']);
});

test('a table is sorted by several columns', () => {
  // The cursor's column A is the first key, ascending, and row 1 stays as the heading. Both rows
  // with "a" then go by column B descending, 3 before 2.
  const cells = { A1: 'Who', B1: 'Age', A2: 'b', B2: '1', A3: 'a', B3: '2', A4: 'a', B4: '3' };
  const sheet = new TestSheet(cells).select('A2').send('.vyn:DataSort');
  sheet
    .use('second', 'selected', '2;Column B', 'combobox')
    .use('seconddirection-descending', 'change', 'true', 'radiobutton');
  expect(sheet.use(...ok).texts('A1', 'A2', 'B2', 'B3', 'A4')).toEqual(['Who', 'a', '3', '2', 'b']);
});

test('menus ask how wide a column is to be', () => {
  const sheet = new TestSheet().select('B1:C1').send('.vyn:ColumnWidth');
  sheet.use('length', 'value', '5', 'spinfield').use(...ok);
  // 5 cm are 5 / 2.54 * 1440, or about 2835 twips; the columns beside the selection keep their
  // 1280.
  const layout = sheet.sheet.properties.columns.layoutAt();
  expect([0, 1, 2, 3].map((column) => layout.sizeOf(column))).toEqual([1280, 2835, 2835, 1280]);
});
