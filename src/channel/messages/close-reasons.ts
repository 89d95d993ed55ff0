import { closeAllDialogs } from '../../kit/dialog';
import { suspendDocument } from './idle-document';
import type { MessageHandler } from './message-handler';
import { waitForServer } from './server-restart';
import type { Socket } from '../socket';

type Closing = [
  reason: RegExp,
  text: () => string,
  react: (socket: Socket, text: string) => void,
  /** What the host page is told as the reason, if anything. */
  hostReason?: string,
];

const closings: Closing[] = [
  [/^ownertermination$/, () => _('Session terminated by document owner'), endSession, 'OwnerTermination'],
  [/^idle$/, idleText, suspendDocument, 'DocumentIdle'],
  [/^oom$/, idleText, suspendDocument, 'OOM'],
  [
    /^shuttingdown$/,
    () => _('Server is shutting down for maintenance (auto-saving)'),
    tellReason,
    'ShuttingDown',
  ],
  [
    /^docdisconnected$/,
    () => _('Oops, there is a problem connecting the document'),
    tellReason,
    'DocumentDisconnected',
  ],
  [/^recycling$/, () => _('Server is down, restarting automatically. Please wait.'), waitForServer],
  [
    /^documentconflict/,
    () =>
      _('Document has changed in storage. Loading the new document. Your version is available as revision.'),
    reloadDocument,
  ],
  [
    /^versionrestore:\s*prerestore_ack$/,
    () => _('Restoring older revision. Any unsaved changes will be available in version history'),
    (socket, text) => {
      const args = { Status: 'Pre_Restore_Ack' };
      socket.map.fire('postMessage', { msgId: 'App_VersionRestore', args });
      reloadDocument(socket, text);
    },
  ],
  [/^reloadafterrename/, () => _('Reloading the document after rename'), reloadDocument],
];

/** The server ends or suspends the session. A reason that we don't know only closes the dialogs. */
export const onClose: MessageHandler = (socket, payload) => {
  const map = socket.map;
  const reason = payload.trim();
  closeAllDialogs();
  const closing = closings.find(([pattern]) => pattern.test(reason));
  if (!closing) return;
  const [, text, react, hostReason] = closing;
  if (hostReason) map.fire('postMessage', { msgId: 'Session_Closed', args: { Reason: hostReason } });
  react(socket, text());
};

function idleText(): string {
  return mode.isDesktop()
    ? _('Idle document - please click to reload and resume editing')
    : _('Idle document - please tap to reload and resume editing');
}

function tellReason({ map }: Socket, reason: string): void {
  map.fire('outage', { reason });
}

function reloadDocument(socket: Socket, text: string): void {
  const map = socket.map;
  map.docLayer?.viewList.removeAll();
  // Closed by us, it starts no reconnection of its own.
  socket.close();
  map.connection.active = false;
  map.connection.retry('reload', 3000);
  tellReason(socket, text);
  // Part of this text is for afterwards.
  if (!map.wopi.DisableInactiveMessages) map.textInput.whenBack(() => map.uiManager.showSnackbar(text));
}

/** Nothing brings this user back, so the reason is said even when the host page shows such messages itself. */
function endSession({ map }: Socket, text: string): void {
  map.fire('warn', { msg: text });
  map.remove();
}
