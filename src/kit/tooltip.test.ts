/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../page/styles/menus.css';
import { enableTooltip, hideTooltip } from './tooltip';

beforeEach(() => {
  document.body.innerHTML =
    '<button id="other">Other</button><div id="bar"><button id="bold" title="Bold"><i>B</i></button></div>';
});

afterEach(() => {
  // The tip, its owner and its timer belong to the module and outlive a test. The timer is cleared
  // while the clock that set it is still in place.
  hideTooltip();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const bold = (): HTMLElement => document.getElementById('bold')!;
const shown = (): string | undefined => document.querySelector('.tooltip')?.textContent;

test('shows the title where the mouse rests, and always the latest', async () => {
  enableTooltip(document.getElementById('bar')!);
  await userEvent.hover(document.querySelector('i')!);
  await expect.poll(shown).toBe('Bold');
  // The browser would show a title of its own.
  expect(bold().title).toBe('');
  await userEvent.hover(document.getElementById('other')!);
  expect(shown()).toBeUndefined();
  bold().title = 'Bold text';
  // The new title replaces the text kept in `data-tooltip`. It shows at once within 300 ms of the
  // last tooltip, otherwise after 400 ms, and polling allows for both.
  await userEvent.hover(bold());
  await expect.poll(shown).toBe('Bold text');
  await userEvent.click(bold());
  expect(shown()).toBeUndefined();
});

test('comes at once for the keyboard', async () => {
  enableTooltip(document.getElementById('bar')!);
  document.getElementById('other')?.focus();
  await userEvent.keyboard('{Tab}');
  expect(shown()).toBe('Bold');
  await userEvent.keyboard('{Escape}');
  expect(shown()).toBeUndefined();
});

test('comes with a long press on touch devices, until the next touch, and that press is no click', () => {
  // `enableTooltip` asks for the mode once, to pick its listeners, so the stub has to come first.
  vi.stubGlobal('mode', { isDesktop: () => false });
  vi.useFakeTimers();
  enableTooltip(document.getElementById('bar')!);
  const touch = (type: string): boolean => bold().dispatchEvent(new PointerEvent(type, { bubbles: true }));
  // Lifts the finger and tells whether `touchend` kept its default action: `dispatchEvent` returns
  // false once a listener has prevented it.
  const isClick = (): boolean => {
    touch('pointerup');
    return bold().dispatchEvent(new Event('touchend', { bubbles: true, cancelable: true }));
  };
  touch('pointerdown');
  vi.advanceTimersByTime(300);
  // 300 ms is short of the 500 that a press must rest, so lifting drops the timer and nothing
  // shows later.
  expect(isClick()).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(shown()).toBeUndefined();
  touch('pointerdown');
  vi.advanceTimersByTime(600);
  expect(isClick()).toBe(false);
  expect(shown()).toBe('Bold');
  // This touch is outside the bar, as `show` listens on the window.
  document.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(shown()).toBeUndefined();
});
