import type { IncomingMessage } from '../incoming-message';
import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';

/** "consumed" ends a message's way; "on" lets the document's layer have it too. */
export type Outcome = 'consumed' | 'on';

/** Gets what follows the message's prefix. An answer overrides the outcome that the dispatcher's table gives. */
export type MessageHandler = (socket: Socket, payload: string, message: IncomingMessage) => Outcome | void;

/** The key=value parameters of a message. Reading them takes time, so only those who need them ask. */
export function commandOf(socket: Socket, { textMsg, firstLine }: IncomingMessage): ServerCommand {
  return socket.parseServerCmd(firstLine ?? textMsg);
}
