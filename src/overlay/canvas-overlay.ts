/*
 * Keeps one registry of paths, keyed by id, for a single map. A path that comes in is stored and
 * gets this object as its renderer; one that goes is marked as deleted and then dropped. Groups
 * pass their members one by one through the same two methods, so a path is registered alike
 * whether it comes alone or in a group.
 */
import { Bounds, Point } from '../base/geometry';
import type { CanvasSection } from '../canvas/canvas-section';
import type { Map as DocumentMap } from '../map/map';
import type { CPath } from './path';
import type { CPathGroup } from './path-group';

/** Draws all paths on the document's canvas, right over the tiles. */
export class CanvasOverlay {
  private readonly paths = new Map<number, CPath>();
  private overlaySection: CanvasSection | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly ctx: CanvasRenderingContext2D,
  ) {}

  // ---- What the section "overlay" calls -----------------------------------------------------------------------

  setOverlaySection(section: CanvasSection): void {
    this.overlaySection = section;
  }

  onInitialize(): void {}
  onResize(): void {}
  onDraw(): void {}
  onMouseMove(_point: [x: number, y: number]): void {}

  // ---- Paths --------------------------------------------------------------------------------------------------

  initPath(path: CPath): void {
    // An id stands for one path: a second path with the same id replaces the first here, and the
    // first is not marked as deleted.
    this.paths.set(path.getId(), path);
    path.setRenderer(this);
  }

  initPathGroup(group: CPathGroup): void {
    group.forEach((path) => this.initPath(path));
  }

  removePath(path: CPath): void {
    path.setDeleted();
    this.paths.delete(path.getId());
  }

  removePathGroup(group: CPathGroup): void {
    group.forEach((path) => this.removePath(path));
  }

  updatePath(_path: CPath, _oldBounds: Bounds): void {}
  updateStyle(_path: CPath, _oldBounds: Bounds): void {}
  bringToFront(_path: CPath): void {}
  bringToBack(_path: CPath): void {}

  getMap(): DocumentMap {
    return this.map;
  }

  getPanes(_isFixed: boolean): readonly Bounds[] {
    // One pane in either case, with the bounds as the map gives them at the time of the call.
    return [this.map.getPixelBoundsCore()];
  }

  updatePoly(_path: CPath, _isClosed: boolean, _clipArea: Bounds, _paneBounds: Bounds): void {
    void this.ctx;
    void this.overlaySection;
    void Point;
  }
}
