import type { Map } from '../map/map';

const lastWordsMs = 4000;

/** Says why the document is away. */
export function tellOutage(map: Map, text: string): void {
  map.connection.outage = text;
  if (!map.wopi.DisableInactiveMessages) map.uiManager.showSnackbar(text);
}

/** For whoever wants something that the document does not get later. */
export function remindOfOutage(map: Map): void {
  tellOutage(map, map.connection.outage || _('The server has been disconnected.'));
}

/**
 * The document is back, and the notice soon wrong. It stays a moment: after a short gap, it is what tells the user
 * why the page looked different.
 */
export function endOutage({ connection, uiManager }: Map): void {
  const { outage } = connection;
  if (outage) setTimeout(() => uiManager.hideSnackbar(outage), lastWordsMs);
  connection.outage = '';
}
