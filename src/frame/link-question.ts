import { openDialog } from '../kit/dialog';
import type { Map } from '../map/map';
import { isAddressOf, openAddress } from './open-address';

const safeProtocols = ['http:', 'https:', 'mailto:'];

/** Asks before a link in the document takes the user elsewhere. */
export function listenForLinks(map: Map): void {
  map.on('warn', ({ cmd, url }) => {
    if (cmd === 'openlink' && url) askToOpen(map, url);
  });
}

function askToOpen(map: Map, url: string): void {
  const isSafe = isAddressOf(url, safeProtocols);
  const address = document.createElement('p');
  address.className = 'external-address';
  address.dir = 'ltr';
  // Letters that turn the direction would let it read as another one.
  const shown = url.replace(/\p{Bidi_Control}/gu, encodeURIComponent);
  address.textContent = shown;
  openDialog({
    message: isSafe ? errorMessages.leaving : errorMessages.invalidLink.replace('%url', () => shown),
    content: address,
    buttons: isSafe ? [{ label: _('Open link'), answer: 'open', kind: 'primary' }] : [],
    hasCloseButton: true,
    onAnswer: () => openAddress(globalThis.processMivoUrl?.({ url, type: 'doc' }) ?? url, safeProtocols),
    onClose: () => map.focus(),
  });
}
