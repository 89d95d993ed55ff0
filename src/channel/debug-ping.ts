import { commandOf, type MessageHandler } from './message-handler';

/** Only the debugging of tiles asks for this sign of life. */
export const onPong: MessageHandler = (socket, _payload, message) => {
  socket._map._docLayer?._debugOnPong?.(commandOf(socket, message).rendercount ?? 0);
};
