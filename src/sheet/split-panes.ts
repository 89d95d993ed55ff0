import { Bounds, Point } from '../base/geometry';
import type { SplitPanes } from '../document/document-layer';
import type { Map } from '../map/map';
import type { TabuloTileLayer } from './sheet-layer';

/** What does not scroll, in one direction or in both, is a pane of its own. */
interface Pane {
  /** Shows the document from its left edge on, however far the rest has scrolled. */
  xFixed: boolean;
  yFixed: boolean;
}

/** Divides the view where columns and rows are frozen. */
export class SplitPanesContext implements SplitPanes {
  /** Frozen rows and columns must leave room for those that scroll. */
  readonly options = { maxHorizontalSplitPercent: 70, maxVerticalSplitPercent: 70 };
  /** In core pixels of the document; 0 where nothing is frozen. */
  readonly _splitPos = new Point(0, 0);
  protected readonly _map: Map;

  constructor(protected readonly _docLayer: TabuloTileLayer) {
    this._map = _docLayer._map;
  }

  // ---- Where the view is split ------------------------------------------------------------------------------

  getSplitPos(): Point {
    return this._splitPos.divideBy(app.dpiScale);
  }

  getMaxSplitPosX(): number {
    const share = this.options.maxHorizontalSplitPercent / 100;
    return this._docLayer.getSnapDocPosX(Math.floor(this._map.getSize().x * app.dpiScale * share));
  }

  getMaxSplitPosY(): number {
    const share = this.options.maxVerticalSplitPercent / 100;
    return this._docLayer.getSnapDocPosY(Math.floor(this._map.getSize().y * app.dpiScale * share));
  }

  /** The edge of a row or column, not too far from the start. */
  justifySplitPos(position: number, isHoriz: boolean): number {
    if (position <= 0) return 0;
    const max = isHoriz ? this.getMaxSplitPosX() : this.getMaxSplitPosY();
    if (position >= max) return max;
    return isHoriz ? this._docLayer.getSnapDocPosX(position) : this._docLayer.getSnapDocPosY(position);
  }

  setSplitPos(x: number, y: number, forceUpdate = false): void {
    const isNewX = this.setSplitX(x, forceUpdate);
    const isNewY = this.setSplitY(y, forceUpdate);
    if (isNewX || isNewY) this._map.fire('splitposchanged');
  }

  /** Tells whether the position has changed. */
  private setSplitX(x: number, forceUpdate: boolean): boolean {
    if (!Number.isFinite(x)) {
      app.console.error('splitX must be a number');
      return false;
    }
    const layer = this._docLayer;
    const hasChanged = this._splitPos.setX(this.justifySplitPos(x, true));
    if (hasChanged || forceUpdate || !layer.splitterLines.hasVertical()) layer.splitterLines.updateVertical();
    return hasChanged;
  }

  private setSplitY(y: number, forceUpdate: boolean): boolean {
    if (!Number.isFinite(y)) {
      app.console.error('splitY must be a number');
      return false;
    }
    const layer = this._docLayer;
    const hasChanged = this._splitPos.setY(this.justifySplitPos(y, false));
    if (hasChanged || forceUpdate || !layer.splitterLines.hasHorizontal())
      layer.splitterLines.updateHorizontal();
    return hasChanged;
  }

  updateSplitters(): void {
    this._docLayer.splitterLines.updateVertical();
    this._docLayer.splitterLines.updateHorizontal();
  }

  // ---- The panes, the one that scrolls in both directions last ----------------------------------------------

  getPanesProperties(): Pane[] {
    const isSplitX = this._splitPos.x > 0;
    const isSplitY = this._splitPos.y > 0;
    const panes: Pane[] = [{ xFixed: false, yFixed: false }];
    if (isSplitX) panes.unshift({ xFixed: true, yFixed: false });
    if (isSplitY) panes.unshift({ xFixed: false, yFixed: true });
    if (isSplitX && isSplitY) panes.unshift({ xFixed: true, yFixed: true });
    return panes;
  }

  /** In core pixels of the document. `view` is what would be in sight without frozen panes. */
  getPxBoundList(view: Bounds = this._map.getPixelBoundsCore()): Bounds[] {
    const split = this._splitPos;
    const { min, max } = view;
    return this.getPanesProperties().map(({ xFixed, yFixed }) => {
      const start = new Point(xFixed ? 0 : min.x + split.x, yFixed ? 0 : min.y + split.y);
      return new Bounds(start, [xFixed ? split.x : max.x, yFixed ? split.y : max.y]);
    });
  }
}
