/*
 * Sends copy, cut and paste commands to a test sheet and looks at the inputs, texts and formats
 * that come out, then reads pasted HTML and plain text directly, without a sheet.
 */
import { expect, test } from 'vitest';
import { readPlace } from './model/places';
import { readPastedHtmlCells, readPastedText } from './pasted-cells';
import { pasteContent } from './cell-clipboard';
import { TestSheet } from './test-sheet';

const inputAt = ({ sheet }: TestSheet, name: string): string | undefined =>
  sheet.cellAt(readPlace(name)!)?.input;

test('copied formulas go on from where they are pasted, and fill a larger selection', () => {
  const sheet = new TestSheet({ A1: '1', A2: '2', B1: { input: '=A1*$A$2', bold: true } });
  sheet.select('B1').send('.vyn:Copy').select('B2:C3').send('.vyn:Paste');
  // One copied cell fits four times into B2:C3. C3 is one column and two rows from B1, so A1
  // becomes B3, while $A$2 stays.
  expect(['B2', 'C2', 'B3', 'C3'].map((name) => inputAt(sheet, name))).toEqual([
    '=A2*$A$2',
    '=B2*$A$2',
    '=A3*$A$2',
    '=B3*$A$2',
  ]);
  expect(sheet.sheet.cellAt(readPlace('C3')!)?.format).toEqual({ bold: true });
  sheet.send('.vyn:Undo');
  expect(sheet.texts('B1', 'B2', 'C3')).toEqual(['2', '', '']);
});

test('a whole row that is moved onto another comes there once', () => {
  const sheet = new TestSheet({ A1: 'a', B1: 'b' });
  // Only A1:B1 is in use, so the block is two cells wide. XFD is column 16384, which two divides
  // evenly; counted in full, the selection would be filled with the pair again and again.
  sheet.select('A1:XFD1').send('.vyn:Cut').select('A2:XFD2').send('.vyn:Paste');
  expect(sheet.texts('A1', 'A2', 'B2', 'C2', 'D2')).toEqual(['', 'a', 'b', '', '']);
});

test('cut cells keep their formulas and leave nothing behind', () => {
  const sheet = new TestSheet({ A1: '1', B1: '=A1+1', C1: 'x' });
  sheet.select('B1:C1').send('.vyn:Cut').select('B4').send('.vyn:Paste');
  expect(sheet.texts('B1', 'C1', 'C4')).toEqual(['', '', 'x']);
  expect(inputAt(sheet, 'B4')).toBe('=A1+1');
});

test('other programs get a table and lines with tabs, and give the same', () => {
  const sheet = new TestSheet({ A1: { input: 'a <b>\n"c"', bold: true }, B1: '12.5', A2: '=B1' });
  sheet.select('A1:B2').send('.vyn:Copy');
  const contentOf = (type: string): string =>
    [...sheet.view.clipboard].find(([name]) => name.startsWith(type))![1].toString();
  // A line break or a quote puts the cell in quotes, with its own quotes doubled. A2 gives its
  // result instead of its formula, and the empty B2 still has its tab.
  expect(contentOf('text/plain')).toBe('"a <b>\n""c"""\t12.5\n12.5\t');
  for (const type of ['text/plain', 'text/html']) {
    sheet.select('D5');
    pasteContent(sheet.session, sheet.view, type, Buffer.from(contentOf(type)));
    expect(sheet.texts('D5', 'E5', 'D6', 'E6')).toEqual(['a <b>\n"c"', '12.5', '12.5', '']);
  }
  // HTML is pasted last in the loop, so the bold type comes from there and not from plain text.
  expect(sheet.sheet.cellAt(readPlace('D5')!)?.format).toEqual({ bold: true });
});

test('lines beside a table are cells of their own', () => {
  const html = `<p>Plan</p><table><tr><td>Week<br>one</td><td>x</td></tr>
    <tr><td>a</td><td style="text-align: right"><b>b</b></td></tr></table><p>End</p>`;
  const rows = readPastedHtmlCells(html);
  expect(rows.map((row) => row.map((cell) => cell?.input))).toEqual([
    ['Plan'],
    ['Week\none', 'x'],
    ['a', 'b'],
    ['End'],
  ]);
  expect(rows[2]![1]!.format).toEqual({ bold: true, align: 'right' });
});

test('a quote within a cell is only a quote', () => {
  // A quote opens a quoted cell only as its first letter and when another one closes it, so "open
  // keeps its quote.
  const inputs = readPastedText('5" pipe\t"two\nlines"\r\n"open').map((row) =>
    row.map((cell) => cell!.input),
  );
  expect(inputs).toEqual([['5" pipe', 'two\nlines'], ['"open']]);
});
