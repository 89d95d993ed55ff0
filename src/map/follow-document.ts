import { isControlFocused } from './control-focus';
import type { DocumentMap } from './map';
import { followUnsavedWork } from './unsaved-work';

/** Keeps the map up to date on its document: whether it is there, and whether there is something to save. */
export function followDocument(map: DocumentMap): void {
  map.on('docloaded', ({ status }) => {
    map.docLoaded = status;
    if (status) welcomeUser(map);
    map.initializeModificationIndicator();
    if (map.docLayer && !map.docLoadedOnce) setTimeout(() => map.uiManager.initializeSidebar(), 200);
    map.docLoadedOnce ||= status;
  });
  followUnsavedWork(map);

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
