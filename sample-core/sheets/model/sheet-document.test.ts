import { expect, test } from 'vitest';
import { nameOf, readRange, type Place, readPlace } from './places';
import { SheetDocument } from './sheet-document';

const ann = {};
const ben = {};
const at = (name: string): Place => readPlace(name)!;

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
  enter(ann, 'A1', '5%');
  expect(texts('A1', 'A2', 'A3')).toEqual(['5%', '0.5', '0.55']);
});

test('an undo takes back only one’s own, also after others have inserted rows above', () => {
  const { document, sheet, enter, texts } = open({ A1: '1', A2: '=A1+1' });
  enter(ann, 'A1', '10');
  document.edit(ben, (editor) => editor.insertElements(sheet, 'rows', 0, 2));
  enter(ben, 'A1', 'Ben');
  expect(texts('A1', 'A3', 'A4')).toEqual(['Ben', '10', '11']);
  document.undo(ann);
  expect(texts('A1', 'A3', 'A4')).toEqual(['Ben', '1', '2']);
  enter(ben, 'A3', '7');
  document.redo(ann);
  // Ben has written there since.
  expect(texts('A3')).toEqual(['7']);
  document.undo(ben);
  document.undo(ben);
  document.undo(ben);
  expect(texts('A1', 'A2', 'A3')).toEqual(['1', '2', '']);
});

test('removed columns come back with their cells, sizes and formulas', () => {
  const { document, sheet, texts } = open({ A1: '=B1+C1', B1: '3', C1: '4' });
  document.edit(ann, (editor) => {
    editor.setElements(sheet, 'columns', 'sizes', 1, 1, 3000);
    editor.removeElements(sheet, 'columns', 1, 1);
  });
  expect(texts('A1', 'B1')).toEqual(['#REF!', '4']);
  expect(sheet.properties.columns.count).toBe(16_384);
  document.undo(ann);
  expect(texts('A1', 'B1', 'C1')).toEqual(['7', '3', '4']);
  document.redo(ann);
  document.undo(ann);
  expect(texts('A1')).toEqual(['7']);
});

test('a file is written as it can be read', () => {
  const { document, sheet } = open({ A1: 'Rent', 'B1:C2': '1' });
  document.edit(ann, (editor) => {
    editor.format(sheet, readRange('A1:B1')!, () => ({ bold: true }));
    editor.setElements(sheet, 'rows', 'hidden', 4, 8, true);
    editor.set(sheet, { frozen: { column: 1, row: 1 }, filter: { range: readRange('A1:C9')!, leftOut: {} } });
  });
  expect(new SheetDocument(document.json).json).toBe(document.json);
  expect(JSON.parse(document.json).sheets[0].cells.A1).toEqual({ input: 'Rent', bold: true });
});

test('knows up to where a sheet is in use, whatever comes and goes', () => {
  const { document, sheet, enter } = open({ A1: '1', C2: '2' });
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
  const { document, sheet, enter, texts } = open({ A2: '=A1*10000' });
  enter(ann, 'A1', '2026-12-25');
  document.edit(ann, (editor) => editor.format(sheet, readRange('A2')!, () => ({ number: 'date' })));
  expect(texts('A1', 'A2')).toEqual(['2026-12-25', '463810000']);
});
