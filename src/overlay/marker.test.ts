/*
 * Drives a marker on a test map with synthetic mouse events and checks which events it fires,
 * where its element stands on screen and which place in the document it holds. Presses go to the
 * marker's element, moves and releases to the document. Each test builds its own map and marker.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import { giveLayer } from '../channel/test-layer';
import { Marker } from './marker';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
const fire = (target: EventTarget, type: string, clientX: number, clientY: number) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY }));

beforeEach(() => void vi.stubGlobal('Browser', { touch: false }));

/** A marker at 100, 50 in the document, and the names of its events. */
function createMarker() {
  const { map } = createTestMap();
  giveLayer(map);
  const marker = new Marker(map.unproject([100, 50]), { className: 'handle', draggable: true });
  map.addLayer(marker);
  const seen: string[] = [];
  for (const type of ['dragstart', 'drag', 'dragend', 'up'] as const) marker.on(type, () => seen.push(type));
  const { x, y } = marker.element.getBoundingClientRect();
  // The first x and y are read once, so this gives the shift in CSS pixels since creation.
  const place = () => {
    const now = marker.element.getBoundingClientRect();
    return [now.x - x, now.y - y];
  };
  return { map, marker, seen, place, documentPixel: () => map.project(marker.getLatLng()) };
}

test('a drag takes the marker to another place in the document', async () => {
  const { marker, seen, place, documentPixel } = createMarker();
  const drag = vi.fn();
  marker.on('drag', ({ latlng }) => drag(latlng));
  fire(marker.element, 'mousedown', 10, 10);
  fire(document, 'mousemove', 11, 10);
  await nextFrame();
  fire(document, 'mousemove', 31, 20);
  await nextFrame();
  fire(document, 'mouseup', 31, 20);
  expect(seen.join(' ')).toBe('dragstart drag drag dragend');
  // The last move ends 20 to the right of the press and 10 below it, which takes the marker from
  // 100, 50 to 120, 60 in the document.
  expect([place(), documentPixel()]).toEqual([[20, 10], { x: 120, y: 60 }]);
  expect(drag).toHaveBeenLastCalledWith(marker.getLatLng());
});

test('a press without a move is no drag, and a marker may be kept on its line', async () => {
  const { marker, seen, place } = createMarker();
  fire(marker.element, 'mousedown', 10, 10);
  fire(document, 'mouseup', 10, 10);
  expect(seen).toEqual(['up']);
  marker.dragging!.freezeY(true);
  fire(marker.element, 'mousedown', 10, 10);
  fire(document, 'mousemove', 11, 10);
  fire(document, 'mousemove', 31, 40);
  await nextFrame();
  fire(document, 'mouseup', 31, 40);
  expect(place()).toEqual([20, 0]);
});

test('who was told of a drag hears of its end also when the marker is taken away', () => {
  const { map, marker, seen } = createMarker();
  fire(marker.element, 'mousedown', 10, 10);
  fire(document, 'mousemove', 15, 12);
  // No button is released here: onRemove disables the drag while its listeners are still attached,
  // and that order lets dragend out.
  map.removeLayer(marker);
  expect(seen.at(-1)).toBe('dragend');
  // The element outlives its removal and still takes events, so a listener left on it would set
  // IgnorePanning to true again.
  fire(marker.element, 'mousedown', 10, 10);
  expect(globalThis.IgnorePanning).toBe(false);
});

test('a marker keeps its place in the document when the view is set anew, and hears of clicks', () => {
  const { map, marker, place } = createMarker();
  const onClick = vi.fn();
  marker.on('click', onClick);
  map.setView(map.getCenter(), 14);
  const { x, y } = map.latLngToContainerPoint(marker.getLatLng());
  const container = map.getContainer().getBoundingClientRect();
  const icon = marker.element.getBoundingClientRect();
  expect([icon.x - container.x, icon.y - container.y]).toEqual([x, y]);
  // The view must really have moved the marker, or the comparison above could hold without a new
  // placement.
  expect(place()).not.toEqual([0, 0]);
  marker.element.click();
  expect(onClick).toHaveBeenCalledOnce();
});
