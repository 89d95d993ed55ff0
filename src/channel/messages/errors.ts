import { showInternalError } from './internal-error';
import { onLoadError } from './load-errors';
import { commandOf, type MessageHandler, type Outcome } from './message-handler';
import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';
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
      return onOtherError(socket, payload, command);
  }
};

function onOtherError({ map }: Socket, payload: string, command: ServerCommand): Outcome {
  const refusal = describeRefusal(command);
  if (!map.docLayer) {
    map.hideBusy();
    map.connection.fatal = true;
    map.connection.active = false;
    map.fire('error', { msg: refusal ?? payload });
  } else if (refusal) {
    // A document that is on screen already comes back by itself, as soon as there is room.
    map.fire('outage', { reason: refusal });
    return 'consumed';
  }
  return 'on';
}

/** Why the server takes in nobody at the moment, if that is what it says. */
function describeRefusal({ errorKind, params = [] }: ServerCommand): string | undefined {
  if (errorKind === 'serviceunavailable') return errorMessages.serviceunavailable;
  if (errorKind !== 'hardlimitreached') return undefined;
  return errorMessages.limitreachedprod
    .replaceAll('%0', () => params[0] ?? '')
    .replaceAll('%1', () => params[1] ?? '');
}
