/*
 * Sends an element clicks whose `detail` carries the count, and lists the triple and quadruple
 * click events that it then gets. The sequence runs again after the signal is aborted, when the
 * list must not grow.
 */
import { expect, test } from 'vitest';
import { detectMultiClicks } from './multi-click';

/** Clicks by the browser's own count, which goes by the time that the user has set. */
test.each([
  ['1 2 3 4 5', 'trplclick qdrplclick qdrplclick'],
  ['1 2 3 3 3', 'trplclick qdrplclick qdrplclick'],
  ['1 2 3 1 2 3', 'trplclick trplclick'],
  ['1 2 1 1 2', ''],
])('clicks that count as %s give "%s"', (clicks, expected) => {
  const element = document.createElement('div');
  const seen: string[] = [];
  for (const type of ['trplclick', 'qdrplclick'])
    element.addEventListener(type, (event) => seen.push(event.type));
  const hooks = new AbortController();
  detectMultiClicks(element, hooks.signal);
  const run = (): void => {
    // A count that starts again at 1 begins a new series: 1 2 3 1 2 3 gives two triples.
    for (const count of clicks.split(' '))
      element.dispatchEvent(new MouseEvent('click', { detail: Number(count) }));
  };
  run();
  expect(seen.join(' ')).toBe(expected);
  hooks.abort();
  run();
  expect(seen.join(' ')).toBe(expected);
});
