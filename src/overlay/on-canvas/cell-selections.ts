/*
 * Builds the frame of a cell selection from nested polygons that share one outline. The
 * constructor first makes them without points and then passes the real outline to `setPointSet`,
 * which gives each polygon its own copy, one pixel further in than the one before. Bounds and hit
 * tests are answered by the outermost coloured line alone, so a weight that rounds to 0 gives
 * empty bounds and no hits.
 */
import { Bounds, type Point } from '../../base/geometry';
import { CanvasPath, PathGroupType, type PathOptions } from './path';
import { PathGroup } from './path-group';
import { PointSet } from './point-set';
import { CanvasPolygon } from './polygon';

/** Selected cells: coloured lines along the outline and a white one inside them, around a transparent fill. */
export class CellSelectionPaths extends PathGroup {
  private readonly borderPaths: CanvasPolygon[];
  private readonly innerContrastBorder: CanvasPolygon;

  /** `weight` is the number of coloured lines. */
  constructor(pointSet: PointSet, options: PathOptions) {
    super();
    const { weight = 1, name = '', fillColor, fillOpacity, ...others } = options;
    const lineOptions: PathOptions = {
      ...others,
      weight: 1,
      lineJoin: 'miter',
      lineCap: 'butt',
      viewId: CanvasPath.getViewId(options),
      groupType: PathGroupType.CellSelection,
    };
    const line = (suffix: string, changes: PathOptions): CanvasPolygon => {
      const path = new CanvasPolygon(new PointSet(), { ...lineOptions, ...changes, name: name + suffix });
      this.push(path);
      return path;
    };
    // A polygon fills itself by default, so the coloured lines must turn that off, or their fills
    // would add up under the white line's.
    this.borderPaths = Array.from({ length: Math.round(weight) }, (_, i) =>
      line(`-border-${i}`, { fill: false }),
    );
    this.innerContrastBorder = line('-contrast-border', {
      color: 'white',
      opacity: 0.5,
      fill: true,
      fillColor,
      fillOpacity,
    });
    this.setPointSet(pointSet);
  }

  /** Moves the given points to where lines one pixel wide cover whole pixels. */
  setPointSet(pointSet: PointSet): void {
    // This changes the caller's own points. An edge at 10 goes to 9.5; with one coloured line
    // there, the white one lies at 10.5.
    pointSet.moveBetweenPixels();
    for (const [i, border] of this.borderPaths.entries()) border.setPointSet(moveInwards(pointSet, i));
    this.innerContrastBorder.setPointSet(moveInwards(pointSet, this.borderPaths.length));
  }

  getBounds(): Bounds {
    return this.borderPaths[0]?.getBounds() ?? new Bounds();
  }

  anyRingBoundContains(point: Point): boolean {
    return this.borderPaths[0]?.anyRingBoundContains(point) ?? false;
  }
}

function moveInwards(pointSet: PointSet, distance: number): PointSet {
  const moved = pointSet.clone();
  moved.shrink(distance);
  return moved;
}
