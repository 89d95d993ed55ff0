import { ReadyState } from '../channel/transport';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { Control } from './frame-parts';

/** One quiet line at the bottom that says how the page and the document are doing. */
export class StatusLine implements Control {
  readonly element = document.createElement('p');
  private busyWith = '';
  private isLoaded = false;
  private isModified = false;
  private hasUnsentText = false;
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
    map.on('docloaded', ({ status }) => {
      const { hasUnsentText } = map.connection;
      this.show({ isLoaded: status, hasGivenUp: false, hasUnsentText });
    });
    map.on('updatepermission', () => this.show({}));
    // Trouble may end the connection's hopes without a word of its own.
    map.on('error', () => this.show({}));
    map.on('unload', () => this.show({}));
    map.on('unsenttext', () => this.show({ hasUnsentText: map.connection.hasUnsentText }));
    map.on('commandstatechanged', ({ commandName, state }) => {
      if (commandName === '.vyn:ModifiedStatus') this.show({ isModified: state === 'true' });
    });
    map.on('cellwriting', () => this.show({}));
    this.show({});
  }

  private follow({ statusType, text, value }: MapEvents['statusindicator']): void {
    if (statusType === 'start') this.show({ busyWith: text || _('Loading...') });
    else if (statusType === 'setvalue') this.show({ busyWith: `${_('Loading...')} ${value}%` });
    else if (statusType !== 'alltilesloaded') this.show({ busyWith: '' });
  }

  private triesNoMore(): boolean {
    const { readyState = ReadyState.connecting } = app.socket?.socket ?? {};
    return readyState >= ReadyState.closing && !this.map.connection.retryTimer.purpose;
  }

  private show(change: {
    busyWith?: string;
    isLoaded?: boolean;
    isModified?: boolean;
    hasUnsentText?: boolean;
    hasGivenUp?: boolean;
  }): void {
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
    if (this.map.connection.staysAway || this.hasGivenUp) return ['offline', _('Not connected')];
    if (this.busyWith) return ['busy', this.busyWith];
    if (!this.isLoaded) return ['busy', _('Connecting...')];
    if (!this.map.isPermissionEdit()) return ['readonly', _('Read-only')];
    // What is written in a cell is in the document only when it is entered.
    const isCellOpen = this.map.docLayer?.sheets?.isWriting;
    return this.isModified || this.hasUnsentText || isCellOpen
      ? ['modified', _('Unsaved changes')]
      : ['saved', _('All changes saved')];
  }
}
