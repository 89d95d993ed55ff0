import type { OutgoingMessage } from '../channel/transport';
import { unsavedId, type CommentRecord } from './records';

/** A text on its way to the core. */
export interface SentText {
  text: string;
  kind: 'comment' | 'reply';
  /** The comment that was written, or that the text answers. */
  data: CommentRecord;
  /** The core may give this user another name after an outage. */
  author: string;
  /** So many of the user's actions had gone out by then. */
  sentCount: number;
  /** The core was asked for all that it has, since it told nothing of this. */
  isAsked?: boolean;
}

/** Nobody has read a comment, written it anew and saved that any sooner. */
const timeToChangeMs = 2000;
/** The core has dealt with the command, and most tell of the comment long before that. */
const newsDelayMs = 5000;

/**
 * Keeps what was written until the core tells of it. The connection may die on the way, or the core refuse the command;
 * then its user gets the text back.
 */
export class SentTexts {
  private readonly sent = new Set<SentText>();
  private wasLost = false;
  /** The comment that was last changed here, and when the core told that. */
  private lastChanged: { text: SentText; toldMs: number } | undefined;

  /** `bringBack` opens the text again. */
  constructor(
    private readonly bringBack: (lost: SentText) => void,
    private readonly ownName: () => string,
  ) {}

  add(written: Omit<SentText, 'author' | 'sentCount'>): void {
    const { sentCount } = app.socket!.delivery;
    const text: SentText = { ...written, author: this.ownName(), sentCount };
    this.sent.add(text);
    app.socket?.delivery.whenAnswered(() => setTimeout(() => this.ask(text), newsDelayMs));
  }

  /** Some cores tell late, and some refuse a command without a word. Their list has what has arrived. */
  private ask(text: SentText): void {
    if (!this.sent.has(text) || this.wasLost) return;
    text.isAsked = true;
    const list = text.data.change ? 'AcceptTrackedChanges' : 'ViewAnnotations';
    app.socket?.sendMessage(`commandvalues command=.vyn:${list}`);
  }

  /** The core has yet to tell of them. */
  get texts(): string[] {
    return [...this.sent].map(({ text }) => text);
  }

  /** What was written here, if that is what the core tells. */
  confirm(data: CommentRecord): SentText | undefined {
    const own = [...this.sent].find((sent) => this.isSame(sent, data));
    if (!own) return undefined;
    this.sent.delete(own);
    if (own.kind === 'comment' && own.data.id === data.id)
      this.lastChanged = { text: own, toldMs: Date.now() };
    return own;
  }

  /** The text that was saved here when somebody else saved the same comment, and so did not see what they replace. */
  takeReplaced(data: CommentRecord): SentText | undefined {
    const { text, toldMs } = this.lastChanged ?? {};
    if (text?.data.id !== data.id || withPlainSpaces(data.text).includes(withPlainSpaces(text.text)))
      return undefined;
    this.lastChanged = undefined;
    return Date.now() - toldMs! < timeToChangeMs ? text : undefined;
  }

  private confirmAll(records: readonly CommentRecord[]): void {
    if (this.sent.size > 0) for (const data of records) this.confirm(data);
  }

  /** These messages have waited, and do not go out any more. */
  onDropped(messages: readonly OutgoingMessage[]): void {
    const isIn = ({ text }: SentText): boolean =>
      messages.some((message) => String(message).includes(JSON.stringify(text)));
    this.giveBack([...this.sent].filter(isIn));
  }

  onLoss(): void {
    this.wasLost = true;
  }

  /** These are all comments that the core has. After an outage, it tells that by itself. */
  onComments(records: readonly CommentRecord[]): void {
    this.confirmAll(records);
    const { wasLost } = this;
    this.wasLost = false;
    this.giveBack([...this.sent].filter((text) => wasLost || (text.isAsked && !text.data.change)));
  }

  /** The same for tracked changes. */
  onChanges(records: readonly CommentRecord[]): void {
    this.confirmAll(records);
    this.giveBack([...this.sent].filter((text) => text.isAsked && text.data.change));
  }

  private giveBack(texts: readonly SentText[]): void {
    // While the document is away, nobody knows yet.
    if (!this.wasLost) for (const text of texts) if (this.sent.delete(text)) this.bringBack(text);
  }

  private isSame({ text, kind, author, data: { id } }: SentText, data: CommentRecord): boolean {
    const [told, sent] = [withPlainSpaces(data.text), withPlainSpaces(text)];
    const isNew = kind === 'comment' && id === unsavedId;
    // A cell has one comment, and a core may put what is new below what somebody else has said there.
    if (isNew && data.cellPos && told.endsWith(` ${sent}`)) return true;
    if (told !== sent) return false;
    return kind === 'comment' && !isNew ? data.id === id : data.author === author;
  }
}

/** Cores end lines in their own way, and drop blanks that nobody sees. */
function withPlainSpaces(text: string): string {
  return text.trim().replace(/\s+/g, ' ');
}
