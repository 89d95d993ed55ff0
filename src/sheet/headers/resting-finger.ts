import { keepFromClicking } from '../../kit/keep-from-clicking';

const longPressMs = 500;

/** Calls back when a finger rests where it was put, since not every browser tells of that. Then it makes no click. */
export function onRest(touch: TouchEvent, callback: () => void): void {
  const { target } = touch;
  if (!target) return;
  const hooks = new AbortController();
  const { signal } = hooks;
  const timer = setTimeout(() => {
    hooks.abort();
    keepFromClicking(target);
    callback();
  }, longPressMs);
  signal.addEventListener('abort', () => clearTimeout(timer));
  // With "contextmenu", the browser has told by itself.
  for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel', 'contextmenu'])
    target.addEventListener(type, () => hooks.abort(), { signal, passive: true });
}
