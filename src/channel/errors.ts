/*
 * Sorts a failure that the core reports by the command that failed, and hands it to the storage,
 * loading or internal error code. The storage and loading handlers decide themselves whether the
 * layer gets the message too. Any other failure goes on to the layer, and if there is none yet,
 * the connection is given up as well.
 */
import { showInternalError } from './internal-error';
import { onLoadError } from './load-errors';
import { commandOf, type MessageHandler } from './message-handler';
import type { ServerCommand } from './server-command';
import type { Socket } from './socket';
import { onStorageError } from './storage-errors';

/** The command that failed decides who deals with the failure. */
export const onError: MessageHandler = (socket, payload, message) => {
  const command = commandOf(socket, message);
  switch (command.errorCmd) {
    case 'storage':
    case 'saveas':
    case 'downloadas':
      return onStorageError(socket, command);
    case 'internal':
      showInternalError(socket, command);
      return 'consumed';
    case 'load':
      return onLoadError(socket, command);
    default:
      if (!socket._map._docLayer) giveUpBeforeLoading(socket, payload, command);
      return 'on';
  }
};

/**
 * The connection is marked as dead before the event goes out, so whoever listens to "error"
 * already finds it fatal and inactive.
 */
function giveUpBeforeLoading({ _map: map }: Socket, payload: string, command: ServerCommand): void {
  map.hideBusy();
  map.connection.fatal = true;
  map.connection.active = false;
  map.fire('error', { msg: describe(payload, command) });
}

function describe(payload: string, { errorKind, params = [] }: ServerCommand): string {
  if (errorKind === 'serviceunavailable') return errorMessages.serviceunavailable;
  if (errorKind !== 'hardlimitreached') return payload;
  // Replacer functions put the parameters in literally, where a plain string would have patterns
  // such as "$&" expanded. A missing parameter becomes empty text.
  return errorMessages.limitreachedprod
    .replaceAll('%0', () => params[0] ?? '')
    .replaceAll('%1', () => params[1] ?? '');
}
