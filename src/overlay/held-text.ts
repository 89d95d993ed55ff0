import type { Map } from '../map/map';
import { countCharacters } from './text-difference';
import { dropCharacters, isTyping, typedBy } from './typed-history';
import type { TextReceiver } from './typing';

/** A line break with Shift, which ends the line but not the paragraph. */
const softBreak = '\u2028';

/** Takes what is typed while the document is away. */
export class HeldText implements TextReceiver {
  private held = '';
  /** How much of the text before the caret is to go first. */
  private removedCount = 0;

  /** Only `removableCount` characters of the document may be deleted: nobody sees what else would go. */
  constructor(
    private readonly map: Map,
    private readonly removableCount: number,
    private readonly onChange: (text: string) => void,
  ) {}

  get isEmpty(): boolean {
    return this.held === '' && this.removedCount === 0;
  }

  toString(): string {
    return this.held.replaceAll(softBreak, '\n');
  }

  text(text: string): void {
    const { connection } = this.map;
    if (connection.fatal || connection.ended) return;
    // The windows that the core paints are gone for good, and what is typed there may be a password.
    if (!this.map.editorHasFocus()) return;
    this.held += text;
    this.onChange(String(this));
  }

  lineBreak(withShift: boolean): void {
    this.text(withShift ? softBreak : '\n');
  }

  deletion(before: number): void {
    if (!this.map.editorHasFocus()) return;
    const beyond = Math.max(0, before - countCharacters(this.held));
    this.removedCount = Math.min(this.removedCount + beyond, this.removableCount);
    this.held = dropCharacters(this.held, before);
    this.onChange(String(this));
  }

  /** Types what these messages would have typed and deleted. */
  take(messages: string[]): void {
    this.held = typedBy(messages.filter(isTyping), this.held);
    this.onChange(String(this));
  }

  /** What was typed earlier and did not arrive, either. */
  putBefore(text: string): void {
    this.held = text + this.held;
    this.onChange(String(this));
  }

  giveTo(receiver: TextReceiver): void {
    if (this.removedCount > 0) receiver.deletion(this.removedCount, 0);
    sendLines(this.held, receiver);
  }
}

export function sendLines(text: string, receiver: TextReceiver): void {
  for (const part of text.split(/(\n|\u2028)/)) {
    if (part === '\n' || part === softBreak) receiver.lineBreak(part === softBreak);
    else if (part) receiver.text(part);
  }
}
