/*
 * Sends wheel, key, pointer and touch events through the real `Scroll` and `Drag` handlers and
 * checks the level of the map, the frames that the painter is asked for and the `scrollby` events.
 * `openDocument` builds a map whose painter only records. Timers are faked, so a zoom moves on
 * only when a test advances the clock, and a finished one blocks the next until the test calls
 * `finishPainting`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Drag } from './drag';
import { Scroll } from './scroll-handler';
import { createTestMap } from './test-map';
import { giveLayer } from '../channel/test-layer';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function openDocument(zoom = 10) {
  vi.stubGlobal('Browser', { touch: false });
  const handlers = [
    { name: 'dragging' as const, handler: Drag },
    { name: 'scrollHandler' as const, handler: Scroll },
  ];
  const { map } = createTestMap({ zoom }, { handlers });
  // `Scroll` ignores a moving finger as long as `dragging` is enabled.
  map.dragging.disable();
  const frames: number[] = [];
  let finishPainting = (): void => {};
  giveLayer(map, {
    painter: {
      zoomStep: (level) => void frames.push(level),
      // The map takes on the new level only through `updateView`. `finish` is kept for later, so
      // that a test decides when the level counts as painted.
      zoomStepEnd: ({ center, updateView, finish }) => {
        updateView(center);
        finishPainting = finish!;
      },
    },
  });
  const turn = (
    deltaY: number,
    ctrlKey = true,
    deltaMode: number = WheelEvent.DOM_DELTA_PIXEL,
  ): WheelEvent => {
    const event = new WheelEvent('wheel', { deltaY, deltaMode, ctrlKey, bubbles: true, cancelable: true });
    map.mapPane.dispatchEvent(event);
    return event;
  };
  const holdCtrl = (ctrlKey: boolean): void =>
    void window.dispatchEvent(new KeyboardEvent(ctrlKey ? 'keydown' : 'keyup', { key: 'Control', ctrlKey }));
  // With Ctrl known to be down, a turn counts as one of a mouse: a whole level by its direction,
  // however few pixels it tells.
  holdCtrl(true);
  // Wrapped, because each `zoomStepEnd` replaces the variable. Handing out its value here would
  // give the tests the empty first function.
  return { map, frames, turn, holdCtrl, finishPainting: () => finishPainting() };
}

test('a turn of the wheel zooms in small steps by one level, and further turns move the target on', () => {
  const { map, frames, turn, finishPainting } = openDocument();
  turn(-500);
  turn(-1);
  vi.advanceTimersByTime(300);
  expect(frames).toEqual([10.3, 10.6, 10.9, 11].map((level) => expect.closeTo(level)));
  // Moves the target from 11 to 12 while the first zoom still runs, so the map goes from 10 to 12
  // without stopping at 11.
  turn(-1);
  vi.advanceTimersByTime(400);
  expect(map.getZoom()).toBe(10);
  vi.advanceTimersByTime(200);
  expect(map.getZoom()).toBe(12);

  // Too early: the new level is not painted yet.
  turn(1);
  vi.advanceTimersByTime(1000);
  expect(map.getZoom()).toBe(12);
  finishPainting();
  turn(1);
  vi.advanceTimersByTime(1000);
  // One level down from 12: the turn that came too early is dropped, not made up for.
  expect(map.getZoom()).toBe(11);
});

test('a pinch on a trackpad zooms by as much as the fingers part', () => {
  const { map, turn, holdCtrl } = openDocument();
  holdCtrl(false);
  // Browsers would enlarge a page by half.
  for (let count = 0; count < 20; count += 1) {
    // Nine turns make 18 pixels, which is one level, and the count starts again at 0. Twenty turns
    // thus give two levels, and the last 4 pixels are too few for a third.
    turn(-2);
    vi.advanceTimersByTime(16);
  }
  vi.advanceTimersByTime(1000);
  expect(map.getZoom()).toBe(12);
});

test('a mouse that tells lines zooms by a level each time, also while the keyboard is in the address bar', () => {
  const { map, turn, holdCtrl } = openDocument();
  holdCtrl(false);
  // Nobody was seen pressing Ctrl, as in a pinch, but lines are not added up like pixels, so 3 of
  // them are enough for a level.
  turn(-3, true, WheelEvent.DOM_DELTA_LINE);
  vi.advanceTimersByTime(1000);
  expect(map.getZoom()).toBe(11);
});

test('at the last level nothing starts, and no turn ever reaches the page', () => {
  const { map, frames, turn } = openDocument(18);
  expect(turn(-1).defaultPrevented).toBe(true);
  expect(turn(-1, false).defaultPrevented).toBe(true);
  vi.advanceTimersByTime(1000);
  expect([map.getZoom(), frames]).toEqual([18, []]);
});

test('who clicks or scrolls in the middle of a zoom finds the document at the new level', () => {
  const { map, frames, turn, finishPainting } = openDocument();
  turn(-1);
  vi.advanceTimersByTime(50);
  map.mapPane.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect([map.getZoom(), frames.at(-1)]).toEqual([11, 11]);
  finishPainting();

  turn(-1);
  vi.advanceTimersByTime(50);
  // Without Ctrl, this ends the running zoom at its target, 12, and its direction does not matter.
  turn(100, false);
  expect(map.getZoom()).toBe(12);
});

test('a zoom that another one cuts off does not stand in the way of the next', () => {
  const { map, turn } = openDocument();
  // For once neither `updateView` nor `finish` is called. The map therefore stays at 10, and the
  // second turn leads to 11, not 12.
  const end = vi.spyOn(map.docLayer!.painter, 'zoomStepEnd').mockImplementationOnce(() => {});
  turn(-1);
  vi.advanceTimersByTime(1000);
  expect(end).toHaveBeenCalledOnce();
  turn(-1);
  vi.advanceTimersByTime(1000);
  expect(map.getZoom()).toBe(11);
});

test('a finger on the screen of a desktop scrolls, unless it drags the document already', () => {
  const { map } = openDocument();
  const scrolled = vi.fn();
  map.on('scrollby', scrolled);
  const container = map.getContainer();
  const touch = (type: string, clientX: number, clientY: number): void => {
    const touches = [new Touch({ identifier: 1, target: container, clientX, clientY })];
    container.dispatchEvent(new TouchEvent(type, { touches }));
  };
  const drag = (): void => {
    touch('touchstart', 300, 100);
    touch('touchmove', 300, 200);
    // Mostly downwards, so the 10 pixels to the side are dropped. Both moves fall into one burst
    // and fire a single `scrollby`.
    touch('touchmove', 310, 340);
    vi.advanceTimersByTime(40);
  };
  drag();
  // 240 pixels of the finger are two steps, each a twentieth of the 500 pixels that the view is high.
  expect(scrolled.mock.calls).toEqual([[{ x: 0, y: -50 }]]);
  map.dragging.enable();
  drag();
  expect(scrolled).toHaveBeenCalledOnce();
});
