import { Bounds, Point } from '../base/geometry';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import type { ZoomableView } from './zoomable-view';

const marginPixels = 10;
const twipsPerPixel = 15;

/**
 * Keeps the top left one of the cells that scroll in its corner, unless somebody writes in a cell that would go out of
 * sight. While the layer does not know the sheet's columns and rows, the zoom stays.
 */
export function zoomSpreadsheet(map: ZoomableView, zoom: number, animate: boolean): void {
  const layer = map.docLayer;
  const geometry = layer?.options.sheetGeometryDataEnabled === false ? undefined : layer?.sheetGeometry;
  if (!layer || !geometry) return;

  const view = map.getPixelBounds();
  const size = map.getSize();
  const scale = map.getZoomScale(zoom);
  const split = map.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
  const pane = new Bounds(view.min.add(split), view.max);
  const newSplit = cellAt(map, geometry, split, zoom).to;
  const { from, to } = cellAt(map, geometry, pane.min, zoom);

  const wasCaretActive = layer.ownCaret.isVisible();
  const cursor = layer.sheets?.cells.cursor.corePixels;
  if (wasCaretActive && cursor && isInSight(toCssPixels(cursor.min), pane, split)) {
    const sheetSize = toCssPixels(geometry.getSize('corepixels'))._multiplyBy(scale);
    const newPane = new Bounds(to, to.add(size)._subtract(newSplit));
    const shift = shiftIntoView(cursorAt(map, geometry, cursor, zoom), newPane, newSplit, sheetSize);
    to._add(shift);
    from._add(shift.divideBy(scale));
  }

  // Views begin at whole pixels. With one too early, the cell before would be the one in the corner.
  const corner = to.subtract(newSplit);
  const wholeCorner = new Point(Math.ceil(corner.x), Math.ceil(corner.y));
  const center = map.unproject(wholeCorner.add(size.divideBy(2)), zoom);
  const update = (): void => map.resetView(center, map.limitZoom(zoom));
  const finish = (): void => {
    if (wasCaretActive) layer.replay.own('invalidatecursor');
  };
  if (animate)
    layer.painter.runZoomAnimation({
      zoom,
      center: map.unproject(fixedPoint(pane.min, from, scale)),
      updateView: update,
      finish,
    });
  else {
    map.isCaretHeld = true;
    update();
    map.isCaretHeld = false;
    finish();
  }
}

/** Where the cell at a place begins, now and at the new zoom level. */
function cellAt(
  map: ZoomableView,
  geometry: SheetGeometry,
  place: Point,
  zoom: number,
): { from: Point; to: Point } {
  const { x, y } = geometry.getCellFromPos(place.multiplyBy(app.dpiScale), 'corepixels');
  return {
    from: toCssPixels(geometry.getCellRect(x, y).min),
    to: toCssPixels(geometry.getCellRect(x, y, zoomScaleAt(map, zoom)).min),
  };
}

/** What keeps its place on the screen while the pane's corner goes from one point to another. */
function fixedPoint(from: Point, to: Point, scale: number): Point {
  return scale === 1 ? from : from.add(to.subtract(from)._multiplyBy(scale / (scale - 1)));
}

/** In the cells that scroll or in frozen ones. */
function isInSight(point: Point, pane: Bounds, split: Point): boolean {
  return (['x', 'y'] as const).every(
    (axis) => point[axis] < split[axis] || (point[axis] >= pane.min[axis] && point[axis] <= pane.max[axis]),
  );
}

/** Where the middle of the cell cursor will be at the new zoom level, in document pixels. */
function cursorAt(map: ZoomableView, geometry: SheetGeometry, cursor: Bounds, zoom: number): Point {
  const twips = map.docLayer!.corePixelsToTwips(cursor.getCenter());
  return geometry
    .getTileTwipsAtZoom(twips, zoomScaleAt(map, zoom))
    ._multiplyBy(map.zoomToFactor(zoom) / twipsPerPixel)
    ._round();
}

/** The sheet's geometry counts in pixels of the display. */
function zoomScaleAt(map: ZoomableView, zoom: number): number {
  return map.zoomToFactor(zoom) * app.dpiScale;
}

/** Frozen cells are in sight anyway. */
function shiftIntoView(point: Point, pane: Bounds, split: Point, sheetSize: Point): Point {
  const along = (axis: 'x' | 'y'): number => {
    const position = point[axis];
    const [start, end, sheetEnd] = [pane.min[axis], pane.max[axis], sheetSize[axis]];
    if (position < split[axis]) return 0;
    if (position < start) return Math.max(0, position - marginPixels) - start;
    if (position > end) return Math.min(sheetEnd, position + marginPixels) - end;
    return 0;
  };
  return new Point(along('x'), along('y'));
}

function toCssPixels(point: Point): Point {
  return point.divideBy(app.dpiScale);
}
