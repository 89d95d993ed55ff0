import type { Map } from '../map/map';

/** What one has no time to read only makes one uneasy. */
const readingMs = 2500;

let goodbye: ReturnType<typeof setTimeout> | undefined;
let toldAtMs = 0;

/** For when the server has not said why. */
export const disconnectedText = (): string => _('The server has been disconnected.');

/** Says why the document is away. */
export function tellOutage(map: Map, text: string): void {
  clearTimeout(goodbye);
  toldAtMs = Date.now();
  map.connection.outage = text;
  if (!map.wopi.DisableInactiveMessages) map.uiManager.showSnackbar(text);
}

/** For whoever wants something that the document does not get later. */
export function remindOfOutage(map: Map): void {
  tellOutage(map, map.connection.outage || disconnectedText());
}

/** The document is back, and the notice is wrong from now on. */
export function endOutage({ connection, uiManager }: Map): void {
  const { outage } = connection;
  connection.outage = '';
  if (outage) goodbye = setTimeout(() => uiManager.hideSnackbar(outage), toldAtMs + readingMs - Date.now());
}
