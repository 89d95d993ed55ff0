import { vi } from 'vitest';
import type { Permission } from '../frame/permissions';
import type { DocumentMap } from '../map/map';
import type { MapParts } from '../map/parts';
import { StateChangeHandler } from '../map/state-change-handler';
import { createTestMap, type TestSocket } from '../map/test-map';
import { TextInput } from '../typing/text-input';
import type { DocumentType } from './document-layer';
import { TextLayer } from './text-layer';
import '../../page/styles/map.css';

export interface TestDocument {
  map: DocumentMap;
  socket: TestSocket;
  layer: TextLayer;
  /** Messages from the core, in their order. */
  receive(...messages: string[]): void;
}

/**
 * A document of 1000 by 2000 CSS pixels in a view of 900 by 500 that shows its top left corner. A pixel is 15 twips. Our
 * view has the id 0, that of Ann 1. The layer of texts passes for the others as far as nothing but the type counts.
 */
export function openTestDocument(
  docType: DocumentType = 'text',
  permission: Permission = 'edit',
  parts: Partial<MapParts> = {},
): TestDocument {
  Object.assign(app, {
    roundedDpiScale: 1,
    file: {
      size: { pixels: [0, 0], twips: [0, 0] },
      viewedRectangle: [0, 0, 0, 0],
      fileBasedView: false,
      tabulo: { cellCursor: { visible: false, rectangle: { twips: [0, 0, 0, 0] } } },
      prosel: { pageRectangleList: [] },
    },
    view: { commentHasFocus: false, size: { pixels: [0, 0] } },
    tile: { size: { pixels: [0, 0], twips: [0, 0] } },
  });
  const { map, socket } = createTestMap({ permission }, { TextInput, ...parts });
  map.addHandler('stateChangeHandler', StateChangeHandler);
  map.isPresentationOrDrawing = () => docType === 'presentation' || docType === 'drawing';
  vi.stubGlobal('Browser', {});
  // The map takes the room that the canvas has.
  document.getElementById('document-container')!.style.cssText =
    'position: relative; width: 900px; height: 500px';
  const layer = new TextLayer({
    permission,
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType,
  });
  map.docLayer = layer;
  map.addLayer(layer);
  map.docLoaded = true;
  map.fire('docloaded', { status: true });
  const receive = (...messages: string[]): void => {
    for (const message of messages) layer.onMessage(message);
  };
  receive(
    `status: type=${docType} parts=1 current=0 width=15000 height=30000 viewid=0`,
    'viewinfo: [{"id":0,"userid":"0","username":"Me","color":255,"readonly":"0"},' +
      '{"id":1,"userid":"1","username":"Ann","color":13013504,"readonly":"0"}]',
  );
  map.scrollTop(0);
  map.scrollLeft(0);
  socket.take();
  return { map, socket, layer, receive };
}
