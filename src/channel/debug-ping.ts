import { commandOf, type MessageHandler } from './message-handler';

/** Shows in the tile-debug overlay how long the server took to answer. */
export const onPong: MessageHandler = (socket, _payload, message) => {
  const layer = socket._map._docLayer;
  const sentMs = layer?._debug && layer._debugPINGQueue?.shift();
  if (!layer || !sentMs) return;
  const times = layer._debugSetTimes?.(layer._debugTimePING, Date.now() - sentMs);
  const count = commandOf(socket, message).rendercount ?? 0;
  const newCount = count - (layer._debugRenderCount ?? 0);
  layer._debugRenderCount = count;
  layer._debugData?.ping?.setPrefix(
    `Server ping time: ${times}. Rendered tiles: ${count}, last: ${newCount}`,
  );
};
