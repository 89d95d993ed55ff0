/*
 * Checks with one click before, during and after that `Switchable` listens only while it is on.
 */
import { expect, test } from 'vitest';
import { Switchable } from './switchable';

test('hooks are installed once and all of them go when it is switched off', () => {
  let calls = 0;
  const element = new EventTarget();
  class Counter extends Switchable {
    protected override addHooks(signal: AbortSignal): void {
      element.addEventListener('click', () => (calls += 1), { signal });
    }
  }
  const counter = new Counter();
  element.dispatchEvent(new Event('click'));
  counter.enable();
  // A second installation would add a new arrow function, which `EventTarget` doesn't take for the
  // same listener, and the click would count twice.
  counter.enable();
  element.dispatchEvent(new Event('click'));
  counter.disable();
  counter.disable();
  element.dispatchEvent(new Event('click'));
  expect(calls).toBe(1);
  expect(counter.enabled()).toBe(false);
});
