/*
 * Feeds hand-made pages to `detectBrowser` and hand-made screen sizes to `createFormFactorTests`,
 * so the answers don't depend on the window the tests run in. Flags are compared in part: a row
 * names just those that matter to its device.
 */
import { expect, test } from 'vitest';
import { createFormFactorTests, detectBrowser, type Platform } from './environment';

/**
 * Names Safari as well as Chrome, so its row also checks that `chrome` rules out `safari`.
 */
const phone =
  'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120 Mobile Safari/537.36';
const laptop =
  'Mozilla/5.0 (Windows NT 10.0; Win64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120 Safari/537.36';
/**
 * Without the word "Mobile" in it, this one counts as mobile only through the `orientation` that
 * its row adds.
 */
const tablet = 'Mozilla/5.0 (Macintosh) AppleWebKit/605.1 (KHTML, like Gecko) Version/17 Safari/605.1';
const firefox = 'Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0';

/**
 * `more` is spread last, so a row can replace a default, as the sharp screen does with its ratio
 * of 2. `pointerEnabled` is left out, which keeps `pointer` false despite the touch points and
 * `PointerEvent`.
 */
function platform(userAgent: string, more: object = {}): Platform {
  return {
    navigator: { userAgent, maxTouchPoints: 5 },
    document: { documentElement: { style: {} } },
    screen: { width: 1, height: 1 },
    devicePixelRatio: 1,
    PointerEvent: class {},
    ...more,
  } as Platform;
}

test.each([
  [
    'phone',
    phone,
    { ontouchstart: null },
    { mobile: true, mobileWebkit: true, touch: true, chrome: true, safari: false, android: true },
  ],
  ['tablet that calls itself a desktop', tablet, { orientation: 0 }, { mobile: true, safari: true }],
  // Every desktop has pointer events and a screen orientation; neither makes it a phone.
  ['laptop', laptop, {}, { mobile: false, pointer: false, touch: false, webkit: true, gecko: false }],
  [
    'laptop with a touch screen',
    laptop,
    { ontouchstart: null },
    { mobile: false, pointer: false, touch: true },
  ],
  [
    'Firefox on a sharp screen',
    firefox,
    { devicePixelRatio: 2 },
    { gecko: true, webkit: false, retina: true },
  ],
])('a %s is seen as what it is', (_device, userAgent, more, flags) => {
  expect(detectBrowser(false, platform(userAgent, more))).toMatchObject(flags);
});

test('a Chromebook has no touch, whatever its browser says', () => {
  // The same page gives `touch: true` in the table above, so the first argument alone makes the
  // difference.
  expect(detectBrowser(true, platform(phone, { ontouchstart: null })).touch).toBe(false);
});

// The shorter side decides: 600 is below 768 in either orientation, while 768 itself already makes
// a tablet.
test.each([
  [false, true, 800, 600, 'mobile'],
  [false, true, 600, 1024, 'mobile'],
  [false, true, 1024, 768, 'tablet'],
  [false, false, 400, 300, 'desktop'],
  [true, true, 800, 600, 'desktop'],
])('Chromebook %s, mobile %s, %i by %i pixels: a %s', (isChromebook, isMobile, width, height, formFactor) => {
  const mode = createFormFactorTests(isChromebook, isMobile, { width, height });
  expect(mode.getDeviceFormFactor()).toBe(formFactor);
  const answers = { mobile: mode.isMobile(), tablet: mode.isTablet(), desktop: mode.isDesktop() };
  // Comparing the whole filtered list proves that exactly one answer is true, and that it agrees
  // with the name.
  expect(Object.entries(answers).filter(([, isSo]) => isSo)).toEqual([[formFactor, true]]);
});
