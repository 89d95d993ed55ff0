import type { OutgoingMessage } from './transport';

/** Gets everything ready, and returns what tells the core. */
type Preparation = (signal: AbortSignal) => Promise<(() => void) | void>;

interface Held {
  message: OutgoingMessage;
  doneMs: number;
}

/**
 * Keeps the user's actions in order when one of them takes a moment, such as a paste, whose content has to be on the server
 * first: what they do meanwhile waits behind it, however long that takes. When the document is away, nothing comes of it any
 * more.
 */
export class Turns {
  /** What comes after the action that is under way, oldest first. */
  private readonly queue: (Held | (() => Promise<void>))[] = [];
  private isBusy = false;
  private isAhead = false;
  private passes: ((message: OutgoingMessage) => boolean) | undefined;
  private released: Held | undefined;
  private connection = new AbortController();

  constructor(
    private readonly send: (message: OutgoingMessage) => void,
    /** What such a message has to wait for by itself. */
    private readonly findDelay: (message: OutgoingMessage) => Promise<void> | undefined = () => undefined,
  ) {}

  /**
   * Tells whether the core has heard of it. What `passes` need not wait for this action, as long as nothing else does.
   */
  take(prepare: Preparation, passes?: (message: OutgoingMessage) => boolean): Promise<boolean> {
    const { signal } = this.connection;
    return new Promise((resolve) => {
      this.queue.push(async () => {
        this.passes = passes;
        resolve(await this.run(prepare, signal));
      });
      if (!this.isBusy) void this.goOn();
    });
  }

  /** For what does not wait for its turn. */
  goAhead(send: () => void): void {
    const wasAhead = this.isAhead;
    this.isAhead = true;
    try {
      send();
    } finally {
      this.isAhead = wasAhead;
    }
  }

  private get held(): Held[] {
    return this.queue.filter((next) => typeof next !== 'function');
  }

  /** The user's actions that wait for their turn. */
  get waiting(): OutgoingMessage[] {
    return this.held.map(({ message }) => message);
  }

  /** For how long the first of them does. */
  get waitingMs(): number {
    return Date.now() - (this.held[0]?.doneMs ?? Date.now());
  }

  get isHolding(): boolean {
    return this.held.length > 0;
  }

  /** When the user did what is being sent. */
  get doneMs(): number {
    return this.released?.doneMs ?? Date.now();
  }

  /** Tells whether it keeps what the user has just done. */
  holdBack(message: OutgoingMessage): boolean {
    if (this.isAhead) return false;
    const isFree = this.isBusy ? this.queue.length === 0 && this.passes?.(message) : !this.findDelay(message);
    if (isFree) return false;
    this.queue.push({ message, doneMs: Date.now() });
    if (!this.isBusy) void this.goOn();
    return true;
  }

  /** What waits for the action that is under way has lost its place, up to a message that leads to another one. */
  drop(leadsOn: (message: OutgoingMessage) => boolean): OutgoingMessage[] {
    const { waiting } = this;
    const end = this.queue.findIndex((next) => typeof next === 'function' || leadsOn(next.message));
    return waiting.slice(0, this.queue.splice(0, end < 0 ? this.queue.length : end).length);
  }

  /** The document is away. What waits is passed on at once, in its order. */
  giveUp(): void {
    this.connection.abort();
    this.connection = new AbortController();
  }

  /** An error in one of them stops none of the others. */
  private async goOn(): Promise<void> {
    const [next] = this.queue;
    this.isBusy = next !== undefined;
    if (next === undefined) return;
    const delay = typeof next === 'function' ? undefined : this.findDelay(next.message);
    if (delay) {
      this.passes = undefined;
      const { signal } = this.connection;
      await Promise.race([delay, new Promise((resolve) => signal.addEventListener('abort', resolve))]);
      void this.goOn();
      return;
    }
    this.queue.shift();
    try {
      if (typeof next === 'function') await next();
      else {
        this.released = next;
        this.goAhead(() => this.send(next.message));
      }
    } finally {
      this.released = undefined;
      void this.goOn();
    }
  }

  private async run(prepare: Preparation, signal: AbortSignal): Promise<boolean> {
    const turn = new AbortController();
    try {
      signal.throwIfAborted();
      const end = new Promise<never>((_resolve, reject) =>
        signal.addEventListener('abort', () => reject(signal.reason as Error), { signal: turn.signal }),
      );
      const tell = await Promise.race([prepare(signal), end]);
      if (tell) this.goAhead(tell);
      return true;
    } catch (error) {
      app.console.warn('What the user did has come to nothing:', error);
      return false;
    } finally {
      turn.abort();
    }
  }
}
