/*
 * Options for emulating a phone and a tablet, without the browser type, which Playwright refuses
 * inside `describe`.
 */
import { devices } from '@playwright/test';

/** For `test.use`. */
export const phone = { viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true };

const { defaultBrowserType: _browser, ...landscape } = devices['iPad (gen 7) landscape']!;
export const tablet = landscape;
