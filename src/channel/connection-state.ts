import { RetryTimer } from './retry-timer';

/** So often we come back while the server still cleans up. */
export const mostReconnects = 10;

/** How things stand with the connection. There is one for each map. */
export class ConnectionState {
  /** The user is here; while inactive, only "useractive" and "userinactive" are sent. */
  active = true;
  /** The document can't be used any more; nothing is sent after this. */
  fatal = false;
  /** The map was torn down: nothing is sent and nothing connects again. */
  ended = false;
  /** The server announced its restart; a retry of its own brings us back. */
  serverRecycling = false;
  /** What brings the document back: a click, once the server has put the idle one away, or a new token, when it refuses the last one. */
  waitsFor: 'user' | 'token' | undefined;
  /** A connection was lost or reopened and the reloaded document's first status has not come yet. */
  reconnecting = false;
  /** How often we came back while the server still cleaned up the last session. */
  reconnectCount = 0;

  readonly retryTimer = new RetryTimer();

  /** Nothing brings the document back but the user, if anybody can. */
  get staysAway(): boolean {
    return this.fatal || this.ended || this.waitsFor !== undefined || this.reconnectCount > mostReconnects;
  }

  /** While true, activity of the user neither reconnects nor starts the inactivity timer. */
  get suspended(): boolean {
    // A server that cleans up needs its time: each click that came back early would use up one of the retries.
    const isCleaningUp = this.retryTimer.purpose === 'unloading';
    return this.serverRecycling || this.waitsFor !== undefined || this.ended || isCleaningUp;
  }
}
