import { vi } from 'vitest';
import { Bounds, Point } from '../../base/geometry';
import type { PaintedDocument } from '../../canvas/painted-document';
import { Painter } from '../../canvas/painter';
import { giveLayer } from '../../channel/test-layer';
import { createTestMap } from '../../map/test-map';
import { CanvasOverlay } from './canvas-overlay';

export const nextFrame = (): Promise<number> => new Promise((resolve) => requestAnimationFrame(resolve));

export interface OverlayOptions {
  /** Where the view begins in the document, in pixels. */
  view?: Point;
  /** How much is frozen; makes the document a sheet. */
  split?: Point;
  /**
   * Makes the document a sheet too, even without a split.
   */
  isRightToLeft?: boolean;
}

/** An overlay with its painter, on a canvas of 900 by 500 pixels over a white document without tiles. */
export function createTestOverlay({
  view = new Point(0, 0),
  split,
  isRightToLeft = false,
}: OverlayOptions = {}) {
  vi.stubGlobal('Browser', {});
  // All sizes agree on 15 twips to a pixel: 75000 / 5000 and 3840 / 256.
  Object.assign(app, {
    dpiScale: 1,
    roundedDpiScale: 1,
    file: {
      size: { pixels: [5000, 5000], twips: [75000, 75000] },
      viewedRectangle: [0, 0, 0, 0],
      prosel: { pageRectangleList: [] },
    },
    view: { size: { pixels: [5000, 5000] } },
    tile: { size: { pixels: [256, 256], twips: [3840, 3840] } },
  });
  const { map } = createTestMap();
  const canvas = document.createElement('canvas');
  const cursorOverlay = document.createElement('div');
  document.getElementById('document-container')!.append(canvas, cursorOverlay);
  const isSpreadsheet = split !== undefined || isRightToLeft;
  // The corner stays put, the strips scroll along one axis and the last pane along both. With a
  // split of (100, 50) and a view from (300, 200), the upper strip begins at (400, 0).
  const panes = split && {
    getSplitPos: () => split,
    getPxBoundList: ({ min, max }: Bounds = map.getPixelBoundsCore()) => [
      new Bounds([0, 0], split),
      new Bounds([min.x + split.x, 0], [max.x, split.y]),
      new Bounds([0, min.y + split.y], [split.x, max.y]),
      new Bounds(min.add(split), max),
    ],
  };
  const layer = giveLayer(map, {
    isSpreadsheet: () => isSpreadsheet,
    isSheetRTL: () => isRightToLeft,
    getSplitPanesContext: () => panes,
    ...({
      map,
      elements: { canvas, cursorOverlay },
      tileStore: { tiles: new Map(), cache: new Map() },
      tileGrid: { contains: () => false },
      // A tile covers 3840 twips at zoom 10, and 1.2 times less with each level above: 3200 at 11.
      tileTwipsAt: (zoom: number) => ({
        width: 3840 / 1.2 ** (zoom - 10),
        height: 3840 / 1.2 ** (zoom - 10),
      }),
      paneGeometry: { syncSize: () => {} },
    } as Partial<PaintedDocument>),
  }) as unknown as PaintedDocument & { painter: Painter };
  const painter = new Painter(layer);
  layer.painter = painter;
  // The map wants the middle of the view, so half its size is added to the corner asked for.
  map.resetView(map.unproject(view.add(map.getSize().divideBy(2))), map.getZoom());
  const container = painter.sections;
  const overlay = new CanvasOverlay(map, container.getContext());
  painter.addTilesSection();
  painter.addOverlaySection(overlay);
  container.setClearColor('white');
  container.enableDrawing();
  container.drawSections();

  /** Red, green and blue of a pixel of the canvas. */
  const colorAt = (x: number, y: number): string =>
    container.getContext().getImageData(x, y, 1, 1).data.slice(0, 3).join(' ');
  return { map, painter, container, overlay, colorAt, cursorOverlay };
}
