import type { DocumentMap } from '../map/map';
import type { GuardedField } from './guarded-field';
import { countCharacters, differenceBetween, type Deletion } from './text-difference';
import type { TypedMessages } from './typed-messages';
import { traceStep } from './typing-trace';

/** Their release means that the caret stands elsewhere, or that a shortcut has changed the text around it. */
const keysThatLeave = new Set([
  ...['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'PageUp', 'PageDown'],
  ...['Tab', 'Escape', 'Control', 'Meta'],
]);

/**
 * Follows what happens in the field. Input methods, on-screen keyboards, dictation and word suggestions change it as they
 * like, so we do not ask what they did: after every change we compare the field with what the core has already, and send
 * the difference.
 */
export class Typing {
  /** What the core has of the text in the field. */
  private sent = '';
  private isComposing = false;
  private deletion: Deletion;
  private isShiftEnter = false;
  /** The deletion that comes next was sent already. */
  private isDeletionSent = false;
  private isEmptying = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly field: GuardedField,
    private readonly messages: TypedMessages,
  ) {}

  listen(signal: AbortSignal): void {
    const { textArea } = this.field;
    textArea.addEventListener('keydown', this.onKeyDown, { signal });
    textArea.addEventListener('keyup', this.onKeyUp, { signal });
    textArea.addEventListener('beforeinput', this.onBeforeInput, { signal });
    textArea.addEventListener('input', this.onInput, { signal });
    textArea.addEventListener('compositionstart', () => (this.isComposing = true), { signal });
    textArea.addEventListener('compositionupdate', this.onInput, { signal });
    textArea.addEventListener('compositionend', this.onCompositionEnd, { signal });
    // A search, for one, leaves the caret in another place.
    textArea.addEventListener('blur', () => this.abortComposition(), { signal });
    // Emptied without the focus, the field has its caret behind the guards.
    textArea.addEventListener('focus', () => this.startAnew(), { signal });
  }

  /** What is typed next has nothing to do with what was typed before. */
  startAnew(placesCaret = true): void {
    const { map, field } = this;
    traceStep(map, 'start anew', { value: field.value, caret: field.caret });
    this.isEmptying = true;
    this.sent = '';
    field.empty(placesCaret);
    this.isEmptying = false;
    traceStep(map, 'started anew', { caret: field.caret });
  }

  abortComposition(): void {
    traceStep(this.map, 'abort composition');
    this.isComposing = false;
    this.startAnew(document.activeElement === this.field.textArea);
  }

  readonly onKeyDown = ({ keyCode, shiftKey }: Pick<KeyboardEvent, 'keyCode' | 'shiftKey'>): void => {
    if (this.isBlocked()) return;
    this.deletion = keyCode === 8 ? 'backward' : keyCode === 46 ? 'forward' : undefined;
    this.isShiftEnter = keyCode === 13 && shiftKey;
  };

  readonly onKeyUp = ({ key }: Pick<KeyboardEvent, 'key'>): void => {
    if (this.isBlocked()) return;
    this.map.notifyActive();
    if (!this.isComposing && keysThatLeave.has(key)) this.startAnew();
  };

  private readonly onBeforeInput = (event: InputEvent): void => {
    if (this.isBlocked()) {
      event.preventDefault();
      return;
    }
    this.isDeletionSent = false;
    const { field } = this;
    const isDeletion = event.inputType === 'deleteContentBackward';
    // A shortcut has selected all, or a keyboard has moved the caret: before the guard, text would be taken for a loss.
    if (!field.canReadCaret || field.caret > 0 || (isDeletion && field.hasSelection)) return;
    if (isDeletion) {
      this.messages.deletion(1, 0);
      this.isDeletionSent = true;
    }
    this.startAnew();
  };

  private readonly onInput = (event: Event): void => {
    if (this.isBlocked()) {
      // Nothing prevents a composition, so its text is thrown away.
      if (event.type === 'input') this.startAnew();
      return;
    }
    const { map } = this;
    // Keys wake the connection, too, but some keyboards on the screen report none.
    if (!map.connection.active) map.wakeUp();
    if (!this.isEmptying) {
      if (event instanceof InputEvent && event.inputType) this.deletion = deletionOf(event.inputType);
      this.sendDifference();
    }
    // This may find the connection gone, and then the keyboard goes elsewhere: the text has to be sent by then.
    map.wakeUp();
  };

  private readonly onCompositionEnd = (event: Event): void => {
    this.isComposing = false;
    this.onInput(event);
  };

  private sendDifference(): void {
    const { field, messages, isDeletionSent } = this;
    this.isDeletionSent = false;
    const side = this.findDeletedGuard();
    if (side) {
      if (side === 'forward') messages.deletion(0, 1);
      else if (side === 'backward' && !isDeletionSent) messages.deletion(this.countDeletedWithGuard(), 0);
      this.startAnew();
      return;
    }

    // The second half of a character may come as a change of its own.
    const present = field.typed.replace(/[\ud800-\udbff]$/, '');
    // Some keyboards leave the caret before the first character.
    const end = field.guardBefore.length + present.length;
    if (!this.sent && [...present].length === 1 && field.caret !== end) field.placeCaret(end);

    const { before, after, typed } = differenceBetween(this.sent, present, this.deletion);
    if (before > 0 || after > 0) messages.deletion(before, after);
    this.sent = present;
    if (typed) this.sendTyped(typed);
    if (after > 0) this.startAnew();
  }

  /** `unknown` when both guards look alike and nothing tells which one is left. */
  private findDeletedGuard(): Deletion | 'unknown' {
    const { field, deletion } = this;
    if (!field.hasGuardBefore()) return 'backward';
    if (!field.hasGuardBehind()) return 'forward';
    if (field.value.length > 1) return undefined;
    if (deletion === 'backward' || field.caret === 0) return 'backward';
    return deletion === 'forward' || field.caret === 1 ? 'forward' : 'unknown';
  }

  /** Phones can delete several words at once, and take the guard for the blank before the first. */
  private countDeletedWithGuard(): number {
    const left = this.field.value.slice(0, -1);
    return Math.max(1, countCharacters(this.sent) - countCharacters(left));
  }

  private sendTyped(text: string): void {
    const { map, messages } = this;
    const formulaBar = map.coreWindows.formulaInputBar;
    if (text === '\n' && this.isShiftEnter && formulaBar && Number(formulaBar.id) === map.getWinId()) {
      // The bar goes on as one text.
      messages.lineBreak(true);
      return;
    }
    for (const [index, line] of text.split('\n').entries()) {
      if (index > 0) {
        messages.lineBreak(text === '\n' && this.isShiftEnter);
        this.startAnew();
      }
      if (line) messages.text(line);
    }
  }

  private isBlocked(): boolean {
    return this.map.uiManager.isUIBlocked();
  }
}

function deletionOf(inputType: string): Deletion {
  if (inputType === 'deleteContentBackward') return 'backward';
  return inputType === 'deleteContentForward' ? 'forward' : undefined;
}
