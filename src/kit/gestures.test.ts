/*
 * Feeds made-up pointer events to `Gestures` and compares the gestures that come out. `touch`
 * turns steps with times and places into events on a fresh element, and listeners set up before
 * each test note the order of gestures in `seen` and the latest of each type in `last`. Time
 * stamps are set by hand, so pauses and speeds are exact without waiting; only the press depends
 * on a timer, which its test fakes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Gestures, type Gesture } from './gestures';

/**
 * `input` is left out: it comes with every event and would break up the order in `seen`.
 */
const types = [
  'tap',
  'doubletap',
  'tripletap',
  'press',
  'panstart',
  'panmove',
  'panend',
  'swipe',
  'pinchstart',
  'pinchmove',
  'pinchend',
] as const;

let element: HTMLElement;
let seen: string[];
let page: AbortController;
let last: Partial<Record<(typeof types)[number] | 'input', Gesture>>;

beforeEach(() => {
  document.body.innerHTML = '<div></div>';
  element = document.querySelector('div')!;
  seen = [];
  page = new AbortController();
  last = {};
  const gestures = new Gestures(element, page.signal);
  gestures.on('input', (event) => (last.input = event));
  for (const type of types)
    gestures.on(type, (event) => {
      last[type] = event;
      // Repeats in a row count once, so two separate taps show as a single `tap`.
      if (seen.at(-1) !== type) seen.push(type);
    });
});

// This also clears a press timer that is still running.
afterEach(() => page.abort());

type Step = [type: 'down' | 'move' | 'up' | 'cancel', atMs: number, x: number, y: number, finger?: number];

/** Fingers at these times and places. The first is number 1. */
function touch(...steps: Step[]): void {
  for (const [type, atMs, clientX, clientY, pointerId = 1] of steps) {
    const isPrimary = pointerId === 1;
    const options = { bubbles: true, pointerType: 'touch', pointerId, isPrimary, clientX, clientY };
    const event = new PointerEvent(`pointer${type}`, options);
    // `timeStamp` is read-only, so an own property has to cover it.
    Object.defineProperty(event, 'timeStamp', { value: atMs });
    // Moves and releases are listened for on the window, which they reach only by bubbling.
    element.dispatchEvent(event);
  }
}

/**
 * The 3 pixels it strays are within `restPixels`, so it remains a tap.
 */
const tapAt = (atMs: number, x: number): Step[] => [
  ['down', atMs, x, 50],
  ['move', atMs + 20, x + 3, 50],
  ['up', atMs + 40, x + 3, 50],
];

// Releases of a series lie at 40, 240 and 440 ms, within the 300 ms pause; those of the slow taps
// are 500 ms apart. The finger that rests has not moved in its last 50 ms, so its speed is 0 and
// no swipe follows, while the one that lifts at 45 ms made 80 pixels in that time.
test.each<[what: string, steps: Step[], gestures: string[]]>([
  ['a finger that trembles', tapAt(0, 50), ['tap']],
  [
    'three taps near each other',
    [...tapAt(0, 50), ...tapAt(200, 90), ...tapAt(400, 50)],
    ['tap', 'doubletap', 'tap', 'tripletap'],
  ],
  ['two taps far apart', [...tapAt(0, 50), ...tapAt(200, 250)], ['tap']],
  ['two slow taps', [...tapAt(0, 50), ...tapAt(500, 50)], ['tap']],
  [
    'a finger that rests before it lifts',
    [
      ['down', 0, 0, 0],
      ['move', 20, 0, 40],
      ['move', 40, 0, 80],
      ['up', 300, 0, 80],
    ],
    ['panstart', 'panmove', 'panend'],
  ],
  [
    'a finger that lifts while it moves',
    [
      ['down', 0, 0, 0],
      ['move', 20, 0, 40],
      ['move', 40, 0, 80],
      ['up', 45, 0, 80],
    ],
    ['panstart', 'panmove', 'panend', 'swipe'],
  ],
  [
    'a finger that the browser takes away',
    [
      ['down', 0, 0, 0],
      ['move', 20, 0, 40],
      ['cancel', 25, 0, 40],
    ],
    ['panstart', 'panmove', 'panend'],
  ],
  [
    'a second finger during a pan',
    [
      ['down', 0, 0, 0],
      ['move', 20, 0, 40],
      ['down', 40, 100, 40, 2],
      ['move', 60, 150, 40, 2],
      ['up', 70, 150, 40, 2],
      ['move', 80, 0, 90],
      ['up', 90, 0, 90],
    ],
    ['panstart', 'panmove', 'panend', 'pinchstart', 'pinchmove', 'pinchend'],
  ],
  [
    'a release that we never heard of',
    [['down', 0, 0, 0], ['move', 20, 0, 40], ...tapAt(900, 50)],
    ['panstart', 'panmove', 'panend', 'tap'],
  ],
])('%s', (_what, steps, gestures) => {
  touch(...steps);
  expect(seen).toEqual(gestures);
});

test('a throw has the speed of its last moments, and a pinch grows from where the fingers clearly part', () => {
  touch(
    ['down', 0, 0, 0],
    ['move', 200, 0, -20],
    ['move', 260, 10, -40],
    ['move', 300, 30, -120],
    ['up', 310, 30, -120],
  );
  // Measured from the move at 260 ms, 50 ms before the release: 20 / 50 and -80 / 50.
  expect(last.swipe).toMatchObject({ velocityX: 0.4, velocityY: -1.6 });

  touch(
    ['down', 1000, 0, 0],
    ['down', 1010, 100, 0, 2],
    ['move', 1020, 120, 0, 2],
    ['move', 1030, 220, 0, 2],
  );
  expect(last.pinchstart).toMatchObject({ center: { x: 60, y: 0 } });
  // The fingers start 100 pixels apart, and the first 10 of parting don't count, so the pinch is
  // measured from 110 and 220 makes a scale of 2.
  expect(last.pinchmove).toMatchObject({ scale: 2, center: { x: 110, y: 0 } });
});

test('a finger that stays is a press and no tap', () => {
  // It must come before the touch, which starts the press timer.
  vi.useFakeTimers();
  touch(['down', 0, 50, 50]);
  vi.advanceTimersByTime(500);
  touch(['up', 600, 50, 50]);
  // Restored before the check, so that a failure doesn't leave fake timers to other tests.
  vi.useRealTimers();
  expect(seen).toEqual(['press']);
});
