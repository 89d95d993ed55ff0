import { EventHub } from '../base/event-hub';
import { getPosition } from '../base/element-position';
import { Bounds, latLngToPoint, Point, pointToLatLng, type LatLng, type PointLike } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentLayer, SplitPanes } from '../document/document-layer';
import { addFileDownloader, claimContainer, keepUnscrolled } from './container';
import type { MapEvents } from './events';
import { completeOptions, type GivenMapOptions, type MapOptions } from './options';
import { PaneMotion } from './pane-motion';
import { createPanes, type PaneName, type Panes } from './panes';
import { SizeWatcher, type SizeChangeOptions } from './size-watcher';

const millionth = 1_000_000;

export interface PanOptions {
  /** Glide there; otherwise the view is there at once. */
  animate?: boolean;
}

/**
 * Where things are, in CSS pixels:
 *
 * - a document pixel counts from the document's top left corner, at a zoom level;
 * - a layer pixel counts from the corner that the view had when it was last set (`getPixelOrigin`), and is where
 *   something stands in the map pane;
 * - a container pixel counts from the corner of the map's element.
 *
 * A map position (`LatLng`) is the same at every zoom level.
 */
export abstract class Coordinates extends EventHub<MapEvents> {
  readonly options: MapOptions;
  docLayer: DocumentLayer | undefined;
  readonly panes: Panes;
  zoom: number;
  /** The view was set; before that nothing has a place. */
  isViewSet = false;
  pixelOrigin = new Point(0, 0);

  /** Ends what the map listens to in the page. */
  protected readonly pageEvents = new AbortController();
  private readonly container: HTMLElement;
  private readonly sizeWatcher: SizeWatcher;
  private readonly paneMotion: PaneMotion;
  private downloadFrame: HTMLIFrameElement | undefined;

  constructor(containerId: string, options: GivenMapOptions) {
    super();
    this.options = completeOptions(options);
    this.zoom = this.options.zoom;
    this.container = claimContainer(containerId);
    keepUnscrolled(this.container, this.pageEvents.signal);
    this.panes = createPanes(this.container);
    this.sizeWatcher = new SizeWatcher(this, this.pageEvents.signal);
    this.paneMotion = new PaneMotion(this);
  }

  getContainer(): HTMLElement {
    return this.container;
  }

  get mapPane(): HTMLElement {
    return this.panes.mapPane;
  }

  /** Given an address, the browser downloads it. Most users never need this, and a frame takes time to make. */
  get fileDownloader(): HTMLIFrameElement {
    return (this.downloadFrame ??= addFileDownloader(this.container));
  }

  getPane(pane: PaneName | HTMLElement): HTMLElement {
    // The caller may measure right away what it puts there.
    this.paneMotion.catchUp();
    return typeof pane === 'string' ? this.panes[pane] : pane;
  }

  setOverlaysOpacity(opacity: number): void {
    this.panes.overlayPane.style.opacity = String(opacity);
  }

  setMarkersOpacity(opacity: number): void {
    this.panes.markerPane.style.opacity = String(opacity);
  }

  abstract panBy(distance: PointLike, options?: PanOptions): this;

  // ---- The size of the container ----------------------------------------------------------------------------

  getSize(): Point {
    return this.sizeWatcher.getSize();
  }

  invalidateSize(options: SizeChangeOptions = {}): this {
    this.sizeWatcher.invalidate(options);
    return this;
  }

  onResize(): void {
    this.sizeWatcher.checkSoon();
  }

  /** After a change of the layout that must count as a change of size. */
  measureAnew(): void {
    this.sizeWatcher.forget();
    this.onResize();
  }

  // ---- From one kind of pixel to another --------------------------------------------------------------------

  getZoom(): number {
    return this.zoom;
  }

  getSplitPanesContext(): SplitPanes | undefined {
    return this.docLayer?.getSplitPanesContext();
  }

  /**
   * A tile covers a whole number of twips, so that the document is a little larger or smaller than a level says. At the
   * end of a long one that makes hundreds of pixels.
   */
  protected exactZoom(zoom: number): number {
    return this.docLayer?.exactZoom(zoom) ?? zoom;
  }

  project(position: LatLng, zoom = this.getZoom()): Point {
    // Without the rounding, a view that is set to where it is would creep.
    const { x, y } = latLngToPoint(position, this.exactZoom(zoom));
    return new Point(Math.round(x * millionth) / millionth, Math.round(y * millionth) / millionth);
  }

  unproject(point: PointLike, zoom = this.getZoom()): LatLng {
    return pointToLatLng(Point.toPoint(point), this.exactZoom(zoom));
  }

  /** Shapes of a sheet that runs from right to left lie at negative x, while the pointer never does. */
  negateLatLng(position: LatLng, zoom?: number): LatLng {
    const { x, y } = this.project(position, zoom);
    return this.unproject([-x, y], zoom);
  }

  /** The document pixel that was in the container's corner when the view was last set. */
  getPixelOrigin(): Point {
    this.requireView();
    return this.pixelOrigin.clone();
  }

  requireView(): void {
    if (!this.isViewSet) throw new Error('The view of the map has not been set yet.');
  }

  getMapPanePos(): Point {
    return getPosition(this.mapPane);
  }

  /** Moves the pane without telling anybody. */
  movePaneTo(position: Point): void {
    this.paneMotion.moveTo(position);
  }

  /** The same, by so much towards the end of the document. */
  rawPanBy(distance: Point): void {
    this.movePaneTo(this.getMapPanePos()._subtract(distance));
  }

  /** The document pixel in the container's corner. */
  getTopLeftPoint(): Point {
    return this.getPixelOrigin()._subtract(this.getMapPanePos());
  }

  getNewPixelOrigin(center: LatLng, zoom?: number): Point {
    const halfSize = this.getSize()._divideBy(2);
    return this.project(center, zoom)._subtract(halfSize)._add(this.getMapPanePos())._floor();
  }

  getCenterLayerPoint(): Point {
    return this.containerPointToLayerPointIgnoreSplits(this.getSize()._divideBy(2));
  }

  getCenter(): LatLng {
    this.requireView();
    return this.layerPointToLatLng(this.getCenterLayerPoint());
  }

  /** How far a position lies from the middle of the view. */
  getCenterOffset(position: LatLng): Point {
    // Not by way of the layer point, which is a whole one: the middle of the view may lie between two pixels.
    return this.project(position)._subtract(this.getTopLeftPoint())._subtract(this.getSize()._divideBy(2));
  }

  /** The document pixels that the container shows, or would show. */
  getPixelBounds(center?: LatLng, zoom?: number): Bounds {
    const topLeft =
      center || zoom !== undefined
        ? this.getNewPixelOrigin(center ?? this.getCenter(), zoom)._subtract(this.getMapPanePos())
        : this.getTopLeftPoint();
    return new Bounds(topLeft, topLeft.add(this.getSize()));
  }

  /** The same in the pixels of the display. */
  getPixelBoundsCore(center?: LatLng, zoom?: number): Bounds {
    const { min, max } = this.getPixelBounds(center, zoom);
    return new Bounds(min.multiplyBy(app.dpiScale), max.multiplyBy(app.dpiScale));
  }

  /** The map positions that the container shows. */
  getBounds(): LatLngBounds {
    const { min, max } = this.getPixelBounds();
    return new LatLngBounds(this.unproject(min), this.unproject(max));
  }

  latLngToLayerPoint(position: LatLng): Point {
    return this.project(position)._round()._subtract(this.getPixelOrigin());
  }

  layerPointToLatLng(point: PointLike): LatLng {
    return this.unproject(this.getPixelOrigin()._add(Point.toPoint(point)));
  }

  latLngToContainerPoint(position: LatLng): Point {
    return this.layerPointToContainerPoint(this.latLngToLayerPoint(position));
  }

  /**
   * Frozen rows and columns never scroll, so that points in them don't depend on where the view is. They lie over the
   * others: what was `pressed` among those, and is dragged on, stays below them.
   */
  containerPointToLayerPoint(point: PointLike, pressed = point): Point {
    const splitPanes = this.getSplitPanesContext();
    if (!splitPanes) return this.containerPointToLayerPointIgnoreSplits(point);
    const split = splitPanes.getSplitPos();
    const origin = this.getPixelOrigin();
    const pane = this.getMapPanePos();
    const [place, start] = [point, pressed].map((each) => {
      const { x, y } = Point.toPoint(each);
      return new Point(this.docLayer?.isSheetRTL() ? this.getContainer().clientWidth - x : x, y);
    }) as [Point, Point];
    const isFrozen = (axis: 'x' | 'y'): boolean =>
      split[axis] > 0 && Math.max(place[axis], start[axis]) < split[axis];
    return place.subtract([isFrozen('x') ? origin.x : pane.x, isFrozen('y') ? origin.y : pane.y]);
  }

  /** Who drags past the edge of the view means what one sees at the edge. */
  limitToView({ x, y }: Point): Point {
    const size = this.getSize();
    return new Point(Math.max(0, Math.min(x, size.x - 1)), Math.max(0, Math.min(y, size.y - 1)));
  }

  layerPointToContainerPoint(point: PointLike): Point {
    const splitPanes = this.getSplitPanesContext();
    if (!splitPanes) return this.layerPointToContainerPointIgnoreSplits(point);
    const split = splitPanes.getSplitPos();
    const scrolled = this.getTopLeftPoint();
    const inDocument = this.getPixelOrigin()._add(Point.toPoint(point));
    if (inDocument.x > split.x) inDocument.x -= scrolled.x;
    if (inDocument.y > split.y) inDocument.y -= scrolled.y;
    return inDocument;
  }

  containerPointToLayerPointIgnoreSplits(point: PointLike): Point {
    return Point.toPoint(point).subtract(this.getMapPanePos());
  }

  layerPointToContainerPointIgnoreSplits(point: PointLike): Point {
    return Point.toPoint(point).add(this.getMapPanePos());
  }

  mouseEventToContainerPoint(event: { clientX: number; clientY: number }): Point {
    const container = this.getContainer();
    const { left, top } = container.getBoundingClientRect();
    return new Point(event.clientX - left - container.clientLeft, event.clientY - top - container.clientTop);
  }

  mouseEventToLayerPoint(event: { clientX: number; clientY: number }): Point {
    return this.containerPointToLayerPoint(this.mouseEventToContainerPoint(event));
  }

  mouseEventToLatLng(event: { clientX: number; clientY: number }): LatLng {
    return this.layerPointToLatLng(this.mouseEventToLayerPoint(event));
  }
}
