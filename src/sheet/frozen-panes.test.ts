/*
 * Sends freeze states and statuses to a test sheet and reads back where its panes split. The cases
 * cover the division of the view, a view that shrinks and grows, sheets that change places, and
 * states that can't be used. Two of them also check that nothing is sent to the core.
 */
import { expect, test, vi } from 'vitest';
import { Bounds, type Point } from '../base/geometry';
import { openTestSheet, statusOf } from './test-sheet';

const freeze = (columns: number, rows: number): string[] => [
  `statechanged: .vyn:FreezePanesColumn=${columns}`,
  `statechanged: .vyn:FreezePanesRow=${rows}`,
];

/** Columns of 85 pixels and rows of 17, in a view that is 900 pixels wide without the headers. */
function openFrozen(columns: number, rows: number) {
  const sheet = openTestSheet();
  sheet.receiveGeometry();
  const send = vi.spyOn(sheet.map, 'sendVynCommand');
  // The geometry has to be there first, as a new state moves the split at once only when the
  // selected sheet's sizes are known.
  sheet.receive(...freeze(columns, rows));
  return { ...sheet, send, panes: sheet.layer.getSplitPanesContext()! };
}

test.each([
  [0, 0, [[300, 200, 600, 400]]],
  [
    0,
    1,
    [
      [300, 0, 600, 17],
      [300, 217, 600, 383],
    ],
  ],
  [
    2,
    1,
    [
      [0, 0, 170, 17],
      [470, 0, 430, 17],
      [0, 217, 170, 383],
      [470, 217, 430, 383],
    ],
  ],
])('%d frozen columns and %d rows divide the view into panes', (columns, rows, areas) => {
  const { panes } = openFrozen(columns, rows);
  const view = new Bounds([300, 200], [900, 600]);
  // Frozen panes start at 0, as they don't scroll. With two columns and one row, the rest starts
  // at 300 + 170 = 470 and 200 + 17 = 217, and keeps 600 - 170 = 430 by 400 - 17 = 383.
  expect(panes.getPxBoundList(view).map((pane) => pane.toRectangle())).toEqual(areas);
  expect(panes.getPanesProperties().at(-1)).toEqual({ xFixed: false, yFixed: false });
});

test('a view without the room for all shows less, leaves the document as it is, and grows again', () => {
  const { map, receive, send, panes } = openFrozen(6, 1);
  const size = map.getSize();
  const getSize = vi.spyOn(map, 'getSize').mockReturnValue(size.divideBy(2));
  map.fire('resize', { oldSize: size, newSize: map.getSize() });
  expect(panes.getSplitPos().x).toBe(3 * 85);
  getSize.mockRestore();
  map.fire('resize', { oldSize: size, newSize: size });
  expect(panes.getSplitPos().x).toBe(6 * 85);
  // Forty columns would take 3400 pixels. The split must still fall between two columns, so 510 or
  // 595 would pass.
  receive(...freeze(40, 1));
  const { x } = panes.getSplitPos();
  expect([x % 85, x <= 630, x > 500]).toEqual([0, true, true]);
  expect(send).not.toHaveBeenCalled();
});

test('each sheet keeps its own, also when the core goes to another one', () => {
  const { layer, receive, receiveGeometry, send } = openFrozen(2, 1);
  receive(statusOf(1));
  expect(layer.getSplitPanesContext()!.getSplitPos()).toMatchObject({ x: 0, y: 0 });
  // One column of this sheet is 200 pixels wide, so the split can't be mistaken for one made with
  // the first sheet's 85.
  receiveGeometry({ columns: { sizes: '3000:1023 ' } });
  receive(...freeze(1, 0));
  expect(layer.getSplitPanesContext()!.getSplitPos()).toMatchObject({ x: 200, y: 0 });
  receive(statusOf(0));
  // Until the first sheet's columns are known again, their old place counts.
  expect(layer.getSplitPanesContext()!.getSplitPos()).toMatchObject({ x: 170, y: 17 });
  expect(send).not.toHaveBeenCalled();
});

test('a sheet keeps its own while others put one before it, and takes them along when it goes', () => {
  const { layer, receive } = openFrozen(2, 1);
  const splitWith = (part: number, names: string[]): Point => {
    const status = statusOf(part).replace('parts=3', `parts=${names.length}`);
    receive([status.split('\n')[0], ...names].join('\n'));
    return layer.getSplitPanesContext()!.getSplitPos();
  };
  expect(splitWith(1, ['New', 'One', 'Two', 'Three'])).toMatchObject({ x: 170, y: 17 });
  // The sheet with the frozen cells is gone and another now has its number, 1. Had the panes
  // stayed under that number, this would be 170 and 17.
  expect(splitWith(1, ['New', 'Two', 'Three'])).toMatchObject({ x: 0, y: 0 });
});

test.each(['', '-1', 'two'])('the state "%s" freezes nothing', (state) => {
  const { receive, panes } = openFrozen(2, 1);
  // Number('') is 0, which would unfreeze the columns, so the empty text is turned away before it
  // is converted. "-1" fails as negative and "two" as NaN.
  receive(`statechanged: .vyn:FreezePanesColumn=${state}`);
  expect(panes.getSplitPos()).toMatchObject({ x: 170, y: 17 });
});
