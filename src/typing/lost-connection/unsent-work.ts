import type { DocumentMap } from '../../map/map';

/** Most of what one does is at the core by then, and nobody needs to hear of it. */
const momentMs = 300;
const lookMs = 100;

/** Tells when something that the user wrote or changed has not reached the core for a moment, and when all has. */
export class UnsentWork {
  private isTold = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly isThere: () => boolean,
    private readonly onLook: () => void,
  ) {}

  listen(signal: AbortSignal): void {
    for (const type of ['turntaken', 'userplace', 'commentwriting'] as const)
      this.map.on(type, () => this.watch(), signal);
    signal.addEventListener('abort', () => clearTimeout(this.timer));
  }

  /** The user has done something, or it has lost its place. */
  watch(): void {
    this.timer ??= setTimeout(() => this.look(), momentMs);
  }

  private look(): void {
    const isThere = this.isThere();
    // What has just arrived is not saved, and the core will say so.
    if (isThere !== this.isTold && (isThere || app.socket!.delivery.isNewsCertain)) {
      this.isTold = isThere;
      this.map.fire('unsentwork', { isThere });
    }
    this.onLook();
    this.timer = this.isTold ? setTimeout(() => this.look(), lookMs) : undefined;
  }
}
