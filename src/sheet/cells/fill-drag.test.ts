import { expect, test } from 'vitest';
import { openTestSheet } from '../test-sheet';

test('the second press of a double click at the corner is no click of its own', () => {
  const { layer, socket, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const clicks = [1, 2].map((detail) => {
    const press = new MouseEvent('mousedown', { detail });
    layer.cells.autoFill!.onMouseDown([1, 1], press);
    layer.cells.autoFill!.onMouseUp([1, 1], press);
    return socket.take().filter((message) => message.startsWith('mouse')).length;
  });
  expect(clicks).toEqual([2, 0]);
});
