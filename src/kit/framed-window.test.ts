/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { expect, test, vi } from 'vitest';
import '../../page/styles/dialog.css';
import '../../page/styles/tokens.css';
import { FramedWindow } from './framed-window';

test('can be dragged by its title, but not out of reach', () => {
  const window = new FramedWindow({ title: 'Font', isMovable: true, onClose: () => {} });
  // Half of this width may leave the screen, so the furthest x is `innerWidth - 100`.
  window.element.style.width = '200px';
  window.moveTo(50, 60);
  window.show();
  const title = window.element.querySelector<HTMLElement>('.ui-dialog-titlebar')!;
  // The real method throws for a made-up pointer that isn't active.
  title.setPointerCapture = () => {};
  const drag = (type: string, clientX: number, clientY: number): boolean =>
    title.dispatchEvent(new PointerEvent(type, { clientX, clientY }));
  drag('pointerdown', 100, 70);
  drag('pointermove', 130, 80);
  // The pointer went 30 right and 10 down from the press, and the window from 50, 60 to 80, 70.
  expect(window.userPlace).toEqual({ x: 80, y: 70 });
  drag('pointermove', -500, -500);
  expect(window.userPlace).toEqual({ x: 0, y: 0 });
  // Moves count from the press, not from the last place, so y is back at 60 after the drag to the
  // corner.
  drag('pointermove', 5000, 70);
  expect(window.userPlace).toEqual({ x: innerWidth - 100, y: 60 });
  drag('lostpointercapture', 0, 0);
  drag('pointermove', 130, 80);
  // With the listeners still on, y would be 70.
  expect(window.userPlace?.y).toBe(60);
  window.remove();
});

test('asks its owner to close it, and Enter in a field does not leave the page', async () => {
  const onClose = vi.fn();
  const window = new FramedWindow({ title: 'Font', closesOnEscape: true, onClose });
  window.content.append(document.createElement('input'));
  window.center();
  // A hidden window can't take the focus, so this must come before `focus()`.
  window.show();
  window.content.querySelector('input')?.focus();
  await userEvent.keyboard('{Enter}{Escape}');
  await userEvent.click(window.element.querySelector('button')!);
  // Escape and the button make two calls, and Enter adds none. The window stays connected because
  // removing it is up to its owner.
  expect([onClose.mock.calls.length, window.element.isConnected]).toEqual([2, true]);
  window.remove();
});
