import { ReadyState } from '../channel/transport';
import { closeAllDialogs, getOpenDialogs, isAnyDialogActive, openDialog, type Dialog } from '../kit/dialog';
import { isReload } from './browser-keys';
import { isControlFocused } from './control-focus';
import type { DocumentMap } from './map';

const idleTestPeriodMs = 60_000;

/**
 * Decides whether the user is there. When not, the view dims and the core may rest; whatever the user does next
 * wakes both, over a new connection if the old one has gone.
 */
export class Activity {
  private dimDialog: Dialog | undefined;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    window.addEventListener('focus', () => map.onGotFocus(), { signal });
    window.addEventListener('blur', () => map.onLostFocus(), { signal });
    map.getContainer().addEventListener('pointerdown', () => this.onPress(), { signal, passive: true });
    // Before the shortcuts that hold on the whole page.
    window.addEventListener('keydown', (event) => this.workOn(event), { signal, capture: true });
    map.on('unload', () => this.dimDialog?.close());
  }

  notify(): void {
    this.map.lastActiveTime = Date.now();
    if (globalThis.ThisIsTheAndroidApp) postMobileMessage('LIGHT_SCREEN');
  }

  /** Whatever the user does at the keyboard brings a connection back that is away. */
  wakeUp(): void {
    this.notify();
    const { map } = this;
    // The next attempt comes by itself, and a fast typist would make thirty of them in a second.
    if (map.connection.retryTimer.purpose === 'reconnect') return;
    if (!map.connection.active) map.makeActive();
    else this.reconnectAfterHangUp();
  }

  /** We hang up when the document can't be read, and when the user leaves the page: some then stay after all. */
  private reconnectAfterHangUp(): void {
    const transport = app.socket?.transport;
    if (transport && transport.readyState >= ReadyState.closing) this.map.loadDocument();
  }

  /** True when it closed the dialogs that were open. */
  activate(): boolean {
    const { connection } = this.map;
    if (connection.suspended) return false;
    connection.retryTimer.cancel();
    let closesDialogs = false;
    if (!connection.active) {
      if (!isConnected()) {
        this.map.loadDocument();
        return false;
      }
      this.wakeCore();
      closesDialogs = this.map.docLoaded && isAnyDialogActive();
      this.dimDialog?.close();
      // One dialog that waits for an answer keeps them all open.
      const isAsked = getOpenDialogs().some(
        ({ closesOnOverlayClick, closesOnEscape }) => !closesOnOverlayClick || !closesOnEscape,
      );
      if (isAsked && isAnyDialogActive()) return false;
      // What one is told about a lost connection holds until the document is back.
      if (!isAsked && this.map.docLoaded) closeAllDialogs();
    }
    this.startIdleTest();
    if (mode.isDesktop() && !isAnyDialogActive() && !isControlFocused(this.map)) this.map.focus();
    return closesDialogs;
  }

  private wakeCore(): void {
    app.socket?.sendMessage('useractive');
    this.map.connection.active = true;
    this.map.docLayer?.textSelections.paint();
    void this.map.docLayer?.textAbove.catchUp();
    this.map.docLayer?.sheets?.geometryUpdates.request();
    // The core did not hear what we asked for while we were away.
    if (this.map.docLoaded) this.map.docLayer?.tileRequests.update();
    app.socket?.sendMessage('commandvalues command=.vyn:ViewAnnotations');
  }

  private onPress(): void {
    this.notify();
    if (this.map.connection.active) this.reconnectAfterHangUp();
    // A click ends the pause between two attempts to connect.
    else this.activate();
  }

  /** The view dims if the user stays away. */
  deactivate(): void {
    const { connection, options } = this.map;
    if (connection.suspended || !this.map.docLoaded) return;
    connection.retryTimer.cancel();
    if (connection.active && !isAnyDialogActive())
      connection.retryTimer.once('dim', options.outOfFocusTimeoutSecs * 1000, () => this.dim());
    else this.goInactive();
  }

  private startIdleTest(): void {
    const { connection, options } = this.map;
    if (connection.suspended || !this.map.docLoaded) return;
    connection.retryTimer.once('idle test', idleTestPeriodMs, () => {
      const isIdle = Date.now() - this.map.lastActiveTime >= options.idleTimeoutSecs * 1000;
      if (isIdle && this.map.docLoaded) this.dim();
      else this.startIdleTest();
    });
  }

  private dim(): void {
    const { connection, options } = this.map;
    if (options.alwaysActive || this.map.debugAlwaysActive) return;
    if (!isConnected() || isAnyDialogActive()) return;
    if (globalThis.ThisIsTheAndroidApp) {
      postMobileMessage('DIM_SCREEN');
      return;
    }

    const outOfFocusMs = options.outOfFocusTimeoutSecs * 1000;
    // As long as the page is in sight, somebody may be reading it.
    const graceMs = documentHidden(true) ? outOfFocusMs : outOfFocusMs * 4;
    if (Date.now() - this.map.lastActiveTime <= graceMs) {
      connection.retryTimer.once('dim', outOfFocusMs, () => this.dim());
      return;
    }
    this.openDimDialog();
    this.map.fire('postMessage', { msgId: 'User_Idle' });
    this.goInactive();
  }

  /** From now on the core keeps its news to itself, and all that we send it is that the user is back. */
  private goInactive(): void {
    this.map.connection.active = false;
    // It stays selected, for the key that wakes the page may copy it.
    this.map.docLayer?.textSelections.paint(false);
    if (isConnected()) app.socket?.sendMessage('userinactive');
  }

  private openDimDialog(): void {
    const isSilent = this.map.wopi.DisableInactiveMessages;
    const dialog = openDialog({
      ...(!isSilent && { title: _('Inactive document'), message: _('Please click to resume editing') }),
      contentClass: 'mivo-user-idle',
      overlayClass: 'mivo-user-idle-overlay',
      staysOnCloseAll: true,
      onClose: (byUser) => {
        this.dimDialog = undefined;
        if (byUser) this.activate();
      },
    });
    dialog.content.addEventListener('click', () => this.activate());
    this.dimDialog = dialog;
  }

  /** On a dimmed page, keys do what they always do, and wake it: one may work on without looking up. */
  private workOn(event: KeyboardEvent): void {
    const { dimDialog: dialog } = this;
    const isForDocument = /^(.|F\d+|Insert|Backspace|Delete|Home|End|(Arrow|Page)\w+)$/u.test(event.key);
    // Who takes the page for a broken one loads it anew.
    if (!isForDocument || isReload(event) || !dialog?.element.contains(event.target as Node)) return;
    // The dialog would take a blank for itself.
    event.stopPropagation();
    dialog.close(true);
    // What the browser itself does with a key, it does where the focus is by then.
    const isLeftToBrowser = document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', event));
    if (!isLeftToBrowser) event.preventDefault();
  }
}

function isConnected(): boolean {
  return app.socket?.connected() ?? false;
}

/** Whether nobody can see the page; `byDefault` where the browser cannot tell. */
export function documentHidden(byDefault: boolean): boolean {
  for (const name of ['hidden', 'msHidden', 'webkitHidden']) {
    const isHidden: unknown = Reflect.get(document, name);
    if (typeof isHidden === 'boolean') return isHidden;
  }
  app.console.debug('Unusual browser, cant determine if hidden');
  return byDefault;
}
