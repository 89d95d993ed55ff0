/** Shows and hides elements with a movement; at once for those who asked their system for less of it. */
export type Motion = 'fade' | 'slide';

const running = new WeakMap<HTMLElement, Animation>();

/** The callback runs when the element is there in full. */
export function showWith(element: HTMLElement, motion: Motion, onEnd?: () => void, durationMs = 200): void {
  element.hidden = false;
  element.style.display = '';
  play(element, { motion, direction: 'normal', durationMs, onEnd });
}

/** The callback runs when the element is gone. */
export function hideWith(element: HTMLElement, motion: Motion, onEnd?: () => void, durationMs = 200): void {
  const hide = (): void => {
    element.style.display = 'none';
    onEnd?.();
  };
  play(element, { motion, direction: 'reverse', durationMs, onEnd: hide });
}

interface Movement {
  motion: Motion;
  direction: PlaybackDirection;
  durationMs: number;
  onEnd?(this: void): void;
}

function play(element: HTMLElement, { motion, direction, durationMs, onEnd }: Movement): void {
  running.get(element)?.cancel();
  const isReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const height = `${element.offsetHeight}px`;
  const frames =
    motion === 'fade'
      ? { opacity: [0, 1] }
      : { height: ['0px', height], paddingBlock: ['0px', ''], overflow: ['clip', 'clip'] };
  const animation = element.animate(frames, {
    duration: isReduced ? 0 : durationMs,
    direction,
    easing: 'ease-out',
  });
  running.set(element, animation);
  const finish = (): void => {
    // Another movement took its place.
    if (running.get(element) !== animation) return;
    running.delete(element);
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
