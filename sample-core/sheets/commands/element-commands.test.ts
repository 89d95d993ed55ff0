/*
 * Sends commands as text to a `TestSheet` and reads the model afterwards: sizes, texts, groups and
 * frozen panes. Calls can be chained because `select` and `send` give the sheet back. Several
 * tests join a second view or undo, since indexes that shift under somebody's cursor or history
 * are what these commands can easily break.
 */
import { expect, test } from 'vitest';
import { TestSheet } from '../test-sheet';

/**
 * Numbers travel as typed JSON arguments: `number('SelectColumn', ['Column', 1])` gives
 * `.vyn:SelectColumn {"Column":{"type":"long","value":1}}`.
 */
const number = (name: string, ...values: [string, number][]): string =>
  `.vyn:${name} ${JSON.stringify(Object.fromEntries(values.map(([key, value]) => [key, { type: 'long', value }])))}`;

function sizes({ sheet }: TestSheet, axis: 'columns' | 'rows', count: number): number[] {
  const layout = sheet.properties[axis].layoutAt();
  return Array.from({ length: count }, (_, index) => layout.sizeOf(index));
}

test('a dragged border sets one column, hides it at nothing, and brings it back', () => {
  const test = new TestSheet().select('D1');
  // 2540 hundredths of a millimetre are 2540 × 72 / 127 = 1440 twips. Column 2 counts from 1 and
  // so is index 1; D1 is selected to show that the named column wins over the selection.
  const drag = (width: number): string => number('ColumnWidth', ['ColumnWidth', width], ['Column', 2]);
  expect(sizes(test.send(drag(2540)), 'columns', 3)).toEqual([1280, 1440, 1280]);
  expect(sizes(test.send(drag(0)), 'columns', 3)).toEqual([1280, 0, 1280]);
  expect(sizes(test.send(drag(1270)), 'columns', 3)).toEqual([1280, 720, 1280]);
  // The first undo takes back the 720 and the second the hiding. Each drag is one step, although
  // it sets both a size and whether the column is hidden.
  expect(sizes(test.send('.vyn:Undo', '.vyn:Undo'), 'columns', 3)).toEqual([1280, 1440, 1280]);
});

// In the third case the column before C comes first (a, b, empty, c, d) and then the one before A,
// so D1 ends up empty. The last case selects C before A, to show that the order of selecting does
// not matter.
test.each([
  ['InsertColumns', ['B1:C1'], ['a', '', '', 'b']],
  ['InsertColumnsAfter', ['B1'], ['a', 'b', '', 'c']],
  ['InsertColumns', ['A1', 'C1'], ['', 'a', 'b', '']],
  ['DeleteColumns', ['C1', 'A1'], ['b', 'd', '', '']],
])('%s in %j', (command, selected, texts) => {
  const test = new TestSheet({ A1: 'a', B1: 'b', C1: 'c', D1: 'd' }).select(...selected);
  expect(test.send(`.vyn:${command}`).texts('A1', 'B1', 'C1', 'D1')).toEqual(texts);
  expect(test.send('.vyn:Undo').texts('A1', 'B1', 'C1', 'D1')).toEqual(['a', 'b', 'c', 'd']);
});

test('deleted columns come back as wide as they were', () => {
  // Keys count from 1, so the deleted B to D cut into the stretch `3-6`. After the undo the
  // encoded sizes must be the same as before, not merely mean the same.
  const test = new TestSheet({}, { columns: { sizes: { 2: 2300, '3-6': 1900 } } }).select('B1:D1');
  const { sizes: before } = test.sheet.properties.columns.encoded;
  test.send('.vyn:DeleteColumns', '.vyn:Undo');
  expect(test.sheet.properties.columns.encoded.sizes).toBe(before);
});

test('a new row looks like the rest of the table, without its borders', () => {
  const test = new TestSheet({ A1: 'Title', A2: { input: '€5', bold: true, borderTop: '#000000' } });
  test.select('C2').send('.vyn:InsertRows');
  // `toEqual` passes over keys that are undefined, so borders that were cleared that way count as
  // absent.
  expect(test.sheet.cellAt(test.at('A2'))).toEqual({ input: '', format: { bold: true } });
});

test('columns can be inserted after a whole row has got a look', () => {
  // Bold reaches the last column here, so inserting pushes formatted cells off the sheet. That is
  // allowed, as only texts and comments hold an insertion back.
  const test = new TestSheet({ A1: 'a', A2: 'b' }).select('A1:XFD1').send('.vyn:Bold').select('B1');
  expect(test.send('.vyn:InsertColumns').texts('A1', 'A2')).toEqual(['a', 'b']);
  test.send('.vyn:Undo', '.vyn:Undo', '.vyn:Redo', '.vyn:Redo');
  expect(test.texts('A1', 'A2')).toEqual(['a', 'b']);
  expect(test.sheet.cellAt(test.at('A2'))?.format.bold).toBeUndefined();
});

test('nothing in use is pushed off the sheet, and never all of it is hidden', () => {
  // The text is in the very last row, so there is no room for even one more.
  const test = new TestSheet({ A1048576: 'last' }).select('A1').send('.vyn:InsertRows');
  expect([test.texts('A1048576'), test.stateOf('InsertRows')]).toEqual([['last'], 'disabled']);
  test.send('.vyn:SelectAll');
  expect([test.stateOf('HideRow'), test.stateOf('DeleteRows')]).toEqual(['disabled', 'disabled']);
});

test('who writes in a cell or looks at one stays with it when rows come and go above', () => {
  const test = new TestSheet({ A3: 'old' }).select('A3').send('textinput id=0 text=new');
  const other = test.join();
  // Two rows come in at index 1, above the edited cell, so what was typed in A3 must be written to
  // A5.
  test.session.edit(other, (editor) => editor.insertElements(test.sheet, 'rows', 1, 2));
  test.send('key type=input char=13 key=1280');
  expect(test.texts('A3', 'A5')).toEqual(['', 'new']);
});

test('Enter leads below where a line of cells began, also when rows and columns came before it', () => {
  const test = new TestSheet().select('B2').send('key type=input char=0 key=1282');
  const other = test.join();
  // One row and one column before everything move the start of the line from B2 to C3, and Enter
  // then leads to C4.
  for (const axis of ['rows', 'columns'] as const)
    test.session.edit(other, (editor) => editor.insertElements(test.sheet, axis, 0, 1));
  test.send('key type=input char=13 key=1280');
  expect(test.view.selectionOn(test.sheet).cursor).toEqual(test.at('C4'));
});

test('rows become as high as their texts, and columns as wide', () => {
  const test = new TestSheet({ A2: { input: 'Title', size: 20 }, B1: 'A text of some length' });
  // Column 1 counts from 0 here and means B, so A keeps its 1280.
  test.send(number('SelectColumn', ['Column', 1], ['Modifier', 0]), '.vyn:SetOptimalColumnWidthDirect');
  test.send('.vyn:SelectAll', number('SetOptimalRowHeight', ['aExtraHeight', 0]));
  const [first, second, third] = sizes(test, 'rows', 3);
  expect([first, third]).toEqual([256, 256]);
  expect(second).toBeGreaterThan(400);
  const [narrow, wide] = sizes(test, 'columns', 2);
  expect(narrow).toBe(1280);
  expect(wide).toBeGreaterThan(1800);
});

test('groups lie in each other, and ungrouping shows what was collapsed', () => {
  const test = new TestSheet().select('A2:A9').send('.vyn:Group').select('A4:A5').send('.vyn:Group');
  // Groups begin with their first index from 0 and their length: A2:A9 is `1:8`, and A4:A5 inside
  // it is `3:2`.
  expect(test.sheet.properties.rows.encoded.groups).toBe('1:8:0:1, 3:2:0:1, ');
  test.send('outlinestate type=row level=1 index=0 state=hidden').send('.vyn:Ungroup');
  expect(test.sheet.properties.rows.encoded.groups).toBe('1:8:0:1, ');
  expect(test.sheet.properties.rows.isVisible(3)).toBe(true);
});

test('frozen panes are nobody’s to undo', () => {
  const test = new TestSheet().select('B3').send('.vyn:FreezePanes');
  // The cursor in B3 freezes what is before it: one column and two rows.
  expect(test.sheet.properties.frozen).toEqual({ column: 1, row: 2 });
  test.send(number('FreezePanesRow', ['FreezePanesRow', 1]));
  expect(test.sheet.properties.frozen).toEqual({ column: 1, row: 1 });
  expect(test.session.canUndo(test.view)).toBe(false);
  expect(test.send('.vyn:FreezePanes').sheet.properties.frozen).toEqual({ column: 0, row: 0 });
});
