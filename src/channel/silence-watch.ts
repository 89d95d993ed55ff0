import type { Delivery } from './delivery';

/** A busy core needs its time; all the same, nobody should type into nothing for minutes. */
const longestSilenceMs = 30_000;
/** For a connection that has probably died. */
const longestDoubtMs = 8000;
/** Networks forget connections over which nothing goes for minutes. */
const longestRestMs = 120_000;

/**
 * Notices a connection that died without a word, such as when a laptop wakes up in another network. The browser goes on
 * believing in it for many minutes.
 */
export class SilenceWatch {
  private lastSignMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private doubtTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly delivery: Delivery,
    private readonly onSilence: () => void,
  ) {}

  /** Something has come, whatever it is. */
  hear(): void {
    this.lastSignMs = Date.now();
    this.endDoubt();
  }

  /** Asks for a sign of life and does not wait long for it: something happened that connections seldom survive. */
  doubt(): void {
    if (!this.delivery.hasAnswered || this.doubtTimer !== undefined) return;
    this.doubtTimer = setTimeout(() => {
      this.endDoubt();
      this.onSilence();
    }, longestDoubtMs);
    this.delivery.whenArrived(() => {});
  }

  /** Call it before something is sent. The core may be busy with that for long, so the question goes ahead. */
  wake(): void {
    if (Date.now() - this.lastSignMs > longestRestMs) this.doubt();
  }

  /** Call it when something was sent. */
  start(): void {
    if (this.timer === undefined && this.delivery.waitingSinceMs !== undefined) this.wait(longestSilenceMs);
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.endDoubt();
  }

  private endDoubt(): void {
    // Each message comes here. Even to clear no timer takes a browser a while.
    if (this.doubtTimer === undefined) return;
    clearTimeout(this.doubtTimer);
    this.doubtTimer = undefined;
  }

  private wait(delayMs: number): void {
    this.timer = setTimeout(() => {
      this.timer = undefined;
      const { waitingSinceMs } = this.delivery;
      if (waitingSinceMs === undefined) return;
      // Before that question, nothing may have been due for long.
      const leftMs = Math.max(this.lastSignMs, waitingSinceMs) + longestSilenceMs - Date.now();
      if (leftMs > 0) this.wait(leftMs);
      else this.onSilence();
    }, delayMs);
  }
}
