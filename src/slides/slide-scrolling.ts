import type { Pair } from '../canvas/canvas-section';
import { partStride } from '../canvas/stacked-parts';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import type { DocumentMap } from '../map/map';

/** So much of the view is new after a step. */
const stepOfView = 0.75;

/** Moves the view from slide to slide where all of them lie below each other. */
export class SlideScrolling {
  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** To the top of a slide, or to its bottom. A slide that is lower than the view stands in its middle. */
  goTo(part: number, fromBottom = false): void {
    if (this.layer.isZooming) return;
    const stride = this.stride();
    const [, viewHeight] = app.sectionContainer!.getViewSize();
    let y = part * stride;
    if (fromBottom) y += stride - viewHeight;
    else if (viewHeight > stride && part > 0) y -= Math.round((viewHeight - stride) / 2);
    this.map.fire('scrollto', { x: 0, y: Math.round(y / app.dpiScale) });
  }

  /** By most of a view, which ends at the very start or end when there is no more to see. */
  goOn(direction: 'prev' | 'next'): void {
    const { map, layer } = this;
    if (layer.isZooming) return;
    const { dpiScale } = app;
    const container = app.sectionContainer!;
    const slideHeight = Math.floor(this.stride() / dpiScale);
    const viewHeight = Math.round(container.getViewSize()[1] / dpiScale);
    const top = container.getDocumentTopLeft()[1] / dpiScale;
    const step = Math.floor(viewHeight * stepOfView);
    const last = layer.partCount - 1;
    const isAtStart = layer.selectedPart === 0 && top <= step;
    const isAtEnd = layer.selectedPart === last && top + 2 * viewHeight >= slideHeight * (last + 1);
    if (direction === 'prev' && isAtStart) this.goTo(0);
    else if (direction === 'next' && isAtEnd) this.goTo(last, true);
    else map.fire('scrollby', { x: 0, y: direction === 'prev' ? -step : step });
  }

  /** Stays with a slide that has moved by so many places. `view` is where one was, in core pixels. */
  follow([left, top]: Pair, places: number): void {
    const y = top + places * this.stride();
    if (places !== 0) this.map.fire('scrollto', { x: left / app.dpiScale, y: y / app.dpiScale });
  }

  /** From one slide to the next, in core pixels. */
  private stride(): number {
    return partStride(this.layer, Math.round(this.map.getZoom()));
  }
}
