import { Point } from '../base/geometry';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { areaMessage, zoomMessage } from './view-messages';

/**
 * Tells the core what we see. It paints what changes there by itself, and scrolls and selects by it, so it must know
 * before it gets a key, a click or a command.
 */
export class ToldView {
  private area = '';
  private zoom = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  forget(): void {
    this.area = '';
    this.zoom = '';
  }

  tell(): void {
    this.tellZoom();
    this.tellArea();
  }

  tellArea(): void {
    if (!this.map.docLoaded) return;
    const { layer } = this;
    const { min, max } = this.map.getPixelBounds();
    const topLeft = layer.cssPixelsToTwips(min);
    const size = layer.cssPixelsToTwips(max)._subtract(topLeft)._round();
    const split = layer.cssPixelsToTwips(layer.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0));
    topLeft._round();
    split._round();
    const area = areaMessage(topLeft, size, split);
    if (area === this.area) return;
    app.socket?.sendMessage(area);
    if (isHeard(this.map)) this.area = area;
    layer.tileDebugging.onViewTold();
  }

  tellZoom(): void {
    if (!this.map.docLoaded) return;
    const zoom = zoomMessage(this.layer.tileShape);
    if (zoom === this.zoom) return;
    app.socket?.sendMessage(zoom);
    if (!isHeard(this.map)) return;
    this.zoom = zoom;
    this.layer.onZoomTold();
  }
}

/** Whether the channel takes what we send, and does not drop it. */
export function isTaken({ connection, uiManager }: DocumentMap): boolean {
  return !connection.fatal && connection.active && !uiManager.isUIBlocked();
}

/** Whether the core hears it, too. What it may not have heard is sent again the next time. */
export function isHeard(map: DocumentMap): boolean {
  return isTaken(map) && Boolean(app.socket?.connected());
}
