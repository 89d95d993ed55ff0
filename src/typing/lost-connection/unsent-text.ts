import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { nearestInSight } from '../in-sight';
import { placeOfUser } from '../../overlay/place-of-user';
import { Popup } from '../../overlay/popup';
import type { TypedMessages } from '../typed-messages';

/** On wide screens, lines no longer than these are easy to read. */
const widestCssPixels = 300;
/** What waits can be narrower, so that it begins at the caret nearly everywhere on a phone. */
const narrowestCssPixels = 120;

/** Shows text that the document does not have yet, at the caret. */
export class UnsentText {
  private readonly held = new Popup({ className: 'held-text' });
  private readonly offer = new Popup({ className: 'offered-text' });
  private readonly quote = document.createElement('q');
  private isHolding = false;

  constructor(
    private readonly map: Map,
    private readonly messages: TypedMessages,
    private readonly hooks: {
      /** The user has decided about the text on offer. */
      onDecision: () => void;
      /** If it was to be inserted, it is. */
      onDone: () => void;
    },
  ) {
    const content = document.createElement('div');
    content.append(
      _('This was typed while the document was away, and has not been inserted:'),
      this.quote,
      createButton(_('Insert here'), () => this.insert()),
      createButton(_('Discard'), () => this.discard()),
    );
    // The buttons are pressed with keys that would also type.
    for (const type of ['keydown', 'keyup'])
      content.addEventListener(type, (event) => event.stopPropagation());
    this.offer.setContent(content);
  }

  /** It waits for the document; empty when nothing does. */
  showHeld(text: string): void {
    this.held.setContent(text);
    this.isHolding = text !== '';
    this.show(this.held, this.isHolding);
  }

  /** Nobody but the user knows where it belongs. */
  get offered(): string {
    return this.quote.textContent;
  }
  set offered(text: string) {
    this.quote.textContent = text;
    this.show(this.offer, text !== '');
  }

  close(): void {
    this.held.close();
    this.offer.close();
    this.map.connection.hasUnsentText = false;
  }

  private insert(): void {
    if (!this.map.docLoaded || !this.map.isPermissionEdit()) return;
    for (const text of this.takeOffer().split(/([\n\t])/)) {
      if (text === '\n') this.messages.lineBreak(false);
      // In a sheet, it leads to the next cell.
      else if (text === '\t') this.messages.key(0, VYNKey.TAB);
      else if (text) this.messages.text(text);
    }
    this.hooks.onDone();
  }

  private discard(): void {
    this.takeOffer();
    this.hooks.onDone();
  }

  private takeOffer(): string {
    const text = this.offered;
    this.offered = '';
    this.hooks.onDecision();
    this.map.focus(true);
    return text;
  }

  private show(popup: Popup, isShown: boolean): void {
    const { map } = this;
    map.connection.hasUnsentText = this.isHolding || this.offered !== '';
    if (!isShown) popup.close();
    else if (!popup.isOpen()) {
      const corner = nearestInSight(map, placeOfUser(map));
      const { x: width } = map.getSize();
      // The end of it, and the buttons, are not to be beyond the edge.
      const least = popup === this.held ? narrowestCssPixels : widestCssPixels;
      corner.x = Math.max(0, Math.min(corner.x, width - least));
      popup.setMaxWidth(Math.min(widestCssPixels, width - corner.x));
      popup.setLatLng(map.layerPointToLatLng(map.containerPointToLayerPoint(corner)));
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
