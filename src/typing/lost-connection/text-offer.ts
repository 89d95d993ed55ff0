import { isAction, isSave } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import type { Map } from '../../map/map';
import type { TypedMessages } from '../typed-messages';
import { listTyped, type TypedIn } from './typed-summary';
import { isTyping } from './typed-text';
import { UnsentText } from './unsent-text';

/** Nobody reads an offer and answers it so quickly. */
const leastReadingMs = 1000;

/**
 * The text that has no place any more. The user puts the caret where it belongs, and until then, what is typed is added to
 * it.
 */
export class TextOffer {
  /** Where only keys had no place, what is typed belongs here until the user can have seen that. */
  private kind: 'text' | 'keys' | undefined;
  private changedMs = 0;
  /** It ends as soon as the user can have seen it. */
  private isEnding = false;
  /** The user wanted to save what is on offer. */
  private save: string | undefined;
  readonly unsent: UnsentText;

  constructor(
    map: Map,
    messages: TypedMessages,
    private readonly hooks: {
      send: (message: string) => void;
      /** Nothing is added any more. */
      onEnd: () => void;
    },
  ) {
    this.unsent = new UnsentText(map, messages, {
      onDecision: () => this.end(),
      onDone: () => this.sendSave(),
    });
  }

  get isOpen(): boolean {
    return this.hasText || (this.kind === 'keys' && this.isBlind);
  }

  get hasText(): boolean {
    return this.kind === 'text' && !(this.isEnding && !this.isBlind);
  }

  /** The user can't have seen yet that the last words have no place. A dialog may have been in the way, such as for a link. */
  get isBlind(): boolean {
    return Date.now() - Math.max(this.changedMs, this.unsent.uncoveredMs) < leastReadingMs;
  }

  /** `goesOn` when what follows belongs to it as well. */
  add(messages: readonly OutgoingMessage[], where: TypedIn, goesOn = messages.some(isTyping)): void {
    const text = listTyped(messages.filter(isAction), where);
    const save = messages.findLast(isSave);
    if (save && text) this.save = save;
    else if (save) this.hooks.send(save);
    // Nothing is missing.
    if (!goesOn && !messages.some(isTyping)) return;
    this.unsent.offered = [this.unsent.offered, text].filter(Boolean).join('\n');
    if (goesOn) this.kind = text ? 'text' : 'keys';
    this.isEnding = false;
    this.changedMs = Date.now();
  }

  addTyping(typing: string, where: TypedIn): void {
    if (this.hasText) {
      this.unsent.offered = listTyped([typing], where, this.unsent.offered);
      this.changedMs = Date.now();
    } else if (listTyped([typing], where) !== '') this.add([typing], where);
  }

  /** This was sent before the rest was offered, and may not have arrived. */
  addBefore(actions: readonly string[], where: TypedIn): void {
    const text = listTyped(actions, where);
    if (text) this.unsent.offered = `${text}\n${this.unsent.offered}`;
  }

  /** A request that may have been lost waits for the user's decision as well. */
  keepSave(save: string | undefined): void {
    this.save ??= save;
  }

  /** The user goes on elsewhere. The text stays in sight. */
  end(): void {
    if (!this.kind) return;
    this.forget();
    this.hooks.onEnd();
  }

  /** On another sheet, nobody knows yet which cell is selected. */
  endWhenSeen(): void {
    this.isEnding = true;
  }

  forget(): void {
    this.kind = undefined;
    this.isEnding = false;
  }

  private sendSave(): void {
    const { save } = this;
    this.save = undefined;
    if (save) this.hooks.send(save);
  }
}
