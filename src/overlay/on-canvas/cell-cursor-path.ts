import { Bounds, type Point } from '../../base/geometry';
import { CanvasPath, PathGroupType, type PathOptions } from './path';
import { PathGroup } from './path-group';
import type { PopupOptions } from '../popup';
import { CanvasRectangle } from './rectangle';

/** Lines one pixel wide, coloured ones from the cell's edge inwards and a white one inside them. */
export class CellCursorPath extends PathGroup {
  private readonly borderPaths: CanvasRectangle[];
  private readonly innerContrastBorder: CanvasRectangle;

  /** `weight` is the number of coloured lines; 1 and none at all mean two. */
  constructor(bounds: Bounds, options: PathOptions) {
    super();
    const { weight = 1, name = '' } = options;
    const cursorWeight = weight === 1 ? 2 : Math.round(weight);
    const lineOptions: PathOptions = {
      ...options,
      weight: 1,
      lineJoin: 'miter',
      lineCap: 'butt',
      viewId: CanvasPath.getViewId(options),
      groupType: PathGroupType.CellCursor,
    };
    const line = (suffix: string, changes: PathOptions = {}): CanvasRectangle => {
      const path = new CanvasRectangle(new Bounds(), { ...lineOptions, ...changes, name: name + suffix });
      this.push(path);
      return path;
    };
    this.borderPaths = Array.from({ length: cursorWeight }, (_, i) => line(`-border-${i}`));
    // Half of it lets letters through that stand near the edge, and still shows the cursor on cells as blue as the lines.
    this.innerContrastBorder = line('-contrast-border', { color: 'white', opacity: 0.5 });
    this.setBounds(bounds);
  }

  /** In core pixels. */
  setBounds(bounds: Bounds): void {
    for (const [i, border] of this.borderPaths.entries()) border.setBounds(lineInside(bounds, i));
    this.innerContrastBorder.setBounds(lineInside(bounds, this.borderPaths.length));
  }

  /** Tells whose cursor it is. */
  bindPopup(content: string | Node, options?: PopupOptions): void {
    const [outermost] = this.borderPaths;
    app.console.assert(outermost !== undefined, 'borders not setup yet!');
    outermost?.bindPopup(content, options);
  }

  openPopup(): void {
    this.borderPaths[0]?.openPopup();
  }
}

/** Half a pixel off, where a line one pixel wide covers whole pixels. */
function lineInside(bounds: Bounds, distance: number): Bounds {
  if (!bounds.isValid()) return bounds;
  const { min, max }: { min: Point; max: Point } = bounds;
  return new Bounds(
    [min.x - 0.5 + distance, min.y - 0.5 + distance],
    [max.x - 0.5 - distance, max.y - 0.5 - distance],
  );
}
