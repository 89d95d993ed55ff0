import { resourceAddress } from '../../base/resource-address';
import { FrameDialog, readFrameMessage } from './frame-dialog';
import { Handler } from '../../map/handler';
import { ownExtraInfo } from './own-user';

declare module '../../map/map' {
  interface DocumentMap {
    welcome: Welcome | undefined;
  }
}

const retryMs = 200;
const mostRetries = 3;

/** Shows what is new, once for each version of the server. */
export class Welcome extends Handler {
  private dialog: FrameDialog | undefined;
  private retries = 0;

  protected override addHooks(signal: AbortSignal): void {
    const { map } = this;
    map.on('updateviewslist', () => this.onUpdateList(), signal);
    window.addEventListener('message', (event) => this.onMessage(event), { signal });
    signal.addEventListener('abort', () => this.remove());
  }

  isVisible(): boolean {
    return this.dialog?.isVisible() ?? false;
  }

  private onUpdateList(): void {
    // The list changes when somebody else comes, too, and a dialog that is being read must stay as it is.
    if (this.dialog || !globalThis.autoShowWelcome || !this.shouldWelcome()) return;
    if (ownExtraInfo(this.map).is_guest !== true) this.showWelcomeDialog();
  }

  shouldWelcome(): boolean {
    if (localStorage.getItem('VUDWelcomeDisabled') && localStorage.getItem('VUDWelcomeDisabledDate')) {
      if (localStorage.getItem('VUDWelcomeDisabledDate') === new Date().toDateString()) return false;
      localStorage.removeItem('VUDWelcomeDisabled');
      localStorage.removeItem('VUDWelcomeDisabledDate');
    }
    const seen = localStorage.getItem('VUDWelcomeVersion');
    return !seen || seen !== app.socket?.serverIdentity.Version;
  }

  showWelcomeDialog(): void {
    this.remove();
    this.dialog = new FrameDialog(pageAddress(), { prefix: 'iframe-welcome', title: _('Latest Updates') });
  }

  remove(): void {
    this.dialog?.remove();
    this.dialog = undefined;
  }

  private onMessage(event: MessageEvent): void {
    const { dialog } = this;
    const message = readFrameMessage(event, dialog);
    if (!message || !dialog) return;
    if (message.MessageId === 'welcome-show') dialog.show();
    else if (message.MessageId === 'welcome-translate') this.translate(dialog, message.strings);
    // Escape in another dialog says so, too, and nobody has read this page then.
    else if (message.MessageId === 'welcome-close' && dialog.isVisible()) this.close();
    else if (message.MessageId === 'iframe-welcome-load' && !dialog.isVisible()) this.retry();
  }

  private translate(dialog: FrameDialog, strings: unknown): void {
    dialog.clearTimeout();
    const texts = typeof strings === 'object' && strings ? Object.keys(strings) : [];
    const translated = texts.map((text) => [
      text,
      _(text).replace('%mivoVersion', () => globalThis.mivowsdVersion ?? ''),
    ]);
    // The dialog knows the origin of its page.
    // oxlint-disable-next-line unicorn/require-post-message-target-origin
    dialog.postMessage({ MessageId: 'welcome-translate', strings: Object.fromEntries(translated) });
  }

  private close(): void {
    localStorage.setItem('VUDWelcomeVersion', app.socket?.serverIdentity.Version ?? '');
    // A frame that goes with the keyboard leaves it nowhere.
    this.map.focus();
    this.remove();
  }

  /** The page has loaded and does not ask to be shown. */
  private retry(): void {
    this.remove();
    if (this.retries === mostRetries) {
      localStorage.setItem('VUDWelcomeDisabled', 'true');
      localStorage.setItem('VUDWelcomeDisabledDate', new Date().toDateString());
      return;
    }
    this.retries += 1;
    setTimeout(() => {
      if (this.enabled() && !this.dialog) this.showWelcomeDialog();
    }, retryMs);
  }
}

/** The welcome page stands beside the editor's own page, also where the polling channel takes the place of a socket. */
function pageAddress(): string {
  return socketProxy ? 'welcome/welcome.html' : resourceAddress('/welcome/welcome.html');
}
