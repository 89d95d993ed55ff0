import { Bounds, type Point } from '../../base/geometry';
import { toHexColour } from '../../base/view-colours';
import type { StyleData } from '../../canvas/style-data';
import type { CanvasOverlay } from './canvas-overlay';
import { CellSelectionPaths } from './cell-selections';
import { DarkOverlay } from './dark-overlay';
import { PathGroupType, type PathOptions } from './path';
import { PointSet } from './point-set';
import { CanvasPolygon } from './polygon';

/** "ole" darkens everything around an object that is edited in its place. */
export type SelectionKind = 'text' | 'cell' | 'ole';

interface SelectionOptions {
  kind: SelectionKind;
  /** Of the element whose style tells the look of our own selections. */
  styleData: StyleData;
  /** Another user's view; our own when there is none. */
  viewId?: number;
  pointSet?: PointSet;
}

/** What one user has selected, as it is shown over the document. */
export class SelectionPaths {
  private readonly selection: CanvasPolygon | CellSelectionPaths | DarkOverlay;

  private pointSet: PointSet;
  private painted: PointSet;

  constructor(
    private readonly overlay: CanvasOverlay,
    { kind, styleData, viewId, pointSet = new PointSet() }: SelectionOptions,
  ) {
    this.pointSet = pointSet;
    this.painted = pointSet;
    if (kind === 'ole') {
      const darkness: PathOptions = { fillColor: 'black', fillOpacity: 0.25, opacity: 0.25, weight: 0 };
      this.selection = new DarkOverlay(pointSet, darkness);
    } else {
      const isOwn = viewId === undefined;
      const color = isOwn
        ? styleData.getPropValue('background-color')
        : toHexColour(overlay.getMap().getViewColor(viewId));
      const look: PathOptions = {
        viewId,
        name: isOwn ? 'selections' : `selections-viewid-${viewId}`,
        color,
        fillColor: color,
        fillOpacity: Number(styleData.getPropValue('opacity')),
      };
      this.selection =
        kind === 'text'
          ? new CanvasPolygon(pointSet, {
              ...look,
              groupType: PathGroupType.TextSelection,
              opacity: 0.6,
              weight: 1,
            })
          : new CellSelectionPaths(pointSet, {
              ...look,
              opacity: 1,
              weight: Math.round(styleData.getFloatPropValue('border-top-width') * app.dpiScale),
            });
    }
    if (this.selection instanceof CanvasPolygon) overlay.initPath(this.selection);
    else overlay.initPathGroup(this.selection);
  }

  empty(): boolean {
    return this.pointSet.empty();
  }

  clear(): void {
    this.setPointSet(new PointSet());
  }

  /** In core pixels of the document. */
  setPointSet(pointSet: PointSet): void {
    this.note(pointSet);
    this.paint();
  }

  /** This is selected from now on, and one sees that with the next `paint`. */
  note(pointSet: PointSet): void {
    this.pointSet = pointSet;
  }

  paint(isSeen = true): void {
    const pointSet = isSeen ? this.pointSet : new PointSet();
    if (pointSet === this.painted || (pointSet.empty() && this.painted.empty())) return;
    this.painted = pointSet;
    this.selection.setPointSet(pointSet);
  }

  /** Goes by the rectangle around each part of the selection. */
  contains(point: Point): boolean {
    return !(this.selection instanceof DarkOverlay) && this.selection.anyRingBoundContains(point);
  }

  getBounds(): Bounds {
    return this.selection instanceof DarkOverlay ? new Bounds() : this.selection.getBounds();
  }

  remove(): void {
    if (this.selection instanceof CanvasPolygon) this.overlay.removePath(this.selection);
    else this.overlay.removePathGroup(this.selection);
  }
}
