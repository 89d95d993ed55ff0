import type { DocumentMap } from '../map/map';
import type { RetryPurpose } from './retry-timer';

/** Brings an inactive, disconnected map back after a pause, which reloads the document. */
export function retryActivation(map: DocumentMap, purpose: RetryPurpose, pauseMs: number): void {
  map.connection.retryTimer.once(purpose, pauseMs, () => {
    try {
      map.activate();
    } catch (error) {
      app.console.warn('Cannot activate map', error);
      retryActivation(map, purpose, pauseMs);
    }
  });
}
