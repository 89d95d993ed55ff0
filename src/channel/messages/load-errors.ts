import type { Outcome } from './message-handler';
import { askPassword } from './password-prompt';
import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';

/** The document did not open, or not yet. */
export function onLoadError(socket: Socket, { errorKind = '' }: ServerCommand): Outcome {
  const map = socket.map;
  map.hideBusy();
  socket.close();
  const isWrongPassword = errorKind.startsWith('wrongpassword');
  if (isWrongPassword || errorKind.startsWith('passwordrequired')) {
    askPassword(map, isWrongPassword ? 'wrong' : errorKind.split(':')[1]);
    return 'consumed';
  }
  if (errorKind.startsWith('docunloading')) return map.connection.retryAfterUnloading() ? 'on' : 'consumed';
  const isTimeout = errorKind.startsWith('docloadtimeout');
  map.connection.fatal = true;
  map.fire('error', { msg: isTimeout ? errorMessages.docloadtimeout : errorMessages.faileddocloading });
  // The document's layer would only say it once more, in worse words.
  return 'consumed';
}
