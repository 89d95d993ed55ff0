import { Bounds, type Point } from '../../base/geometry';
import { toHexColour } from '../../base/view-colours';
import type { CStyleData } from '../../canvas/style-data';
import type { CanvasOverlay } from './canvas-overlay';
import { CCellSelection } from './cell-selections';
import { CDarkOverlay } from './dark-overlay';
import { PathGroupType, type PathOptions } from './path';
import { CPointSet } from './point-set';
import { CPolygon } from './polygon';

/** "ole" darkens everything around an object that is edited in its place. */
export type SelectionKind = 'text' | 'cell' | 'ole';

interface SelectionOptions {
  kind: SelectionKind;
  /** Of the element whose style tells the look of our own selections. */
  styleData: CStyleData;
  /** Another user's view; our own when there is none. */
  viewId?: number;
  pointSet?: CPointSet;
}

/** What one user has selected, as it is shown over the document. */
export class CSelections {
  private readonly selection: CPolygon | CCellSelection | CDarkOverlay;

  private pointSet: CPointSet;

  constructor(
    private readonly overlay: CanvasOverlay,
    { kind, styleData, viewId, pointSet = new CPointSet() }: SelectionOptions,
  ) {
    this.pointSet = pointSet;
    if (kind === 'ole') {
      const darkness: PathOptions = { fillColor: 'black', fillOpacity: 0.25, opacity: 0.25, weight: 0 };
      this.selection = new CDarkOverlay(pointSet, darkness);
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
          ? new CPolygon(pointSet, {
              ...look,
              groupType: PathGroupType.TextSelection,
              opacity: 0.6,
              weight: 1,
            })
          : new CCellSelection(pointSet, {
              ...look,
              opacity: 1,
              weight: Math.round(styleData.getFloatPropWithoutUnit('border-top-width') * app.dpiScale),
            });
    }
    if (this.selection instanceof CPolygon) overlay.initPath(this.selection);
    else overlay.initPathGroup(this.selection);
  }

  empty(): boolean {
    return this.pointSet.empty();
  }

  clear(): void {
    this.setPointSet(new CPointSet());
  }

  /** In core pixels of the document. */
  setPointSet(pointSet: CPointSet): void {
    this.pointSet = pointSet;
    this.selection.setPointSet(pointSet);
  }

  /** Goes by the rectangle around each part of the selection. */
  contains(point: Point): boolean {
    return !(this.selection instanceof CDarkOverlay) && this.selection.anyRingBoundContains(point);
  }

  getBounds(): Bounds {
    return this.selection instanceof CDarkOverlay ? new Bounds() : this.selection.getBounds();
  }

  remove(): void {
    if (this.selection instanceof CPolygon) this.overlay.removePath(this.selection);
    else this.overlay.removePathGroup(this.selection);
  }
}
