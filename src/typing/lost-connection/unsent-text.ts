import type { DocumentMap } from '../../map/map';
import type { Point } from '../../base/geometry';
import { HeldText } from './held-text';

/** Shows text that the document does not have yet: what waits at the caret, and what is on offer below the document. */
export class UnsentText {
  private readonly held: HeldText;
  private readonly offer = document.createElement('div');
  private readonly insertButton = createButton(_('Insert here'), () => this.decide(this.offered));
  private readonly reason = document.createElement('span');
  private readonly warning = document.createElement('span');
  private readonly quote = document.createElement('q');
  /** The Enter that ended a cell belongs to the text, but would put the closing mark on a line of its own. */
  private readonly unseenEnd = document.createElement('span');

  constructor(
    private readonly map: DocumentMap,
    /** Gets what the user wants of the text on offer: all or nothing. */
    private readonly onDecision: (wanted: string) => void,
  ) {
    this.held = new HeldText(map);
    this.offer.className = 'document-note offered-text';
    this.unseenEnd.hidden = true;
    const text = document.createElement('p');
    text.append(this.reason, ' ', this.quote, this.warning);
    const discardButton = createButton(_('Discard'), () => this.decide(''));
    this.offer.append(text, this.insertButton, discardButton);
  }

  listen(signal: AbortSignal): void {
    signal.addEventListener('abort', () => this.close());
    for (const type of ['userplace', 'updatepermission'] as const)
      this.map.on(type, () => this.followPlace(), signal);
  }

  /** One can insert it only where one sees a caret. */
  private followPlace(): void {
    const { map, insertButton } = this;
    insertButton.disabled = !map.isPermissionEdit() || map.textInput.isPlaceless;
  }

  /** It waits for the document; empty when nothing does. */
  showHeld(text: string, caretInLine?: Point): void {
    this.held.show(text, caretInLine);
  }

  /** Nobody but the user knows where it belongs. */
  get offered(): string {
    return this.quote.textContent;
  }
  set offered(text: string) {
    const seen = text.trimEnd();
    this.unseenEnd.textContent = text.slice(seen.length);
    this.quote.replaceChildren(seen, this.unseenEnd);
    if (!text) {
      this.offer.remove();
      this.warning.textContent = '';
    } else if (!this.offer.isConnected) document.getElementById('document-notes')?.append(this.offer);
  }

  explain(isPlaceTaken: boolean): void {
    this.reason.textContent = isPlaceTaken
      ? _('Others have moved or deleted the place where you typed this:')
      : _('This was typed while the document was away, and has not been inserted:');
  }

  /** Some of what is on offer may have arrived. */
  warn(): void {
    this.warning.textContent = ` ${_('Part of it may already be in the document.')}`;
  }

  private close(): void {
    this.held.close();
    this.offer.remove();
  }

  private decide(wanted: string): void {
    this.offered = '';
    this.onDecision(wanted);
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
