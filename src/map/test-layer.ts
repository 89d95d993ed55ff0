import { vi } from 'vitest';
import type { DocumentLayer } from '../document/document-layer';
import type { Map } from './map';

type AnyFunction = (...args: never[]) => unknown;

/** Members of the layer; of its parts, those that a test is about. */
export type LayerMembers = {
  [Name in keyof DocumentLayer]?: DocumentLayer[Name] extends AnyFunction | undefined
    ? DocumentLayer[Name]
    : Partial<DocumentLayer[Name]>;
};

/** Tests change the document as the core does. */
type TestLayer = { -readonly [Name in keyof DocumentLayer]: DocumentLayer[Name] };

/** What the page asks any layer for. There is no caret, nobody else, and nothing is selected. */
export const createQuietLayer = () => ({
  _docType: 'text',
  options: {},
  isTabulo: () => false,
  isProsel: () => false,
  isTabuloRTL: () => false,
  getSplitPanesContext: () => undefined,
  _exactZoom: (zoom: number) => zoom,
  _checkSpreadSheetBounds: vi.fn(),
  preZoomAnimation: vi.fn(),
  postZoomAnimation: vi.fn(),
  onAdd: vi.fn(),
  onRemove: vi.fn(),
  _onMessage: vi.fn(),
  _followThis: -1,
  _editorId: -1,
  _viewId: 0,
  ownCaret: {
    isVisible: (): boolean => false,
    update: vi.fn(),
    showOrHide: vi.fn(),
    place: vi.fn(),
  },
  viewCursors: { goTo: vi.fn() },
  viewList: { removeAll: vi.fn() },
  _selectionHandles: {},
  hasGraphicSelection: () => false,
  hasTableSelection: () => false,
  containsSelection: () => false,
  _update: vi.fn(),
  _resetPreFetching: vi.fn(),
  _clearPreFetch: vi.fn(),
  _preFetchTiles: vi.fn(),
  _getToolbarCommandsValues: vi.fn(),
  setZoomChanged: vi.fn(),
});

/** Gives the map a document that does nothing but what `members` say. */
export function giveLayer(map: Map, members: LayerMembers = {}): TestLayer {
  const layer: Record<string, unknown> = createQuietLayer();
  for (const [name, member] of Object.entries(members)) {
    const quiet = layer[name];
    layer[name] = typeof quiet === 'object' ? { ...quiet, ...(member as object) } : member;
  }
  map._docLayer = layer as unknown as DocumentLayer;
  return map._docLayer;
}
