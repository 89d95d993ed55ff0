export type RetryPurpose =
  'reconnect' | 'reload' | 'unloading' | 'server restart' | 'idle test' | 'dim' | 'token';

/**
 * The one slot for timers that retry the connection or watch for inactivity. At most one of them is pending:
 * arming one cancels what the slot held, and whoever restores the session cancels whatever it finds.
 */
export class RetryTimer {
  private cancelPending: (() => void) | undefined;

  /** What the pending timer is for; empty when there is none. */
  purpose: RetryPurpose | '' = '';

  once(purpose: RetryPurpose, delayMs: number, run: () => void): void {
    this.cancel();
    this.purpose = purpose;
    const endMs = Date.now() + delayMs;
    let handle: ReturnType<typeof setTimeout>;
    const wait = (): void => {
      // Browsers cut waits above 2^31 - 1 ms to nothing, so a long wait is made of several.
      const leftMs = Math.max(endMs - Date.now(), 0);
      handle = setTimeout(leftMs > longestWaitMs ? wait : finish, Math.min(leftMs, longestWaitMs));
    };
    const finish = (): void => {
      this.clear();
      run();
    };
    this.cancelPending = () => clearTimeout(handle);
    wait();
  }

  repeat(purpose: RetryPurpose, periodMs: number, run: () => void): void {
    this.cancel();
    this.purpose = purpose;
    const handle = setInterval(run, periodMs);
    this.cancelPending = () => clearInterval(handle);
  }

  cancel(): void {
    this.cancelPending?.();
    this.clear();
  }

  private clear(): void {
    this.cancelPending = undefined;
    this.purpose = '';
  }
}

const longestWaitMs = 2 ** 31 - 1;
