import { isControlFocused } from './control-focus';
import type { DocumentMap } from './map';

/** Keeps the map up to date on its document: whether it is there, and whether it was ever changed. */
export function followDocument(map: DocumentMap): void {
  map.on('docloaded', ({ status }) => {
    map.docLoaded = status;
    if (status) welcomeUser(map);
    map.initializeModificationIndicator();
    if (map.docLayer && !map.docLoadedOnce) setTimeout(() => map.uiManager.initializeSidebar(), 200);
    map.docLoadedOnce ||= status;
  });

  let [isModified, hasUnsentWork] = [false, false];
  const tellHost = (): void => {
    const Modified = isModified || hasUnsentWork;
    map.fire('postMessage', { msgId: 'Doc_ModifiedStatus', args: { Modified } });
  };
  map.on('commandstatechanged', ({ commandName, state }) => {
    if (commandName !== '.vyn:ModifiedStatus') return;
    isModified = state === 'true';
    map.everModified ||= isModified;
    tellHost();
  });
  map.on('unsentwork', ({ isThere }) => {
    hasUnsentWork = isThere;
    if (!isModified) tellHost();
  });

  // In the Android app a native button leaves the read-only mode.
  if (globalThis.ThisIsTheAndroidApp) map.on('readonlymode', () => map.setPermission('edit'));
}

function welcomeUser(map: DocumentMap): void {
  app.socket?.sendMessage(`blockingcommandstatus isRestrictedUser=${map.Restriction.isRestrictedUser}`);
  map.notifyActive();
  if (!map.hasFocus() && !isControlFocused(map)) {
    map.fire('editorgotfocus');
    map.focus();
  }
  map.activate();
  // The list of comments has lost its tracked changes with the connection.
  if (map.docLoadedOnce) app.socket?.sendMessage('commandvalues command=.vyn:AcceptTrackedChanges');
  if (globalThis.ThisIsTheAndroidApp) postMobileMessage('hideProgressbar');
}
