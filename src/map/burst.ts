/**
 * Wheel turns and finger moves come in bursts. Whatever the latest of them asks for is done once, and no later than
 * `limitMs` after the first.
 */
export class Burst {
  private startedAt: number | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly limitMs: number,
    signal: AbortSignal,
  ) {
    signal.addEventListener('abort', () => clearTimeout(this.timer));
  }

  /** Without an action, the event only takes back what was asked for before. */
  add(action?: () => void): void {
    const now = performance.now();
    this.startedAt ??= now;
    clearTimeout(this.timer);
    if (action) this.timer = setTimeout(action, Math.max(0, this.startedAt + this.limitMs - now));
  }

  /** The next event begins a new burst. */
  close(): void {
    this.startedAt = undefined;
  }
}
