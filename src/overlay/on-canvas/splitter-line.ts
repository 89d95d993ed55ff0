import { Bounds, Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { PathOptions } from './path';
import { CanvasRectangle } from './rectangle';

export interface SplitterLineOptions extends Pick<
  PathOptions,
  'name' | 'fillColor' | 'fillOpacity' | 'thickness'
> {
  /** Between columns; else it lies between rows. */
  isUpright: boolean;
}

/** The bar between frozen and scrolling rows or columns. It can't be seen where nothing is frozen. */
export class SplitterLine extends CanvasRectangle {
  private readonly isUpright: boolean;
  private readonly origOpacity: number;

  constructor(
    private readonly map: DocumentMap,
    { isUpright, ...options }: SplitterLineOptions,
  ) {
    super(new Bounds(), { ...options, fixed: true, stroke: false, opacity: 0, fill: true });
    this.zIndex = -Infinity;
    this.isUpright = isUpright;
    this.origOpacity = this.fillOpacity;
    this.place();
  }

  override onResize(): void {
    this.place();
  }

  /** Where rows or columns are frozen now. */
  place(): void {
    const split = this.map.painter?.getSplitPos()._round() ?? new Point(0, 0);
    this.fillOpacity = split[this.isUpright ? 'x' : 'y'] === 0 ? 0 : this.origOpacity;
    this.setBounds(this.computeBounds(split));
  }

  /** Reaches further before the split than after it, to be in line with the headers and the grid. */
  private computeBounds(split: Point): Bounds {
    const { map, thickness, isUpright } = this;
    const after = Math.ceil(thickness / 2);
    const before = after + app.dpiScale;
    // Long enough for the view when a zoom makes everything smaller.
    const length = map
      .getPixelBoundsCore()
      .getSize()
      ._round()
      ._multiplyBy(map.zoomToFactor(map.options.maxZoom));
    return isUpright
      ? new Bounds([split.x - before, 0], new Point(split.x + after, length.y)._round())
      : new Bounds([0, split.y - before], new Point(length.x, split.y + after)._round());
  }
}
