import type { OutgoingMessage } from './transport';

/** Better that a slow paste comes late than that nothing shows what is typed. */
const longestTurnMs = 3000;

/**
 * Keeps the user's actions in order when one of them takes a moment, such as a paste, whose content has to be on the server
 * first: what they do meanwhile waits for it.
 */
export class Turns {
  /** What waits for the latest of the actions that are under way. */
  private waiting: OutgoingMessage[] | undefined;
  private latest: Promise<void> | undefined;
  private isAhead = false;
  private passes: ((message: OutgoingMessage) => boolean) | undefined;

  constructor(private readonly send: (message: OutgoingMessage) => void) {}

  /** `act` must not reject, and sends by `goAhead`. What `passes` need not wait, as long as nothing else does. */
  take(act: () => Promise<void>, passes?: (message: OutgoingMessage) => boolean): void {
    this.passes = this.latest ? undefined : passes;
    this.waiting = [];
    this.latest = this.run(act, this.waiting, this.latest);
  }

  /** For what belongs to the present turn, and does not wait for it. */
  goAhead(send: () => void): void {
    this.isAhead = true;
    send();
    this.isAhead = false;
  }

  /** Something waits for its turn. */
  get isHolding(): boolean {
    return (this.waiting?.length ?? 0) > 0;
  }

  /** Tells whether it keeps what the user has just done. */
  holdBack(message: OutgoingMessage): boolean {
    if (!this.waiting || this.isAhead) return false;
    if (this.waiting.length === 0 && this.passes?.(message)) return false;
    this.waiting.push(message);
    return true;
  }

  private async run(
    act: () => Promise<void>,
    waiting: OutgoingMessage[],
    before?: Promise<void>,
  ): Promise<void> {
    if (before) await before;
    await Promise.race([act(), new Promise((resolve) => setTimeout(resolve, longestTurnMs))]);
    this.goAhead(() => waiting.forEach((message) => this.send(message)));
    if (this.waiting === waiting) {
      this.waiting = undefined;
      this.latest = undefined;
    }
  }
}
