import type { DocumentMap } from '../map/map';
import { RetryTimer, type RetryPurpose } from './retry-timer';

/** Once the network is back, the document should follow within seconds. */
const longestPauseMs = 10_000;
/** So often we come back while the server still cleans up. */
const mostReconnects = 10;

/** How things stand with the connection, and what brings the document back while it is away. There is one for each map. */
export class ConnectionState {
  /** The user is here; while inactive, only "useractive" and "userinactive" are sent. */
  active = true;
  /** The document can't be used any more; nothing is sent after this. */
  fatal = false;
  /** The map was torn down: nothing is sent and nothing connects again. */
  ended = false;
  /** What brings the document back: a click, once the server has put the idle one away, or a new token, when it refuses the last one. */
  waitsFor: 'user' | 'token' | undefined;
  /** How often we have tried to come back since the document was last there. */
  attempts = 0;
  /** How often we came back while the server still cleaned up the last session. */
  reconnectCount = 0;

  readonly retryTimer = new RetryTimer();
  private isUserTold = false;

  constructor(private readonly map: DocumentMap) {
    map.on('docloaded', ({ status }) => {
      if (status) this.attempts = 0;
    });
  }

  /** Nothing brings the document back but the user, if anybody can. */
  get staysAway(): boolean {
    return this.fatal || this.ended || this.waitsFor !== undefined || this.reconnectCount > mostReconnects;
  }

  /** While true, activity of the user neither reconnects nor starts the inactivity timer. */
  get suspended(): boolean {
    // A server that restarts or cleans up needs its time: each click that came back early would use up one of the retries.
    const isServerBusy = ['server restart', 'unloading'].includes(this.retryTimer.purpose);
    return this.waitsFor !== undefined || this.ended || isServerBusy;
  }

  /** Activating the map is what connects, so a click of the user cuts most pauses short. */
  retry(purpose: RetryPurpose, pauseMs: number): void {
    this.retryTimer.once(purpose, pauseMs, () => {
      try {
        this.map.activate();
      } catch (error) {
        app.console.warn('Cannot activate map', error);
        this.retry(purpose, pauseMs);
      }
    });
  }

  /** The connection was lost: tries at once, then after pauses that grow from one second and began at `pauseSinceMs`. */
  reconnect(pauseSinceMs: number): void {
    const { map, attempts } = this;
    if (this.fatal || this.ended || this.waitsFor) return;
    if (this.reconnectCount > 0) {
      this.retryAfterUnloading();
      return;
    }
    if (attempts === 0) map.showBusy(_('Reconnecting...'));
    // While the server restarts, a timer of its own tries.
    if (this.retryTimer.purpose === 'server restart') return;
    if (attempts > 0) this.reportFailure();
    const pauseMs = attempts > 0 ? Math.min(1000 * 2 ** (attempts - 1), longestPauseMs) : 0;
    this.attempts += 1;
    this.retry('reconnect', pauseSinceMs + pauseMs - Date.now());
  }

  /** There is a network again, so the pause has had its time. */
  hurry(): void {
    this.attempts = Math.min(this.attempts, 1);
    if (this.retryTimer.purpose === 'reconnect') this.retry('reconnect', 0);
  }

  /**
   * The server still cleans up this document's last session, or a retry's connection died without an answer:
   * comes back later, each time after a longer pause. Returns false when it has given up and told the user so.
   */
  retryAfterUnloading(): boolean {
    const { map } = this;
    this.active = false;
    this.reconnectCount += 1;
    if (this.reconnectCount > mostReconnects) {
      map.hideBusy();
      map.fire('error', { msg: errorMessages.docunloadinggiveup });
      return false;
    }
    this.retry('unloading', 500 * this.reconnectCount ** 2);
    // The first pause is too short to speak of.
    if (this.reconnectCount > 1) map.showBusy(errorMessages.docunloadingretry);
    return true;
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
