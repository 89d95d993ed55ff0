import { openTestDocument } from '../document/test-document';
import type { DocumentMap } from '../map/map';
import type { TestSocket } from '../map/test-map';
import { partFeatures } from '../pages/operations';
import type { SheetGeometryReply } from './geometry/sheet-geometry';
import { geometryReply } from './geometry/test-geometry';
import { SheetLayer } from './sheet-layer';

export interface TestSheet {
  map: DocumentMap;
  socket: TestSocket;
  layer: SheetLayer;
  /** Messages from the core, in their order. */
  receive(...messages: string[]): void;
  /** The core's answer about rows and columns. */
  receiveGeometry(changes?: Parameters<typeof geometryReply>[0] | SheetGeometryReply): void;
}

/** A spreadsheet of three sheets, in a view of 900 by 500 CSS pixels. The core has told neither cells nor sizes yet. */
export function openTestSheet(statusFields = ''): TestSheet {
  const { map, socket, layer: text } = openTestDocument();
  map.removeLayer(text);
  Object.assign(map, partFeatures);
  socket.take();
  const layer = new SheetLayer({
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'spreadsheet',
  });
  map.docLayer = layer;
  map.addLayer(layer);
  const receive = (...messages: string[]): void => {
    for (const message of messages) layer.onMessage(message);
  };
  receive(statusOf(0, statusFields));
  return {
    map,
    socket,
    layer,
    receive,
    receiveGeometry: (changes = {}) =>
      receive(
        `commandvalues: ${JSON.stringify('commandName' in changes ? changes : geometryReply(changes as never))}`,
      ),
  };
}

export function statusOf(sheet: number, fields = ''): string {
  return `status: type=spreadsheet parts=3 current=${sheet} width=60000 height=60000 viewid=0 ${fields}\nOne\nTwo\nThree`;
}
