/*
 * Two popups at the caret show text that the document lacks: one only displays what is held, the
 * other quotes text that the user can insert or discard. The quote element is itself the record of
 * what is offered, so insertion reads the text back from it. Both buttons end the offer in the
 * same way, which tells the owner first and then empties the quote.
 */
import type { Map } from '../map/map';
import type { TextNotice } from './connection-gap';
import { sendLines } from './held-text';
import { nearestInSight } from './in-sight';
import { Popup } from './popup';
import type { TextReceiver } from './typing';

/** Shows text that the document does not have yet, at the caret. */
export class UnsentText implements TextNotice {
  private readonly held = new Popup({ className: 'held-text' });
  private readonly offer = new Popup({ className: 'offered-text' });
  private readonly quote = document.createElement('q');
  /** What was left over from earlier. */
  private leftOver = '';

  /** `onDecision` hears that the user has decided about the text. */
  constructor(
    private readonly map: Map,
    private readonly core: TextReceiver,
    private readonly onDecision: () => void,
  ) {
    const content = document.createElement('div');
    content.append(
      _('This was typed while the document was away, and has not been inserted:'),
      this.quote,
      createButton(_('Insert here'), () => this.insert()),
      createButton(_('Discard'), () => this.end()),
    );
    // The buttons are pressed with keys that would also type.
    for (const type of ['keydown', 'keyup'])
      content.addEventListener(type, (event) => event.stopPropagation());
    this.offer.setContent(content);
  }

  showHeld(text: string): void {
    this.held.setContent(text);
    this.show(this.held, text !== '');
  }

  /**
   * With "ab" kept earlier, offering "c" and then "cd" quotes "abc" and then "abcd": each call
   * replaces only what came after the kept text.
   */
  showOffer(text: string): void {
    this.quote.textContent = this.leftOver + text;
    this.show(this.offer, this.quote.textContent !== '');
  }

  keepOffer(): void {
    this.leftOver = this.quote.textContent;
  }

  close(): void {
    this.held.close();
    this.offer.close();
  }

  private insert(): void {
    // Without a loaded document or the right to edit, the button does nothing and the offer stays
    // open.
    if (!this.map._docLoaded || !this.map.isPermissionEdit()) return;
    // Read before `end`, which empties the quote.
    const text = this.quote.textContent;
    this.end();
    sendLines(text, this.core);
  }

  private end(): void {
    this.onDecision();
    this.leftOver = '';
    this.showOffer('');
    this.map.focus(true);
  }

  private show(popup: Popup, isShown: boolean): void {
    const { map } = this;
    const caret = map._docLayer?._visibleCursor;
    // An open popup keeps its place while its content changes. Without a visible caret none opens.
    if (!isShown) popup.close();
    else if (!popup.isOpen() && caret) {
      const corner = map.containerPointToLayerPoint(nearestInSight(map, caret));
      popup.setLatLng(map.layerPointToLatLng(corner));
      map.addLayer(popup);
    }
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
