/*
 * Tests how the frame of a selected shape is dragged with the mouse, by sending made-up events to
 * nodes in the page. `createGroup` puts a group on a test map and collects the group's events in
 * `seen` and the map's in `onMap`, which the tests compare. Presses go to the frame, while moves
 * and releases go to the document, where the group listens during a drag.
 */
import { expect, test } from 'vitest';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { giveLayer } from '../map/test-layer';
import { createTestMap } from '../map/test-map';
import { SVGGroup } from './svg-group';

/**
 * The events bubble, so a press on the frame reaches the map unless the group stops it.
 */
const fire = (target: EventTarget, type: string, clientX = 0, clientY = 0) =>
  target.dispatchEvent(
    new MouseEvent(type, {
      bubbles: true,
      cancelable: true,
      clientX,
      clientY,
      buttons: type === 'mousemove' ? 1 : 0,
    }),
  );

/** A frame around the document's pixels from 100, 50 to 200, 100. Its events are noted with their pixel. */
function createGroup({ isCaretVisible = false } = {}) {
  const { map } = createTestMap();
  giveLayer(map, { isCursorVisible: () => isCaretVisible });
  const group = new SVGGroup(new LatLngBounds(map.unproject([100, 50]), map.unproject([200, 100])), {
    draggable: true,
  });
  map.addLayer(group);
  const seen: unknown[] = [];
  const note = (name: string) => (event: { pos: { lat: number; lng: number } }) => {
    // Pixels are counted from the top left of the view. Rounding removes what projecting there and
    // back adds.
    const { x, y } = map.project(event.pos).subtract(map._getTopLeftPoint());
    seen.push([name, Math.round(x), Math.round(y)]);
  };
  group.on('graphicmovestart', note('start'));
  group.on('graphicmoveend', note('end'));
  const onMap: string[] = [];
  for (const type of ['mousedown', 'mouseup'] as const) map.on(type, () => onMap.push(type));
  const frame = document.querySelector('.shape-frame')!;
  const { left, top } = map.getContainer().getBoundingClientRect();
  return { map, group, seen, onMap, frame, at: (x: number, y: number) => [left + x, top + y] as const };
}

test('a drag tells where it began and ended, wherever the button is released', () => {
  const { map, group, seen, onMap, frame, at } = createGroup();
  const { x, y } = frame.getBoundingClientRect();
  // This lies outside the frame, but the event is sent straight to the node, so only the distance
  // from here counts.
  fire(frame, 'mousedown', ...at(20, 20));
  fire(document, 'mousemove', ...at(60, 50));
  const moved = frame.getBoundingClientRect();
  expect([moved.x - x, moved.y - y]).toEqual([40, 30]);
  fire(document, 'mouseup', ...at(60, 50));
  // The release ended the listeners, so this move must leave no trace.
  fire(document, 'mousemove', ...at(90, 90));
  expect([seen, onMap]).toEqual([
    [
      ['start', 20, 20],
      ['end', 60, 50],
    ],
    [],
  ]);
  // It stays there until the core has moved the shape.
  expect(map.project(group.getBounds().getNorthWest())).toEqual({ x: 140, y: 80 });
});

test('a click is for the document, and so is every press while the caret stands in the shape', () => {
  const { seen, onMap, frame, at } = createGroup();
  fire(frame, 'mousedown', ...at(20, 20));
  expect(onMap).toEqual([]);
  fire(document, 'mouseup', ...at(20, 20));
  // Even a click fires start and end. Only at the release does the map get the withheld press,
  // followed by the release.
  expect([onMap, seen.length]).toEqual([['mousedown', 'mouseup'], 2]);
  const withCaret = createGroup({ isCaretVisible: true });
  fire(withCaret.frame, 'mousedown');
  expect([withCaret.onMap, withCaret.seen]).toEqual([['mousedown'], []]);
});

test('a shape that changes under the pointer ends the drag', () => {
  const { map, group, seen, frame, at } = createGroup();
  fire(frame, 'mousedown', ...at(20, 20));
  // Removal drops the drag and its listeners, so only the start is ever told.
  map.removeLayer(group);
  fire(document, 'mouseup', ...at(60, 50));
  expect(seen).toHaveLength(1);
});

test('a window that loses the pointer ends the drag where the pointer was last', () => {
  const { seen, frame, at } = createGroup();
  fire(frame, 'mousedown', ...at(20, 20));
  fire(document, 'mousemove', ...at(60, 50));
  // A blur has no position of its own, so the last move supplies it.
  window.dispatchEvent(new Event('blur'));
  expect(seen.at(-1)).toEqual(['end', 60, 50]);
});
