interface PointerFollower {
  move?(x: number): void;
  /** Comes once, with the place of the release. */
  end(x: number): void;
  /** The browser took the pointer away, or `drag` was aborted. */
  cancel(): void;
}

/**
 * Follows the pointer sideways from a press to its release, wherever on the page that is. A mouse is released only with
 * its "mouseup", so that the document below still finds the ruler busy then.
 */
export function followPointer(
  press: PointerEvent,
  { move, end, cancel }: PointerFollower,
  drag = new AbortController(),
): AbortController {
  const isMouse = press.pointerType === 'mouse';
  const { signal } = drag;
  signal.addEventListener('abort', cancel, { once: true });
  const finish = (x: number): void => {
    signal.removeEventListener('abort', cancel);
    drag.abort();
    end(x);
  };
  const isOurs = (event: PointerEvent): boolean => event.pointerId === press.pointerId;
  window.addEventListener(
    'pointermove',
    (event) => {
      if (!isOurs(event)) return;
      // It was released where the browser does not look, such as over a window of the system.
      if (isMouse && (event.buttons & 1) === 0) finish(event.clientX);
      else move?.(event.clientX);
    },
    { signal },
  );
  if (isMouse)
    window.addEventListener('mouseup', (event) => event.button === 0 && finish(event.clientX), { signal });
  else window.addEventListener('pointerup', (event) => isOurs(event) && finish(event.clientX), { signal });
  window.addEventListener('pointercancel', (event) => isOurs(event) && drag.abort(), { signal });
  return drag;
}
