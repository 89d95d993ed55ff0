/** Elements come and go with a movement; at once for those who asked their system for less of it. */
const fading = new WeakMap<HTMLElement, Animation>();

export function fadeIn(element: HTMLElement, durationMs = 200): void {
  element.style.display = '';
  fade(element, 'normal', durationMs);
}

/** The callback runs when the element is gone, unless it is shown again before. */
export function fadeOut(element: HTMLElement, onEnd: () => void, durationMs = 200): void {
  fade(element, 'reverse', durationMs, () => {
    element.style.display = 'none';
    onEnd();
  });
}

function fade(
  element: HTMLElement,
  direction: PlaybackDirection,
  durationMs: number,
  onEnd?: () => void,
): void {
  fading.get(element)?.cancel();
  const isReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const animation = element.animate(
    { opacity: [0, 1] },
    { duration: isReduced ? 0 : durationMs, direction, easing: 'ease-out' },
  );
  fading.set(element, animation);
  const finish = (): void => {
    // Another movement took its place.
    if (fading.get(element) !== animation) return;
    fading.delete(element);
    clearTimeout(timer);
    onEnd?.();
  };
  animation.addEventListener('finish', finish);
  // A page in the background does not move, but what follows must come all the same.
  const timer = setTimeout(finish, durationMs + 50);
}

/** Lets an element that has another place now come from the one that it had, also while it still moves. */
export function glide(element: HTMLElement, fromX: number, fromY: number, durationMs = 140): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const frames = { translate: [`${fromX}px ${fromY}px`, '0 0'] };
  element.animate(frames, { duration: durationMs, easing: 'ease-out', composite: 'add' });
}

/** Lets an element that is there already come in from the side or from below; "start" and "end" are those of a line. */
export function slideIn(element: HTMLElement, from: 'start' | 'end' | 'below', durationMs = 200): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const isFromLeft = (from === 'start') !== (document.documentElement.dir === 'rtl');
  const offset = from === 'below' ? '0 100%' : isFromLeft ? '-100% 0' : '100% 0';
  element.animate({ translate: [offset, '0 0'] }, { duration: durationMs, easing: 'ease-out' });
}
