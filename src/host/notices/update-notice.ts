/*
 * Asks the server about its latest version when the list of views changes, and shows a snackbar if
 * that is newer than the running one. Only an administrator's page asks, and telling them stores
 * the time, which silences the asking for the days that isLongAgo counts.
 */
import { Handler } from '../../map/handler';
import { isLongAgo } from './last-asked';
import { ownExtraInfo } from './own-user';

declare module '../../map/map' {
  interface DocumentMap {
    infobar: UpdateNotice | undefined;
  }
}

const laterKey = 'InfoBarLaterDate';

/** Tells administrators that there is a newer version of the server. */
export class UpdateNotice extends Handler {
  protected override addHooks(signal: AbortSignal): void {
    this.map.on('updateviewslist', () => this.ask(), signal);
    this.map.on('infobar', ({ mivowsd_version: latest }) => latest && this.compare(latest), signal);
  }

  private ask(): void {
    if (ownExtraInfo(this.map).is_admin === true && isLongAgo(laterKey)) app.socket?.sendMessage('infobar');
  }

  private compare(latest: string): void {
    if (!isNewer(latest, app.socket?.serverIdentity.Version ?? '')) return;
    // Stored only when there is something to tell, so an up-to-date server is asked again at the
    // next list.
    localStorage.setItem(laterKey, String(Date.now()));
    const text = _('Your Quorvel server needs updating. Version %0 is available.');
    this.map.uiManager.showSnackbar(text.replace('%0', () => latest));
  }
}

export function isNewer(latest: string, running: string): boolean {
  const [newest, own] = [latest, running].map((version) =>
    version.split('.').map((part) => Number.parseInt(part, 10) || 0),
  ) as [number[], number[]];
  for (let index = 0; index < Math.max(newest.length, own.length); index += 1) {
    const difference = (newest[index] ?? 0) - (own[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}
