import { commandOf, type MessageHandler } from './message-handler';

/** Of the answers to a "ping", the debugging of tiles gets those that it has asked for. */
export const onPong: MessageHandler = (socket, _payload, message) => {
  if (socket.delivery.onPong()) return;
  socket.map.docLayer?.tileDebugging.onPong(commandOf(socket, message).rendercount ?? 0);
};
