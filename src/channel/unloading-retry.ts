import type { DocumentMap } from '../map/map';
import { mostReconnects } from './connection-state';
import { retryActivation } from './retry-activation';

/**
 * The server still cleans up this document's last session, or a retry's connection died without an answer:
 * comes back later, each time after a longer pause. Returns false when it has given up and told the user so.
 */
export function retryAfterUnloading(map: DocumentMap): boolean {
  const { connection } = map;
  connection.active = false;
  connection.retryTimer.cancel();
  connection.reconnectCount += 1;
  const retry = connection.reconnectCount;
  if (retry > mostReconnects) {
    map.hideBusy();
    map.fire('error', { msg: errorMessages.docunloadinggiveup });
    return false;
  }
  retryActivation(map, 'unloading', 500 * retry ** 2);
  // The first pause is too short to speak of.
  if (retry > 1) map.showBusy(errorMessages.docunloadingretry);
  return true;
}
