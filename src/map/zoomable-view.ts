import { Point, type LatLng } from '../base/geometry';
import { MovableView } from './movable-view';
import { zoomSpreadsheet } from './spreadsheet-zoom';

interface ZoomOptions {
  animate?: boolean;
}

/** The zoom level, and views that are set anew. */
export abstract class ZoomableView extends MovableView {
  /** The level that was last asked for. */
  wantedZoom: number | undefined;
  /** The core shows a text cursor. */
  isCursorVisible = true;
  /** Set while text input is off or a sheet zooms: the caret then stays as it is. */
  isCaretHeld = false;

  getMinZoom(): number {
    return this.options.minZoom;
  }

  getMaxZoom(): number {
    return this.options.maxZoom;
  }

  limitZoom(zoom: number): number {
    return Math.max(this.options.minZoom, Math.min(this.options.maxZoom, zoom));
  }

  /** 1 for the level at which the document is shown at 100 %. */
  zoomToFactor(zoom: number): number {
    return this.options.crs.scale(zoom - this.options.zoom);
  }

  getZoomScale(toZoom: number, fromZoom = this.getZoom()): number {
    return this.options.crs.scale(this.exactZoom(toZoom) - this.exactZoom(fromZoom));
  }

  /** The level at which things are `scale` times as large as at the other one. */
  getScaleZoom(scale: number, fromZoom = this.getZoom()): number {
    return fromZoom + Math.log(scale) / Math.log(this.options.crs.scale(1));
  }

  setView(center: LatLng, zoom = this.getZoom()): this {
    this.resetView(center, this.limitZoom(zoom));
    return this;
  }

  resetView(center: LatLng, zoom: number): void {
    this.stop();
    const isNewZoom = zoom !== this.zoom;
    this.fire('movestart', {});
    if (isNewZoom) this.fire('zoomstart');
    this.zoom = zoom;
    this.movePaneTo(new Point(0, 0));
    this.pixelOrigin = this.getNewPixelOrigin(center, zoom);
    const isFirst = !this.isViewSet;
    this.isViewSet = true;
    this.fire('viewreset', { hard: true });
    if (isFirst) this.fire('load');
    this.fire('move', {});
    if (isNewZoom) {
      this.fire('zoomend');
      this.fire('zoomlevelschange');
    }
    this.fire('moveend', { hard: true });
  }

  /** Without a level, the last one that was asked for comes back. */
  setZoom(zoom?: number, { animate = false }: ZoomOptions = {}): void {
    const layer = this.docLayer;
    // We go on with a level that can be reached: the centre would move towards any other one.
    const level = this.limitZoom(zoom || this.wantedZoom || this.options.zoom);
    if (layer) this.wantedZoom = level;
    if (!this.isViewSet) {
      this.zoom = level;
      return;
    }
    if (layer?.isSpreadsheet()) {
      layer.checkSpreadSheetBounds(level);
      if (mode.isDesktop()) {
        zoomSpreadsheet(this, level, animate);
        return;
      }
    }
    const from = this.getCenter();
    const to = this.limitCenter(this.centerThatKeepsPlace(from, level), level);
    const update = (): void => void this.setView(to, level);
    if (layer && animate)
      layer.painter.runZoomAnimation({
        zoom: level,
        center: fixedPoint(from, to, this.getZoomScale(level)),
        updateView: update,
      });
    else update();
  }

  zoomIn(step?: number, options?: ZoomOptions): void {
    // Three quick clicks mean three levels, however long each takes to show.
    const from = this.docLayer?.painter.zoomTarget ?? this.getZoom();
    // Level 0 would stand for the one that was last asked for.
    this.setZoom(this.limitZoom(from + (step || 1)), options);
  }

  zoomOut(step?: number, options?: ZoomOptions): void {
    this.zoomIn(-(step || 1), options);
  }

  /** What one works on stays where it is on the screen, unless that is out of sight. A hidden caret may be on another slide. */
  private centerThatKeepsPlace(center: LatLng, zoom: number): LatLng {
    const { ownCaret, graphicSelection: shape } = this.docLayer ?? {};
    const area = this.isCursorVisible ? ownCaret?.bounds : shape?.isAny ? shape.bounds : undefined;
    const place = area?.getCenter();
    if (!place || !this.getBounds().contains(place)) return center;
    const share = 1 - 1 / this.getZoomScale(zoom);
    return {
      lat: center.lat + (place.lat - center.lat) * share,
      lng: center.lng + (place.lng - center.lng) * share,
    };
  }
}

/** The position that stays in place while the centre goes from one position to another by scaling alone. */
function fixedPoint(from: LatLng, to: LatLng, scale: number): LatLng {
  if (scale === 1) return from;
  return {
    lat: (to.lat * scale - from.lat) / (scale - 1),
    lng: (to.lng * scale - from.lng) / (scale - 1),
  };
}
