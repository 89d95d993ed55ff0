/*
 * Sends formatting commands to a `TestSheet` and compares the formats, row heights and status
 * messages that come of them. The table covers single cells, with one command and the format
 * before and after it in each line. The tests below it cover what needs more than one cell: whole
 * columns, borders between neighbours, row heights and the numbers in the status bar.
 */
import { expect, test } from 'vitest';
import type { CellFormat } from '../model/cell';
import { TestSheet } from '../test-sheet';

function formatsOf(sheet: TestSheet, ...names: string[]): (CellFormat | undefined)[] {
  // The way through JSON drops keys that are undefined, so a cleared look equals one that was
  // never set. A cell that does not exist counts as having no format.
  return names.map((name) => JSON.parse(JSON.stringify(sheet.sheet.cellAt(sheet.at(name))?.format ?? {})));
}

// The cell holds 1.5, which matters for `NumberFormatIncDecimals`: one decimal is visible, so the
// next step is 2. Sending percent to a cell that is percent already switches it off, and a colour
// of -1 takes the fill away.
test.each<[string, CellFormat, CellFormat]>([
  ['.vyn:Bold', {}, { bold: true }],
  ['.vyn:Bold', { bold: true, italic: true }, { italic: true }],
  ['.vyn:FontHeight {"FontHeight.Height":{"type":"float","value":"14,5"}}', {}, { size: 14.5 }],
  ['.vyn:BackgroundColor {"BackgroundColor":{"type":"long","value":255}}', {}, { fill: '#0000ff' }],
  ['.vyn:BackgroundColor {"BackgroundColor":{"type":"long","value":-1}}', { fill: '#0000ff' }, {}],
  ['.vyn:BackgroundColor?Color:string=0000FF', {}, { fill: '#0000ff' }],
  ['.vyn:StyleApply?Style:string=Heading 2&FamilyName:string=CellStyles', {}, { bold: true, size: 12 }],
  ['.vyn:Color {"Color":{"type":"string","value":"FF0000"}}', {}, { color: '#ff0000' }],
  ['.vyn:AlignBlock', { align: 'left' }, { align: 'justify' }],
  ['.vyn:NumberFormatPercent', { number: 'currency', thousands: true }, { number: 'percent', decimals: 0 }],
  ['.vyn:NumberFormatPercent', { number: 'percent', decimals: 1 }, {}],
  ['.vyn:NumberFormatIncDecimals', {}, { number: 'number', decimals: 2 }],
  ['.vyn:ResetAttributes', { bold: true, number: 'date', borderTop: '#000000' }, {}],
])('%s on %j', (command, before, after) => {
  const sheet = new TestSheet({ A1: { input: '1.5', ...before } }).select('A1').send(command);
  expect(formatsOf(sheet, 'A1')).toEqual([after]);
});

test('a whole column is formatted, also where nothing is written yet', () => {
  const sheet = new TestSheet({ A1: 'a' }).send('.vyn:SelectColumn {"Col":{"type":"long","value":0}}');
  // A40 was never written, so its state can only come from the format of the column.
  sheet.send('.vyn:Bold').select('A40');
  expect(sheet.stateOf('Bold')).toBe(true);
  expect(sheet.select('B40').stateOf('Bold')).toBe(false);
});

test('borders go around and into a range', () => {
  const line = (width: number) => ({
    value: { Color: { type: 'color', value: 0xff0000 }, OuterLineWidth: { type: 'short', value: width } },
  });
  // The first four widths are for the outer border and the last two for the inner one. The line
  // between B2 and C2 is expected in both cells, as the right border of one and the left border of
  // the other.
  const set = (...widths: number[]): string => {
    const lines = widths.map(line);
    const borders = { OuterBorder: { value: lines.slice(0, 4) }, InnerBorder: { value: lines.slice(4) } };
    return `.vyn:SetBorderStyle ${JSON.stringify(borders)}`;
  };
  const red = '#ff0000';
  const sheet = new TestSheet().select('B2:C2').send(set(1, 1, 1, 1, 0, 1));
  expect(formatsOf(sheet, 'B2', 'C2')).toEqual([
    { borderLeft: red, borderRight: red, borderTop: red, borderBottom: red },
    { borderLeft: red, borderRight: red, borderTop: red, borderBottom: red },
  ]);
});

test('a row grows with its letters, unless somebody has set its height', () => {
  // The key 2 is the second row. Its 300 twips are not the height its text needs, which marks it
  // as set by somebody.
  const sheet = new TestSheet({ A1: 'a', A2: 'b' }, { rows: { sizes: { 2: 300 } } }).select('A1:A2');
  const size = (points: number): string => `.vyn:FontHeight {"FontHeight.Height":{"value":"${points}"}}`;
  const heights = (): number[] => [0, 1].map((row) => sheet.sheet.properties.rows.layoutAt().sizeOf(row));
  sheet.send(size(30));
  expect(heights()).toEqual([728, 300]);
  sheet.send(size(10));
  // The first row shrinks again because 728 was exactly what its text needed before.
  expect(heights()).toEqual([256, 300]);
  sheet.send('.vyn:Undo');
  // A single undo brings back the letters and the height together.
  expect(heights()).toEqual([728, 300]);
});

test('the status bar tells of the numbers that one can see, once each', async () => {
  const sheet = new TestSheet({ A1: { input: '2', number: 'currency' }, A2: '4', A3: '100', A4: 'x' });
  const told = async (): Promise<string | undefined> => {
    // Lets one turn of the event loop pass, so that messages put off until then are in `told`.
    await new Promise((resolve) => setImmediate(resolve));
    return sheet.told.findLast((message) => message.includes('StateTableCell='))?.split('=')[1];
  };
  // The ranges overlap in A1:A2, and row 3 is hidden. The sum is therefore 2 + 4 = 6, without the
  // 100 and with nothing counted twice.
  sheet.select('A3').send('.vyn:HideRow').select('A1:A4', 'A1:B2');
  expect(await told()).toBe('Average: €3.00; Sum: €6.00');
  sheet.send('.vyn:StatusBarFunc {"StatusBarFunc":{"type":"unsigned short","value":8204}}');
  // `CountA` takes A1, A2 and A4, and `Count` just the two numbers. The selection count adds up
  // both ranges, 4 + 4.
  expect(await told()).toBe('CountA: 3; Count: 2; Selection count: 8');
});
