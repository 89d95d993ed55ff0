/*
 * Drives the mouse handler with made-up DOM events and compares what it posts to the core, written
 * as short strings. A test opens a document, fires events on the map pane, moves the faked clock
 * with `wait` so that held messages go out, and reads them with `take`. As `take` empties the
 * list, an expectation covers just what was posted since the one before. Whether a document is
 * opened for editing or viewing decides how long a release is held and whether a drag pans.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type LatLng, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { Drag } from './drag';
import { Mouse } from './mouse-handler';
import { createTestMap } from './test-map';
import { giveLayer } from '../channel/test-layer';
import type { SelectedShape } from '../overlay/selected-shape/selected-shape';

afterEach(() => void vi.useRealTimers());

/** A map on which one can use the mouse, and what the core hears of it. */
function openDocument(permission: 'edit' | 'view' = 'edit') {
  // Only these two are faked, so `Date.now` keeps running in real time, and a timer of 0 ms also
  // waits until the test calls `wait`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('Browser', { touch: false });
  const { map } = createTestMap(
    { permission },
    {
      handlers: [
        { name: 'dragging', handler: Drag },
        { name: 'mouse', handler: Mouse },
      ],
    },
  );
  // While panning is enabled, the handler leaves a moved press to it and posts no moves. Editing
  // tests need it off, viewing tests keep it on.
  if (permission === 'edit') map.dragging.disable();
  Object.assign(app, { file: { size: { pixels: [5000, 5000] } } });
  const told: string[] = [];
  const layer = giveLayer(map, {
    graphicSelection: { marker: { isDragged: false } as SelectedShape },
    ownCaret: { showSelected: () => {} },
    // A twip for each pixel of the container keeps the tests readable.
    latLngToTwips: (position: LatLng) => map.latLngToContainerPoint(position)._round(),
    inputForwarding: {
      // A plain left click at 10 reads "buttondown 10 1/1/0": one click, button bit 1, no
      // modifier. The y and the time of the press are left out.
      postMouse: (type, { x }, { count, buttons, modifier } = {}) =>
        void told.push(`${type} ${x} ${count}/${buttons}/${modifier}`),
    },
  });
  // The browser counts its clicks by time and place; here the test tells how many there were.
  const left = map.getContainer().getBoundingClientRect().left;
  // `more` is spread last, so a test can override the defaults. A mouseup has `buttons: 0` by
  // default, which the handler takes as the release of whatever is still pressed.
  const fire = (type: string, x: number, more: MouseEventInit = {}): void => {
    const isHeld = type === 'mousedown' || type === 'mousemove';
    const init = { bubbles: true, cancelable: true, buttons: isHeld ? 1 : 0, clientX: left + x, ...more };
    map.mapPane.dispatchEvent(new MouseEvent(type, init));
  };
  const click = (x: number, more?: MouseEventInit): void => {
    fire('mousedown', x, more);
    fire('mouseup', x, more);
  };
  const take = (): string[] => told.splice(0);
  return { map, layer, fire, click, take, wait: (ms: number) => vi.advanceTimersByTime(ms) };
}

test('a press waits for its release, which gives the document the keyboard', () => {
  const { map, click, take, wait } = openDocument();
  // The handler focuses the map when it sends a release. Focus is taken away first, so that
  // `hasFocus` below can only come from that.
  (document.activeElement as HTMLElement).blur();
  click(10);
  expect(take()).toEqual([]);
  wait(0);
  expect(take()).toEqual(['buttondown 10 1/1/0', 'buttonup 10 1/1/0']);
  expect(map.hasFocus()).toBe(true);
});

test.each(['a key', 'a button beside the document'])('%s after a click never overtakes it', (what) => {
  const { map, click, take } = openDocument();
  click(10);
  // There is no `wait` here: both events must send the held click at once, through capturing
  // listeners on the container and on the whole page.
  if (what === 'a key') map.mapPane.dispatchEvent(new KeyboardEvent('keydown', { key: 'x', bubbles: true }));
  else document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(take()).toEqual(['buttondown 10 1/1/0', 'buttonup 10 1/1/0']);
});

// The expected text is count/buttons/modifier. Modifier bits are combined, so two keys give one
// number, and a button that the core has no bit for is told as 0.
test.each([
  ['Shift', { shiftKey: true }, '1/1/4096'],
  ['Ctrl', { ctrlKey: true }, '1/1/8192'],
  ['Alt and the command key', { altKey: true, metaKey: true }, '1/1/49152'],
  ['the middle button', { button: 1 }, '1/2/0'],
  ['the right button', { button: 2 }, '1/4/0'],
  ['a fourth button', { button: 3 }, '1/0/0'],
])('a click with %s', (_name, more, expected) => {
  const { click, take, wait } = openDocument();
  click(10, more);
  wait(0);
  expect(take()).toEqual([`buttondown 10 ${expected}`, `buttonup 10 ${expected}`]);
});

test('on a Mac, Ctrl makes a right click, also when the key is released first', () => {
  const { fire, take, wait } = openDocument();
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh');
  fire('mousedown', 10, { ctrlKey: true });
  // Ctrl is up by now, so this event alone would read as a left button. The release takes its
  // buttons from the press, which keeps the pair at 4.
  fire('mouseup', 10);
  wait(0);
  expect(take()).toEqual(['buttondown 10 1/4/0', 'buttonup 10 1/4/0']);
  vi.restoreAllMocks();
});

test('the core hears of a long press while it lasts, and of a drag from its start', () => {
  const { map, fire, take, wait } = openDocument();
  const scroll = vi.fn();
  map.on('handleautoscroll', ({ pos }) => scroll(pos.x));
  map.on('scrollvelocity', ({ vx, vy }) => scroll(vx, vy));
  fire('mousedown', 10);
  // Just as long as a press is held when nothing else happens, so the core hears of it before any
  // release.
  wait(500);
  expect(take()).toEqual(['buttondown 10 1/1/0']);
  fire('mousemove', 20);
  fire('mouseup', 30);
  wait(0);
  expect(take()).toEqual(['move 20 1/1/0', 'buttonup 30 1/1/0']);
  // The move asks for scrolling at 20, and the release stops it with a velocity of 0, 0.
  expect(scroll.mock.calls).toEqual([[20], [0, 0]]);
});

test('a press whose release went elsewhere ends where the mouse comes back', () => {
  const { fire, take, wait } = openDocument();
  fire('mousedown', 10);
  fire('mousemove', 20);
  // A move without buttons ends the press at its own place, 30. It also starts a hover timer of
  // 100 ms, which `wait(0)` leaves pending and the next press cancels.
  fire('mousemove', 30, { buttons: 0 });
  wait(0);
  expect(take()).toEqual(['buttondown 10 1/1/0', 'move 20 1/1/0', 'buttonup 30 1/1/0']);
  fire('mousedown', 10, { button: 2 });
  fire('mousemove', 30, { buttons: 0 });
  wait(0);
  expect(take()).toEqual(['buttondown 10 1/4/0', 'buttonup 30 1/4/0']);
});

test('of a mouse that hovers, the core hears where it rests', () => {
  const { fire, take, wait } = openDocument();
  fire('mousemove', 10, { buttons: 0 });
  // This is 10 ms short of the hover delay. The next move starts the delay anew, so 10 is never
  // told.
  wait(90);
  fire('mousemove', 20, { buttons: 0 });
  wait(100);
  expect(take()).toEqual(['move 20 1/0/0']);
  // A press is news enough, and the old place would disturb the drag that follows.
  fire('mousemove', 30, { buttons: 0 });
  fire('mousedown', 30);
  fire('mousemove', 40);
  wait(100);
  expect(take()).toEqual(['buttondown 30 1/1/0', 'move 40 1/1/0']);
});

test('quick clicks in one place reach the core as one, with their count', () => {
  const { fire, click, take, wait } = openDocument();
  click(10);
  wait(100);
  take();
  for (const [type, count] of [
    ['dblclick', 2],
    ['trplclick', 3],
    ['qdrplclick', 4],
  ] as const) {
    click(10);
    // The event finds the press and release of this click still held, drops them, and posts one
    // pair with the full count instead.
    fire(type, 10);
    wait(100);
    expect(take()).toEqual([`buttondown 10 ${count}/1/0`, `buttonup 10 ${count}/1/0`]);
  }
});

test('two quick clicks in different places are two clicks', () => {
  // For readers a release is held for 250 ms, and a new press doesn't send what is held. So both
  // clicks wait together and go out in order 250 ms after the last release.
  const { click, take, wait } = openDocument('view');
  click(10);
  wait(100);
  click(200);
  wait(250);
  expect(take().map((message) => message.split(' ', 2).join(' '))).toEqual([
    'buttondown 10',
    'buttonup 10',
    'buttondown 200',
    'buttonup 200',
  ]);
});

test('a hand that shakes in a double click leaves no press without its release', () => {
  const { fire, take, wait } = openDocument();
  fire('mousedown', 10);
  // This move has already sent the press, so the double click must not drop the held release. It
  // lets it go first and then adds its own pair.
  fire('mousemove', 11);
  fire('mouseup', 11);
  fire('dblclick', 11);
  wait(500);
  expect(take()).toEqual([
    'buttondown 10 1/1/0',
    'move 11 1/1/0',
    'buttonup 11 1/1/0',
    'buttondown 11 2/1/0',
    'buttonup 11 2/1/0',
  ]);
});

test('who drags on from a double click selects words, and no double click follows', () => {
  const { map, layer, fire, click, take, wait } = openDocument();
  layer.isText = () => true;
  map.isCursorVisible = true;
  click(10, { detail: 1 });
  wait(100);
  take();
  const drag = (): void => {
    fire('mousedown', 10, { detail: 2 });
    // With a counted press, 12 is only 2 pixels away, within the 5 that a hand may shake, and is
    // dropped; 60 starts the drag. Without a count, 12 is posted too.
    for (const x of [12, 60]) fire('mousemove', x);
    fire('mouseup', 60, { detail: 2 });
    fire('dblclick', 60, { detail: 2 });
    wait(500);
  };
  drag();
  expect(take()).toEqual(['buttondown 10 2/1/0', 'move 60 1/1/0', 'buttonup 60 2/1/0']);
  // Cells are selected from where one has just clicked.
  map.isCursorVisible = false;
  drag();
  expect(take()).toEqual(['buttondown 10 1/1/0', 'move 12 1/1/0', 'move 60 1/1/0', 'buttonup 60 1/1/0']);
});

test.each([
  ['selects words in the text that one has clicked', 12, 2],
  ['drags another shape than the one that one wrote in', 300, 1],
])('on a slide, a drag right after a click %s', (_, caretX, count) => {
  const { map, layer, fire, click, take, wait } = openDocument();
  const findPlace = (y: number): LatLng =>
    map.layerPointToLatLng(map.containerPointToLayerPoint(new Point(caretX, y)));
  map.isCursorVisible = true;
  // The caret is 20 pixels high, and a press counts as in its text up to that far sideways. From
  // 10 to 12 is 2, so the count stays 2; from 10 to 300 is 290, so it falls to 1.
  layer.ownCaret.bounds = new LatLngBounds(findPlace(0), findPlace(20));
  const clientY = map.getContainer().getBoundingClientRect().top + 10;
  click(10, { detail: 1, clientY });
  wait(100);
  take();
  fire('mousedown', 10, { detail: 2, clientY });
  fire('mousemove', 60, { clientY });
  expect(take()[0]).toBe(`buttondown 10 ${count}/1/0`);
});

test('a second right click opens a menu, as the first one does', () => {
  const { map, click, take, wait } = openDocument();
  map.isCursorVisible = true;
  // Only the left button takes over the browser's count, so `detail: 2` still gives 1.
  click(10, { button: 2, detail: 2 });
  wait(0);
  expect(take()).toEqual(['buttondown 10 1/4/0', 'buttonup 10 1/4/0']);
});

test('all of a click is for what was in sight at its press, also where the hand shakes', () => {
  const { layer, fire, wait } = openDocument();
  const post = vi.spyOn(layer.inputForwarding, 'postMouse');
  const now = vi.spyOn(Date, 'now').mockReturnValue(1000);
  fire('mousedown', 10);
  // The clock moves on by 400 ms after the press. A move or release within the shake distance must
  // still carry 1000.
  now.mockReturnValue(1400);
  fire('mousemove', 11);
  fire('mouseup', 11);
  wait(0);
  expect(post.mock.calls.map(([type, , click]) => [type, click?.pressedMs])).toEqual([
    ['buttondown', 1000],
    ['move', 1000],
    ['buttonup', 1000],
  ]);
  now.mockRestore();
});

test('where one only reads, a click waits whether it becomes a double click', () => {
  const { fire, click, take, wait } = openDocument('view');
  click(10);
  // Still within the 250 ms, so the first click is held when the second comes, and the double
  // click replaces all four messages.
  wait(200);
  click(10);
  fire('dblclick', 10);
  wait(500);
  expect(take()).toEqual(['buttondown 10 2/1/0', 'buttonup 10 2/1/0']);
});

test('the core hears nothing of a pan, or its press ends where it was', () => {
  const { fire, take, wait } = openDocument('view');
  fire('mousedown', 10);
  fire('mousemove', 20);
  fire('mouseup', 20);
  wait(500);
  expect(take()).toEqual([]);

  fire('mousedown', 10);
  wait(500);
  // The long press has been told by now, so panning can't just drop it. It is released at 10,
  // where it was pressed, and not at 20.
  fire('mousemove', 20);
  fire('mouseup', 20);
  wait(500);
  expect(take()).toEqual(['buttondown 10 1/1/0', 'buttonup 10 1/1/0']);
});

test('each button has its own release', () => {
  const { fire, take, wait } = openDocument();
  fire('mousedown', 10);
  fire('mousedown', 10, { button: 2, buttons: 3 });
  // With the left button still down, only the named button is released. The last mouseup below
  // finds no press left and posts nothing.
  fire('mouseup', 10, { button: 2, buttons: 1 });
  fire('mouseup', 10);
  fire('mouseup', 10);
  wait(0);
  expect(take().map((message) => message.replace(' 10 1', ''))).toEqual([
    'buttondown/1/0',
    'buttondown/4/0',
    'buttonup/4/0',
    'buttonup/1/0',
  ]);
});

test('what others drag is none of the mouse handler’s business', () => {
  const { map, layer, click, take, wait } = openDocument();
  layer.graphicSelection.marker!.isDragged = true;
  // The press is ignored while a shape is dragged or the ruler is in use, and its release then
  // finds no press to end.
  click(10);
  layer.graphicSelection.marker!.isDragged = false;
  map.rulerActive = true;
  click(10);
  wait(500);
  expect(take()).toEqual([]);
});
