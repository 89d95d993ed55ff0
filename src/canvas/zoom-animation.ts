import { type LatLng, Point } from '../base/geometry';
import type { PaintedDocument } from './painted-document';
import type { Painter } from './painter';
import type { PaneFrame } from './zoom-frame';
import type { ZoomState } from './zoom-state';

const glideFrames = 10;
/** What is still missing then comes into a view that one can work in. */
const mostWaitingFrames = 30;

export interface ZoomEnd {
  /** The level where the zoom ends. */
  zoom: number;
  /** Keeps its place on the screen. */
  center: LatLng;
  /** Sets the view there, with what is in its middle then. */
  updateView(this: void, center: LatLng): void;
  /** The new tiles are in, or are waited for no longer. */
  finish?(this: void): void;
  /** The last step was drawn at this level, so that nothing is left to glide over. */
  isAtOnce?: boolean;
}

/**
 * Zooms with the tiles at hand: while a gesture goes on, each step is drawn at its own scale. At the end the frames
 * glide to a whole level, the view is set there, and its first picture stays until all of its tiles are in.
 */
export class ZoomAnimation {
  /** The level where it all ends, while a zoom does. */
  target: number | undefined;
  private displayFrame = 0;
  /** What `run` was asked for meanwhile. */
  private next: (() => void) | undefined;

  constructor(
    private readonly layer: PaintedDocument,
    private readonly painter: Painter,
    private readonly state: ZoomState,
  ) {}

  /** `center` keeps its place on the screen. */
  step(zoom: number, center: LatLng): void {
    if (this.state.isEnding) return;
    this.state.isPlanned = false;
    this.showStep(zoom, center);
  }

  private showStep(zoom: number, center: LatLng): void {
    this.state.phase = 'stepping';
    this.setFrame(this.scaleOf(zoom), center);
    this.painter.sections.requestReDraw();
  }

  end({ zoom, center, updateView, finish = () => {}, isAtOnce = false }: ZoomEnd): void {
    const { state } = this;
    if (state.phase !== 'stepping') return;
    state.phase = 'gliding';
    this.target = zoom;
    const { map } = this.layer;
    map.disableTextInput();
    const from = state.frameScale ?? 1;
    const to = this.scaleOf(zoom);
    const arrive = (): void => {
      this.setFrame(to, center);
      try {
        this.setView(zoom, updateView);
      } finally {
        map.enableTextInput();
        this.wait(mostWaitingFrames, finish);
      }
    };
    const glide = (frame: number): void => {
      if (frame === glideFrames) {
        arrive();
        return;
      }
      this.setFrame(from + ((to - from) * frame) / glideFrames, center);
      this.painter.sections.requestReDraw();
      this.displayFrame = requestAnimationFrame(() => glide(frame + 1));
    };
    // A hidden page has no display frames.
    glide(isAtOnce || document.hidden ? glideFrames : 1);
  }

  /** The last one that is asked for while another one ends comes after that. */
  run(end: ZoomEnd): void {
    const { zoom, center } = end;
    const { layer } = this;
    if (this.state.isEnding) {
      if (zoom === this.target) return;
      this.target = zoom;
      this.next = () => this.run(end);
      return;
    }
    layer.preZoomAnimation();
    this.state.isPlanned = true;
    this.showStep(layer.map.getZoom(), center);
    const finish = (): void => {
      layer.postZoomAnimation();
      end.finish?.();
    };
    this.end({ ...end, finish });
  }

  /** The canvas has lost its picture. */
  onCanvasResize(): void {
    if (this.state.phase !== 'waiting') return;
    // Nothing stands in for the missing tiles any more, so we paint what we have.
    this.state.phase = 'arriving';
    this.painter.sections.setZoomChanged(false);
  }

  dispose(): void {
    cancelAnimationFrame(this.displayFrame);
    this.state.phase = 'idle';
  }

  /** Relative to the map's zoom. Goes by the tiles: their whole twips add up over a long document. */
  private scaleOf(zoom: number): number {
    const { layer } = this;
    const { map } = layer;
    return layer.tileTwipsAt(map.getZoom()).width / layer.tileTwipsAt(map.limitZoom(zoom)).width;
  }

  private setFrame(scale: number, center: LatLng): void {
    this.state.frameScale = scale;
    this.state.fixedPoint = this.layer.map.project(center)._multiplyBy(app.dpiScale);
  }

  private setView(zoom: number, updateView: (center: LatLng) => void): void {
    const { state } = this;
    const { sections: container } = this.painter;
    const center = this.centerOfView(zoom);
    state.phase = 'arriving';
    state.frameScale = undefined;
    state.fixedPoint = undefined;
    container.pauseDrawing();
    try {
      updateView(center);
    } finally {
      // The view draws itself, with the old tiles. Whatever it was set to, there is no jump.
      container.requestReDraw();
      container.resumeDrawing();
      state.phase = 'waiting';
      container.setZoomChanged(true);
    }
  }

  private wait(framesLeft: number, finish: () => void): void {
    const isOver = this.state.phase !== 'waiting' || framesLeft === 0 || document.hidden || this.next;
    if (isOver || this.painter.tilesSection?.haveAllTilesInView()) this.finish(finish);
    else this.displayFrame = requestAnimationFrame(() => this.wait(framesLeft - 1, finish));
  }

  private finish(finish: () => void): void {
    const { sections: container } = this.painter;
    this.state.phase = 'idle';
    container.setZoomChanged(false);
    container.requestReDraw();
    const { next } = this;
    this.next = undefined;
    this.target = undefined;
    finish();
    next?.();
  }

  /** Where the middle of the view is after the last frame. */
  private centerOfView(zoom: number): LatLng {
    const { map } = this.layer;
    const frame = this.painter.paneFrames().at(-1)!;
    const corner = this.cornerOfSheet(frame, zoom) ?? frame.origin.multiplyBy(frame.scale);
    // The map's corner is always a whole pixel.
    corner._divideBy(app.dpiScale)._round();
    return map.unproject(corner._add(map.getSize()._divideBy(2)), zoom);
  }

  /**
   * Rows and columns of a sheet have whole pixels at each level. Far from its start, what was in sight would be
   * thousands of rows away if we only scaled. What kept its place does so here, too.
   */
  private cornerOfSheet({ origin, area, scale }: PaneFrame, zoom: number): Point | undefined {
    const { sheetGeometry: geometry } = this.layer;
    const fixedPoint = this.state.fixedPoint;
    if (!geometry || !fixedPoint) return undefined;
    const fixed = new Point(
      fixedPoint.x >= area.min.x && fixedPoint.x <= area.max.x ? fixedPoint.x : area.min.x,
      fixedPoint.y >= area.min.y && fixedPoint.y <= area.max.y ? fixedPoint.y : area.min.y,
    );
    const zoomScale = (app.tile.size.pixels[0] * 15) / this.layer.tileTwipsAt(zoom).width;
    const corner = geometry.getCorePixelsAtZoom(fixed, zoomScale);
    corner._subtract(fixed.subtract(origin)._multiplyBy(scale));
    // A sheet at its start stays there.
    return new Point(origin.x > 0 ? Math.max(0, corner.x) : 0, origin.y > 0 ? Math.max(0, corner.y) : 0);
  }
}
