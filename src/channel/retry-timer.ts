export type RetryPurpose =
  'reconnect' | 'reload' | 'unloading' | 'server restart' | 'idle test' | 'dim' | 'token';

/**
 * The one slot for timers that retry the connection or watch for inactivity. At most one of them is pending:
 * arming one cancels what the slot held, and whoever restores the session cancels whatever it finds.
 */
export class RetryTimer {
  private handle: ReturnType<typeof setTimeout> | undefined;

  /** What the pending timer is for; empty when there is none. */
  purpose: RetryPurpose | '' = '';

  once(purpose: RetryPurpose, delayMs: number, run: () => void): void {
    this.cancel();
    this.purpose = purpose;
    // Browsers cut waits above 2^31 - 1 ms to nothing, so a long wait is made of several.
    const waitMs = Math.min(delayMs, longestWaitMs);
    this.handle = setTimeout(() => {
      this.purpose = '';
      if (delayMs > waitMs) this.once(purpose, delayMs - waitMs, run);
      else run();
    }, waitMs);
  }

  cancel(): void {
    clearTimeout(this.handle);
    this.purpose = '';
  }
}

const longestWaitMs = 2 ** 31 - 1;
