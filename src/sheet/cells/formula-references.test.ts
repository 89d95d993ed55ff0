/*
 * Feeds reference marks to a test sheet as the core would, then checks which outlines reach the
 * canvas and which range a dragged handle sends back. Columns are 1280 twips or 85 pixels wide
 * here, rows 256 twips or 17 pixels high.
 */
import { expect, test, vi } from 'vitest';
import { openTestSheet, statusOf } from '../test-sheet';

const cells = (rectangle: string, part = '0') => ({ rectangle, color: 'ff0000', part });

test('the cells of a formula are marked once, each on its sheet', () => {
  const { layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const add = vi.spyOn(layer.canvasOverlay, 'initPath');
  const marks = [
    cells('0, 0, 1279, 255'),
    cells('0, 0, 1279, 255'),
    cells('1280, 0, 1279, 255', '1'),
    cells(''),
  ];
  receive(`referencemarks: ${JSON.stringify({ marks })}`);
  // Of the four marks, one is drawn: the second has the same bounds as the first, the third is on
  // sheet 1, and the last has no cells.
  expect(add.mock.calls.map(([mark]) => mark.getBounds().toRectangle())).toEqual([[0, 0, 85, 17]]);
  add.mockClear();
  const remove = vi.spyOn(layer.canvasOverlay, 'removePath');
  receive('referenceclear:');
  expect(remove).toHaveBeenCalledOnce();
  receive(statusOf(1));
  // Clearing takes the outline off the canvas but keeps the list of marks, so the one of sheet 1
  // appears without another message.
  layer.cells.references.update();
  expect(add.mock.calls.map(([mark]) => mark.getBounds().toRectangle())).toEqual([[85, 0, 85, 17]]);
});

test('on a tablet, a dragged corner changes only its own end of the range', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  // This has to precede the marks, since update() places handles only where isDesktop() is false.
  vi.stubGlobal('mode', { ...mode, isDesktop: () => false });
  receive(`referencemarks: ${JSON.stringify({ marks: [cells('1280, 256, 2559, 511')] })}`);
  const send = vi.spyOn(map, 'sendVynCommand').mockReturnValue(true);
  const { start, end } = layer.cells.references;
  expect([start.getMap(), end.getMap()]).toEqual([map, map]);
  end.fire('dragstart', {} as never);
  // Into the middle of the fifth column and the sixth row, half a handle further than the cell's corner.
  end.setLatLng(map.unproject([4 * 85 + 40, 5 * 17 + 12]));
  end.fire('drag', {} as never);
  // The end is at (380, 97); less the reach of (8, 5) that is (372, 92), in column 4 and row 5,
  // counted from 0. The start rests at (85, 17) and is read one pixel further inward, which keeps
  // it in cell (1, 1).
  expect(send).toHaveBeenCalledExactlyOnceWith(
    '.vyn:CurrentFormulaRange?StartCol=1&StartRow=1&EndCol=4&EndRow=5&Table=0',
  );
  end.fire('dragend', {} as never);
  vi.unstubAllGlobals();
});
