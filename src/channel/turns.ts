import type { OutgoingMessage } from './transport';

/** Gets everything ready, and returns what tells the core. */
type Preparation = (signal: AbortSignal) => Promise<(() => void) | void>;

export type IsMeant = (message: OutgoingMessage) => boolean;

/** What the user did while something else was under way. */
interface Held {
  message: OutgoingMessage;
  actedMs: number;
}

interface TurnOptions {
  /** What need not wait for it. */
  passes: IsMeant;
  /** It changes the document. */
  isEdit: boolean;
  /** It leads nowhere, so what follows still belongs to where the user was before. */
  isPause: boolean;
}

/** An action that takes a moment. */
interface Turn extends TurnOptions {
  run(): Promise<void>;
}

/**
 * Keeps the user's actions in order when one of them takes a moment, such as a paste, whose content has to be on the server
 * first, or a click, of which the core has to tell where it led: what they do meanwhile waits behind it, however long that takes.
 * When the document is away, nothing comes of that action any more, and what has waited is sent, which asks the gate about it again.
 */
export class Turns {
  /** The first one is under way. */
  private readonly queue: (Held | Turn)[] = [];
  private isGoingAhead = false;
  /** When the user did what is being sent only now. */
  private lateActMs: number | undefined;
  private connection = new AbortController();

  constructor(
    private readonly send: (message: OutgoingMessage) => void,
    private readonly onTake = (): void => {},
  ) {}

  /** Tells whether the core has heard of it. What `passes` need not wait for this action, as long as nothing else does. */
  take(
    prepare: Preparation,
    { passes = () => false, isEdit = true, isPause = false }: Partial<TurnOptions> = {},
  ): Promise<boolean> {
    const { signal } = this.connection;
    return new Promise((resolve) => {
      const run = async (): Promise<void> => resolve(await this.run(prepare, signal));
      const place = this.released ? this.findTurn(passes) : this.queue.length;
      this.queue.splice(place, 0, { run, passes, isEdit, isPause });
      if (this.queue.length === 1) void this.work();
      this.onTake();
    });
  }

  /** A click that has waited takes a turn of its own when it is sent. That comes before what the user did after it. */
  private findTurn(passes: IsMeant): number {
    const place = this.queue.findIndex((next, index) => index > 0 && !(isHeld(next) && passes(next.message)));
    return place < 0 ? this.queue.length : place;
  }

  /** For what has its turn now, or needs none. */
  goAhead(send: () => void): void {
    const wasAhead = this.isGoingAhead;
    this.isGoingAhead = true;
    try {
      send();
    } finally {
      this.isGoingAhead = wasAhead;
    }
  }

  /** For what is sent a moment after the user did it, such as a press that may become a drag. */
  sendLate(actedMs: number, send: () => void): void {
    this.lateActMs = actedMs;
    try {
      send();
    } finally {
      this.lateActMs = undefined;
    }
  }

  /** What has waited and is being sent. */
  get released(): Held | undefined {
    return this.queue.slice(0, 1).find(isHeld);
  }

  private get held(): Held[] {
    return this.queue.slice(1).filter(isHeld);
  }

  /** The user's actions that wait for their turn. */
  get waiting(): OutgoingMessage[] {
    return this.held.map(({ message }) => message);
  }

  /** For how long the first of them does. */
  get waitingMs(): number {
    return Date.now() - (this.held[0]?.actedMs ?? Date.now());
  }

  get isTaken(): boolean {
    return this.queue.length > 0;
  }

  /** Something that changes the document takes a moment, such as a paste. */
  get isEditing(): boolean {
    return this.queue.some((next) => !isHeld(next) && next.isEdit);
  }

  /** When the user did what is being sent, which may have waited. */
  get actedMs(): number {
    return this.released?.actedMs ?? this.lateActMs ?? Date.now();
  }

  /** Tells whether it keeps what the user has just done. */
  holdBack(message: OutgoingMessage): boolean {
    if (this.isGoingAhead || this.queue.every((next) => !isHeld(next) && next.passes(message))) return false;
    this.queue.push({ message, actedMs: this.actedMs });
    return true;
  }

  /** What waits for the action that is under way has lost its place, up to what leads to another one. Returns what that was. */
  drop(leadsOn: IsMeant): OutgoingMessage[] {
    const waiting = this.queue.slice(1);
    const end = waiting.findIndex((next) => (isHeld(next) ? leadsOn(next.message) : !next.isPause));
    const lost = waiting.slice(0, end < 0 ? waiting.length : end).filter(isHeld);
    for (const held of lost) this.queue.splice(this.queue.indexOf(held), 1);
    return lost.map(({ message }) => message);
  }

  /** The document is away. Nothing comes of what is under way, and what waits is passed on at once, in its order. */
  giveUp(): void {
    this.connection.abort();
    this.connection = new AbortController();
  }

  /** An error in one of them stops none of the others. */
  private async work(): Promise<void> {
    const [next] = this.queue;
    if (!next) return;
    try {
      if (isHeld(next)) this.goAhead(() => this.send(next.message));
      else await next.run();
    } finally {
      this.queue.shift();
      void this.work();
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
      if (!signal.aborted) app.console.warn('What the user did has come to nothing:', error);
      return false;
    } finally {
      turn.abort();
    }
  }
}

function isHeld(next: Held | Turn): next is Held {
  return 'message' in next;
}
