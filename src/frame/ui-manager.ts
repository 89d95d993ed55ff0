import { Wiredialog } from '../dialogs/dialog-manager';
import { showSnackbarTree } from '../dialogs/snackbar-tree';
import { hideSnackbar, shownSnackbar } from '../kit/snackbar';
import type { Map } from '../map/map';
import { listenForAlerts } from './alerts';
import { BusyNotice } from './busy-notice';
import { DocumentTitle } from './document-title';
import { listenForLinks } from './link-question';
import { snackbarTree } from './snackbar-tree';
import { StatusLine } from './status-line';

/** The interface around the document: it creates the bars and shows the notices that modules ask for. */
export class UIManager {
  /** The tabbed toolbar, once there is one. */
  readonly folibar: undefined;
  private blockedUI = false;

  constructor(readonly map: Map) {}

  /** Creates what must be there before the document's first message. */
  initializeBasicUI(): void {
    new DocumentTitle(this.map).listen();
    new StatusLine(this.map).listen();
    new BusyNotice(this.map).listen();
    listenForAlerts(this.map);
    listenForLinks(this.map);
    this.showDialogs();
    this.map.on('blockUI', ({ message }) => this.block(message));
    this.map.on('unblockUI', () => this.unblock());
  }

  private showDialogs(): void {
    if (mode.isMobile()) {
      // The rest belongs into the panel at the bottom.
      this.map.on('mobilewizard', ({ data, callback }) => {
        if (data.type === 'snackbar') showSnackbarTree(data, callback);
      });
      return;
    }
    const dialogs = new Wiredialog(this.map);
    dialogs.listen();
    this.map.wiredialog = dialogs;
  }

  /** While true, nothing that the user does reaches the core. */
  isUIBlocked(): boolean {
    return this.blockedUI;
  }

  /** A short notice that goes by itself; a new one takes its place. */
  showSnackbar(label: string, actionLabel?: string, callback?: () => void): void {
    app.socket?._onMessage({
      textMsg: `wiredialog: ${JSON.stringify(snackbarTree(label, actionLabel))}`,
      callback: (objectType, eventType) => {
        if (objectType === 'pushbutton' && eventType === 'click') callback?.();
      },
    });
  }

  /** Takes the notice away if it is still there. */
  hideSnackbar(label: string): void {
    if (shownSnackbar() === label) hideSnackbar();
  }

  getCurrentMode(): 'classic' | 'folibar' {
    return 'classic';
  }

  /** Called once the document has loaded. There is no sidebar to bring back yet. */
  initializeSidebar(): void {}

  private block(message = ''): void {
    this.blockedUI = true;
    this.map.fire('showbusy', { label: message });
  }

  private unblock(): void {
    this.blockedUI = false;
    this.map.fire('hidebusy');
  }
}
