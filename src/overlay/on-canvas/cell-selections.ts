import { Bounds, type Point } from '../../base/geometry';
import { CPath, PathGroupType, type PathOptions } from './path';
import { CPathGroup } from './path-group';
import { CPointSet } from './point-set';
import { CPolygon } from './polygon';

/** Selected cells: coloured lines along the outline and a white one inside them, around a transparent fill. */
export class CCellSelection extends CPathGroup {
  private readonly borderPaths: CPolygon[];
  private readonly innerContrastBorder: CPolygon;

  /** `weight` is the number of coloured lines. */
  constructor(pointSet: CPointSet, options: PathOptions) {
    super();
    const { weight = 1, name = '', fillColor, fillOpacity, ...others } = options;
    const lineOptions: PathOptions = {
      ...others,
      weight: 1,
      lineJoin: 'miter',
      lineCap: 'butt',
      viewId: CPath.getViewId(options),
      groupType: PathGroupType.CellSelection,
    };
    const line = (suffix: string, changes: PathOptions): CPolygon => {
      const path = new CPolygon(new CPointSet(), { ...lineOptions, ...changes, name: name + suffix });
      this.push(path);
      return path;
    };
    this.borderPaths = Array.from({ length: Math.round(weight) }, (_, i) =>
      line(`-border-${i}`, { fill: false }),
    );
    this.innerContrastBorder = line('-contrast-border', {
      color: 'white',
      fill: true,
      fillColor,
      fillOpacity,
    });
    this.setPointSet(pointSet);
  }

  /** Moves the given points to where lines one pixel wide cover whole pixels. */
  setPointSet(pointSet: CPointSet): void {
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

function moveInwards(pointSet: CPointSet, distance: number): CPointSet {
  const moved = pointSet.clone();
  moved.shrink(distance);
  return moved;
}
