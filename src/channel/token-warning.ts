import { writeDateTime } from '../base/translation';
import type { DocumentMap } from '../map/map';
import { RetryTimer } from './retry-timer';

const leadMs = 15 * 60_000;
const repeatMs = 2 * 60_000;

/** Warns the user before the access to the document runs out, and again until the page connects anew. */
export class TokenWarning {
  private readonly timer = new RetryTimer();
  private token = new AbortController();

  constructor(private readonly map: DocumentMap) {}

  arm(): void {
    if (this.timer.purpose) return;
    const { access_token: token, access_token_ttl: expiry = '' } = this.map.options.docParams;
    const expiryMs = Number.parseInt(expiry, 10);
    if (token && expiryMs) this.warnIn(expiryMs - Date.now() - leadMs, expiryMs);
  }

  cancel(): void {
    this.timer.cancel();
  }

  /** There is a new token, so what was said of the last one is over. */
  end(): void {
    this.cancel();
    this.token.abort();
    this.token = new AbortController();
  }

  /** Without a time, it has ended already. */
  tell(expiryMs = 0): void {
    const text = expiryMs > Date.now() ? errorMessages.sessionexpiry : errorMessages.sessionexpired;
    const msg = text.replace('%time', () => writeDateTime(expiryMs));
    this.map.fire('warn', { msg, validity: this.token.signal });
  }

  private warnIn(delayMs: number, expiryMs: number): void {
    this.timer.once('token', delayMs, () => {
      this.tell(expiryMs);
      this.warnIn(repeatMs, expiryMs);
    });
  }
}
