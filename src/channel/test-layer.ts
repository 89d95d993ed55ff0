import { vi } from 'vitest';
import type { DocumentLayer } from '../document/document-layer';
import type { DocumentMap } from '../map/map';
import type { CellCursor } from '../sheet/cells/cell-cursor';
import type { SheetLayer } from '../sheet/sheet-layer';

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
  docType: 'text',
  options: {},
  isSpreadsheet: () => false,
  isText: () => false,
  isSheetRTL: () => false,
  requestNewTiles: vi.fn(),
  getSplitPanesContext: () => undefined,
  exactZoom: (zoom: number) => zoom,
  checkSpreadSheetBounds: vi.fn(),
  preZoomAnimation: vi.fn(),
  postZoomAnimation: vi.fn(),
  onAdd: vi.fn(),
  onRemove: vi.fn(),
  onMessage: vi.fn(),
  followedViewId: -1,
  editorId: -1,
  viewId: 0,
  ownCaret: {
    isVisible: (): boolean => false,
    update: vi.fn(),
    showOrHide: vi.fn(),
    place: vi.fn(),
  },
  viewCursors: { goTo: vi.fn() },
  viewList: { removeAll: vi.fn() },
  toldView: { forget: vi.fn(), tell: vi.fn() },
  tileRequests: { update: vi.fn() },
  tilePrefetch: { restart: vi.fn(), cancel: vi.fn(), fetch: vi.fn() },
  tileDebugging: { isOn: false },
  textSelections: {
    text: { empty: (): boolean => true },
    content: '',
    contains: () => false,
    clear: vi.fn(),
    paint: vi.fn(),
  },
  ownSteps: { whenTold: () => {} },
  selectionHandles: { markers: {}, isAnyDragged: false },
  graphicSelection: { isAny: false, clear: vi.fn() },
  tableSelection: { isAny: false },
  inputForwarding: { postKey: vi.fn(), postMouse: vi.fn() },
  replay: { own: vi.fn() },
  commandValues: { toolbar: {}, languages: [], askForToolbar: vi.fn() },
  hyperlinkPopup: { show: vi.fn(), close: vi.fn() },
  painter: {
    isZooming: false,
    waitForTiles: () => false,
    zoomStep: vi.fn(),
    zoomStepEnd: vi.fn(),
    runZoomAnimation: vi.fn(),
  },
});

/** For the layer's `sheets`: nothing but a cell cursor. */
export const sheetsWithCursor = (cursor: Partial<CellCursor>): SheetLayer =>
  ({ cells: { cursor } }) as unknown as SheetLayer;

/** Not a real part. */
const isRecord = (value: unknown): boolean => Object.prototype === Object.getPrototypeOf(value ?? 0);

/** A document that does nothing but what `members` say. */
export function createLayer(members: LayerMembers = {}): TestLayer {
  const layer: Record<string, unknown> = createQuietLayer();
  for (const [name, member] of Object.entries(members)) {
    const isHalf = isRecord(layer[name]) && isRecord(member);
    layer[name] = isHalf ? { ...(layer[name] as object), ...(member as object) } : member;
  }
  return layer as unknown as TestLayer;
}

export function giveLayer(map: DocumentMap, members?: LayerMembers): TestLayer {
  const layer = createLayer(members);
  map.docLayer = layer;
  return layer;
}
