/*
 * Builds the signing toolbar in its place on the page and hands its clicks to the map, which
 * passes them on to the signing code. The bar starts hidden, and is set up again whenever a
 * document layer starts. The items hold no state of their own: the signing code finds them by id
 * to show, hide and fill them.
 */
import { writeOn } from '../../frame/bars/write-on';
import type { Control } from '../../frame/frame-parts';
import { imageAddress } from '../../base/resource-address';
import { type Bar, type BarItem, bars, createBar } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';

export const barName = 'document-signing-bar';

/** Above the document, for who signs it. Pages without a signing service have no place for it. */
export class SigningBar implements Control {
  private map!: DocumentMap;

  /**
   * The signing features must be on the map by now, since creating the bar asks the map for its
   * items.
   */
  onAdd(map: DocumentMap): void {
    this.map = map;
    this.create();
    map.on('doclayerinit', () => this.onDocLayerInit());
  }

  private create(): void {
    const { map } = this;
    const place = document.getElementById(barName);
    if (!place) return;
    place.hidden = true;
    createBar(barName, place, map.setupSigningToolbarItems(), {
      label: _('Sign document'),
      onClick: ({ target, subItem }, bar) => this.onClick(bar, target, subItem),
    });
  }

  private onClick(bar: Bar, id: string, entry?: { id?: string }): void {
    const { map } = this;
    writeOn(map, id);
    // An id that the bar doesn't find counts as enabled, so its click goes through.
    if (!bar.find(id)?.disabled) map.handleSigningClickEvent(id, entry);
  }

  private onDocLayerInit(): void {
    if (document.getElementById(barName)) this.map.signingInitializeBar();
  }
}

// prettier-ignore
export function createItems(): BarItem[] {
  // These ids are what the signing code's clicks and updates go by. The passport menu is filled
  // after login.
  return [
    { type: 'html', id: 'logo', html: createLogo() },
    { type: 'menu', id: 'passport', text: _('Select passport'), items: [] },
    { type: 'html', id: 'current-passport', html: createText(_('Passport: N/A')) },
    { type: 'break', id: 'passport-break' },
    { type: 'button', id: 'sign-upload', text: _('Sign'), hint: _('Sign document') },
    { type: 'break', id: 'sign-upload-break' },
    { type: 'html', id: 'current-document-status-label', html: createLabel() },
    { type: 'html', id: 'current-document-status', html: createText(_('N/A')) },
    { type: 'spacer' },
    { type: 'html', id: 'identity' },
    { type: 'button', id: 'login', text: _('Login'), hint: _('Login') },
    { type: 'button', id: 'close-document-signing-bar', img: 'closetoolbar', hint: _('Close') },
  ];
}

export function createText(text: string): HTMLElement {
  const element = document.createElement('span');
  // As text, a passport called "<b>Work" shows its brackets and makes no element.
  element.textContent = text;
  return element;
}

function createLabel(): HTMLElement {
  const element = document.createElement('b');
  element.textContent = `${_('Status:')}\u00a0`;
  return element;
}

function createLogo(): HTMLElement {
  const logo = document.createElement('img');
  logo.src = imageAddress('sigilore.png');
  logo.alt = 'Sigilore';
  logo.height = 32;
  return logo;
}

/**
 * Undefined where the page has no place for the bar, so callers must allow for that.
 */
export function signingBar(): Bar | undefined {
  return bars.get(barName);
}
