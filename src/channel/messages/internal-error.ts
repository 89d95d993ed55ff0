import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';

/** The server can't go on with this session. */
export function showInternalError(socket: Socket, { errorKind }: ServerCommand): void {
  const map = socket.map;
  map.hideBusy();
  map.docLayer?.viewList.removeAll();
  // It was open before, so only the token can have ended.
  if (errorKind === 'unauthorized' && map.docLayer) {
    socket.awaitToken();
    return;
  }
  map.connection.fatal = true;
  map.fire('error', { msg: describe(errorKind) });
  socket.close();
}

function describe(kind: string | undefined): string {
  if (kind === 'diskfull') return errorMessages.diskfull;
  if (kind === 'unauthorized') return errorMessages.unauthorized;
  return _('Well, this is embarrassing, we cannot connect to your document. Please try again.');
}
