import type { OutgoingMessage } from './transport';

/** What changes the text or puts the caret elsewhere. Releases of keys and buttons do neither. */
const action =
  /^(textinput|removetextcontext|key type=input|mouse type=buttondown|selecttext|paste) |^vyn \.vyn:(Undo|Redo|Cut|Paste|SelectAll)/;

/** All that the user does, in the order in which it has to happen. */
const byUser = /^(textinput|removetextcontext|key|windowkey|mouse|selecttext|vyn|paste|save) /;

/** Nobody does more while an answer is under way. */
const longestMemory = 500;

const longestAnswerMs = 10_000;

/** Better that a slow paste comes late than that nothing shows what is typed. */
const longestTurnMs = 3000;

/** The user's last actions, oldest first, as the messages that told the core. */
export interface Actions {
  arrived: string[];
  /** They were sent, but perhaps the connection died before they got there. */
  uncertain: string[];
}

interface Ping {
  /** Of all actions up to now, how many were sent before it. */
  sentCount: number;
  /** Absent when somebody else has asked. */
  onAnswer?: () => void;
}

/**
 * Knows which of the user's actions have reached the core. Nothing confirms them, but the core works in order: when it
 * answers a "ping", it has all that was sent before.
 */
export class Delivery {
  private arrived: string[] = [];
  private uncertain: string[] = [];
  /** Of the user's actions over this connection. */
  arrivedCount = 0;
  private pings: Ping[] = [];
  private hasAnswered = false;
  private askedFirstMs: number | undefined;
  private isPingDue = false;
  private isPageActing = false;
  private heldBack: string[] | undefined;
  /** The latest action that takes a moment. Absent when none does, and when others hold back what the user does. */
  private lastTurn: Promise<void> | undefined;

  /** `send` puts a message on the wire at once. */
  constructor(private readonly send: (message: string) => void) {}

  /** The core has all that the user did. */
  get isSettled(): boolean {
    return this.uncertain.length === 0;
  }

  /** The core owes an answer, and has given such answers before. */
  get awaitsAnswer(): boolean {
    return this.hasAnswered && this.pings.length > 0;
  }

  /** The user has done something over this connection. */
  get hasActions(): boolean {
    return this.sentCount > 0;
  }

  /** Hears of all that somebody sends. False when the message has to wait. */
  pass(message: OutgoingMessage): boolean {
    if (typeof message !== 'string' || this.isPageActing) return true;
    if (this.heldBack && byUser.test(message)) {
      this.heldBack.push(message);
      return false;
    }
    if (/^ping\b/.test(message)) this.pings.push({ sentCount: this.sentCount });
    // The phone app's core is on the same device, and nothing gets lost on the way.
    else if (action.test(message) && !ThisIsAMobileApp) this.noteAction(message);
    return true;
  }

  /** From now on, what the user does waits, behind `messages`. */
  holdBack(messages: string[] = []): void {
    this.heldBack ??= messages;
  }

  get isHoldingBack(): boolean {
    return (this.heldBack?.length ?? 0) > 0;
  }

  /** Ends that, and hands out what has waited. */
  release(): string[] {
    const messages = this.heldBack?.splice(0) ?? [];
    this.heldBack = undefined;
    this.lastTurn = undefined;
    return messages;
  }

  /**
   * For what takes a moment, such as a paste, whose content has to be on the server first. It comes after all that the
   * user did before, and what they do meanwhile comes after it. `act` must not reject.
   */
  takeTurn(act: () => Promise<void>): void {
    // Without a connection it is not clear when anything happens.
    if (this.heldBack && !this.lastTurn) {
      void act();
      return;
    }
    const waiting: string[] = [];
    this.heldBack = waiting;
    this.lastTurn = this.runTurn(act, waiting, this.lastTurn);
  }

  private async runTurn(act: () => Promise<void>, waiting: string[], before?: Promise<void>): Promise<void> {
    if (before) await before;
    await Promise.race([act(), new Promise((resolve) => setTimeout(resolve, longestTurnMs))]);
    this.goAhead(() => {
      for (const message of waiting.splice(0)) if (this.pass(message)) this.send(message);
    });
    if (this.heldBack === waiting) this.release();
  }

  /** For what belongs to the present turn: it does not wait for those that come later. */
  goAhead(send: () => void): void {
    const { heldBack, lastTurn } = this;
    if (lastTurn) this.heldBack = undefined;
    send();
    if (lastTurn) this.heldBack = heldBack;
  }

  /** Returns false when somebody else waits for this answer. */
  onPong(): boolean {
    const ping = this.pings.shift();
    if (!ping) return false;
    this.hasAnswered = true;
    this.confirm(ping.sentCount - this.arrivedCount);
    if (this.uncertain.length > 0) this.pingSoon();
    ping.onAnswer?.();
    return ping.onAnswer !== undefined;
  }

  /** Calls back when the core has dealt with all that was sent so far; never, when the connection is lost before. */
  whenArrived(onAnswer: () => void): void {
    this.askedFirstMs ??= Date.now();
    this.pings.push({ sentCount: this.sentCount, onAnswer });
    this.send('ping');
  }

  /** For what `act` sends in the user's name, but for the page. */
  actAsPage(act: () => void): void {
    this.isPageActing = true;
    act();
    this.isPageActing = false;
  }

  /** For what has turned out to have arrived over the last connection. */
  remember(arrived: string[]): void {
    this.arrived = arrived;
  }

  /** Forgets everything, since the connection is gone, and tells what that was. */
  startAnew(): Actions {
    const last = this.isCoreMute
      ? { arrived: this.uncertain, uncertain: [] }
      : { arrived: this.arrived, uncertain: this.uncertain };
    this.arrived = [];
    this.uncertain = [];
    this.arrivedCount = 0;
    this.pings = [];
    return last;
  }

  /** It has had the time to answer and never did, so its silence says nothing about what has arrived. */
  private get isCoreMute(): boolean {
    return !this.hasAnswered && Date.now() - (this.askedFirstMs ?? Date.now()) > longestAnswerMs;
  }

  private noteAction(message: string): void {
    this.uncertain.push(message);
    if (this.uncertain.length > longestMemory) this.confirm(1);
    this.pingSoon();
  }

  private get sentCount(): number {
    return this.arrivedCount + this.uncertain.length;
  }

  private confirm(count: number): void {
    if (count <= 0) return;
    this.arrived.push(...this.uncertain.splice(0, count));
    this.arrivedCount += count;
    this.arrived.splice(0, this.arrived.length - longestMemory);
  }

  /** One is enough for all that is sent in a turn, and for all that follows until its answer. */
  private pingSoon(): void {
    if (this.isPingDue || this.pings.some(({ onAnswer }) => onAnswer)) return;
    this.isPingDue = true;
    queueMicrotask(() => {
      this.isPingDue = false;
      if (this.uncertain.length > 0) this.whenArrived(() => {});
    });
  }
}
