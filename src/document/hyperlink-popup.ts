import type { LatLng } from '../base/geometry';
import { shownAddress } from '../base/shown-address';
import type { DocumentMap } from '../map/map';
import { Popup } from '../overlay/popup';

declare module '../map/map' {
  interface DocumentMap {
    /** Shows where the link under the caret leads. */
    hyperlinkPopup: Popup | undefined;
  }
}

/** Shows where a link leads while the caret is in it. */
export class HyperlinkPopup {
  constructor(private readonly map: DocumentMap) {}

  show(position: LatLng, url: string): void {
    // These lead to another place in the same document.
    if (url.startsWith('#')) return;
    const { map } = this;
    const link = document.createElement('a');
    link.id = 'hyperlink-pop-up';
    link.dir = 'ltr';
    link.textContent = shownAddress(url);
    link.addEventListener('click', () => map.fire('warn', { url, cmd: 'openlink' }));
    const popup = new Popup({ className: 'hyperlink-popup' });
    popup.setContent(link);
    popup.setLatLng(position);
    map.addLayer(popup);
    map.hyperlinkPopup = popup;
    const line = map.docLayer?.ownCaret.corePixels?.getSize().y;
    if (line) link.parentElement!.style.setProperty('--line-height', `${line / app.dpiScale}px`);
  }

  close(): void {
    this.map.hyperlinkPopup?.close();
    this.map.hyperlinkPopup = undefined;
  }
}
