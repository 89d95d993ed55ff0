import { longestMomentMs } from '../channel/notices';
import { announceAtRest } from '../kit/announce';
import { getOpenDialogs } from '../kit/dialog';
import type { DocumentMap } from '../map/map';

const glowMs = 1500;

/** The one notice that the document is away. It stays as long as that is so, below the document, where it covers nothing. */
export class AwayNotice {
  private readonly element = document.createElement('p');
  private reason = '';
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly map: DocumentMap) {}

  listen(): void {
    const { map } = this;
    this.element.className = 'document-note away-notice';
    map.on('documentaway', ({ isAway }) => {
      if (isAway) this.showSoon();
      else this.end();
    });
    map.on('outage', ({ reason }) => {
      this.end();
      this.reason = reason;
      if (reason) this.show();
      // The user has woken it, say, and the server may be out of reach.
      else if (map.isAway) this.showSoon();
    });
    map.on('outagereminder', () => {
      // The user may only have been idle for long.
      if (!map.isAway) return;
      this.show();
      announceAtRest(() => this.element.textContent);
      // A colour draws the eye without any movement.
      this.element.animate({ background: ['var(--color-accent)', ''], color: ['#ffffff', ''] }, glowMs);
    });
    // The page may have given up, or wait for a new token.
    for (const type of ['error', 'warn', 'unload'] as const)
      map.on(type, () => map.connection.staysAway && this.end());
  }

  private showSoon(): void {
    this.timer = setTimeout(() => this.show(), longestMomentMs);
  }

  private show(): void {
    const { map, element } = this;
    // Where it does not come back by itself, a dialog says so.
    if (element.isConnected || map.connection.staysAway || map.wopi.DisableInactiveMessages) return;
    const reason = document.createElement('strong');
    reason.textContent = this.reason || _('The server has been disconnected.');
    element.replaceChildren(reason, ` ${_('It comes back by itself.')}`);
    noteInDialogs(element.textContent);
    if (map.isPermissionEdit()) element.append(` ${_('What you type is kept.')}`);
    document.getElementById('document-notes')?.prepend(element);
  }

  private end(): void {
    clearTimeout(this.timer);
    this.reason = '';
    // Who does not see the notice go hears how the document is.
    if (this.element.isConnected && !this.map.isAway)
      announceAtRest(() => document.querySelector('.status-line')?.textContent ?? '');
    if (this.element.isConnected) noteInDialogs('');
    this.element.remove();
  }
}

/** Who is about to answer one looks there, and only what it says is read out then. */
function noteInDialogs(text: string): void {
  for (const dialog of getOpenDialogs()) if (dialog.options.changesDocument) dialog.note = text;
}
