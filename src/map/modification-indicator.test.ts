/*
 * Checks the text that tells how long ago the document was saved, on a faked clock that starts at
 * the moment of saving. One test asks for each update itself, the other leaves that to the
 * indicator's own timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestMap } from './test-map';

const saved = '2024-05-01T10:00:00,000000Z';

beforeEach(() => {
  // Months count from 0 here, so 4 is May and the age starts at 0 seconds.
  vi.useFakeTimers({ now: Date.UTC(2024, 4, 1, 10) });
  vi.stubGlobal('getParameterByName', () => 'en-US');
  vi.stubGlobal('Params', { revHistoryEnabled: '' });
});
afterEach(() => void vi.useRealTimers());

function openMenuBar() {
  const { map } = createTestMap();
  document.body.insertAdjacentHTML('beforeend', '<li id="menu-last-mod"><a></a></li>');
  const item = document.getElementById('menu-last-mod')!;
  return { map, item };
}

test('the menu bar tells when the document was saved, and keeps it true', () => {
  const { map, item } = openMenuBar();
  map.initializeModificationIndicator();
  expect(item.firstElementChild!.checkVisibility()).toBe(false);

  map.updateModificationIndicator(saved);
  expect(item.firstElementChild!.checkVisibility()).toBe(true);
  // The steps add up: 59,999 ms still reads as 60 seconds, one more makes a minute, and 24 hours
  // bring the date.
  const told = [0, 6_000, 53_999, 1, 3_540_000, 82_800_000].map((ms) => {
    vi.advanceTimersByTime(ms);
    map.updateModificationIndicator();
    return item.textContent;
  });
  expect(told).toEqual([
    'Last saved: 0 sec. ago',
    'Last saved: 6 sec. ago',
    'Last saved: 60 sec. ago',
    'Last saved: 1 min. ago',
    'Last saved: 1 hr. ago',
    expect.stringMatching(/^Last saved: May \d, 2024/),
  ]);
});

test('it refreshes itself, every few seconds at first', () => {
  const { map, item } = openMenuBar();
  map.updateModificationIndicator(saved);
  map.initializeModificationIndicator();
  vi.advanceTimersByTime(12_000);
  expect(item.textContent).toBe('Last saved: 12 sec. ago');
  vi.advanceTimersByTime(180_000);
  // 192 seconds have passed, which is 3 whole minutes.
  expect(item.textContent).toBe('Last saved: 3 min. ago');
  map.remove();
  expect(vi.getTimerCount()).toBe(0);
});
