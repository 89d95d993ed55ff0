import type { DocumentLayer, DocumentType } from '../../document/document-layer';
import type { DocumentMap } from '../../map/map';
import { commandOf, type MessageHandler } from './message-handler';
import { retrySoon } from './retry-soon';
import type { IncomingMessage } from '../incoming-message';
import type { Socket } from '../socket';

/** The first status tells what kind of document this is; the first one after a reconnection ends it. */
export const onStatus: MessageHandler = (socket, _payload, message) => handleStatus(socket, message);

function handleStatus(socket: Socket, message: IncomingMessage): void {
  const map = socket.map;
  if (map.connection.ended) return;
  if (!socket.isPageReady()) {
    retrySoon(() => handleStatus(socket, message));
    return;
  }
  if (!map.docLayer) {
    const layer = createDocumentLayer(map, commandOf(socket, message).type);
    if (!layer) return;
    // This asks for the first tiles.
    map.docLoaded = true;
    // It decides where the view is and how large, and nobody sees what would be drawn in between.
    app.sectionContainer?.pauseDrawing();
    layer.onMessage(message.textMsg);
    app.sectionContainer?.resumeDrawing(true);
    socket.inbox.showPicture(() => {
      if (map.connection.ended) return;
      map.fire('doclayerinit');
      // Unless the connection was lost meanwhile; the next one brings the document back.
      if (map.docLoaded) map.fire('docloaded', { status: true });
    });
  } else if (socket.connected()) {
    // A busy page may get to this when the connection has gone again, and the document is not back then.
    if (map.connection.attempts > 0) completeReconnection(map);
    map.fire('docloaded', { status: true });
    map.docLayer.onMessage(message.textMsg);
  }
}

function createDocumentLayer(map: DocumentMap, type: string | undefined): DocumentLayer | undefined {
  const { layers } = map.parts;
  if (!type || !Object.hasOwn(layers, type)) return undefined;
  const docType = type as DocumentType;
  const { permission, zoom, defaultZoom, crs, tileWidthTwips, tileHeightTwips } = map.options;
  const scale = crs.scale(defaultZoom - zoom);
  const layer = new layers[docType]({
    permission,
    tileWidthTwips: Math.round(tileWidthTwips * scale) / app.dpiScale,
    tileHeightTwips: Math.round(tileHeightTwips * scale) / app.dpiScale,
    docType,
  });
  map.docLayer = layer;
  map.addLayer(layer);
  return layer;
}

function completeReconnection(map: DocumentMap): void {
  map.docLayer?.toldView.forget();
  map.docLayer?.requestNewTiles();
  map.fire('statusindicator', { statusType: 'reconnected' });
  map.fire('changeuimode', { mode: map.uiManager.getCurrentMode(), force: true });
  map.renewPermission(map.options.permission);
}
