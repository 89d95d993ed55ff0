/*
 * Checks that the cells stop short of both scroll bars, with the vertical one on the left in a
 * mirrored sheet, and that a press near its lower end scrolls to the bottom.
 */
import { expect, test } from 'vitest';
import { openTestSheet } from './test-sheet';

test.each([
  ['from left to right', ''],
  ['from right to left', 'rtlparts=0'],
])(
  'in a sheet %s, the scroll bar covers no cell, and a press at its end shows the last row',
  (_way, status) => {
    const { map, layer, receive, receiveGeometry } = openTestSheet(status);
    receiveGeometry();
    receive('cellcursor: 0, 0, 1279, 255, 0, 0');
    const { canvas, right, bottom } = layer.painter.sections;
    const cells = map.getContainer().style;
    const { left, top } = canvas.getBoundingClientRect();
    const header = 49;
    const rail = 17;
    expect([cells.left, cells.width, cells.height].map((side) => Number.parseInt(side, 10))).toEqual([
      status ? rail : header,
      right - header - rail,
      bottom - 20 - rail,
    ]);

    // The press lands 5 pixels inside the edge that has the vertical rail, and 2 pixels above the
    // horizontal rail, so that only the vertical bar gets it.
    const press = { clientX: status ? left + 5 : left + right - 5, clientY: top + bottom - rail - 2 };
    for (const type of ['mouseenter', 'mousemove', 'mousedown', 'mouseup'])
      canvas.dispatchEvent(new MouseEvent(type, { ...press, bubbles: true }));
    const [, end] = app.view.size.pixels;
    expect(map.getPixelBoundsCore().max.y).toBe(end);
  },
);
