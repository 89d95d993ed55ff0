/** Behind what is typed. */
const guardBehind = ' ';

/**
 * The field that takes the keyboard for the document. Nobody sees it. Around what was typed stands one blank on each
 * side: browsers and on-screen keyboards only tell of a deletion when there is something to delete.
 */
export class GuardedField {
  readonly wrapper = document.createElement('div');
  readonly textArea = document.createElement('textarea');
  readonly guardBefore: string;
  /** False where the browser does not tell where the field's caret is. */
  canReadCaret: boolean | undefined;

  constructor() {
    // After a plain blank, keyboards on Android would begin each word with a capital letter.
    this.guardBefore = Browser.android && Browser.webkit ? '\u00a0' : ' ';
    this.build();
    this.empty();
  }

  get value(): string {
    return this.textArea.value;
  }

  /** Both guards and nothing typed. */
  get emptyValue(): string {
    return this.guardBefore + guardBehind;
  }

  /** The field's own caret, as far as the browser tells. */
  get caret(): number {
    return this.textArea.selectionStart;
  }

  get hasSelection(): boolean {
    return this.textArea.selectionEnd > this.caret;
  }

  /** Placing the caret may open the keyboard of a phone, so that is left out for a field without the focus. */
  empty(placesCaret = true): void {
    this.textArea.value = this.emptyValue;
    if (!placesCaret) return;
    this.placeCaret(1);
    this.canReadCaret ??= this.caret === 1;
  }

  placeCaret(position: number): void {
    try {
      this.textArea.setSelectionRange(position, position);
    } catch {
      // Some keyboards insist on a place of their own.
    }
  }

  hasGuardBefore(): boolean {
    return this.value.startsWith(this.guardBefore);
  }

  hasGuardBehind(): boolean {
    return this.value.endsWith(guardBehind);
  }

  /** What was typed. Both guards must be there. */
  get typed(): string {
    return this.value.slice(this.guardBefore.length, -guardBehind.length);
  }

  /** For developers who want to see what an input method does. */
  show(isShown: boolean): void {
    this.wrapper.classList.toggle('is-shown', isShown);
  }

  private build(): void {
    const { wrapper, textArea } = this;
    wrapper.id = 'doc-clipboard-container';
    wrapper.className = 'clipboard-container';
    textArea.id = 'clipboard-area';
    textArea.className = 'clipboard';
    // No browser may add to what is typed, not even a line break.
    const attributes = {
      autocapitalize: 'off',
      autofocus: 'true',
      autocorrect: 'off',
      autocomplete: 'off',
      spellcheck: 'false',
      wrap: 'off',
    };
    for (const [name, value] of Object.entries(attributes)) textArea.setAttribute(name, value);
    // Until the user may edit.
    textArea.disabled = true;
    // Emptied while the keyboard was elsewhere, it has its caret behind both guards.
    textArea.addEventListener('focus', () => {
      if (this.value === this.emptyValue && this.caret > 1) this.placeCaret(1);
    });
    textArea.ariaLabel = _('Document');
    wrapper.append(textArea);
  }
}
