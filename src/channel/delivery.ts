import { kindOf, leavesCell } from './message-kinds';
import type { OutgoingMessage } from './transport';

/** Enough of what has arrived to find the place again. */
const longestMemory = 500;

const longestAnswerMs = 10_000;

/** So long after an action, the core has told all that came of it. */
const newsMs = 100;
/** Some take longer. After that, its news certainly comes of others. */
export const longestNewsMs = 600;
/** Two questions may get nearer to each other on their way. */
export const secondQuestionMs = 120;

/** The user's last actions, oldest first, as the messages that told the core. */
export interface Actions {
  arrived: string[];
  /** They were sent, but perhaps the connection died before they got there. */
  uncertain: string[];
}

interface Action {
  message: string;
  /** When the core had it for certain. */
  gotMs?: number;
}

interface Ping {
  sentMs: number;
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
  private actions: Action[] = [];
  /** So many of the user's actions have gone over this connection. */
  sentCount = 0;
  private pings: Ping[] = [];
  /** The core answers a "ping". Not every one does. */
  hasAnswered = false;
  /** When the core was asked the last question that it has answered. All that it had to tell by then is here. */
  toldMs = Date.now();
  private askedFirstMs: number | undefined;
  /** When it has answered that. */
  private answeredMs = 0;
  private nextQuestion: ReturnType<typeof setTimeout> | undefined;

  /** `send` puts a message on the wire at once. What the page does there by itself is no action of the user. */
  constructor(readonly send: (message: string) => void) {}

  // ---- What the core has ------------------------------------------------------------------------------------

  /** The core has all that the user did. */
  get isSettled(): boolean {
    return this.actions.at(-1)?.gotMs !== undefined || this.actions.length === 0;
  }

  /** The core has also told what came of that, such as where its cursor is now. */
  get hasToldAll(): boolean {
    return this.isTold(this.actions.at(-1));
  }

  /** The same for the last such action. */
  hasTold(isMeant: (action: string) => boolean): boolean {
    return this.isTold(this.actions.findLast(({ message }) => isMeant(message)));
  }

  /** What the core tells now may come of such an action. */
  hasJustDone(isMeant: (action: string) => boolean, withinMs = longestNewsMs): boolean {
    const action = this.actions.findLast(({ message }) => isMeant(message));
    return action !== undefined && Date.now() - (action.gotMs ?? Date.now()) < withinMs;
  }

  /** The core has told which cell is the current one. */
  get isCellKnown(): boolean {
    return this.stepUnderWay === undefined;
  }

  /** The user's last step to another cell, until the core has told where it has led. Letters and formats leave the cell as it is. */
  get stepUnderWay(): string | undefined {
    const step = this.actions.findLast(({ message }) => leavesCell(message));
    return this.isTold(step) ? undefined : step?.message;
  }

  /** A second answer has come so much later: the line is in order, so the news between the two is here. */
  private isTold(action: Action | undefined): boolean {
    if (!action) return true;
    const { gotMs } = action;
    return gotMs !== undefined && (this.answeredMs - gotMs >= newsMs || this.isMute);
  }

  /** The user's actions that may not have arrived. */
  get uncertainActions(): readonly string[] {
    return this.actions.flatMap(({ message, gotMs }) => (gotMs === undefined ? [message] : []));
  }

  /** So many of the user's actions have arrived for certain. */
  get arrivedCount(): number {
    return this.sentCount - this.uncertainActions.length;
  }

  /** The user's last such action, whether or not the core has it. */
  findLast(isWanted: (action: string) => boolean): string | undefined {
    return this.actions.findLast(({ message }) => isWanted(message))?.message;
  }

  /** Since when the core owes an answer, if it has given such answers before. */
  get waitingSinceMs(): number | undefined {
    return this.hasAnswered ? this.pings[0]?.sentMs : undefined;
  }

  /** How long the core takes to answer, or has taken by now. */
  get answerMs(): number {
    const { answeredMs, toldMs, waitingSinceMs = Date.now() } = this;
    return Math.max(answeredMs - toldMs, Date.now() - waitingSinceMs);
  }

  /** The core has had the time to answer and never did, so its silence says nothing about what has arrived. */
  get isMute(): boolean {
    return !this.hasAnswered && Date.now() - (this.askedFirstMs ?? Date.now()) > longestAnswerMs;
  }

  // ---- What goes out, and its answers -----------------------------------------------------------------------

  /** Hears of all that somebody sends. */
  note(message: OutgoingMessage): void {
    if (typeof message === 'string' && /^ping\b/.test(message)) this.notePing();
    // The phone app's core is on the same device, and nothing gets lost on the way.
    else if (!ThisIsAMobileApp && !['own', 'release', 'window'].includes(kindOf(message)))
      this.noteAction(message);
  }

  /** Returns false when somebody else waits for this answer. */
  onPong(): boolean {
    const ping = this.pings.shift();
    if (!ping) return false;
    this.hasAnswered = true;
    this.toldMs = ping.sentMs;
    this.answeredMs = Date.now();
    this.confirm(ping.sentCount);
    ping.onAnswer?.();
    if (this.pings.length === 0) this.askLater();
    return ping.onAnswer !== undefined;
  }

  /** What the page does in the user's place, ahead of all that waits for the document. */
  sendAction(message: string): void {
    this.note(message);
    this.send(message);
  }

  /** For a sign that the core is there, and has all that was sent so far. */
  ask(): void {
    this.whenAnswered(() => {});
  }

  /** Calls back when the core has dealt with all that was sent so far; never, when the connection is lost before. */
  whenAnswered(onAnswer: () => void): void {
    this.askedFirstMs ??= Date.now();
    this.notePing(onAnswer);
    this.send('ping');
  }

  /** The same when the core has told what came of that, too. Where it matters most, even one that takes long. */
  whenTold(onNews: () => void, longestMs = newsMs): void {
    const { pings } = this;
    let gotMs = Infinity;
    this.whenAnswered(() => (gotMs = Date.now()));
    const onAnswer = (): void => (Date.now() - gotMs >= longestMs ? onNews() : askLater());
    const askLater = (): void => {
      // Another connection has others.
      setTimeout(
        () => this.pings === pings && this.whenAnswered(onAnswer),
        Math.max(secondQuestionMs, longestMs),
      );
    };
    askLater();
  }

  /** For what has turned out to have arrived over the last connection. */
  remember(arrived: string[]): void {
    this.actions = arrived.map((message) => ({ message, gotMs: 0 }));
  }

  /** Forgets everything, since the connection is gone, and tells what that was. */
  startAnew(): Actions {
    this.trustMuteCore();
    const uncertain = [...this.uncertainActions];
    const arrived = this.actions.filter(({ gotMs }) => gotMs !== undefined).map(({ message }) => message);
    this.actions = [];
    this.sentCount = 0;
    this.pings = [];
    this.toldMs = Date.now();
    return { arrived, uncertain };
  }

  private notePing(onAnswer?: () => void): void {
    this.pings.push({ sentMs: Date.now(), sentCount: this.sentCount, ...(onAnswer && { onAnswer }) });
  }

  private noteAction(message: OutgoingMessage): void {
    // Nobody will ask for what was pasted, which may be large, or written in a dialog, which may be a password.
    const kept = typeof message === 'string' ? message.replace(/(?<=\n|^dialogevent )[^]+/, '') : 'paste ';
    this.actions.push({ message: kept });
    this.sentCount += 1;
    this.trustMuteCore();
    this.pingSoon();
  }

  private trustMuteCore(): void {
    if (this.isMute) this.confirm(this.sentCount);
  }

  /** The core has the first so many. */
  private confirm(sentCount: number): void {
    const { actions } = this;
    const count = actions.length - (this.sentCount - sentCount);
    for (let index = count - 1; index >= 0 && actions[index]!.gotMs === undefined; index -= 1)
      actions[index]!.gotMs = Date.now();
    actions.splice(0, count - longestMemory);
  }

  /** Until the core has told what came of all that the user did. */
  private askLater(): void {
    if (this.hasToldAll) return;
    clearTimeout(this.nextQuestion);
    this.nextQuestion = setTimeout(() => this.hasToldAll || this.ask(), secondQuestionMs);
  }

  /**
   * One is enough for all that is sent in a turn. What follows has its own: on a slow line, the picture of a letter would be
   * here long before we know that the letter has arrived.
   */
  private pingSoon(): void {
    queueMicrotask(() => {
      const isAsked = this.pings.at(-1)?.sentCount === this.sentCount;
      if (!this.isSettled && !isAsked) this.ask();
      this.askLater();
    });
  }
}
