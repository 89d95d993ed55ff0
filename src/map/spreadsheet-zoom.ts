import { Bounds, Point } from '../base/geometry';
import type { SheetGeometry } from '../document/document-layer';
import type { ZoomableView } from './zoomable-view';

const marginPixels = 10;
const twipsPerPixel = 15;

/**
 * Keeps the cell in the view's top left corner there, unless the cell cursor would go out of sight. Returns false
 * while the layer does not know the sheet's columns and rows; the zoom then stays.
 */
export function zoomSpreadsheet(map: ZoomableView, zoom: number, animate: boolean): boolean {
  const layer = map._docLayer;
  const geometry = layer?.options.sheetGeometryDataEnabled === false ? undefined : layer?.sheetGeometry;
  if (!layer || !geometry) return false;

  const view = map.getPixelBounds();
  const size = map.getSize();
  const scale = map.getZoomScale(zoom);
  const cell = geometry.getCellFromPos(view.min.multiplyBy(app.dpiScale), 'corepixels');
  const from = toCssPixels(geometry.getCellRect(cell.x, cell.y).min);
  const to = toCssPixels(geometry.getCellRect(cell.x, cell.y, zoomScaleAt(map, zoom)).min);

  const cursor = cellCursorInView(map, view);
  if (cursor && layer.isCursorVisible()) {
    const sheetSize = toCssPixels(geometry.getSize('corepixels'))._multiplyBy(scale);
    const shift = shiftIntoView(
      cursorAt(map, geometry, cursor, zoom),
      new Bounds(to, to.add(size)),
      sheetSize,
    );
    to._add(shift);
    from._add(shift.divideBy(scale));
  }

  const center = map.unproject(to.add(size.divideBy(2)), zoom);
  const wasCaretActive = layer.isCursorVisible();
  map._ignoreCursorUpdate = true;
  const update = (): void => map._resetView(center, map._limitZoom(zoom));
  const finish = (): void => {
    map._ignoreCursorUpdate = false;
    if (wasCaretActive) layer.activateCursor();
  };
  if (animate) layer.runZoomAnimation(zoom, map.unproject(from), update, finish);
  else {
    update();
    finish();
  }
  return true;
}

function cellCursorInView(map: ZoomableView, view: Bounds): Bounds | undefined {
  const cursor = map._docLayer?._cursorCorePixels;
  return cursor && view.contains(toCssPixels(cursor.min)) ? cursor : undefined;
}

/** Where the middle of the cell cursor will be at the new zoom level, in document pixels. */
function cursorAt(map: ZoomableView, geometry: SheetGeometry, cursor: Bounds, zoom: number): Point {
  const twips = map._docLayer!._corePixelsToTwips(cursor.getCenter());
  return geometry
    .getTileTwipsAtZoom(twips, zoomScaleAt(map, zoom))
    ._multiplyBy(map.zoomToFactor(zoom) / twipsPerPixel)
    ._round();
}

/** The sheet's geometry counts in pixels of the display. */
function zoomScaleAt(map: ZoomableView, zoom: number): number {
  return map.zoomToFactor(zoom) * app.dpiScale;
}

function shiftIntoView(point: Point, view: Bounds, sheetSize: Point): Point {
  const along = (position: number, start: number, end: number, sheetEnd: number): number => {
    if (position < start) return Math.max(0, position - marginPixels) - start;
    if (position > end) return Math.min(sheetEnd, position + marginPixels) - end;
    return 0;
  };
  return new Point(
    along(point.x, view.min.x, view.max.x, sheetSize.x),
    along(point.y, view.min.y, view.max.y, sheetSize.y),
  );
}

function toCssPixels(point: Point): Point {
  return point.divideBy(app.dpiScale);
}
