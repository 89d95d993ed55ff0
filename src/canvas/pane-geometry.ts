import { Bounds, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { isKeyboardOnScreen, visibleHeight } from '../base/visible-height';
import { isFeedbackOpen } from '../map/control-focus';
import type { DocumentMap } from '../map/map';
import { wayIntoView } from '../map/way-into-view';
import type { PaintedDocument } from './painted-document';

/** Keeps the canvas, its sections and the map's element over them in register. */
export class PaneGeometry {
  private isSyncing = false;
  private windowSize = new Point(innerWidth, visibleHeight());
  /** Where the user had the view, and where it is since something has taken room from it. */
  private place: { before: Bounds; now: Point; zoom: number } | undefined;

  constructor(private readonly layer: PaintedDocument) {}

  /** The room for the document has changed its size, or something beside the document has. */
  syncSize(): void {
    const { layer } = this;
    // The map tells of its new size, too, while we give it that.
    if (this.isSyncing) return;
    const container = layer.painter?.sections;
    if (!container || !layer.elements.canvas.isConnected || hasNoRoom()) return;
    this.isSyncing = true;
    const { map } = layer;
    const before = this.findPlace();
    const zoom = map.getZoom();
    const isSameWindow = this.isSameWindow();
    // Who sees the document for the first time begins where the core is.
    const isWorkInSight = map.getSize().x === 0 || this.isWorkInSight(before);
    // One redraw at the end, with the view where it belongs.
    container.pauseDrawing();
    try {
      map.rawPanBy(before.min.subtract(map.getTopLeftPoint()));
      this.resizeCanvas();
      this.resizeMap(before, isWorkInSight);
    } finally {
      container.requestReDraw();
      container.resumeDrawing();
      this.isSyncing = false;
    }
    // Another window, or a zoom that was fitted to the room, moves the view for good.
    const isSameView = isSameWindow && map.getZoom() === zoom;
    this.place = isSameView ? { before, now: map.getTopLeftPoint(), zoom } : undefined;
  }

  /** Whatever takes room from the document and gives it back, such as a notice, leaves the view where the user had it. */
  private findPlace(): Bounds {
    const { place } = this;
    const { map } = this.layer;
    const isUntouched = place?.zoom === map.getZoom() && place.now.equals(map.getTopLeftPoint());
    return isUntouched && this.isSameWindow() ? place.before : map.getPixelBounds();
  }

  private isSameWindow(): boolean {
    return this.windowSize.equals(new Point(innerWidth, visibleHeight()));
  }

  /** The view has moved. */
  syncPosition(): void {
    const { min, max } = this.layer.map.getPixelBoundsCore();
    this.layer.painter?.sections.setDocumentBounds([min.x, min.y, max.x, max.y]);
  }

  private resizeCanvas(): void {
    const { painter } = this.layer;
    const room = document.getElementById('document-container')?.getBoundingClientRect();
    painter?.sections.onResize(room?.width, room?.height);
    painter?.onCanvasResize();
  }

  /** The map's element lies exactly over the tiles section. */
  private resizeMap(before: Bounds, isWorkInSight: boolean): void {
    const { layer } = this;
    const { map } = layer;
    const element = map.getContainer();
    const oldSize = measure(element);
    const { myTopLeft = [0, 0], size = [0, 0] } = layer.painter?.tilesSection ?? {};
    const [left, top, width, height] = [...myTopLeft, ...size].map(
      (side) => `${Math.round(side / app.dpiScale)}px`,
    );
    Object.assign(element.style, { left, top, width, height });
    const newSize = measure(element);
    const isHigher = newSize.y > oldSize.y;
    // The keyboard on the screen takes its height from the window, while bars and panels take theirs from the document.
    const isSameWindow = this.isSameWindow();
    const { x: windowWidth, y: windowHeight } = this.windowSize;
    this.windowSize = new Point(innerWidth, visibleHeight());
    const isWindowHigher = innerWidth === windowWidth && this.windowSize.y > windowHeight;
    const isKeyboardGone = isHigher && isWindowHigher && !isKeyboardOnScreen();
    if (!newSize.equals(oldSize)) map.invalidateSize();
    if (!mode.isDesktop() && !isSomethingOverDocument(map)) {
      if (isKeyboardGone && isAtDocument(map)) map.setAcceptInput(false);
      else if (!isHigher) layer.ownCaret.update({ keepsView: !isWorkInSight || isSameWindow });
    }
    map.setView(map.getCenter());
    map.noticeHeight = document.getElementById('document-notes')?.offsetHeight ?? 0;
    // With more room, the view would reach beyond the document's end, with its beginning still out of sight.
    layer.updateMaxBounds(true);
    if (isWorkInSight) this.keepWorkInSight(before);
    if (isHigher || newSize.x > oldSize.x) map.fire('sizeincreased');
  }

  /** Otherwise the user has scrolled away to read something else, or has just tapped there. */
  private isWorkInSight(before: Bounds): boolean {
    const { map } = this.layer;
    if (!map.docLoadedOnce) return false;
    const place = map.docLayer?.sheets?.cells.cursor.bounds.getCenter() ?? this.areaOfWork()?.getSouthWest();
    const views = [before, map.getPixelBounds()];
    return place !== undefined && views.some((view) => view.contains(map.project(place)));
  }

  /** The keyboard on the screen, a panel or a notice may have taken the room of what one works on. */
  private keepWorkInSight(before: Bounds): void {
    const { map } = this.layer;
    const { sheets } = map.docLayer ?? {};
    if (sheets) {
      sheets.cells.view.showCursor();
      return;
    }
    const area = this.areaOfWork();
    if (!area) return;
    const place = new Bounds(map.project(area.getNorthWest()), map.project(area.getSouthEast()));
    const offset = wayIntoView(place, map.getPixelBounds(), before);
    if (offset.x || offset.y) map.panBy(offset);
  }

  /** The caret, or what is selected. Of a shape, the middle is enough. */
  private areaOfWork(): LatLngBounds | undefined {
    const { map } = this.layer;
    const { docLayer: layer } = map;
    const isCaretSeen = map.isCursorVisible && map.isPermissionEdit();
    if (layer?.ownCaret.bounds && isCaretSeen) return layer.ownCaret.bounds;
    if (!layer?.graphicSelection.isAny) return layer?.textSelections.end;
    const middle = layer.graphicSelection.bounds.getCenter();
    return new LatLngBounds(middle, middle);
  }
}

function measure({ clientWidth, clientHeight }: HTMLElement): Point {
  return new Point(clientWidth, clientHeight);
}

/** A list, a field or a dialog takes the keyboard only for a while, and whoever was writing goes on afterwards. */
function isAtDocument(map: DocumentMap): boolean {
  return map.hasFocus() || document.activeElement === document.body;
}

function isSomethingOverDocument(map: DocumentMap): boolean {
  return map.uiManager.phonePanel?.isOpen() || isFeedbackOpen();
}

/** As in a frame that the host page hides for a while. What was laid out stays as it is until then. */
function hasNoRoom(): boolean {
  return document.getElementById('document-container')?.getBoundingClientRect().width === 0;
}
