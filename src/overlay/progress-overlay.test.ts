/*
 * Steps one shared overlay through its stages on a fake clock and reads back from the container
 * what a user would see. The overlay ticks every 500 ms, so the advances in the tests land just
 * before or on a tick. Each test leaves the overlay ended for the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DocumentMap } from '../map/map';
import { ProgressOverlay } from './progress-overlay';

const container = document.createElement('div');
const map = { options: { documentContainer: container } } as unknown as DocumentMap;
const overlay = new ProgressOverlay(150, 25);

/** Nothing, the spinner alone, or the spinner with the bar. */
function shown(): 'nothing' | 'spinner' | 'bar' {
  // The track hangs in the overlay's element, which joins the container only at the first tick.
  const track = container.querySelector<HTMLElement>('.progress-track');
  if (!track) return 'nothing';
  return track.style.visibility === 'visible' ? 'bar' : 'spinner';
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Must come before the real timers return, since the interval belongs to the fake clock.
  overlay.end();
  vi.useRealTimers();
});

test.each([
  ['a bar', true, 0, ['nothing', 'spinner', 'spinner', 'bar', 'bar']],
  ['a bar that is nearly full', true, 80, ['nothing', 'spinner', 'spinner', 'spinner', 'bar']],
  ['no bar', false, 0, ['nothing', 'spinner', 'spinner', 'spinner', 'spinner']],
])('appears in stages with %s', (_name, hasBar, percent, expected) => {
  overlay.delayedStart(map, 'Connecting...', { hasBar });
  overlay.setValue(percent);
  // The sums are 499, 500, 1999, 2000 and 3000 ms: ticks 1, 4 and 6 fall on the second, fourth and
  // fifth. At 80 percent, tick 4 passes without a bar and tick 6 shows it.
  const stages = [499, 1, 1499, 1, 1000].map((ms) => {
    vi.advanceTimersByTime(ms);
    return shown();
  });
  expect(stages).toEqual(expected);
});

test('what ends at once is never shown, and a new start begins anew', () => {
  overlay.delayedStart(map, 'Loading', { hasBar: true });
  overlay.end();
  vi.advanceTimersByTime(5000);
  expect(shown()).toBe('nothing');
  overlay.delayedStart(map, 'Loading', { hasBar: true });
  vi.advanceTimersByTime(2000);
  overlay.setValue(45);
  expect(container.querySelector('.progress-track')?.textContent).toBe('45%');
  // Without an end before it, the element stays attached, so the spinner shows at once while the
  // bar hides and returns to 0%.
  overlay.delayedStart(map, 'Reconnecting...', { hasBar: true });
  expect([shown(), container.textContent]).toEqual(['spinner', expect.stringContaining('Reconnecting...0%')]);
});
