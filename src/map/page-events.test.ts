/*
 * Sends made-up browser events to the map's elements and compares what the map fires, in order.
 * `openDocument` builds the map and the `seen` list that grows with each event, and `fire`
 * dispatches synchronously, so an expectation can follow at once. Which buttons are pressed
 * carries over from one `fire` to the next, so the order within a test counts.
 */
import { expect, test, vi } from 'vitest';
import { EventHub } from '../base/event-hub';
import { Drag } from './drag';
import type { MapEvents } from './events';
import { createTestMap } from './test-map';
import { giveLayer } from '../channel/test-layer';

/**
 * A button counts as held by default. After a press, a move with `buttons: 0` is taken for a lost
 * release, so tests pass 0 just where they mean one.
 */
const fire = (target: EventTarget, type: string, more: MouseEventInit = {}) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, ...more }));

/** A map with a document, and a list of what it fires of these events. */
function openDocument(...types: (keyof MapEvents)[]) {
  vi.stubGlobal('Browser', { touch: false });
  const { map } = createTestMap({ permission: 'view' }, { handlers: [{ name: 'dragging', handler: Drag }] });
  map.dragging.disable();
  // Without a layer, `PageEvents.handle` returns before it fires anything.
  giveLayer(map);
  const seen: string[] = [];
  for (const type of types) map.on(type, () => seen.push(type));
  return { map, seen, container: map.getContainer(), pane: map.mapPane };
}

test('a click comes with its place in the container and in the document', () => {
  const { map, container, seen } = openDocument('preclick', 'click');
  const place = vi.fn();
  map.on('click', ({ containerPoint: { x, y }, latlng }) => place(x, y, latlng));
  const { left, top } = container.getBoundingClientRect();
  fire(map.mapPane, 'click', { clientX: left + 30, clientY: top + 20 });
  expect(seen).toEqual(['preclick', 'click']);
  expect(place).toHaveBeenCalledWith(
    30,
    20,
    map.layerPointToLatLng(map.containerPointToLayerPointIgnoreSplits([30, 20])),
  );
});

test('the pointer enters and leaves the map as a whole', () => {
  const { container, pane, seen } = openDocument('mouseover', 'mouseout');
  fire(pane, 'mouseover', { relatedTarget: document.body });
  // The container counts as inside itself, so neither this nor the next event crosses its edge.
  fire(pane, 'mouseout', { relatedTarget: container });
  fire(container, 'mouseover', { relatedTarget: pane });
  expect(seen).toEqual(['mouseover']);
  fire(container, 'mouseout', { relatedTarget: document.body });
  expect(seen).toEqual(['mouseover', 'mouseout']);
});

test('a button that is held is followed out of the map until its release, and no further', () => {
  const { pane, seen } = openDocument('mousemove', 'mouseup');
  fire(document.body, 'mousemove');
  fire(document.body, 'mouseup');
  expect(seen).toEqual([]);
  fire(pane, 'mousedown');
  fire(document.body, 'mousemove');
  fire(document.body, 'mouseup', { buttons: 0 });
  fire(document.body, 'mousemove');
  expect(seen).toEqual(['mousemove', 'mouseup']);
});

test('a release that the browser has kept to itself is made up for at the next move', () => {
  const { pane, seen } = openDocument('mousemove', 'mouseup');
  fire(pane, 'mousedown');
  // The window listens in the capture phase, so the made-up mouseup is handled before this move
  // reaches the container. It also takes the button off the pressed ones, and the second move has
  // nothing to make up for.
  fire(pane, 'mousemove', { buttons: 0 });
  fire(pane, 'mousemove', { buttons: 0 });
  expect(seen).toEqual(['mouseup', 'mousemove', 'mousemove']);
});

test('nobody hears of anything while the UI is blocked, but a release is not lost', () => {
  const { map, pane, seen } = openDocument('mousedown', 'mousemove', 'mouseup');
  const ui = { isUIBlocked: () => true, initializeSidebar() {} };
  fire(pane, 'mousedown');
  map.uiManager = ui as unknown as typeof map.uiManager;
  map.lastActiveTime = 0;
  // `followPress` returns while the UI is blocked and keeps the button as pressed. The container's
  // own listener still notes the activity, but fires nothing.
  fire(pane, 'mouseup', { buttons: 0 });
  expect(map.lastActiveTime).toBeGreaterThan(0);
  ui.isUIBlocked = () => false;
  fire(pane, 'mousemove', { buttons: 0 });
  expect(seen).toEqual(['mousedown', 'mouseup', 'mousemove']);
});

test('a shape hears of what is pressed on it, and the map of moves over it', () => {
  const { map, pane, seen } = openDocument('mousedown', 'mousemove');
  const shape = new EventHub<MapEvents>();
  const onShape = vi.fn();
  shape.on('mousedown', onShape);
  shape.on('mousemove', onShape);
  map.eventTargets.set(pane, shape);
  fire(pane, 'mousedown');
  // Moves go to the map unless the target has `getMarkerPosition`, which this shape lacks.
  fire(pane, 'mousemove');
  expect(onShape).toHaveBeenCalledOnce();
  expect(seen).toEqual(['mousemove']);
});

test('clipboard events have no place, and after the end nothing is heard', () => {
  const { map, pane, seen } = openDocument('click');
  const onCopy = vi.fn();
  map.on('copy', onCopy);
  const originalEvent = new ClipboardEvent('copy');
  // This is no `MouseEvent`, so `originalEvent` is handed on alone, with no points worked out.
  map.handleDOMEvent(originalEvent);
  expect(onCopy).toHaveBeenCalledWith({ originalEvent });
  map.remove();
  fire(pane, 'click');
  expect(seen).toEqual([]);
});
