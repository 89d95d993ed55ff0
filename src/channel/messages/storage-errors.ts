import { askAboutConflict } from './conflict-dialog';
import type { Outcome } from './message-handler';
import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';

/** Saving, exporting or reading the file failed. */
export function onStorageError(socket: Socket, { errorCmd, errorKind = '' }: ServerCommand): Outcome {
  const map = socket.map;
  if (errorCmd === 'saveas')
    map.fire('postMessage', { msgId: 'Action_Save_Resp', args: { success: false, result: errorKind } });
  map.hideBusy();
  // The server hangs up after this; nothing that follows may take the place of the message.
  if (errorKind === 'loadfailed') socket.close();
  if (errorKind === 'documentconflict') {
    askAboutConflict(socket);
    return 'consumed';
  }
  const text = errorMessages.storage[errorKind];
  if (!text) return 'on';
  map.fire('warn', { msg: text.replace('%storageserver', () => hostOf(map.options.doc)) });
  return 'consumed';
}

function hostOf(address: string): string {
  return URL.canParse(address, location.href) ? new URL(address, location.href).host : '';
}
