import { Bounds, type Point } from '../../base/geometry';
import type { PaneFrame } from '../../canvas/zoom-frame';
import { CanvasPath, type PathOptions } from './path';
import type { PointSet } from './point-set';
import { simplify } from './simplify';

/** How far points may be off the outline to be left out. */
const toleranceCorePixels = 1;

/** Closed rings, filled unless the options say otherwise. */
export class CanvasPolygon extends CanvasPath {
  /** Copies: the caller's points may change without moving the path. */
  private rings: Point[][] = [];
  private bounds = new Bounds();
  /** What is drawn depends on the outline alone, so it is found once and not for each frame. */
  private parts: Point[][] = [];

  constructor(pointSet: PointSet, options: PathOptions = {}) {
    super({ fill: true, ...options });
    this.setPointSet(pointSet);
  }

  setPointSet(pointSet: PointSet): void {
    const oldBounds = this.bounds;
    this.rings = ringsOf(pointSet).map((ring) => ring.map((point) => point.clone()));
    this.bounds = new Bounds(this.rings.flat());
    this.parts = this.rings.map((ring) =>
      simplify(isClosed(ring) ? ring.slice(0, -1) : ring, toleranceCorePixels),
    );
    this.movePopup();
    this.redraw(oldBounds);
  }

  override getBounds(): Bounds {
    return this.bounds;
  }

  override getParts(): readonly (readonly Point[])[] {
    return this.parts;
  }

  /** The canvas cuts off what lies outside the pane. */
  override draw(frame: PaneFrame): void {
    this.renderer?.drawParts(this, frame);
  }

  /** Whether the point lies in the rectangle around one of the rings. */
  anyRingBoundContains(point: Point): boolean {
    return this.rings.some((ring) => ring.length > 0 && new Bounds(ring).contains(point));
  }
}

function ringsOf(pointSet: PointSet): Point[][] {
  return pointSet.getSetArray()?.flatMap(ringsOf) ?? [pointSet.getPointArray() ?? []];
}

function isClosed(ring: Point[]): boolean {
  return ring.length > 1 && ring[0]!.equals(ring.at(-1)!);
}
