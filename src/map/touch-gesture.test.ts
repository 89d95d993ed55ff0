/*
 * Plays finger gestures into the touch handler and checks what reaches the core, a selected shape
 * or the map pane. openDocument sets up a map with the dragging and touch handlers and a layer
 * that writes mouse and key messages as text into told, then hands out helpers that fire the
 * gestures. Their order matters: an 'input' with isFirst puts the finger down, 'panstart' and
 * 'panmove' follow, 'panend' lifts it, and a 'swipe' after that is a throw.
 */
import { expect, test, vi } from 'vitest';
import { Point, type LatLng } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { Gesture } from '../kit/gestures';
import { Drag } from './drag';
import { createTestMap } from './test-map';
import { TouchGesture } from './touch-gesture';
import { fakeFrame } from '../channel/test-frame';
import { giveLayer, sheetsWithCursor, type LayerMembers } from '../channel/test-layer';

type Place = [x: number, y: number];

interface Start {
  permission?: 'edit' | 'view';
  /** What the document is and what is selected in it. */
  layer?: LayerMembers;
  /** Also after all that was done before. */
  isCellKnown?: boolean;
}

/** A map for fingers. One map unit is one twip and one pixel, from the map's corner on. */
function openDocument({ permission = 'edit', layer = {}, isCellKnown = true }: Start = {}) {
  // Must come before createTestMap, which puts in an empty Browser only if there is none yet.
  vi.stubGlobal('Browser', { touch: true });
  Object.assign(app, { file: { size: { pixels: [3000, 3000] } } });
  const { map } = createTestMap(
    {
      permission,
      zoom: 0,
      minZoom: 0,
      maxBounds: new LatLngBounds({ lat: 0, lng: 0 }, { lat: -3000, lng: 3000 }),
    },
    {
      handlers: [
        { name: 'dragging', handler: Drag },
        { name: 'touchGesture', handler: TouchGesture },
      ],
    },
  );
  // Replaces the socket's real Delivery, so that the test alone decides whether the current cell
  // counts as known.
  Object.assign(app.socket!, { delivery: { isCellKnown } });
  const told: string[] = [];
  giveLayer(map, {
    // Latitude falls towards the bottom while twips grow, hence the sign: lat -250, lng 450
    // becomes the point 450,250.
    latLngToTwips: ({ lat, lng }: LatLng) => new Point(lng, -lat)._round(),
    inputForwarding: {
      // The defaults write out what a caller leaves away, so a press at 10,20 without click
      // details reads "buttondown 10,20,1,1,0".
      postMouse: (type, { x, y }, { count = 1, buttons = 1, modifier = 0 } = {}) =>
        void told.push(`${type} ${[x, y, count, buttons, modifier].join()}`),
      postKey: (type, _character, key) => void told.push(`key ${type} ${key}`),
    },
    ...layer,
  });
  // The map is 900 by 500 pixels. Centred on half of each, its corner shows the document's corner,
  // and a touch at 10,20 is at 10,20 in the document.
  map.setView({ lat: -250, lng: 450 }, 0);
  map.setPermission(permission);
  map.canAcceptKeyboardInput = () => false;
  // Set up last, so that it records no focus call from opening the document.
  const focus = vi.spyOn(map, 'focus');

  const { left, top } = map.getContainer().getBoundingClientRect();
  const touch = (
    type: Parameters<TouchGesture['gestures']['fire']>[0],
    x: number,
    y: number,
    more?: Partial<Gesture>,
  ) => {
    // Pointer events count from the window's corner and the gesture's center from the map's, so
    // only the former gets the offset. The pointer has one type throughout; the name of the
    // gesture tells the phase.
    const pointer = new PointerEvent('pointermove', { clientX: left + x, clientY: top + y });
    const gesture = {
      pointer,
      srcEvent: pointer,
      target: null,
      tapCount: 1,
      isFirst: false,
      velocityX: 0,
      velocityY: 0,
    };
    map.touchGesture!.gestures.fire(type, { ...gesture, center: { x, y }, scale: 1, ...more });
  };
  // The first move serves for 'panstart' and again for 'panmove', and the last one also for
  // 'panend'. Two moves thus give two 'panmove' events.
  const pan = (down: Place, ...moves: [Place, ...Place[]]): void => {
    touch('input', ...down, { isFirst: true });
    touch('panstart', ...moves[0]);
    for (const place of moves) touch('panmove', ...place);
    touch('panend', ...moves.at(-1)!);
  };
  /** From the middle of the map. */
  const throwIt = (velocityY: number): void => {
    // There is no 'panmove', so the finger adds no way of its own, and what the document travels
    // is the glide's doing.
    touch('input', 200, 300, { isFirst: true });
    for (const type of ['panstart', 'panend', 'swipe'] as const)
      touch(type, 200, 300, { velocityX: 0, velocityY });
  };
  return { map, told, touch, pan, throwIt, focus };
}

/**
 * Takes y downwards as in the view, so the top edge is at latitude -y and the bottom edge at -y -
 * height.
 */
const area = (x: number, y: number, width: number, height: number): LatLngBounds =>
  new LatLngBounds({ lat: -y, lng: x }, { lat: -y - height, lng: x + width });
/**
 * The cell cursor covers x 100 to 150 and y 100 to 120, so 110,110 is on it and 10,20 is not.
 */
const cell = {
  docType: 'spreadsheet',
  sheets: sheetsWithCursor({ bounds: area(100, 100, 50, 20) }),
} as const;

// A tap becomes a press and a release at its place. On the current cell, a key message takes their
// place if the cell is known and may be edited. If it isn't known, the click goes first and the
// key follows; if it may only be read, there is just the click.
test.each<[what: string, start: Start, place: Place, told: string[], hasKeyboard: boolean]>([
  ['text', {}, [10, 20], ['buttondown 10,20,1,1,0', 'buttonup 10,20,1,1,0'], true],
  ['the current cell', { layer: cell }, [110, 110], ['key input 769'], true],
  ['another cell', { layer: cell }, [10, 20], ['buttondown 10,20,1,1,0', 'buttonup 10,20,1,1,0'], false],
  [
    'what was the current cell before another tap that the core has yet to hear of',
    { layer: cell, isCellKnown: false },
    [110, 110],
    ['buttondown 110,110,1,1,0', 'buttonup 110,110,1,1,0', 'key input 769'],
    true,
  ],
  [
    'the current cell of a sheet that may only be read',
    { layer: cell, permission: 'view' },
    [110, 110],
    ['buttondown 110,110,1,1,0', 'buttonup 110,110,1,1,0'],
    true,
  ],
  [
    'a slide',
    { layer: { docType: 'presentation' } },
    [10, 20],
    ['buttondown 10,20,1,1,0', 'buttonup 10,20,1,1,0'],
    false,
  ],
])('a tap on %s', (_what, start, place, expected, hasKeyboard) => {
  const { told, touch, focus } = openDocument(start);
  touch('tap', ...place);
  expect(told).toEqual(expected);
  expect(focus).toHaveBeenCalledWith(hasKeyboard);
});

test('a tap on the marker of a cell opens its list and tells the core of no click', () => {
  const { map, told, touch } = openDocument({ layer: cell });
  const marker = document.createElement('div');
  marker.className = 'spreadsheet-drop-down-marker';
  const open = vi.fn();
  map.on('dropdownmarkertapped', open);
  // The target makes this a tap on the marker, not the place, which is a corner of the current
  // cell.
  touch('tap', 150, 100, { target: marker });
  expect(open).toHaveBeenCalledOnce();
  expect(told).toEqual([]);
});

test('what a finger drags depends on what it was put on', () => {
  const heard: string[] = [];
  const handle = {
    listens: () => true,
    fire: (type: string) => heard.push(`handle ${type}`),
  };
  const shape = {
    canBeDragged: true,
    getBounds: () => area(0, 0, 300, 300),
    handles: { handleAt: ({ x }: Point) => (x < 10 ? handle : undefined) },
    onDragStart: () => heard.push('shape start'),
    onDrag: () => heard.push('shape move'),
    onDragEnd: () => heard.push('shape end'),
  };
  const selected = { graphicSelection: { marker: shape, isAny: true } } as unknown as LayerMembers;
  // The cell cursor lies within the shape's 300 by 300 pixels, so a finger at 110,110 is over
  // both.
  const { map, told, pan, touch } = openDocument({ layer: { ...selected, ...cell } });
  for (const type of ['mousemove', 'mouseup'] as const) map.on(type, () => heard.push(`map ${type}`));

  pan([5, 5], [5, 20], [5, 40]);
  // Only the press is fired at the handle. Moves and the release go to the map, so they arrive
  // even when the finger has left the handle. Here and below, splice(0) clears the list for the
  // next step.
  expect(heard.splice(0)).toEqual(['handle mousedown', 'map mousemove', 'map mousemove', 'map mouseup']);
  pan([50, 50], [50, 70]);
  expect(heard.splice(0)).toEqual(['shape start', 'shape move', 'shape end']);

  // The core tells of it anew before the finger moves.
  touch('input', 50, 50, { isFirst: true });
  const onDragStart = (): void => void heard.push('new shape start');
  // The marker is swapped between 'input' and 'panstart', and the new one must hear the start. So
  // the shape has to be looked up when the drag begins, not kept from the first touch.
  Object.assign(map.docLayer!.graphicSelection, { marker: { ...shape, onDragStart } });
  touch('panstart', 50, 70);
  touch('panend', 50, 70);
  expect(heard.splice(0)).toEqual(['new shape start', 'shape end']);
  Object.assign(map.docLayer!.graphicSelection, { marker: shape });

  // One that stays where it is doesn't keep the document from moving, not even over the cell cursor.
  shape.canBeDragged = false;
  const scrolled = vi.fn();
  map.on('dragstart', scrolled);
  pan([110, 110], [110, 100], [110, 80]);
  // One list for three checks: [1] means that the document was dragged once and that neither the
  // shape nor the core heard anything.
  expect([scrolled.mock.calls.length, ...heard.splice(0), ...told]).toEqual([1]);
  // Nor does one that is larger than the view.
  shape.canBeDragged = true;
  shape.getBounds = () => area(-5000, -5000, 10000, 10000);
  pan([110, 110], [110, 100], [110, 80]);
  expect([scrolled.mock.calls.length, ...heard.splice(0), ...told]).toEqual([2]);
  // The two pans have moved the document, and the places below are right only from its corner on.
  map.setView({ lat: -250, lng: 450 }, 0);

  // The shape still fills the view, but a selected table is checked before that, so the drag goes
  // to the core instead of moving the document.
  Object.assign(map.docLayer!.tableSelection, { isAny: true });
  pan([50, 50], [50, 70]);
  expect(told.splice(0)).toEqual(['buttondown 50,50,1,1,0', 'move 50,70,1,1,0', 'buttonup 50,70,1,1,0']);

  // The finger has left the cell by the time that its drag begins, but it was meant.
  Object.assign(map.docLayer!.graphicSelection, { isAny: false });
  pan([110, 110], [110, 126], [110, 200]);
  expect(told).toEqual([
    'buttondown 110,110,1,1,0',
    'move 110,126,1,1,0',
    'move 110,200,1,1,0',
    'buttonup 110,200,1,1,0',
  ]);
  expect(heard).toEqual([]);
});

test('while a handle is dragged or the UI is blocked, fingers do not move the document', async () => {
  const { map, pan, told, touch } = openDocument();
  const moved = vi.fn();
  map.on('dragstart', moved);
  globalThis.IgnorePanning = true;
  pan([200, 300], [200, 280], [200, 200]);
  // The test never sets IgnorePanning back itself. Lifting the finger has to end that state, or
  // the last pan would not move the document.
  document.dispatchEvent(new Event('touchend'));
  map.uiManager = fakeFrame({ isUIBlocked: () => true });
  pan([200, 300], [200, 280], [200, 200]);
  touch('tap', 10, 10);
  expect(moved).not.toHaveBeenCalled();
  expect(told).toEqual([]);

  map.uiManager = fakeFrame();
  // The first 10 pixels only tell that it is no tap. A fast finger has gone further by then.
  pan([200, 300], [200, 280], [200, 200]);
  expect(moved).toHaveBeenCalledOnce();
  // The finger goes from y 300 to 200. Its drag is reported at 280, 20 pixels on, and half of that
  // way is taken as rest, so the document follows from 290: 200 - 290 = -90.
  expect(map.getMapPanePos()).toEqual(new Point(0, -90));
});

test('a thrown document stops at its end, and the drag ends with it', async () => {
  const { map, throwIt } = openDocument();
  const ended = vi.fn();
  map.on('moveend', ended);
  throwIt(-50);
  // With the finger, and with the glide.
  await vi.waitFor(() => expect(ended).toHaveBeenCalledTimes(2));
  // The document is 3000 pixels high and the view 500, so the pane can go up by 3000 - 500 = 2500
  // at most.
  expect(map.getMapPanePos()).toEqual(new Point(0, -2500));
  expect(document.body.classList).not.toContain('map-dragging');
});

test('throws in the same direction add up, and one the other way turns the document back', async () => {
  const { map, throwIt } = openDocument();
  // The view now covers y 1250 to 1750 of 3000, which leaves room to glide either way.
  map.setView({ lat: -1500, lng: 450 }, 0);
  /** How far one display frame moves the document. */
  const glide = async (velocityY: number): Promise<number> => {
    throwIt(velocityY);
    const nextDrag = () => new Promise((resolve) => map.on('drag', resolve));
    // Measures from one 'drag' event to the next, so that what came before the first doesn't
    // count.
    await nextDrag();
    const from = map.getMapPanePos().y;
    await nextDrag();
    return map.getMapPanePos().y - from;
  };
  const once = await glide(-1);
  expect(once).toBeLessThan(0);
  // The first glide is still running, so the speeds -1 and -1 make -2, twice the way per frame.
  // Rounding evens out small differences between frames.
  expect(Math.round((await glide(-1)) / once)).toBe(2);
  // Added to the running -2, a throw of 1 would leave -1 and a ratio of 1. The ratio of -1 shows
  // that the old speed is dropped.
  expect(Math.round((await glide(1)) / once)).toBe(-1);
  // The last glide may still be under way here and must not run on into the next test.
  map.touchGesture!.disable();
});

test('the document stays when a fast finger lets go of cells that it has selected', () => {
  const { map, told, touch, pan } = openDocument({ layer: cell });
  const moved = vi.fn();
  map.on('dragstart', moved);
  pan([110, 110], [110, 126], [110, 200]);
  // Only a drag of the document has canBeThrown. This one belonged to the core, so the swipe after
  // it must start no glide.
  touch('swipe', 110, 200, { velocityX: 0, velocityY: 2 });
  expect(told.at(-1)).toBe('buttonup 110,200,1,1,0');
  expect(moved).not.toHaveBeenCalled();
});

test('a map that is gone is not switched on again by the next touch', () => {
  const { map } = openDocument();
  map.touchGesture!.disable();
  document.dispatchEvent(new Event('touchend'));
  expect(map.touchGesture!.enabled()).toBe(true);
  // The page's document outlives the map. A 'touchend' listener left on it would enable the
  // handler of a removed map, as the one above does for a map that is still there.
  map.remove();
  document.dispatchEvent(new Event('touchend'));
  expect(map.touchGesture!.enabled()).toBe(false);
});
