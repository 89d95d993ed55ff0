import type { OutgoingMessage } from './transport';

/** All that the user does, in the order in which it has to happen. */
const byUser =
  /^(textinput|removetextcontext|key|windowkey|mouse|selecttext|vyn|paste|insertfile|save|setclientpart) |^resetselection$/;

/** Changes the text where the caret is, or the current cell of a sheet. */
const change =
  /^(textinput|removetextcontext|paste) |^vyn \.vyn:(Cut|Paste|InsertTable|InsertSymbol|DeleteTable)/;

/** May lead elsewhere, to another cell too. Releases of keys and buttons do not. */
const way =
  /^(key type=input|mouse type=buttondown|selecttext|insertfile|setclientpart) |^vyn \.vyn:(Undo|Redo|SelectAll|GoToCell)/;

/** Says how the next letters look, or those that are selected. */
const format =
  /^vyn \.vyn:(Bold|Italic|Underline\w*|Strikeout|Overline|SuperScript|SubScript|Grow|Shrink|FontHeight|CharFontName|Color|FontColor|BackColor|CharBackColor)\b/;

/** Ctrl with E, J, L or R aligns the paragraph, as some commands do. */
const alignmentKey = /^key type=input char=0 key=(8708|8713|8715|8721)\b/;

/** Commands that put the caret elsewhere, or a text before it: what was typed before does not stand there. */
const leap = /^vyn \.vyn:((Insert|Delete)(Rows|Columns)|Insert(Footnote|Endnote)|ExecuteSearch|SetHyperlink)/;

/** Enough of what has arrived to find the place again. */
const longestMemory = 500;

const longestAnswerMs = 10_000;

/** So long after its answer, the core has told all that came of an action. */
export const newsMs = 100;

/** The user's last actions, oldest first, as the messages that told the core. */
export interface Actions {
  arrived: string[];
  /** They were sent, but perhaps the connection died before they got there. */
  uncertain: string[];
  /** The last request to save, if it may not have got there either. */
  uncertainSave?: string | undefined;
}

/** A command that is none of the actions, a key that does the same, or what was done in a dialog or the sidebar. */
export interface Command {
  message: string;
  /** So many of the uncertain actions were sent before it. */
  index: number;
}

/** An object of its own for each request, as these are all alike. */
interface Save {
  message: string;
}

interface Ping {
  sentMs: number;
  /** Of all actions up to now, how many were sent before it. */
  sentCount: number;
  /** The last request to save that was sent before it. */
  save: Save | undefined;
  /** The same for commands. */
  command: Command | undefined;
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
  private uncertainSave: Save | undefined;
  /** Each with the count of all actions that were sent before it. */
  private commands: Command[] = [];
  /** Of the user's actions over this connection. */
  arrivedCount = 0;
  /** So many were sent before the last command that has put the caret elsewhere. */
  private countBeforeLeap: number | undefined;
  /** So many were sent after the last other command, which may have changed the document, too. */
  sinceCommandCount = 0;
  private pings: Ping[] = [];
  /** The core answers a "ping". Not every one does. */
  hasAnswered = false;
  private askedFirstMs: number | undefined;
  private isPingDue = false;
  private lastAnswerMs = 0;

  /** Asked about all that the user does before it is sent. True for what is held back, to be sent later. */
  holdBack: (message: OutgoingMessage) => boolean = () => false;

  /** `send` puts a message on the wire at once. What the page does there by itself is no action of the user. */
  constructor(readonly send: (message: string) => void) {}

  /** The core has all that the user did. */
  get isSettled(): boolean {
    return this.uncertain.length === 0;
  }

  /** Since when that is so. What the core tells of its effects comes right before or after it. */
  settledMs = 0;
  private isNewsConfirmed = true;

  /** The core has told what came of it, too, such as where its cursor is now. */
  get isNewsHere(): boolean {
    return this.isSettled && Date.now() - this.settledMs >= newsMs;
  }

  /** When the core got the last action that may have led elsewhere. */
  private ledMs = 0;

  /** The core has told which cell is the current one. Letters and formats leave it as it is. */
  get isCellKnown(): boolean {
    return !this.uncertain.some(isWay) && Date.now() - this.ledMs >= newsMs;
  }

  /** Another answer since then has shown that the connection didn't go before that news. */
  get isNewsCertain(): boolean {
    return this.isNewsHere && (this.isNewsConfirmed || this.isMute);
  }

  /** The user's last action of a kind, whether or not the core has it. */
  findLast(kind: RegExp): string | undefined {
    return [...this.arrived, ...this.uncertain].findLast((action) => kind.test(action));
  }

  /** Since when the core owes an answer, if it has given such answers before. */
  get waitingSinceMs(): number | undefined {
    return this.hasAnswered ? this.pings[0]?.sentMs : undefined;
  }

  /** How long the core takes to answer, or has taken by now. */
  get answerMs(): number {
    const { waitingSinceMs } = this;
    return Math.max(this.lastAnswerMs, waitingSinceMs === undefined ? 0 : Date.now() - waitingSinceMs);
  }

  /** These may not have arrived. */
  get uncertainActions(): readonly string[] {
    return this.uncertain;
  }
  get uncertainCommands(): Command[] {
    if (this.isMute) return [];
    return this.commands.map(({ message, index }) => ({ message, index: index - this.arrivedCount }));
  }

  /** Hears of all that somebody sends. */
  note(message: OutgoingMessage): void {
    if (typeof message === 'string' && /^ping\b/.test(message)) this.notePing();
    // The phone app's core is on the same device, and nothing gets lost on the way.
    else if (ThisIsAMobileApp) return;
    else if (isAction(message)) this.noteAction(message);
    else if (isSave(message)) this.noteSave(message);
    else if (/^(vyn|dialogevent) /.test(String(message)) || isAlignmentKey(message))
      this.noteCommand(String(message));
  }

  /** Returns false when somebody else waits for this answer. */
  onPong(): boolean {
    const ping = this.pings.shift();
    if (!ping) return false;
    this.hasAnswered = true;
    this.lastAnswerMs = Date.now() - ping.sentMs;
    this.confirm(ping.sentCount - this.arrivedCount);
    if (ping.save === this.uncertainSave) this.uncertainSave = undefined;
    if (ping.command) this.confirmCommands(this.commands.indexOf(ping.command) + 1);
    ping.onAnswer?.();
    return ping.onAnswer !== undefined;
  }

  /** To where the user is. What the user does meanwhile waits until the core is there. */
  lead(way: string): void {
    this.note(way);
    this.send(way);
  }

  /** Calls back when the core has dealt with all that was sent so far; never, when the connection is lost before. */
  whenArrived(onAnswer: () => void): void {
    this.askedFirstMs ??= Date.now();
    this.notePing(onAnswer);
    this.send('ping');
  }

  /** The same when the core has told what came of it, too. */
  whenNewsIsHere(onNews: () => void): void {
    const { pings } = this;
    const isSameConnection = (): boolean => this.pings === pings;
    this.whenArrived(() => setTimeout(() => isSameConnection() && onNews(), newsMs));
  }

  /** For what has turned out to have arrived over the last connection. */
  remember(arrived: string[]): void {
    this.arrived = arrived;
  }

  /** Forgets everything, since the connection is gone, and tells what that was. */
  startAnew(): Actions {
    this.trustMuteCore();
    const { uncertain, arrivedCount, countBeforeLeap = -Infinity } = this;
    const arrived = this.arrived.slice(Math.max(0, this.arrived.length - (arrivedCount - countBeforeLeap)));
    const uncertainSave = this.uncertainSave?.message;
    this.arrived = [];
    this.uncertain = [];
    this.uncertainSave = undefined;
    this.commands = [];
    this.arrivedCount = 0;
    this.countBeforeLeap = undefined;
    this.isNewsConfirmed = true;
    this.pings = [];
    this.lastAnswerMs = 0;
    return { arrived, uncertain, uncertainSave };
  }

  private notePing(onAnswer?: () => void): void {
    const { sentCount, uncertainSave: save } = this;
    const command = this.commands.at(-1);
    this.pings.push({ sentMs: Date.now(), sentCount, save, command, ...(onAnswer && { onAnswer }) });
  }

  private noteSave(message: string): void {
    // If it has arrived after all, there is nothing left to save a second time.
    this.uncertainSave = { message: message.replace('dontSaveIfUnmodified=0', 'dontSaveIfUnmodified=1') };
    this.trustMuteCore();
    this.pingSoon();
  }

  private noteCommand(message: string): void {
    this.sinceCommandCount = 0;
    this.commands.push({ message, index: this.sentCount });
    this.trustMuteCore();
    this.pingSoon();
  }

  private noteAction(message: OutgoingMessage): void {
    this.sinceCommandCount += 1;
    // What was pasted may be large, and nobody will ask for it.
    this.uncertain.push(typeof message === 'string' ? message.replace(/(?<=\n)[^]+/, '') : 'paste ');
    this.trustMuteCore();
    this.pingSoon();
  }

  /** The core has had the time to answer and never did, so its silence says nothing about what has arrived. */
  get isMute(): boolean {
    return !this.hasAnswered && Date.now() - (this.askedFirstMs ?? Date.now()) > longestAnswerMs;
  }

  private trustMuteCore(): void {
    if (!this.isMute) return;
    this.confirm(this.uncertain.length);
    this.uncertainSave = undefined;
    this.commands = [];
  }

  private get isAnythingUncertain(): boolean {
    return !this.isSettled || this.uncertainSave !== undefined || this.commands.length > 0;
  }

  private get sentCount(): number {
    return this.arrivedCount + this.uncertain.length;
  }

  private confirmCommands(count: number): void {
    const leaps = this.commands.splice(0, count).filter(({ message }) => leap.test(message));
    this.countBeforeLeap = leaps.at(-1)?.index ?? this.countBeforeLeap;
  }

  private confirm(count: number): void {
    if (count <= 0) return;
    this.settledMs = Date.now();
    const arrived = this.uncertain.splice(0, count);
    if (arrived.some(isWay)) this.ledMs = this.settledMs;
    this.arrived.push(...arrived);
    this.arrivedCount += count;
    this.arrived.splice(0, this.arrived.length - longestMemory);
    this.isNewsConfirmed = false;
    if (this.isSettled) this.confirmNews(this.sentCount);
  }

  private confirmNews(sentCount: number): void {
    const isLast = (): boolean => this.isSettled && this.sentCount === sentCount;
    setTimeout(() => {
      if (isLast() && !this.isNewsConfirmed) this.whenArrived(() => (this.isNewsConfirmed = isLast()));
    }, newsMs);
  }

  /**
   * One is enough for all that is sent in a turn. What follows has its own: on a slow line, the picture of a letter would be
   * here long before we know that the letter has arrived.
   */
  private pingSoon(): void {
    if (this.isPingDue || this.isMute) return;
    this.isPingDue = true;
    queueMicrotask(() => {
      this.isPingDue = false;
      if (this.isAnythingUncertain) this.whenArrived(() => {});
    });
  }
}

export function isByUser(message: OutgoingMessage): boolean {
  // What is no text is a picture that was pasted.
  return typeof message !== 'string' || byUser.test(message);
}

export function isSave(message: OutgoingMessage): message is string {
  return typeof message === 'string' && message.startsWith('save ');
}

/** To another slide or sheet. */
export function isSwitch(message: OutgoingMessage): boolean {
  return typeof message === 'string' && message.startsWith('setclientpart ');
}

export function isFormatCommand(message: string): boolean {
  return format.test(message);
}

export function isAlignmentKey(message: OutgoingMessage): boolean {
  return typeof message === 'string' && alignmentKey.test(message);
}

export function isAction(message: OutgoingMessage): boolean {
  return typeof message !== 'string' || change.test(message) || isWay(message) || format.test(message);
}

function isWay(action: string): boolean {
  return way.test(action) && !isAlignmentKey(action);
}
