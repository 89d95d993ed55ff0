/*
 * Checks filters, sorting and lists of values from the outside: commands and mouse or dialog
 * messages go into a test sheet, and the tests look at its cells, its visible rows and the
 * messages it sends back. Most tests share one small table and vary it with a spread. Where a page
 * would react to a message, the test waits for it with `hear`, reads the id in it and answers with
 * that id. Some tests change the sheet directly through the session, to stand for another person
 * or to skip the commands.
 */
import { expect, test } from 'vitest';
import { FilterPopup } from './filter-popup';
import { readPlace } from './model/places';
import type { Sheet } from './model/sheet';
import type { Editor } from './model/sheet-document';
import { TestSheet } from './test-sheet';

/**
 * Food stands twice, to show that equal texts are one choice. Trains has no cost, which gives
 * sorting and filtering an empty cell, and B3 comes to 425.
 */
const table = {
  A1: 'Name',
  B1: 'Costs',
  A2: 'Rent',
  B2: '850',
  A3: 'Food',
  B3: '=B2/2',
  A4: 'Trains',
  A5: 'Food',
  B5: '9',
};

/**
 * Names rows as people see them, from 1, while the sheet counts from 0.
 */
const visibleRows = ({ sheet }: TestSheet): number[] =>
  [1, 2, 3, 4, 5].filter((row) => sheet.properties.rows.isVisible(row - 1));

test('a filter’s button opens what the column shows, and rows without a tick go', async () => {
  const sheet = new TestSheet(table).select('A3').send('.vyn:DataFilterAutoFilter');
  // At the lower right corner of A1.
  const press = 'x=1260 y=240 count=1 buttons=1 modifier=0';
  const open = async (): Promise<{ id: string; [field: string]: unknown }> => {
    // Earlier messages are dropped, so that `hear` cannot find an old dialog.
    sheet.told.length = 0;
    sheet.send(`mouse type=buttondown ${press}`, `mouse type=buttonup ${press}`);
    // The prefix "wiredialog: " has 12 characters; what follows is JSON.
    return JSON.parse((await sheet.hear('wiredialog: ')).slice(12));
  };
  const { id, posx, posy, jsontype, children } = await open();
  expect({ posx, posy, jsontype }).toEqual({ posx: '0', posy: '17', jsontype: 'autofilter' });
  expect(JSON.stringify(children)).toContain(
    '"entries":[{"text":"Food","row":0,"state":"true"},{"text":"Rent","row":1,"state":"true"}',
  );
  // Row 0 is Food, the first text in sorted order, though Rent stands above it in the table.
  const untick = encodeURIComponent(JSON.stringify({ row: 0, value: false }));
  sheet.send(
    `dialogevent ${id} {"id":"list", "cmd": "change", "data": "${untick}", "type": "treeview"}`,
    `dialogevent ${id} {"id":"ok", "cmd": "click", "data": "null", "type": "pushbutton"}`,
  );
  // Food is in rows 3 and 5, so the heading, Rent and Trains remain.
  expect(visibleRows(sheet)).toEqual([1, 2, 4]);
  await sheet.hear(`wiredialog: {"type":"dialog","action":"close","id":"${id}","jsontype":"autofilter"}`);

  sheet.told.length = 0;
  sheet.select('A1').send('key type=input char=0 key=17408');
  const next = JSON.parse((await sheet.hear('wiredialog: ')).slice(12));
  // Food was left out until now. Ticking "All" under the search brings it back, while Rent and
  // Trains go because the search does not show them.
  sheet.send(
    `dialogevent ${next.id} {"id":"search", "cmd": "change", "data": "foo", "type": "edit"}`,
    `dialogevent ${next.id} {"id":"all", "cmd": "change", "data": "true", "type": "checkbox"}`,
    `dialogevent ${next.id} {"id":"ok", "cmd": "click", "data": "null", "type": "pushbutton"}`,
  );
  expect(visibleRows(sheet)).toEqual([1, 3, 5]);
  // With a filter present, the same command takes it away and shows all rows; undoing that
  // restores both the filter and its hidden rows.
  sheet.send('.vyn:DataFilterAutoFilter');
  expect(visibleRows(sheet)).toEqual([1, 2, 3, 4, 5]);
  sheet.send('.vyn:Undo');
  expect(visibleRows(sheet)).toEqual([1, 3, 5]);
});

test.each([
  ['a mouse', false, false],
  ['a thumb on a phone', true, true],
])('beside the small button of a filter, %s opens it: %s', (_pointer, isTouched, opens) => {
  // A touch may land up to 660 twips before the cell's end, at any height. A mouse has to be
  // within 270 of both the end and the bottom, which this press is not.
  const sheet = new TestSheet(table).select('A3').send('.vyn:DataFilterAutoFilter');
  sheet.view.isTouched = isTouched;
  sheet.told.length = 0;
  // In the upper half of A1, some 30 pixels before its end.
  const press = 'x=830 y=60 count=1 buttons=1 modifier=0';
  sheet.send(`mouse type=buttondown ${press}`, `mouse type=buttonup ${press}`);
  expect([...sheet.view.dialogs.values()].some((dialog) => dialog instanceof FilterPopup)).toBe(opens);
});

test.each([
  ['.vyn:SortAscending', ['Costs', '9', '425', '850', '']],
  ['.vyn:SortDescending', ['Costs', '850', '425', '9', '']],
])('%s sorts the table below its heading, with formulas that go on', (command, expected) => {
  // The food costs half of what stands in the same row.
  const sheet = new TestSheet({ ...table, B3: '=C3/2', C3: '850' }).select('B2').send(command);
  // The empty cell comes last in both directions. The formula still gives 425 after its row has
  // moved, as its reference moves along with it.
  expect(sheet.texts('B1', 'B2', 'B3', 'B4', 'B5')).toEqual(expected);
  sheet.send('.vyn:Undo');
  expect(sheet.sheet.cellAt(readPlace('B3')!)?.input).toBe('=C3/2');
});

test('what a filter leaves out is neither copied, cleared nor deleted', () => {
  // Columns are counted from 0, so this leaves rows 3 and 5 out and keeps 1, 2 and 4.
  const filter = { range: 'A1:B5', leftOut: { 0: ['Food'] } };
  const inputs = (sheet: TestSheet, names: string): unknown[] =>
    names.split(' ').map((name) => sheet.sheet.cellAt(readPlace(name)!)?.input || '');
  const open = (): TestSheet => new TestSheet({ ...table, B4: '=B5*2' }, { filter });

  const copied = open().select('A2:B5').send('.vyn:Copy').select('D10').send('.vyn:Paste');
  // Rows 2 and 4 arrive as neighbours in 10 and 11. The formula goes from B4 to E11, three columns
  // and seven rows on, so B5 becomes E12.
  expect(inputs(copied, 'D10 E10 D11 E11 D12')).toEqual(['Rent', '850', 'Trains', '=E12*2', '']);
  const text = [...copied.view.clipboard].find(([type]) => type.startsWith('text/plain'))![1];
  // Plain text carries results, not formulas: B5 is 9, so B4 shows 18.
  expect(text.toString()).toBe('Rent\t850\nTrains\t18');
  expect(inputs(open().select('A2:A5').send('.vyn:Delete'), 'A2 A3 A4 A5')).toEqual(['', 'Food', '', 'Food']);
  expect(inputs(open().select('A2:A5').send('.vyn:Cut'), 'A2 A3 A4 A5')).toEqual(['', 'Food', '', 'Food']);
  // Only rows 2 and 4 are deleted, and the two hidden Food rows move up below the heading.
  expect(inputs(open().select('A2:A5').send('.vyn:DeleteRows'), 'A1 A2 A3 A4')).toEqual([
    'Name',
    'Food',
    'Food',
    '',
  ]);
});

test('after sorting, a filter still takes the whole table with its heading', () => {
  const sheet = new TestSheet(table).select('B2').send('.vyn:SortDescending', '.vyn:DataFilterAutoFilter');
  expect(sheet.sheet.properties.filter?.range.start.row).toBe(0);
});

test('a filter and a list of values stay with their cells when a row comes above', async () => {
  const validities = [{ range: 'A2:A5', list: ['Rent', 'Food'], title: 'What for?' }];
  const sheet = new TestSheet(table, { validities, filter: { range: 'A1:B5' } });
  sheet.session.edit(sheet.view, (editor) => editor.insertElements(sheet.sheet, 'rows', 0, 1));
  // The new row pushes the filter from row 0 to 1, and the list of values from A2:A5 to A3:A6.
  expect(sheet.sheet.properties.filter?.range.start).toEqual({ column: 0, row: 1 });
  sheet.select('A3');
  await sheet.hear('validitylistbutton: 0, 2, 1');
  expect(await sheet.hear('validityinputhelp: ')).toBe(
    'validityinputhelp: {"title":"What for?","content":""}',
  );
  sheet.send('.vyn:DataSelect');
  const list = JSON.parse((await sheet.hear('window: {"id":"10')).slice(8));
  // The list opens at the lower edge of A3: three rows of 255 twips lie above it.
  expect(list).toMatchObject({ type: 'dropdown', action: 'created', position: '0,765' });
  const press = 'x=9 y=30 count=1 buttons=1 modifier=0';
  sheet.send(`windowmouse id=${list.id} type=buttonup ${press}`);
  expect(sheet.texts('A3')).toEqual(['Food']);
  sheet.select('B1');
  // The button of A3 is taken back once the cursor is at a cell without a list.
  await sheet.hear('validitylistbutton: 0, 2, 0');
});

test('phones choose from the list in a dialog, which closes when others change the cell', async () => {
  const sheet = new TestSheet(table, { validities: [{ range: 'A2:A5', list: ['Rent', 'Food'] }] });
  sheet.view.isPhone = true;
  const openList = async (): Promise<string> => {
    sheet.select('A3').send('.vyn:DataSelect');
    return JSON.parse((await sheet.hear('wiredialog: {"type":"dialog","enabled"')).slice(12)).id;
  };
  sheet.send(`dialogevent ${await openList()} {"id":"values","cmd":"select","data":"1","type":"treeview"}`);
  expect(sheet.texts('A3')).toEqual(['Food']);
  await openList();
  // A second view of the same session writes into A3 while the dialog of the first one is still
  // open.
  sheet.session.edit(sheet.join(), (editor) => editor.enter(sheet.sheet, { column: 0, row: 2 }, 'Rent'));
  await expect.poll(() => sheet.view.dialogs.size).toBe(0);
});

test.each<[string, (editor: Editor, sheet: Sheet) => void]>([
  ['remove its sheet', (editor, sheet) => editor.removeSheet(sheet)],
  ['put in a column before it', (editor, sheet) => editor.insertElements(sheet, 'columns', 0, 1)],
])('what hangs at a cell closes when others %s', async (_what, change) => {
  const validities = [{ range: 'A2:A5', list: ['Rent', 'Food'] }];
  const sheet = new TestSheet(table, { validities, filter: { range: 'A1:B5' } });
  // A second sheet is put in so that one is left when the first is removed; then the view returns
  // to the first.
  sheet.send('.vyn:Insert {"Index":{"type":"long","value":2}}', 'setclientpart part=0');
  sheet.select('A3').send('.vyn:DataSelect');
  // Two things now hang at cells, the list at A3 and this popup at A1, and the change has to close
  // both.
  new FilterPopup(sheet.session, sheet.view, { column: 0, row: 0 }).open();
  sheet.session.edit(sheet.join(), (editor) => change(editor, sheet.sheet));
  await sheet.hear('wiredialog: {"type":"dialog","action":"close"');
  expect([sheet.view.dialogs.size, sheet.view.list]).toEqual([0, undefined]);
});
