import { vi } from 'vitest';
import type { DocumentLayer } from '../document/document-layer';
import type { Map } from './map';

/** What the map asks any layer for. */
export const quietLayer = {
  getSplitPanesContext: () => undefined,
  _exactZoom: (zoom: number): number => zoom,
  _update: (): void => {},
};

/** Gives the map a document that does nothing but what `members` say. */
export function giveLayer(map: Map, members: Partial<DocumentLayer> = {}): DocumentLayer {
  const layer = {
    ...quietLayer,
    _docType: 'text',
    options: {},
    isTabulo: () => false,
    isTabuloRTL: () => false,
    isCursorVisible: () => false,
    setZoomChanged: vi.fn(),
    _checkSpreadSheetBounds: vi.fn(),
    _followThis: -1,
    _editorId: -1,
    _viewId: 0,
    goToViewCursor: vi.fn(),
    ...members,
  } as unknown as DocumentLayer;
  map._docLayer = layer;
  return layer;
}
