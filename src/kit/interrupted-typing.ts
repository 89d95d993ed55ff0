/** Without such a pause, the user has not looked up from the keys yet. */
const pauseMs = 700;

let lastLetterMs = 0;

window.addEventListener(
  'keydown',
  ({ key, ctrlKey, metaKey, isComposing }) => {
    const isLetter = isComposing || (key.length === 1 && !ctrlKey && !metaKey);
    lastLetterMs = isLetter ? Date.now() : 0;
  },
  // Fields keep keys to themselves.
  { capture: true },
);

/** Make one when something opens by itself: it may have come up in the middle of a word. */
export class InterruptedTyping {
  private lastKeyMs = lastLetterMs;
  private isGoingOn = true;

  /** Whether this key still belongs to what the user was typing. Ask with each key. */
  takes(event: KeyboardEvent): boolean {
    const nowMs = Date.now();
    this.isGoingOn &&= nowMs - this.lastKeyMs < pauseMs;
    this.lastKeyMs = nowMs;
    return this.isGoingOn && (event.key === ' ' || event.key === 'Enter');
  }
}
