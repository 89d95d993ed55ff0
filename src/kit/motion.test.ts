/*
 * Checks that showing an element cancels the fade-out still running on it, callback included, and
 * that a later fade-out hides it.
 */
import { expect, test, vi } from 'vitest';
import { fadeIn, fadeOut } from './motion';

test('an element that is shown again while it goes stays', async () => {
  document.body.innerHTML = '<div>Panel</div>';
  const panel = document.querySelector('div')!;
  const onEnd = vi.fn();
  fadeOut(panel, onEnd, 20);
  fadeIn(panel, 20);
  // Outlasts the fallback timers, due at 20 + 50 = 70 ms.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([panel.checkVisibility(), onEnd.mock.calls.length]).toEqual([true, 0]);
  await new Promise<void>((resolve) => fadeOut(panel, resolve, 20));
  expect(panel.checkVisibility()).toBe(false);
});
