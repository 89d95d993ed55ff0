import type { DocumentMap } from '../../map/map';

/** The note below the document that offers text without a place. */
export class OfferNote {
  private readonly element = document.createElement('div');
  private readonly insertButton = createButton(_('Insert here'), () => this.onDecision(true));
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
    const discardButton = createButton(_('Discard'), () => this.onDecision(false));
    this.element.append(text, this.insertButton, discardButton);
  }

  listen(signal: AbortSignal): void {
    signal.addEventListener('abort', () => this.element.remove());
    for (const type of ['userplace', 'updatepermission'] as const)
      this.map.on(type, () => this.followPlace(), signal);
  }

  /** One can insert it only where one sees a caret. */
  private followPlace(): void {
    const { map, insertButton } = this;
    insertButton.disabled = !map.isPermissionEdit() || map.textInput.isPlaceless;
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
  }

  explain(isPlaceTaken: boolean): void {
    this.reason.textContent = isPlaceTaken
      ? _('The place where you typed this has moved or is gone:')
      : _('This was typed while the document was away, and has not been inserted:');
  }

  /** Some of what is on offer may have arrived. */
  warn(): void {
    this.warning.textContent = ` ${_('Part of it may already be in the document.')}`;
  }
}

function createButton(label: string, act: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'button';
  button.textContent = label;
  button.addEventListener('click', act);
  return button;
}
