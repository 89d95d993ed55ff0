import { openDialog } from '../../kit/dialog';
import type { DocumentMap } from '../../map/map';
import type { Socket } from '../socket';

/** The server has put the document away: a click on the overlay, or closing it in any way, brings it back. */
export function suspendDocument({ map }: Socket, text: string): void {
  if (map.connection.waitsFor === 'user') return;
  map.connection.waitsFor = 'user';
  map.hideBusy();
  // So that the reloaded document's status counts as news, even when it reads the same.
  if (map.docLayer) map.docLayer.lastStatusMessage = '';

  const dialog = openDialog({
    message: map.wopi.DisableInactiveMessages ? '' : text,
    contentClass: 'mivo-user-idle',
    overlayClass: 'mivo-user-idle-overlay',
    staysOnCloseAll: true,
    onClose: () => resumeDocument(map),
  });
  dialog.content.addEventListener('click', () => dialog.close(true));
  map.textInput.hideCursor();
}

function resumeDocument(map: DocumentMap): void {
  if (map.connection.waitsFor !== 'user') return;
  map.connection.waitsFor = undefined;
  map.isCursorVisible = true;
  // The core makes a new formula bar for the reloaded document.
  if (map.coreWindows.formulaInputBar) map.coreWindows.formulaInputBar.id = '';
  map.activate();
  // The same line may go on.
  map.fire('outage', { reason: '' });
}
