/*
 * Sends made-up mouse, wheel and touch events to a container and compares which sections heard of
 * them, in what order and with which points. `createPage` lays out the sections, whose callbacks
 * write into one shared log; `take` returns that log and empties it, so each comparison covers
 * only what happened since the last. Mouse events up to x = 100 go to the canvas and those beyond
 * to `map`, so a gesture can cross from one element to the other. Logged points count from the
 * corner of the section, but for presses and wheels of the window section from that of the canvas.
 */
import { expect, test } from 'vitest';
import type { Pair, PointerInput } from './canvas-section';
import {
  createTestContainer,
  createTestSection,
  type SectionOptions,
  type TestSection,
} from './test-container';

/**
 * A header on the left and the document right of it, with an overlay that is bound to it; a window section over all.
 * As in the editor, the element `map` lies over the document.
 */
function createPage(stops: Record<string, string> = {}) {
  const container = createTestContainer({ size: [300, 100] });
  const heard: string[] = [];
  const add = (name: string, options: Parameters<typeof createTestSection>[1]): TestSection => {
    const note = (what: string, point?: Pair, more = ''): void => {
      heard.push(`${name} ${what}${point ? ` ${point}` : ''}${more}`);
      // The line is logged before the section stops the event, so the one that stops shows up in
      // the log and those below it don't.
      if (stops[name] === what) section.stopPropagating();
    };
    const callbacks: Partial<SectionOptions> = {
      onMouseDown: (point) => note('down', point),
      onMouseUp: (point) => note('up', point),
      onMouseMove: (point, drag) => note('move', point, drag && ` by ${drag}`),
      onMouseEnter: (point) => note('enter', point),
      onMouseLeave: (point) => note('leave', point),
      onClick: (point) => note('click', point),
      onDoubleClick: (point) => note('double click', point),
      onContextMenu: () => note('menu'),
      onLongPress: (point) => note('long press', point),
      onMouseWheel: (point, delta) => note('wheel', point, ` by ${delta}`),
      onMultiTouchStart: () => note('pinch'),
      onMultiTouchMove: (point, distance) => note('pinch', point, ` to ${distance}`),
      onMultiTouchEnd: () => note('pinched'),
    };
    const section = createTestSection(name, { ...callbacks, ...options });
    section.windowSection = name === 'window';
    container.addSection(section);
    return section;
  };
  add('header', {});
  // Edges count as inside, so the tiles start at 101 to leave x = 100 to the header. A pointer at
  // 111 is thus at 10 for the tiles.
  add('tiles', { position: [101, 0], size: [199, 100], drawingOrder: 2 });
  const overlay = add('overlay', { boundTo: 'tiles', processingOrder: 2, drawingOrder: 3 });
  // It hears nothing until a test sets `interactable`, which keeps it out of the other logs.
  const window = add('window', { zIndex: 8, interactable: false });
  container.updateBoundSectionLists();

  const map = document.createElement('div');
  document.body.append(map);
  container.mirrorInputOf(map);
  let buttons = 0;
  const mouse = (type: string, x = 0, y = 0, init: MouseEventInit & WheelEventInit = {}): boolean => {
    // The button stays down for the moves between press and release. A drag that meets a move with
    // `buttons` 0 is taken as released.
    if (type === 'mousedown' || type === 'mouseup') buttons = Number(type === 'mousedown');
    const target = x > 100 ? map : container.canvas;
    const kind = type === 'wheel' ? WheelEvent : MouseEvent;
    // Enter and leave don't bubble in a browser either. Moves and releases must, as they are
    // listened for on the document.
    const bubbles = !/enter|leave/.test(type);
    return target.dispatchEvent(
      new kind(type, { clientX: x, clientY: y, buttons, bubbles, cancelable: true, ...init }),
    );
  };
  const touch = (type: string, ...points: Pair[]): void => {
    const touches = points.map(
      ([clientX, clientY], identifier) => new Touch({ identifier, target: map, clientX, clientY }),
    );
    const isEnd = type === 'touchend';
    // The first point is the finger that lifts. `splice` also takes it out of `touches`, which
    // then holds just the fingers still down.
    const changedTouches = isEnd ? touches.splice(0, 1) : touches;
    map.dispatchEvent(new TouchEvent(type, { touches, changedTouches, bubbles: true, cancelable: true }));
  };
  // Without an entry, moves outside a drag would be ignored.
  mouse('mouseenter');
  return { container, overlay, window, map, mouse, touch, take: () => heard.splice(0) };
}

test('a press and its click go to the section below the pointer, and down to those it is bound to', () => {
  const { mouse, take } = createPage();
  mouse('mousedown', 111, 10);
  mouse('mouseup', 111, 10);
  mouse('click', 111, 10);
  mouse('dblclick', 111, 10);
  // A press of the right button isn't passed on, so only the menu is logged. The point is the
  // outermost one that still belongs to the header.
  mouse('mousedown', 100, 100, { button: 2 });
  mouse('contextmenu', 100, 100);
  expect(take()).toEqual([
    ...['overlay down 10,10', 'tiles down 10,10', 'overlay up 10,10', 'tiles up 10,10'],
    ...['overlay click 10,10', 'tiles click 10,10', 'overlay double click 10,10', 'tiles double click 10,10'],
    'header menu',
  ]);
});

test('a drag begins at 5 pixels and stays with its section until the release, which is no click', () => {
  const { container, mouse, take } = createPage();
  mouse('mousedown', 90, 10);
  // Four pixels are too few for a drag, so this move is logged without a distance. The next one is
  // 5 away on the y axis alone, which is enough.
  mouse('mousemove', 94, 10);
  expect(container.draggingSomething).toBe(false);
  mouse('mousemove', 90, 15);
  // The pointer goes from the canvas to the element over the document, and out of the page.
  mouse('mouseleave', 95, 10);
  mouse('mousemove', 190, 10);
  mouse('mouseup', 190, 10);
  expect(take()).toEqual([
    ...['header down 90,10', 'header enter 94,10', 'header move 94,10', 'header move 90,15 by 0,5'],
    ...['header move 190,10 by 100,0', 'header up 190,10'],
  ]);

  mouse('mouseenter', 190, 10);
  mouse('mousedown', 90, 10);
  mouse('mousemove', 190, 10);
  mouse('mouseup', 190, 10);
  take();
  // No click came, as press and release hit different elements. The drag is over even so.
  mouse('mousemove', 195, 10);
  expect(container.draggingSomething).toBe(false);
  expect(take()).toEqual([
    ...['header leave 195,10', 'overlay enter 94,10', 'tiles enter 94,10'],
    ...['overlay move 94,10', 'tiles move 94,10'],
  ]);
});

test('a drag ends with the first move without a button, if nobody told of the release', () => {
  const { container, mouse, take } = createPage();
  mouse('mousedown', 90, 10);
  mouse('mousemove', 190, 10);
  take();
  // The helper would still report the button as held, hence the explicit 0. The move first stands
  // in for the release, then goes on as a plain move over the overlay, whose lines the slice below
  // leaves out.
  mouse('mousemove', 150, 10, { buttons: 0 });
  expect(container.draggingSomething).toBe(false);
  expect(take().slice(0, 2)).toEqual(['header up 150,10', 'header leave 150,10']);
});

test('a press here and a release there are no click, and leave no drag behind', () => {
  const { container, mouse, take } = createPage();
  mouse('mousedown', 99, 10);
  // No move came in between, so this is no drag, and the release goes to what lies under it: 102 -
  // 101 = 1.
  mouse('mouseup', 102, 10);
  mouse('click', 102, 10);
  expect(take()).toEqual(['header down 99,10', 'overlay up 1,10', 'tiles up 1,10']);
  mouse('mousedown', 99, 10);
  mouse('mouseup', 102, 10);
  // This is 51 pixels from the press, but the release is already recorded, so no distance is
  // measured any more.
  mouse('mousemove', 150, 10);
  expect(container.draggingSomething).toBe(false);
});

test('whoever stops a press keeps the whole gesture from the sections below, but not what comes after', () => {
  const { mouse, take } = createPage({ overlay: 'down' });
  mouse('mousedown', 111, 10);
  mouse('mouseup', 111, 10);
  // The click ends the gesture and the stop with it, so the tiles hear of the next move.
  mouse('click', 111, 10);
  mouse('mousemove', 111, 10);
  expect(take()).toEqual([
    ...['overlay down 10,10', 'overlay up 10,10', 'overlay click 10,10'],
    ...['overlay enter 10,10', 'tiles enter 10,10', 'overlay move 10,10', 'tiles move 10,10'],
  ]);
});

test('a window section comes first, and may keep an event for itself', () => {
  const { overlay, window, mouse, take } = createPage({ window: 'wheel' });
  window.interactable = true;
  // The overlay is still found as the topmost section, but is skipped on the way down to the
  // tiles.
  overlay.interactable = false;
  // Three lines of 16 pixels make 48. In the next event, one page is the height of the canvas,
  // 100.
  mouse('wheel', 111, 10, { deltaY: 3, deltaMode: WheelEvent.DOM_DELTA_LINE });
  mouse('wheel', 111, 10, { deltaY: 1, deltaMode: WheelEvent.DOM_DELTA_PAGE });
  // No press was under way during the wheel events, so each stop lasted for its one event, and
  // this press gets through to the tiles.
  mouse('mousedown', 111, 10);
  mouse('mousedown', 11, 10);
  expect(take()).toEqual([
    ...['window wheel 111,10 by 0,48', 'window wheel 111,10 by 0,100'],
    ...['window down 111,10', 'tiles down 10,10', 'window down 11,10', 'header down 11,10'],
  ]);

  // The header must be under the mouse first, or nobody would be told of the leaving. Leaving
  // passes no point, although the event has coordinates.
  mouse('mousemove', 12, 10);
  take();
  mouse('mouseleave');
  mouse('mouseenter');
  expect(take()).toEqual(['window leave', 'header leave', 'window enter']);
});

test('pointer moves measure nothing in the page', () => {
  const { container, mouse } = createPage();
  // The first move after an entry measures the corner of the canvas and keeps it. The second has
  // to do with that.
  mouse('mousemove', 10, 10);
  container.canvas.getBoundingClientRect = () => {
    throw new Error('measured');
  };
  const failures: unknown[] = [];
  // What a listener throws doesn't come out of `dispatchEvent` but arrives as an error event on
  // the window, so it has to be collected here.
  addEventListener('error', (event) => (event.preventDefault(), failures.push(event.error)), { once: true });
  mouse('mousemove', 111, 10);
  expect(failures).toEqual([]);
});

test('a tap counts once although the browser repeats it as a mouse', () => {
  const { mouse, touch, take } = createPage();
  touch('touchstart', [111, 10]);
  touch('touchend', [111, 10]);
  // Move, press and release fall within a second of the tap and are dropped, while the click
  // counts. It also ends the gesture and the memory of the tap, so the press at 11 is heard at
  // once.
  for (const type of ['mousemove', 'mousedown', 'mouseup', 'click']) mouse(type, 111, 10);
  mouse('mousedown', 11, 10);
  expect(take().filter((line) => !line.startsWith('tiles'))).toEqual([
    ...['overlay down 10,10', 'overlay up 10,10', 'overlay click 10,10', 'header down 11,10'],
  ]);
});

test('a finger that rests presses long, without the menu of the browser; one that moves drags', () => {
  const { overlay, mouse, touch, take } = createPage();
  overlay.interactable = false;
  touch('touchstart', [111, 10]);
  // While a finger rests, a mouse move is taken as the sign of a long press, not as hovering.
  mouse('mousemove', 111, 10);
  // `false` means that a listener has prevented the default, here the menu.
  expect(mouse('contextmenu', 111, 10)).toBe(false);
  // Two pixels are enough, since the tolerance of 5 holds for the mouse only.
  touch('touchmove', [113, 10]);
  touch('touchend', [113, 10]);
  // No mouse events follow a drag, so this is a real press.
  mouse('mousedown', 111, 10);
  expect(take()).toEqual([
    ...[
      'tiles down 10,10',
      'tiles long press 10,10',
      'tiles menu',
      'tiles move 12,10 by 2,0',
      'tiles up 12,10',
    ],
    'tiles down 10,10',
  ]);
});

test('two fingers pinch around the middle where they began, until both are up', () => {
  const { overlay, mouse, touch, take } = createPage();
  overlay.interactable = false;
  touch('touchstart', [111, 10]);
  touch('touchstart', [111, 10], [131, 10]);
  // The middle is at x = 121, which is 20 for the tiles, and the fingers are 20 apart.
  touch('touchmove', [111, 10], [131, 10]);
  // The fingers are now 30 and 40 apart on the axes, thus 50 in all. The middle stays where the
  // first move found it.
  touch('touchmove', [111, 10], [141, 50]);
  // One finger is still down, so the pinch isn't over, and the move of that finger alone is
  // ignored.
  touch('touchend', [111, 10], [141, 50]);
  touch('touchmove', [120, 10]);
  touch('touchend', [120, 10]);
  mouse('mousedown', 111, 10);
  touch('touchstart', [111, 10]);
  touch('touchstart', [111, 10], [131, 10]);
  // Cancelling forgets the pinch without telling the tiles. The next single finger starts afresh
  // and can drag.
  touch('touchcancel');
  touch('touchstart', [111, 10]);
  touch('touchmove', [112, 10]);
  expect(take()).toEqual([
    ...[
      'tiles down 10,10',
      'tiles pinch',
      'tiles pinch 20,10 to 20',
      'tiles pinch 20,10 to 50',
      'tiles pinched',
    ],
    ...['tiles down 10,10', 'tiles down 10,10', 'tiles pinch', 'tiles down 10,10', 'tiles move 11,10 by 1,0'],
  ]);
});

// The pointer leaves elements inside `map` all the time, such as carets.
test('leaving something inside an element is not leaving the element', () => {
  const { map, mouse, take } = createPage();
  const caret = document.createElement('div');
  map.append(caret);
  mouse('mouseenter', 111, 10);
  // This event doesn't bubble, so only a capturing listener on `map` would hear it. If one took it
  // for leaving `map`, the move below would be ignored.
  caret.dispatchEvent(new MouseEvent('mouseleave') satisfies PointerInput);
  mouse('mousemove', 111, 10);
  expect(take()).toContain('overlay move 10,10');
});
