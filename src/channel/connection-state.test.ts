/*
 * Steps a fake clock through the pauses between retries while the server cleans up, and checks
 * that the eleventh call gives up and leaves no timer behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestSession } from './messages/test-session';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('each retry waits longer than the last, and after ten of them the user hears that we gave up', () => {
  const { map, takeLog } = openTestSession({ hasLayer: false });
  const busy = ['showBusy', 'Cleaning up the document from the last session.'];
  const waitsMs = [500, 2000, 4500, 8000, 12_500, 18_000, 24_500, 32_000, 40_500, 50_000];
  for (const waitMs of waitsMs) {
    expect(map.connection.retryAfterUnloading()).toBe(true);
    vi.advanceTimersByTime(waitMs - 1);
    // Pause n lasts 500 * n ** 2 ms. The notice comes from the second call on, before its pause
    // ends.
    expect(takeLog()).toEqual(waitMs === 500 ? [] : [busy]);
    vi.advanceTimersByTime(1);
    expect(takeLog()).toEqual([['activate']]);
  }
  expect(map.connection.retryAfterUnloading()).toBe(false);
  expect(takeLog()).toEqual([
    ['hideBusy'],
    ['fire error', { msg: expect.stringMatching('please try again later') }],
  ]);
  expect(map.connection.retryTimer.purpose).toBe('');
});
