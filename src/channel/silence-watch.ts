import type { Delivery } from './delivery';

/** After so long without an answer, the user is told that the document is away. */
const shortestSilenceMs = 4000;
/** A busy core needs its time; all the same, nobody should wait for minutes. */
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
  /** When something has come last. */
  lastSignMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private doubtTimer: ReturnType<typeof setTimeout> | undefined;
  private isSilent = false;

  constructor(
    private readonly delivery: Delivery,
    private readonly hooks: {
      isAnswerDue: () => boolean;
      /** The core owes an answer, and nothing at all comes. Or something has come again. */
      onSilence: (isSilent: boolean) => void;
      /** The connection is dead. */
      onDeath: () => void;
    },
  ) {}

  /** Something has come, whatever it is. */
  hear(): void {
    this.lastSignMs = Date.now();
    this.endDoubt();
    if (this.isSilent) this.tell(false);
  }

  /** Asks for a sign of life and does not wait long for it: something happened that connections seldom survive. */
  doubt(): void {
    if (!this.delivery.hasAnswered || this.doubtTimer !== undefined) return;
    this.waitForSign(longestDoubtMs);
    this.delivery.ask();
  }

  /** If nothing comes in that time, the connection is dead. */
  waitForSign(longestMs: number): void {
    this.doubtTimer = setTimeout(() => {
      this.endDoubt();
      if (this.hooks.isAnswerDue()) this.hooks.onDeath();
    }, longestMs);
  }

  /** Call it before something is sent. The core may be busy with that for long, so the question goes ahead. */
  wake(): void {
    if (Date.now() - this.lastSignMs > longestRestMs) this.doubt();
  }

  /** Call it when something was sent. */
  start(): void {
    if (this.timer === undefined && this.delivery.waitingSinceMs !== undefined) this.wait(shortestSilenceMs);
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.isSilent = false;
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
      if (waitingSinceMs === undefined || !this.hooks.isAnswerDue()) return;
      // Before that question, nothing may have been due for long.
      const silentMs = Date.now() - Math.max(this.lastSignMs, waitingSinceMs);
      if (silentMs >= longestSilenceMs) {
        this.hooks.onDeath();
        return;
      }
      if (silentMs >= shortestSilenceMs && !this.isSilent) this.tell(true);
      this.wait((this.isSilent ? longestSilenceMs : shortestSilenceMs) - silentMs);
    }, delayMs);
  }

  private tell(isSilent: boolean): void {
    this.isSilent = isSilent;
    this.hooks.onSilence(isSilent);
  }
}
