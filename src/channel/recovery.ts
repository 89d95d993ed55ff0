import type { DocumentMap } from '../map/map';
import { retryActivation } from './retry-activation';
import { retryAfterUnloading } from './unloading-retry';

/** Once the network is back, the document should follow within seconds. */
const longestPauseMs = 10_000;

/**
 * Brings the document back after its connection was lost: tries at once, then after pauses that grow from one
 * second. Activating the map is what connects, so a click of the user cuts a pause short.
 */
export class Recovery {
  private pending: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  private isUserTold = false;
  private pauseSinceMs = 0;

  constructor(
    private readonly map: DocumentMap,
    private readonly isInboxEmpty: () => boolean,
  ) {
    map.on('docloaded', ({ status }) => {
      if (!status) return;
      map.connection.reconnecting = false;
      this.failures = 0;
    });
  }

  /** The transport closed by itself. If it had not opened yet, the pause begins with that attempt, which may have hung for long. */
  onLost(connectingSinceMs = Date.now()): void {
    this.pauseSinceMs = connectingSinceMs;
    const { map } = this;
    const state = map.connection;
    if (state.ended) return;
    if (state.reconnectCount > 0 && !state.fatal) {
      retryAfterUnloading(map);
      return;
    }
    state.active = false;
    // What one waited for is lost, too, unless that was the connection itself.
    if (!state.reconnecting) map.hideBusy();
    map.docLayer?.viewList.removeAll();
    map.fire('docloaded', { status: false });
    this.reconnectSoon();
  }

  /** There is a network again, so the pause has had its time. */
  hurry(): void {
    this.failures = 0;
    if (this.map.connection.retryTimer.purpose !== 'reconnect') return;
    retryActivation(this.map, 'reconnect', 0);
  }

  cancel(): void {
    clearTimeout(this.pending);
    const { retryTimer } = this.map.connection;
    if (retryTimer.purpose === 'reconnect') retryTimer.cancel();
  }

  /** The last messages before the closing may say why it closed, so they go first. */
  private reconnectSoon(): void {
    clearTimeout(this.pending);
    this.pending = setTimeout(() => (this.isInboxEmpty() ? this.reconnect() : this.reconnectSoon()), 1);
  }

  private reconnect(): void {
    const { map } = this;
    const state = map.connection;
    if (state.fatal || state.ended || state.waitsFor) return;
    if (!state.reconnecting) map.showBusy(_('Reconnecting...'));
    // While the server restarts, a timer of its own tries.
    if (state.serverRecycling) return;
    let pauseMs = 0;
    if (state.reconnecting) {
      this.reportFailure();
      pauseMs = this.pauseSinceMs + Math.min(1000 * 2 ** this.failures, longestPauseMs) - Date.now();
      this.failures += 1;
    }
    state.reconnecting = true;
    retryActivation(map, 'reconnect', pauseMs);
  }

  private reportFailure(): void {
    // With the document on screen, another notice says that it is away, and one can go on.
    if (this.isUserTold || this.map.docLoadedOnce) return;
    this.isUserTold = true;
    this.map.hideBusy();
    this.map.fire('error', {
      msg: _('Well, this is embarrassing, we cannot connect to your document. Please try again.'),
      cmd: 'socket',
      kind: 'closed',
      id: 4,
    });
  }
}
