/*
 * Runs edits through a whole document and checks what its cells then show, so that entering,
 * calculating, undoing and writing are tested together. Most tests build a small sheet with `open`
 * and let one or two authors edit it. The last two differ: one reads single inputs, the other goes
 * through sample files on disk.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { readInput } from './cell-text';
import { nameOf, type Place, readPlace, readRange } from './places';
import { SheetDocument } from './sheet-document';

/**
 * Authors are told apart by identity, so two empty objects are two people.
 */
const ann = {};
const ben = {};
const at = (name: string): Place => readPlace(name)!;

/**
 * `enter` passes on what the edit returns, which the test of changed rows needs. `texts` gives
 * what cells show, not what was typed.
 */
function open(cells: Record<string, string>) {
  const document = new SheetDocument(JSON.stringify({ sheets: [{ name: 'Costs', cells }] }));
  const [sheet] = document.sheets;
  const enter = (author: object, name: string, input: string) =>
    document.edit(author, (editor) => editor.enter(sheet!, at(name), input));
  const texts = (...names: string[]) => names.map((name) => document.textAt(sheet!, at(name)));
  return { document, sheet: sheet!, enter, texts };
}

test('formulas follow what they refer to, and a cycle ends', () => {
  const { enter, texts } = open({ A1: '2', A2: '=A1*10', A3: '=SUM(A1:A2)', B1: '=B2', B2: '=B1' });
  expect(texts('A3', 'B1')).toEqual(['22', '#CYCLE!']);
  // A1 is now 0.05, so A2 is 0.05 * 10 and A3 is 0.05 + 0.5. The percentage look stays with A1.
  enter(ann, 'A1', '5%');
  expect(texts('A1', 'A2', 'A3')).toEqual(['5%', '0.5', '0.55']);
});

test('an undo takes back only one’s own, as long as nobody else has moved the cells', () => {
  const { document, sheet, enter, texts } = open({ A1: '1', A2: '=A1+1' });
  enter(ann, 'A1', '10');
  enter(ben, 'B1', 'Ben');
  document.undo(ann);
  expect(texts('A1', 'A2', 'B1')).toEqual(['1', '2', 'Ben']);
  // Ann's redo expects the 1 that her undo left in A1. It finds Ben's 7 instead, and has to leave
  // it.
  enter(ben, 'A1', '7');
  document.redo(ann);
  expect(texts('A1')).toEqual(['7']);
  document.edit(ann, (editor) => editor.insertElements(sheet, 'rows', 0, 2));
  expect([document.canUndo(ann), document.canUndo(ben)]).toEqual([true, false]);
});

test('what was written in an inserted or removed row is undone and redone with it', () => {
  const { document, sheet, enter, texts } = open({ A1: '1', A2: '2' });
  document.edit(ann, (editor) => editor.insertElements(sheet, 'rows', 1, 1));
  enter(ann, 'A2', 'new');
  document.edit(ann, (editor) => editor.removeElements(sheet, 'rows', 1, 1));
  // The second round undoes steps that came from a redo, which have to work as well as the first
  // ones. Three undos take back the removal, then the text, then the inserted row.
  for (let i = 0; i < 2; i += 1) {
    expect(texts('A1', 'A2', 'A3')).toEqual(['1', '2', '']);
    document.undo(ann);
    expect(texts('A1', 'A2', 'A3')).toEqual(['1', 'new', '2']);
    document.undo(ann);
    expect(texts('A1', 'A2', 'A3')).toEqual(['1', '', '2']);
    document.undo(ann);
    expect(texts('A1', 'A2', 'A3')).toEqual(['1', '2', '']);
    for (let redone = 0; redone < 3; redone += 1) document.redo(ann);
  }
});

test('rows that were removed one after the other come back in their order', () => {
  const { document, sheet, texts } = open({ A1: '1', A2: '2', A3: '3', A4: '4' });
  // Both removals are at index 1: the first takes "2", the second "3", which has moved up. Undone
  // in the wrong order, they would come back as 3, 2.
  for (let i = 0; i < 2; i += 1) document.edit(ann, (editor) => editor.removeElements(sheet, 'rows', 1, 1));
  expect(texts('A1', 'A2')).toEqual(['1', '4']);
  document.undo(ann);
  document.undo(ann);
  expect(texts('A1', 'A2', 'A3', 'A4')).toEqual(['1', '2', '3', '4']);
});

test('money and dates are shown as such, and money keeps its last sign', () => {
  const { enter, texts } = open({});
  enter(ann, 'A1', '$2.5');
  enter(ann, 'A2', '2026-03-01');
  // Two brackets are missing, and `enter` adds both. The sum shows 2.5 without the dollar sign of
  // A1.
  enter(ann, 'A3', '=SUM((A1:A1');
  expect(texts('A1', 'A2', 'A3')).toEqual(['$2.50', '2026-03-01', '2.5']);
  enter(ann, 'A1', '£-3');
  expect(texts('A1')).toEqual(['-£3.00']);
});

test('removed columns come back with their cells, sizes and formulas', () => {
  const { document, sheet, texts } = open({ A1: '=B1+C1', B1: '3', C1: '4' });
  // Size and removal are one edit, so a single undo has to take back both, the removal first.
  document.edit(ann, (editor) => {
    editor.setElements(sheet, 'columns', { first: 1, last: 1 }, { sizes: 3000 });
    editor.removeElements(sheet, 'columns', 1, 1);
  });
  // The formula named B1, which is gone, so all of it fails. The 4 from C1 now stands in B1.
  expect(texts('A1', 'B1')).toEqual(['#REF!', '4']);
  // The sheet keeps its full width even with a column removed.
  expect(sheet.properties.columns.count).toBe(16_384);
  document.undo(ann);
  expect(texts('A1', 'B1', 'C1')).toEqual(['7', '3', '4']);
  document.redo(ann);
  document.undo(ann);
  expect(texts('A1')).toEqual(['7']);
});

test('removed rows come back with their groups', () => {
  const { document, sheet } = open({});
  const group = (start: number, end: number) => ({ start, end, isCollapsed: false });
  // Removing rows 6 to 9 meets each case: it takes the end of the group 4 to 9, all of the inner
  // group 6 to 7, and nothing of 12 to 13, which lies behind.
  const groups = [[group(0, 1), group(4, 9), group(12, 13)], [group(6, 7)]];
  document.edit(ben, (editor) => editor.setGroups(sheet, 'rows', groups));
  document.edit(ann, (editor) => editor.removeElements(sheet, 'rows', 6, 4));
  document.undo(ann);
  expect(sheet.properties.rows.groups).toEqual(groups);
});

test('a file is written as it can be read', () => {
  const { document, sheet } = open({ A1: 'Rent', 'B1:C2': '1' });
  document.edit(ann, (editor) => {
    editor.format(sheet, readRange('A1:B1')!, () => ({ bold: true }));
    editor.setElements(sheet, 'rows', { first: 4, last: 8 }, { hidden: true });
    editor.set(sheet, { frozen: { column: 1, row: 1 }, filter: { range: readRange('A1:C9')!, leftOut: {} } });
  });
  expect(new SheetDocument(document.json).json).toBe(document.json);
  // Writing the same text twice would also succeed if a format were lost the first time, so one
  // cell is looked at directly.
  expect(JSON.parse(document.json).sheets[0].cells.A1).toEqual({ input: 'Rent', bold: true });
});

test('knows up to where a sheet is in use, whatever comes and goes', () => {
  const { document, sheet, enter } = open({ A1: '1', C2: '2' });
  // The end combines the last column and the last row in use, whichever cells they come from: B9
  // and C2 give C9, though C9 itself is empty.
  const used = (): string => nameOf(sheet.usedRange.end);
  expect(used()).toBe('C2');
  enter(ann, 'B9', '3');
  expect(used()).toBe('C9');
  enter(ann, 'C2', '');
  expect(used()).toBe('B9');
  document.undo(ann);
  document.undo(ann);
  expect(used()).toBe('C2');
});

test('a number beyond all dates is shown as one, as for the sum of a column of dates', () => {
  // The date counts as 46381, and 10,000 times that is no date any more. A2 shows the plain number
  // in spite of its date format.
  const { document, sheet, enter, texts } = open({ A2: '=A1*10000' });
  enter(ann, 'A1', '2026-12-25');
  document.edit(ann, (editor) => editor.format(sheet, readRange('A2')!, () => ({ number: 'date' })));
  expect(texts('A1', 'A2')).toEqual(['2026-12-25', '463810000']);
});

test('knows which rows show a change, formulas with other results included', () => {
  const { document, sheet, enter, texts } = open({ A1: '1', B3: '5', A5: '=A1*2', A9: '=B3' });
  texts('A5', 'A9');
  // Rows count from 0, so 0 and 4 are A1 and the formula in A5 that uses it.
  expect(document.changedRows(enter(ann, 'A1', '2'))).toEqual(new Map([[sheet, [0, 4]]]));
  expect(document.changedRows(enter(ann, 'B3', '6'))).toEqual(new Map([[sheet, [2, 8]]]));
  const steps = document.edit(ann, (editor) => editor.insertElements(sheet, 'rows', 1, 1));
  const rows = document.changedRows(steps)!.get(sheet)!;
  // An inserted row shifts all those below it, so the changes reach from row 1 to the last row of
  // the sheet.
  expect([Math.min(...rows), Math.max(...rows)]).toEqual([1, sheet.properties.rows.count - 1]);
});

// Where a string is expected, the input stays text: 2023 had no 29 February, and a sign without
// digits is no number. Dates become a count of days.
test.each([
  ['1,234.5', 1234.5],
  ['-€1,850.00', -1850],
  ['€-.5', -0.5],
  ['1e3', 1000],
  ['12.5%', 0.125],
  ['2024-02-29', 45_351],
  ['3,5', '3,5'],
  ['2023-02-29', '2023-02-29'],
  ['€', '€'],
  ['-', '-'],
  ['--5', '--5'],
])('"%s" is read as %s', (input, value) => {
  expect(readInput(input, {}).value).toBe(value);
});

test('the samples hold no formula that fails', () => {
  const folder = new URL('../../documents/', import.meta.url);
  const names = readdirSync(folder).filter((name) => name.endsWith('.sheet'));
  // Without any samples, the loop below would check nothing and the test would still pass.
  expect(names).not.toEqual([]);
  for (const name of names) {
    const document = new SheetDocument(readFileSync(new URL(name, folder), 'utf8'));
    for (const sheet of document.sheets)
      for (const [place] of sheet.cellsIn(sheet.usedRange))
        expect(document.textAt(sheet, place)).not.toMatch(/^#[A-Z/0]+[!?]/);
  }
});
