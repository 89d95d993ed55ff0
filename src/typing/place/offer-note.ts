import type { DocumentMap } from '../../map/map';

/** A finger may have been on its way to what was there before. */
const leastSightMs = 700;

/**
 * The note below the document that offers text without a place. Its buttons do nothing until one can have seen them where they are, and
 * what they are about.
 */
export class OfferNote {
  private readonly element = document.createElement('div');
  private readonly insertButton = this.createButton(_('Insert here'), true);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly reason = document.createElement('span');
  private readonly warning = document.createElement('span');
  private readonly quote = document.createElement('q');
  /** The Enter that ended a cell belongs to the text, but would put the closing mark on a line of its own. */
  private readonly unseenEnd = document.createElement('span');

  constructor(
    private readonly map: DocumentMap,
    private readonly onDecision: (isWanted: boolean) => void,
  ) {
    this.element.className = 'document-note offered-text';
    this.unseenEnd.hidden = true;
    const text = document.createElement('p');
    text.append(this.reason, ' ', this.quote, this.warning);
    this.element.role = 'group';
    this.element.append(text, this.insertButton, this.createButton(_('Discard'), false));
  }

  listen(signal: AbortSignal): void {
    // Whatever moves the buttons takes room from the document, or gives it back.
    const observer = new ResizeObserver(() => this.rest());
    observer.observe(this.map.getContainer());
    signal.addEventListener('abort', () => {
      observer.disconnect();
      this.element.remove();
    });
    for (const type of ['userplace', 'caretallowed', 'updatepermission'] as const)
      this.map.on(type, () => this.followPlace(), signal);
  }

  /** One can insert it only where one sees a caret. A cell needs none. */
  private followPlace(): void {
    const { map, insertButton } = this;
    const isCaretMissing = map.isPresentationOrDrawing() && !map.isCursorVisible;
    insertButton.disabled = !map.isPermissionEdit() || map.textInput.isPlaceless || isCaretMissing;
  }

  private rest(): void {
    clearTimeout(this.timer);
    this.element.ariaDisabled = 'true';
    this.timer = setTimeout(() => (this.element.ariaDisabled = null), leastSightMs);
  }

  /** Empty when nothing is on offer. */
  show(text: string): void {
    const seen = text.trimEnd();
    this.unseenEnd.textContent = text.slice(seen.length);
    this.quote.replaceChildren(seen, this.unseenEnd);
    if (!text) {
      this.element.remove();
      this.warning.textContent = '';
    } else if (!this.element.isConnected) document.getElementById('document-notes')?.append(this.element);
    // One sees what one types.
    this.quote.parentElement!.scrollTop = 1e6;
  }

  /** For what comes from elsewhere, and not from the keys that one presses now. With `mayBeThere`, some of it may have arrived. */
  explain(isPlaceTaken: boolean, mayBeThere: boolean): void {
    this.rest();
    if (mayBeThere) this.warning.textContent = ` ${_('Part of it may already be in the document.')}`;
    this.reason.textContent = isPlaceTaken
      ? _('The place where you typed this has moved or is gone:')
      : _('This was typed while the document was away, and has not been inserted:');
  }

  private createButton(label: string, isWanted: boolean): HTMLButtonElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'button';
    button.textContent = label;
    button.addEventListener('click', () => this.element.ariaDisabled || this.onDecision(isWanted));
    return button;
  }
}
