import { ReadyState } from '../channel/transport';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { Control } from './frame-parts';

/** One quiet line at the bottom that says how the page and the document are doing. */
export class StatusLine implements Control {
  readonly element = document.createElement('p');
  private busyWith = '';
  /** The document did not open, and nothing tries again by itself. */
  private hasGivenUp = false;

  private map!: DocumentMap;

  onAdd(map: DocumentMap): void {
    this.map = map;
    const bar = document.getElementById('toolbar-down');
    if (!bar) return;
    this.element.className = 'status-line';
    this.element.role = 'status';
    if (!this.element.isConnected) bar.append(this.element);
    bar.style.display = '';

    map.on('statusindicator', (progress) => this.follow(progress));
    map.on('showbusy', ({ label }) => this.show({ busyWith: label, hasGivenUp: false }));
    map.on('hidebusy', () => this.show({ busyWith: '', hasGivenUp: this.triesNoMore() }));
    map.on('warn', () => this.show({ hasGivenUp: this.triesNoMore() }));
    map.on('docloaded', () => this.show({ hasGivenUp: false }));
    map.on('commandstatechanged', ({ commandName }) => {
      if (commandName === '.vyn:ModifiedStatus') this.show();
    });
    // Trouble may end the connection's hopes without a word of its own.
    for (const type of [
      'outage',
      'updatepermission',
      'unsentwork',
      'cellwriting',
      'error',
      'unload',
    ] as const)
      map.on(type, () => this.show());
    this.show();
  }

  private follow({ statusType, text, value }: MapEvents['statusindicator']): void {
    if (statusType === 'start') this.show({ busyWith: text || _('Loading...') });
    else if (statusType === 'setvalue') this.show({ busyWith: `${_('Loading...')} ${value}%` });
    else if (statusType !== 'alltilesloaded') this.show({ busyWith: '' });
  }

  private triesNoMore(): boolean {
    const { readyState = ReadyState.connecting } = app.socket?.transport ?? {};
    return readyState >= ReadyState.closing && !this.map.connection.retryTimer.purpose;
  }

  private show(change: { busyWith?: string; hasGivenUp?: boolean } = {}): void {
    Object.assign(this, change);
    const [state, text] = this.describe();
    if (this.element.textContent === text) return;
    this.element.dataset.state = state;
    // Screen readers say that all is saved, but not at the next letter that there is more to save. While the
    // document is away, another notice says so.
    this.element.ariaLive = state === 'modified' || this.map.isAway ? 'off' : 'polite';
    this.element.textContent = text;
  }

  private describe(): [state: string, text: string] {
    const { map } = this;
    if (map.connection.staysAway || this.hasGivenUp) return ['offline', _('Not connected')];
    if (this.busyWith) return ['busy', this.busyWith];
    if (!map.docLoaded) return ['busy', _('Connecting...')];
    if (!map.isPermissionEdit()) return ['readonly', _('Read-only')];
    return map.hasUnsavedWork ? ['modified', _('Unsaved changes')] : ['saved', _('All changes saved')];
  }
}
