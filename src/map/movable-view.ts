import { Bounds, Point, type LatLng, type PointLike } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import { Coordinates, type PanOptions } from './coordinates';
import { Glide } from './glide';

export interface ScrollOptions {
  /** Fire `updatescrolloffset` whenever the view has moved, from this scroll on. */
  update?: boolean;
}

/** Moves of the view at one zoom level, and where they end. */
export abstract class MovableView extends Coordinates {
  /** What notices below the document take from its height for a while, in CSS pixels. */
  noticeHeight = 0;
  private glide: Glide | undefined;
  private readonly updateScrollOffset = (): void => this.docLayer?.updateScrollOffset();

  /** Positive distances go towards the end of the document. */
  panBy(distance: PointLike, { animate = false }: PanOptions = {}): this {
    this.stop();
    const whole = Point.toPoint(distance).round();
    if (!whole.x && !whole.y) return this;
    this.fire('movestart', {});
    if (animate) this.glide = new Glide(this, whole);
    else {
      this.rawPanBy(whole);
      this.fire('move', {});
      this.fire('moveend', {});
    }
    return this;
  }

  panTo(center: LatLng, options?: PanOptions): this {
    return this.panBy(this.getCenterOffset(center), options);
  }

  /** Ends a glide where it is. */
  stop(): this {
    this.glide?.stop();
    return this;
  }

  isPanning(): boolean {
    return this.glide?.isUnderWay ?? false;
  }

  // ---- Scrolling --------------------------------------------------------------------------------------------

  scroll(x: number, y: number, options?: ScrollOptions): void {
    if (Number.isNaN(x) || Number.isNaN(y)) return;
    this.tellOffsetAfterMoves(options);
    this.panBy([x, y]);
  }

  /** Where the view starts in the document. A page that is narrower than the view still starts at 0. */
  scrollOffset(): { x: number; y: number } {
    const { x, y } = this.project(this.getCenter())._subtract(this.getSize()._divideBy(2))._round();
    return { x: Math.max(0, x), y };
  }

  scrollTop(y: number, options?: ScrollOptions): void {
    this.tellOffsetAfterMoves(options);
    const offset = this.scrollOffset();
    app.console.debug(`scrollTop: ${y} ${offset.y} ${y - offset.y}`);
    this.panBy([0, y - offset.y]);
  }

  scrollLeft(x: number, options?: ScrollOptions): void {
    this.tellOffsetAfterMoves(options);
    this.panBy([x - this.scrollOffset().x, 0]);
  }

  tellOffsetAfterMoves(options?: ScrollOptions): void {
    this.off('moveend', this.updateScrollOffset);
    if (options?.update === true) this.on('moveend', this.updateScrollOffset);
  }

  // ---- Bounds -----------------------------------------------------------------------------------------------

  /** The area in which one can scroll; it may reach beyond the document. */
  setMaxBounds(bounds: LatLngBounds): this {
    this.options.maxBounds = bounds;
    return this.isViewSet ? this.panInsideBounds(bounds) : this;
  }

  getLayerMaxBounds(): Bounds {
    return this.layerBounds(this.options.maxBounds);
  }

  private layerBounds(bounds: LatLngBounds): Bounds {
    return new Bounds(
      this.latLngToLayerPoint(bounds.getNorthWest()),
      this.latLngToLayerPoint(bounds.getSouthEast()),
    );
  }

  private projectBounds(bounds: LatLngBounds, zoom?: number): Bounds {
    return new Bounds(this.project(bounds.getNorthWest(), zoom), this.project(bounds.getSouthEast(), zoom));
  }

  /** The least move that brings the view inside; what is smaller than the view comes to its middle. */
  panInsideBounds(bounds: LatLngBounds): this {
    return this.panBy(this.getBoundsOffset(this.getPixelBounds(), bounds, this.getZoom()));
  }

  /** The centre that shows as little as possible of what lies outside the bounds. */
  limitCenter(center: LatLng, zoom: number, bounds = this.options.maxBounds): LatLng {
    const point = this.project(center, zoom);
    const halfSize = this.getSize()._divideBy(2);
    const view = new Bounds(point.subtract(halfSize), point.add(halfSize));
    const offset = this.getBoundsOffset(view, bounds, zoom);
    return offset.x || offset.y ? this.unproject(point._add(offset), zoom) : center;
  }

  getBoundsOffset(view: Bounds, bounds: LatLngBounds, zoom: number): Point {
    const { min, max } = this.projectBounds(bounds, zoom);
    return new Point(
      this.rebound(min.x - view.min.x, view.max.x - max.x),
      this.rebound(min.y - view.min.y, view.max.y - max.y, this.noticeHeight),
    );
  }

  /** Along one axis, by how much the view must move when it reaches beyond the bounds at its start and its end. */
  rebound(beforeStart: number, beyondEnd: number, taken = 0): number {
    // Half a pixel beside the middle is where it stays.
    const surplus = beforeStart + beyondEnd;
    if (surplus > 0) return Math.trunc(beforeStart - spaceBefore(surplus, taken));
    return Math.max(0, Math.ceil(beforeStart)) - Math.max(0, Math.floor(beyondEnd));
  }
}

/**
 * What is smaller than the view stands in its middle. `surplus` is how much smaller it is, and `taken` what a notice takes from the
 * view for a while: whatever fits into the rest stays where it was.
 */
function spaceBefore(surplus: number, taken = 0): number {
  return Math.min((surplus + taken) / 2, surplus);
}
