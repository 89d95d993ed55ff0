/** Shows and hides elements with a movement; at once for those who asked their system for less of it. */

export type Motion = 'fade' | 'slide';

/** The callback runs when the element is there in full. */
export function showWith(element: HTMLElement, motion: Motion, onEnd?: () => void, durationMs = 200): void {
  throw new Error(`To come: ${element.id} ${motion} ${durationMs} ${String(onEnd)}`);
}

/** The callback runs when the element is gone. */
export function hideWith(element: HTMLElement, motion: Motion, onEnd?: () => void, durationMs = 200): void {
  throw new Error(`To come: ${element.id} ${motion} ${durationMs} ${String(onEnd)}`);
}
