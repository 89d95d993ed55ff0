/*
 * Clicks an element before, during and after the time its handler is on, so that only the middle
 * click may count. A second listener from the repeated enable() would make it two.
 */
import { expect, test } from 'vitest';
import { Handler } from './handler';

test('hooks are installed once and all of them go when the handler is switched off', () => {
  let calls = 0;
  class Counter extends Handler<HTMLElement> {
    protected override addHooks(signal: AbortSignal): void {
      this._map.addEventListener('click', () => (calls += 1), { signal });
    }
  }
  const element = document.createElement('div');
  const handler = new Counter(element);
  element.click();
  handler.enable();
  handler.enable();
  element.click();
  handler.disable();
  handler.disable();
  element.click();
  expect(calls).toBe(1);
  expect(handler.enabled()).toBe(false);
});
