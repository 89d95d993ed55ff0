import { openDialog } from '../kit/dialog';
import type { Map } from '../map/map';

const safeProtocols = ['http:', 'https:', 'mailto:', 'tel:', 'ftp:'];

/** Asks before a link in the document takes the user elsewhere. */
export function listenForLinks(map: Map): void {
  map.on('hyperlinkclicked', ({ url }) => askToOpen(url));
  map.on('warn', ({ cmd, url }) => {
    if (cmd === 'openlink' && url) askToOpen(url);
  });
}

function askToOpen(url: string): void {
  const isSafe = safeProtocols.includes(URL.parse(url)?.protocol ?? '');
  const address = document.createElement('p');
  address.className = 'external-address';
  address.dir = 'ltr';
  address.textContent = url;
  openDialog({
    message: isSafe ? errorMessages.leaving : errorMessages.invalidLink.replace('%url', () => url),
    content: address,
    buttons: isSafe ? [{ label: _('Open link'), answer: 'open', kind: 'primary' }] : [],
    hasCloseButton: true,
    onAnswer: () => {
      window.open(globalThis.processMivoUrl?.({ url, type: 'doc' }) ?? url, '_blank', 'noopener');
    },
  });
}
