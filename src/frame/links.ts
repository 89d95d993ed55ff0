/*
 * Turns a click on a link into a pop-up at the link's place, or into a dialog that asks before the
 * address is opened. A click that can't be placed is fired again as a 'warn' event with
 * 'openlink', and the second listener here answers it just as it answers that event from
 * elsewhere.
 */
import { Point, readWholeNumbers } from '../base/geometry';
import { shownAddress, withoutUser } from '../base/shown-address';
import { openDialog } from '../kit/dialog';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { isAddressOf, openAddress } from './open-address';

const safeProtocols = ['http:', 'https:', 'mailto:'];

/** A link in the document shows where it leads, and asks before it takes the user there. */
export function listenForLinks(map: DocumentMap): void {
  map.on('hyperlinkclicked', (event) => onHyperlinkClicked(map, event));
  map.on('warn', ({ cmd, url }) => {
    if (cmd === 'openlink' && url) askToOpen(map, url);
  });
}

/** The text with the place holds two corners of the link in twips, with its size between them. */
function onHyperlinkClicked(map: DocumentMap, { url, coordinates }: MapEvents['hyperlinkclicked']): void {
  if (!url) return;
  // In '0, 1500, 900, 300, 0, 0, 3000', the top is 1500 and the left is 3000. A shorter text
  // leaves one undefined, and the question comes instead.
  const [, top, , , , , left] = readWholeNumbers(coordinates ?? '');
  const layer = map.docLayer;
  if (!layer || top === undefined || left === undefined) {
    map.fire('warn', { url, cmd: 'openlink' });
    return;
  }
  layer.hyperlinkPopup.close();
  layer.hyperlinkPopup.show(layer.twipsToLatLng(new Point(left, top)), url);
}

function askToOpen(map: DocumentMap, link: string): void {
  const url = withoutUser(link);
  const isSafe = isAddressOf(url, safeProtocols);
  const shown = shownAddress(url);
  const address = document.createElement('div');
  address.className = 'external-address';
  address.dir = 'ltr';
  const host = document.createElement('strong');
  host.textContent = URL.parse(url)?.host ?? '';
  const whole = document.createElement('p');
  whole.textContent = shown;
  address.append(host, whole);
  // The replacement is a function because in a plain string, signs such as $& in the address would
  // be expanded.
  openDialog({
    message: isSafe ? errorMessages.leaving : errorMessages.invalidLink.replace('%url', () => shown),
    content: address,
    buttons: isSafe ? [{ label: _('Open link'), answer: 'open', kind: 'primary' }] : [],
    hasCloseButton: true,
    // The page's hook may return another address than the one checked above, so openAddress checks
    // the protocol again.
    onAnswer: () => openAddress(globalThis.processMivoUrl?.({ url, type: 'doc' }) ?? url, safeProtocols),
    onClose: () => map.focus(map.canAcceptKeyboardInput()),
  });
}
