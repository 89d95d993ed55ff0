import { vi } from 'vitest';
import { TileCoordData } from '../base/tile-coords';
import type { SplitPanes } from '../document/document-layer';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import type { Pair } from './canvas-section';
import type { PaintedDocument, PaintedTile } from './painted-document';
import { PaneGeometry } from './pane-geometry';
import { Painter } from './painter';

const fullSizeZoom = 10;

/** Every pixel tells by its red and green where in the tile it is, and by its blue at which zoom level. */
function paintTile(zoom: number): HTMLCanvasElement {
  const picture = document.createElement('canvas');
  picture.width = picture.height = 256;
  const context = picture.getContext('2d')!;
  const image = context.createImageData(256, 256);
  // Pixel 300 is in column 300 % 256 = 44 and row 300 >> 8 = 1, and its four bytes start at 1200.
  // Full opacity keeps the colours exact when they are read back.
  for (let i = 0; i < 256 * 256; i += 1) image.data.set([i % 256, i >> 8, zoom, 255], 4 * i);
  context.putImageData(image, 0, 0);
  return picture;
}

/**
 * One picture for each zoom level, shared by its tiles. A test that wants a tile to look newly
 * painted has to give it another `picture`.
 */
const pictures: HTMLCanvasElement[] = [];

export function createTile(coords: TileCoordData): PaintedTile {
  const picture = (pictures[coords.z] ??= paintTile(coords.z));
  return {
    coords,
    loaded: true,
    isValid: true,
    picture,
    isOpaque: true,
    // Without a width and height, the crop is drawn at its own size, pixel for pixel.
    draw: (context, crop, x, y, width = crop.width, height = crop.height) =>
      context.drawImage(picture, crop.x, crop.y, crop.width, crop.height, x, y, width, height),
  };
}

export interface PaintedTestDocument {
  /** At 100 %, in core pixels. */
  size?: Pair;
  dpiScale?: number;
  /**
   * With these the document is a spreadsheet, without them a text, unless `layer` says otherwise.
   */
  panes?: SplitPanes;
  layer?: Partial<PaintedDocument>;
}

/** A document under a map of 900 by 500 CSS pixels that shows its top left corner, without any tile. */
export function openPaintedDocument({
  size = [3000, 5000],
  dpiScale = 1,
  panes,
  layer: members = {},
}: PaintedTestDocument = {}) {
  const { map } = createTestMap();
  // Has to be configurable, or the next document could not define it again.
  Object.defineProperty(window, 'devicePixelRatio', { value: dpiScale, configurable: true });
  Object.assign(document.getElementById('document-container')!.style, {
    position: 'fixed',
    inset: '0 auto auto 0',
    width: '900px',
    height: '500px',
  });
  map.getContainer().style.position = 'absolute';
  const canvas = document.createElement('canvas');
  map.getContainer().before(canvas);

  // At `dpiScale` 1, a tile spans 3840 twips at zoom 10, which is 15 for each pixel, and 3840 *
  // 1.2 = 4608 at zoom 9.
  const tileTwipsAt = (zoom: number): number => Math.round((3840 / dpiScale) * 1.2 ** (fullSizeZoom - zoom));
  const updatePixels = (): void => {
    // At zoom 9 this is 3840 / 4608, so a width of 3000 pixels becomes 2500.
    const scale = tileTwipsAt(fullSizeZoom) / tileTwipsAt(map.getZoom());
    const pixels = size.map((side) => Math.round(side * scale)) as Pair;
    Object.assign(app, {
      dpiScale,
      roundedDpiScale: Math.round(dpiScale),
      twipsToPixels: 256 / tileTwipsAt(map.getZoom()),
      tile: { size: { pixels: [256, 256] } },
      view: { size: { pixels } },
      file: { ...app.file, size: { pixels, twips: size.map((side) => (side * 15) / dpiScale) } },
    });
  };
  // Set before the first `updatePixels`, which copies these members and adds the size.
  app.file = { prosel: { pageRectangleList: [] }, fileBasedView: false } as unknown as typeof app.file;
  updatePixels();
  map.on('viewreset', updatePixels);

  const tiles = new Map<string, PaintedTile>();
  const layer = {
    map,
    elements: { canvas },
    docType: 'text',
    selectedPart: 0,
    partCount: 1,
    tileStore: { tiles, cache: new Map() },
    tileGrid: {
      // Only the tile's start counts, so one that reaches beyond the right or lower edge is still
      // in.
      contains: ({ x, y }: TileCoordData) => x < app.file.size.pixels[0] && y < app.file.size.pixels[1],
    },
    tileDebugging: { isOn: false },
    tileTwipsAt: (zoom: number) => ({ width: tileTwipsAt(zoom), height: tileTwipsAt(zoom) }),
    isText: () => !panes,
    isSpreadsheet: () => Boolean(panes),
    isSheetRTL: () => false,
    getSplitPanesContext: () => panes,
    preZoomAnimation: vi.fn(),
    postZoomAnimation: vi.fn(),
    paneGeometry: { syncSize: vi.fn() },
    updateMaxBounds: vi.fn(),
    ...members,
  } as unknown as PaintedDocument;
  const painter = new Painter(layer);
  const geometry = new PaneGeometry(layer);
  Object.assign(layer, { painter });
  Object.assign(layer, { ownCaret: giveLayer(map, layer as object).ownCaret });
  painter.addTilesSection();
  if (panes) painter.sections.enableDrawing();
  // Pans back by whatever the offset is, so that the view starts at 0, 0.
  map.panBy(map.getPixelBounds().min.multiplyBy(-1));

  const container = painter.sections;
  return {
    map,
    layer,
    painter,
    geometry,
    container,
    /** Brings in tiles, by default all of the document at the current zoom level. */
    addTiles(zoom = map.getZoom(), [left, top, right, bottom] = [0, 0, ...size]): void {
      // The area is given in pixels at full size and scaled to the level. Its start is rounded
      // down to a whole tile: 300 begins at 256. By default, at zoom 10, 3000 by 5000 pixels take
      // 12 by 20 tiles.
      const scale = tileTwipsAt(fullSizeZoom) / tileTwipsAt(zoom);
      for (let y = Math.floor((top! * scale) / 256) * 256; y < bottom! * scale; y += 256)
        for (let x = Math.floor((left! * scale) / 256) * 256; x < right! * scale; x += 256) {
          const coords = new TileCoordData(x, y, zoom, 0);
          tiles.set(coords.key(), createTile(coords));
        }
    },
    pixelAt: (x: number, y: number): number[] => [
      ...container.getContext().getImageData(x, y, 1, 1).data.slice(0, 3),
    ],
  };
}
