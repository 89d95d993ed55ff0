/*
 * Feeds synthetic mouse events to a `Draggable` and checks where the element ends up and which
 * events fire, in order. The press goes to the element, but moves and releases go to `document`,
 * where the helper listens from press to release. Moves reach the element only in an animation
 * frame, so a test that never awaits `nextFrame` sees neither `predrag` nor `drag`.
 */
import { expect, test, vi } from 'vitest';
import { getPosition } from '../base/element-position';
import { Draggable } from './draggable';

const fire = (target: EventTarget, type: string, clientX = 0, clientY = 0, more: MouseEventInit = {}) =>
  target.dispatchEvent(
    new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY, buttons: 1, ...more }),
  );
/**
 * Frame callbacks run in the order of their request, so a position update requested earlier is
 * done when this resolves.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** An element that can be dragged, and the names of the events that its helper fires. */
function createDraggable({ hasTouch = false, isManual = false } = {}) {
  // `enable` reads `Browser.touch`, as does the drag threshold later, so the stub must come first.
  vi.stubGlobal('Browser', { touch: hasTouch });
  const element = document.createElement('div');
  document.body.replaceChildren(element);
  const draggable = new Draggable(element);
  // Has to precede `enable`, which adds no listeners when this is set.
  draggable.manualDrag = isManual;
  const seen: string[] = [];
  for (const type of ['down', 'dragstart', 'predrag', 'drag', 'dragend', 'up'] as const)
    draggable.on(type, () => seen.push(type));
  draggable.enable();
  return { element, draggable, seen, position: () => [getPosition(element).x, getPosition(element).y] };
}

test('a drag moves the element once for each display frame, and tells of each step', async () => {
  const { element, draggable, seen, position } = createDraggable();
  const distance = vi.fn();
  draggable.on('dragend', (event) => distance(event.distance));
  fire(element, 'mousedown', 10, 10);
  fire(document, 'mousemove', 11, 10);
  fire(document, 'mousemove', 14, 14);
  await nextFrame();
  // The first move, by (1, 0), only starts the drag and is taken off the start: (-1, 0) + (4, 4) =
  // (3, 4).
  expect(position()).toEqual([3, 4]);
  // A move that no frame has shown stays undone.
  fire(document, 'mousemove', 99, 99);
  fire(document, 'mouseup', 99, 99);
  await nextFrame();
  fire(document, 'mousemove', 50, 50);
  expect(position()).toEqual([3, 4]);
  expect(seen).toEqual(['down', 'dragstart', 'predrag', 'drag', 'dragend']);
  expect(distance).toHaveBeenCalledOnce();
  expect([draggable.moved, document.body.className]).toEqual([true, '']);
});

// On touch the threshold is the sum of both axes: 1 + 1 stays below 3, 1 + 2 reaches it.
test.each([
  ['a press without a move', {}, {}, [0, 0], 'down up'],
  ['the right button', {}, { button: 2 }, [9, 0], ''],
  ['a press with Shift', {}, { shiftKey: true }, [9, 0], ''],
  ['one pixel with a mouse', {}, {}, [1, 0], 'down dragstart dragend'],
  ['two pixels on a touch screen', { hasTouch: true }, {}, [1, 1], 'down up'],
  ['three pixels on a touch screen', { hasTouch: true }, {}, [1, 2], 'down dragstart dragend'],
  ['a drag that nobody drives by hand', { isManual: true }, {}, [9, 0], ''],
] as const)('%s', (_name, setup, press, [x, y], expected) => {
  const { element, seen } = createDraggable(setup);
  fire(element, 'mousedown', 0, 0, press);
  fire(document, 'mousemove', x, y);
  fire(document, 'mouseup', x, y);
  expect(seen.join(' ')).toBe(expected);
});

test('a frozen axis keeps its place', async () => {
  const { element, draggable, position } = createDraggable();
  draggable.freezeX(true);
  fire(element, 'mousedown');
  fire(document, 'mousemove', 1, 1);
  fire(document, 'mousemove', 9, 9);
  await nextFrame();
  // Down, the first pixel is lost to the start: 9 - 1 = 8.
  expect(position()).toEqual([0, 8]);
});

test('a drag has one end, also when other buttons are pressed meanwhile or the helper is switched off', () => {
  const { element, draggable, seen } = createDraggable();
  fire(element, 'mousedown');
  fire(document, 'mousemove', 5, 5);
  // Ignored for its button, and as a drag is under way, `moved` survives; otherwise the end would
  // be told as `up`.
  fire(element, 'mousedown', 5, 5, { button: 2, buttons: 3 });
  fire(document, 'mousemove', 6, 6);
  // Fires `dragend` itself and drops the listeners on `document`, so the release below adds
  // nothing.
  draggable.disable();
  fire(document, 'mouseup', 6, 6);
  expect(seen).toEqual(['down', 'dragstart', 'dragend']);
});
