/*
 * Plays core messages and mouse events to a test document whose text is selected from 100 to 300
 * pixels across, and checks the two handles of that selection. Each test starts from selectText,
 * then looks at where the handles are, whether one sees them, or what the socket and the map's
 * events tell of a drag. A drag is worked off by display frames, so the tests wait for one before
 * they look.
 */
import { expect, test, vi } from 'vitest';
import { openTestDocument } from './test-document';
import '../../page/styles/markers.css';
import '../../page/styles/selection-handles.css';

/**
 * In twips, of which 15 make a CSS pixel here: the line goes from 100 to 120 pixels down.
 */
const caret = 'invalidatecursor: {"viewId":"0","rectangle":"1500, 1500, 15, 300"}';

/** Selected text on one line, from one x in CSS pixels to another. */
const select = (from: number, to: number): string[] => [
  `textselectionstart: ${from * 15}, 1500, 15, 300`,
  `textselectionend: ${to * 15}, 1500, 15, 300`,
  `textselection: ${from * 15}, 1500, ${(to - from) * 15}, 300`,
];

/**
 * Empties the socket once the selection is there, so that a test reads only what its own steps
 * send.
 */
function selectText() {
  const session = openTestDocument();
  session.receive(caret, ...select(100, 300));
  session.socket.take();
  const { start, end } = session.layer.selectionHandles.markers;
  const container = session.map.getContainer();
  const point = (type: string, target: EventTarget, x: number, y: number): void => {
    const { left, top } = container.getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y };
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, button: 0, ...place }));
  };
  // Resolves after the callbacks that were asked for earlier for the same frame.
  const nextFrame = (): Promise<unknown> => new Promise(requestAnimationFrame);
  return { ...session, start, end, point, nextFrame };
}

test('a handle hangs from each end of the selection and goes with it', () => {
  const { map, start, end, receive } = selectText();
  const placeOf = (handle: typeof start) => map.latLngToContainerPoint(handle.getLatLng());
  // The end handle hangs from the right side of its caret, which is 15 twips wide: 4500 + 15 twips
  // are 301 pixels.
  expect([placeOf(start), placeOf(end)]).toEqual([
    { x: 100, y: 120 },
    { x: 301, y: 120 },
  ]);
  receive('textselection: EMPTY');
  expect([start.getMap(), end.getMap()]).toEqual([undefined, undefined]);
});

test('with a mouse one sees a handle when one comes to its end of the text, and not from the line below', () => {
  const { map, start, end, point } = selectText();
  const seenAt = (x: number, y: number): boolean[] => {
    point('mousemove', map.getContainer(), x, y);
    return [start, end].map(({ element }) => getComputedStyle(element).visibility === 'visible');
  };
  expect(seenAt(310, 130)).toEqual([false, false]);
  expect(seenAt(298, 110)).toEqual([false, true]);
  // It waits for the pointer that comes for it.
  expect(seenAt(310, 130)).toEqual([false, true]);
  expect(seenAt(200, 110)).toEqual([false, false]);
  // seenAt sends mouse events but no pointer events, so the finger stays the last pointer that the
  // handles know of.
  const finger = new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true });
  map.getContainer().dispatchEvent(finger);
  expect(seenAt(200, 110)).toEqual([true, true]);
});

test('a handle that is dragged past the other one swaps looks with it, and stays what it is', async () => {
  const { socket, start, end, receive, point, nextFrame } = selectText();
  point('mousedown', start.element, 94, 130);
  point('mousemove', document, 97, 130);
  point('mousemove', document, 397, 130);
  await nextFrame();
  // The pointer took the handle 6 pixels left of its place, so 397 means 403, or 6045 twips. Of
  // the 120 pixels down, 10 come off to mean the line above: 110, or 1650 twips.
  expect(socket.take()).toEqual(['selecttext type=start x=6045 y=1650']);
  receive(...select(300, 400));
  // The dragged start is at 403, 3 pixels from the new last caret and 103 from the first, so
  // update() takes the two as swapped.
  expect(start.element.className).toContain('handle-end');
  expect(end.element.className).toContain('handle-start');

  point('mousemove', document, 447, 130);
  // No display frame has shown the last move.
  point('mouseup', document, 447, 130);
  // One is for the move that was still waiting, one for the end of the drag: 447 + 6 pixels are
  // 6795 twips.
  expect(socket.take().filter((message) => message.startsWith('selecttext'))).toEqual([
    'selecttext type=start x=6795 y=1650',
    'selecttext type=start x=6795 y=1650',
  ]);
  expect([start.isDragged, globalThis.IgnorePanning]).toEqual([false, false]);
});

test('the handle of a heading means the line above it, also among the smaller ones below', async () => {
  const { socket, end, receive, point, nextFrame } = selectText();
  receive('textselectionend: 4500, 900, 15, 900', 'textselection: 1500, 900, 3000, 900');
  // By then, the new page has its size.
  await nextFrame();
  point('mousedown', end.element, 305, 130);
  // To the bottom of a line that is 15 pixels high.
  point('mousemove', document, 305, 145);
  await nextFrame();
  // The handle went from 120 to 135 pixels down, and 10 off give 125, or 1875 twips. Half of the
  // heading's 60 pixels would give 105, which is still in the heading.
  expect(socket.take()).toContain('selecttext type=end x=4515 y=1875');
});

test('the document scrolls under a dragged handle, which stays under the pointer', async () => {
  const { map, start, point, nextFrame } = selectText();
  const scrolling = vi.fn();
  map.on('handleautoscroll', ({ pos }) => scrolling(pos.x, pos.y));
  map.on('scrollvelocity', scrolling);
  point('mousedown', start.element, 95, 130);
  point('mousemove', document, 95, 480);
  await nextFrame();
  expect(scrolling).toHaveBeenLastCalledWith(95, 480);
  const { left, top } = start.element.getBoundingClientRect();
  map.panBy([0, 50]);
  expect(start.element.getBoundingClientRect()).toMatchObject({ left, top });
  point('mousemove', document, 96, 480);
  await nextFrame();
  expect(start.element.getBoundingClientRect()).toMatchObject({ left: left + 1, top });
  point('mouseup', document, 96, 480);
  expect(scrolling).toHaveBeenLastCalledWith({ vx: 0, vy: 0 });
});

test('a selection that goes away during a drag does not come back with its end', async () => {
  const { socket, start, receive, point, nextFrame } = selectText();
  point('mousedown', start.element, 95, 130);
  point('mousemove', document, 200, 130);
  await nextFrame();
  socket.take();
  // Takes the selection away, and isDragged with it, so the mouseup has no end left to tell of.
  receive('cursorvisible: true');
  point('mouseup', document, 200, 130);
  expect(socket.take()).toEqual([]);
  expect(globalThis.IgnorePanning).toBe(false);
});
