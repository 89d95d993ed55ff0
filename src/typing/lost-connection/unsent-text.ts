import type { Point } from '../../base/geometry';
import { VYNKey } from '../../channel/key-codes';
import { type Dialog, getOpenDialogs } from '../../kit/dialog';
import type { Map } from '../../map/map';
import { nearestInSight } from '../in-sight';
import { placeOfUser } from '../../overlay/place-of-user';
import { Popup } from '../../overlay/popup';
import type { TypedMessages } from '../typed-messages';

/** On wide screens, lines no longer than these are easy to read. */
const widestCssPixels = 300;
/** What waits can be narrower, so that it begins at the caret nearly everywhere on a phone. */
const narrowestCssPixels = 120;
/** Between it and the edge of the view. */
const gapCssPixels = 8;

/** Shows text that the document does not have yet, at the caret. */
export class UnsentText {
  private readonly held = new Popup({ className: 'held-text' });
  private readonly offer = new Popup({ className: 'offered-text' });
  private readonly offerContent = document.createElement('div');
  private readonly quote = document.createElement('q');
  private offerCorner: Point | undefined;
  private isHolding = false;
  /** It lay over the document when that had no place for something. */
  private cover: Dialog | undefined;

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
    this.offerContent.append(
      _('This was typed while the document was away, and has not been inserted:'),
      this.quote,
      createButton(_('Insert here'), () => this.insert()),
      createButton(_('Discard'), () => this.discard()),
    );
    // The buttons are pressed with keys that would also type.
    for (const type of ['keydown', 'keyup'])
      this.offerContent.addEventListener(type, (event) => event.stopPropagation());
    this.offer.setContent(this.offerContent);
  }

  listen(signal: AbortSignal): void {
    // The offer stays in sight while the user goes to where the text belongs, or others write above.
    this.map.on('move', () => this.offer.isOpen() && this.place(this.offer, this.offerCorner!), signal);
    this.map.on('resize', () => this.offer.isOpen() && this.raiseOffer(this.offerCorner!), signal);
    signal.addEventListener('abort', () => this.close());
  }

  /** It waits for the document; empty when nothing does. */
  showHeld(text: string): void {
    this.held.setContent(text);
    this.isHolding = text !== '';
    this.noteUnsent();
    if (!text) this.held.close();
    else if (!this.held.isOpen()) this.open(this.held, narrowestCssPixels);
  }

  /** Nobody but the user knows where it belongs. */
  get offered(): string {
    return this.quote.textContent;
  }
  set offered(text: string) {
    this.quote.textContent = text;
    this.cover = getOpenDialogs().findLast(({ isModal }) => isModal);
    this.noteUnsent();
    if (!text) {
      this.offer.close();
      return;
    }
    if (!this.offer.isOpen()) {
      this.offerCorner = this.open(this.offer, widestCssPixels);
      if (this.map.isPresentationOrDrawing()) this.moveBelowSlide(this.offerCorner);
    }
    this.raiseOffer(this.offerCorner!);
  }

  /** Since when nothing hides it. */
  get uncoveredMs(): number {
    return this.cover ? (this.cover.closedMs ?? Infinity) : 0;
  }

  private close(): void {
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

  private noteUnsent(): void {
    const { connection } = this.map;
    const hasUnsentText = this.isHolding || this.offered !== '';
    if (connection.hasUnsentText === hasUnsentText) return;
    connection.hasUnsentText = hasUnsentText;
    this.map.fire('unsenttext');
  }

  /** Near the caret, with room for so much beside it: the end of a line, and the buttons, are not to be beyond the edge. */
  private open(popup: Popup, leastCssPixels: number): Point {
    const { map } = this;
    const corner = nearestInSight(map, placeOfUser(map));
    const width = map.getSize().x - gapCssPixels;
    corner.x = Math.max(0, Math.min(corner.x, width - leastCssPixels));
    popup.setMaxWidth(Math.min(widestCssPixels, width - corner.x));
    this.place(popup, corner);
    map.addLayer(popup);
    return corner;
  }

  /**
   * Slides are small, also on wide screens, and it would cover the text where the user has to click. On the right, it is also
   * beside the notice of the lost connection.
   */
  private moveBelowSlide(corner: Point): void {
    const { x: width, y: height } = this.map.getSize();
    corner.x = Math.max(0, width - gapCssPixels - widestCssPixels);
    corner.y = height;
    this.place(this.offer, corner);
  }

  /** So far that it is not below the edge. */
  private raiseOffer(corner: Point): void {
    const { bottom } = this.offerContent.parentElement!.getBoundingClientRect();
    const tooFarCssPixels = bottom + gapCssPixels - this.map.getContainer().getBoundingClientRect().bottom;
    if (tooFarCssPixels <= 0) return;
    corner.y -= tooFarCssPixels;
    this.place(this.offer, corner);
  }

  private place(popup: Popup, corner: Point): void {
    const { map } = this;
    popup.setLatLng(map.layerPointToLatLng(map.containerPointToLayerPoint(corner)));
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
