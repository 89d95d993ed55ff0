/** The finger that rests on an element makes no click when it goes: what it has opened may lie below it by now. */
export function keepFromClicking(element: EventTarget): void {
  const hooks = new AbortController();
  const { signal } = hooks;
  const onEnd = (event: Event): void => {
    event.preventDefault();
    hooks.abort();
  };
  element.addEventListener('touchend', onEnd, { signal, passive: false });
  for (const type of ['touchstart', 'touchcancel'])
    element.addEventListener(type, () => hooks.abort(), { signal, passive: true });
}
