/** Something that can be switched on and off as often as needed. */
export abstract class Switchable {
  private hooks: AbortController | undefined;

  enable(): void {
    if (this.hooks) return;
    this.hooks = new AbortController();
    this.addHooks(this.hooks.signal);
  }

  disable(): void {
    this.hooks?.abort();
    this.hooks = undefined;
  }

  enabled(): boolean {
    return this.hooks !== undefined;
  }

  /** Pass `signal` to everything you listen to; `disable` then undoes it all. */
  protected abstract addHooks(signal: AbortSignal): void;
}
