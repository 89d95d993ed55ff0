import { expect, test } from 'vitest';
import { detectMultiClicks } from './multi-click';

/** Clicks at the times, in milliseconds; an "x" marks those in another place. */
test.each([
  ['0 100 200 300 400', 'trplclick qdrplclick qdrplclick'],
  ['0 100 400 500 600', 'trplclick'],
  ['0 100 200x 300x', ''],
  ['0 0 100', ''],
])('clicks at %s give "%s"', (clicks, expected) => {
  const element = document.createElement('div');
  const seen: string[] = [];
  for (const type of ['trplclick', 'qdrplclick'])
    element.addEventListener(type, (event) => seen.push(event.type));
  const hooks = new AbortController();
  detectMultiClicks(element, hooks.signal);
  const run = (): void => {
    for (const text of clicks.split(' ')) {
      const click = new MouseEvent('click', { clientX: text.endsWith('x') ? 90 : 10 });
      Object.defineProperty(click, 'timeStamp', { value: parseInt(text) });
      element.dispatchEvent(click);
    }
  };
  run();
  expect(seen.join(' ')).toBe(expected);
  hooks.abort();
  run();
  expect(seen.join(' ')).toBe(expected);
});
