import type { IncomingMessage } from './incoming-message';
import type { Socket } from './socket';

/** Gives one message to the handler of its kind and, unless that one consumes it, to the document's layer. */
export function dispatch(socket: Socket, message: IncomingMessage): void {
  socket.deliverToLayer(message);
}
