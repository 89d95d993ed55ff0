import type { Map } from '../map/map';

/** Says why the document is away. The notice goes as soon as the document is back, since it is wrong from then on. */
export function tellOutage(map: Map, text: string): void {
  map.connection.outage = text;
  if (!map.wopi.DisableInactiveMessages) map.uiManager?.showSnackbar(text);
}

export function endOutage(map: Map): void {
  const { connection, uiManager } = map;
  if (connection.outage) uiManager?.hideSnackbar(connection.outage);
  connection.outage = '';
}
