/*
 * Tests the grids that items of the toolbar open, and the presets of borders behind one of them. A
 * test opens a grid by a click on its item, chooses a cell as a user would, and compares the
 * command that goes out. Stubbed globals are put back after each test.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import { setBorderStyle } from '../../dialogs/border-lines';
import { openTestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

const cell = (selector: string): HTMLElement => document.querySelector<HTMLElement>(selector)!;

interface Line {
  value: { Color: { value: number }; OuterLineWidth: { value: number } };
}

test('a preset of borders becomes lines in a colour', () => {
  const { map, takeCommands } = openTestBars('spreadsheet');
  setBorderStyle(map, 9, '#FF0000');
  // Splits before the brace and keeps it, so that the second piece is JSON.
  const [command, text = ''] = takeCommands()[0]!.split(/ (?=\{)/);
  const { OuterBorder, InnerBorder } = JSON.parse(text) as Record<string, { value: Line[] }>;
  // Takes the first four outer lines and the first two inner ones. A width of 0 is a line that is
  // not drawn: preset 9 has the last two of those four and the first inner one.
  const lines = [...OuterBorder!.value.slice(0, 4), ...InnerBorder!.value.slice(0, 2)];
  expect(command).toBe('vyn .vyn:SetBorderStyle');
  expect(lines.map(({ value }) => value.OuterLineWidth.value)).toEqual([0, 0, 1, 1, 1, 0]);
  expect(new Set(lines.map(({ value }) => value.Color.value))).toEqual(new Set([0xff0000]));
  expect([OuterBorder!.value.length, InnerBorder!.value.length]).toEqual([9, 5]);

  // 13 is no preset and sends nothing, while 0 opens the core's dialog. Two calls thus give one
  // command.
  setBorderStyle(map, 13);
  setBorderStyle(map, 0);
  expect(takeCommands()).toEqual(['vyn .vyn:FormatCellBorders']);
});

test('a table is as large as the area that one points at', async () => {
  const { takeCommands, click } = openTestBars();
  click('inserttable');
  // Row 2 and column 4 light up 2 × 4 = 8 cells. The status and the command both name the columns
  // first.
  const corner = cell('.inserttable-grid .row:nth-child(2) .col:nth-child(4)');
  await userEvent.hover(corner);
  expect(document.querySelectorAll('.bright')).toHaveLength(8);
  expect(cell('#inserttable-status').textContent).toBe('4x2');
  corner.click();
  expect(takeCommands()).toEqual([
    'vyn .vyn:InsertTable {"Columns":{"type":"long","value":4},"Rows":{"type":"long","value":2}}',
  ]);
  expect(document.querySelector('.overlay-panel')).toBeNull();
});

// The names of icon sets count from 1 and the core's numbers from 0, so "Icon set 9" sends 8.
test.each([
  ['insertshapes', 'text', 'Rounded rectangle', 'vyn .vyn:BasicShapes.round-rectangle'],
  ['insertconnectors', 'drawing', 'Curved connector', 'vyn .vyn:ConnectorCurve'],
  ['setborderstyle', 'spreadsheet', 'More...', 'vyn .vyn:FormatCellBorders'],
  [
    ...(['conditionalformaticonset', 'spreadsheet', 'Icon set 9'] as const),
    'vyn .vyn:IconSetFormatDialog {"IconSet":{"type":"short","value":8}}',
  ],
] as const)('%s in a %s offers "%s"', (id, docType, name, expected) => {
  const { takeCommands, click } = openTestBars(docType);
  click(id);
  // Drops whatever opening the grid has sent, so that only the choice is compared.
  takeCommands();
  cell(`.overlay-panel [aria-label="${name}"]`).click();
  expect(takeCommands()).toEqual([expected]);
});
