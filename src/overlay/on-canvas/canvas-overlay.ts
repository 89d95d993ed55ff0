import { Bounds, Point } from '../../base/geometry';
import type { CanvasSection } from '../../canvas/canvas-section';
import type { PaneFrame } from '../../canvas/zoom-frame';
import type { DocumentMap } from '../../map/map';
import type { CanvasPath } from './path';
import type { PathGroup } from './path-group';

const ownViewId = -1;

/**
 * Draws all paths on the document's canvas, right over the tiles. The points of paths are core pixels of the document.
 * We turn them into pixels of the section ourselves and never by the canvas's own transform: that computes with single
 * precision, and far down a large sheet it would be off by whole pixels.
 */
export class CanvasOverlay {
  /** By id, in the order in which they came. */
  private readonly paths = new Map<number, CanvasPath>();
  /** Found anew once paths have come or gone. */
  private renderOrder: readonly CanvasPath[] | undefined;
  private section: CanvasSection | undefined;
  private nextRepaint: number | undefined;

  // Where the document is, as we last read it: by pane, and for paths that don't scroll.
  private frames: readonly PaneFrame[] = [];
  private fixedFrames: readonly PaneFrame[] = [];
  /** Only for a sheet that runs from right to left. */
  private mirrorWidth: number | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly ctx: CanvasRenderingContext2D,
  ) {}

  // ---- What the section "overlay" calls ---------------------------------------------------------------------

  setOverlaySection(section: CanvasSection): void {
    this.section = section;
  }

  /** After each layout the container draws everything anyway. */
  onResize(): void {
    for (const path of this.paths.values()) path.onResize();
  }

  /** The tiles were painted just before, so there is nothing of ours to erase. */
  onDraw(): void {
    if (this.nextRepaint !== undefined) cancelAnimationFrame(this.nextRepaint);
    this.nextRepaint = undefined;
    this.draw();
  }

  /** Tells the paths to which the pointer has come, and those that it has left. */
  onMouseMove([sectionX, sectionY]: readonly [x: number, y: number]): void {
    const position = this.toDocument(this.mirrored(sectionX), sectionY);
    for (const path of this.paths.values()) {
      const bounds = path.getBounds();
      if (!bounds.isValid()) continue;
      const isUnderMouse = bounds.contains(position);
      if (isUnderMouse === path.isUnderMouse()) continue;
      if (isUnderMouse) path.onMouseEnter(position);
      else path.onMouseLeave(position);
      path.setUnderMouse(isUnderMouse);
    }
  }

  /** Frozen panes come first, and a point on their edge is theirs. */
  private toDocument(x: number, y: number): Point {
    let position = new Point(x, y);
    for (const { origin, scale, area } of this.frames) {
      position = new Point(x / scale + origin.x, y / scale + origin.y);
      if (area.contains(position)) break;
    }
    return position;
  }

  // ---- Paths ------------------------------------------------------------------------------------------------

  initPath(path: CanvasPath): void {
    this.paths.set(path.getId(), path);
    this.renderOrder = undefined;
    path.setRenderer(this);
    if (this.isWaitingForTiles()) this.drawOnTop(path);
    else this.redraw(path);
  }

  initPathGroup(group: PathGroup): void {
    group.forEach((path) => this.initPath(path));
  }

  removePath(path: CanvasPath): void {
    path.setDeleted();
    this.paths.delete(path.getId());
    this.renderOrder = undefined;
    this.requestReDraw();
  }

  removePathGroup(group: PathGroup): void {
    group.forEach((path) => this.removePath(path));
  }

  getMap(): DocumentMap {
    return this.map;
  }

  // ---- What is in sight -------------------------------------------------------------------------------------

  /** The part of the document that is in sight, in core pixels. */
  getBounds(): Bounds {
    return this.map.getPixelBoundsCore();
  }

  private isInSight(bounds: Bounds, isFixed: boolean): boolean {
    return bounds.isValid() && this.framesFor(isFixed).some(({ area }) => area.intersects(bounds));
  }

  private framesFor(isFixed: boolean): readonly PaneFrame[] {
    return isFixed ? this.fixedFrames : this.frames;
  }

  /** Also right for the frames of a zoom, since the painter puts the tiles where it tells us. */
  private updateFrames(): void {
    const { painter } = this.map;
    this.frames = painter?.paneFrames() ?? [];
    const scale = painter?.frameScale ?? 1;
    const area = new Bounds([0, 0], this.getBounds().getSize()._divideBy(scale));
    this.fixedFrames = [{ scale, origin: new Point(0, 0), area }];
    this.mirrorWidth = this.section?.isSheetRTL() ? this.section.size[0] : undefined;
  }

  private isWaitingForTiles(): boolean {
    return this.map.painter?.waitForTiles() ?? false;
  }

  // ---- Repainting -------------------------------------------------------------------------------------------

  /** The path has another shape or style. */
  redraw(path: CanvasPath, oldBounds?: Bounds): void {
    // The painter repaints everything once the tiles are there.
    if (this.nextRepaint !== undefined || this.isWaitingForTiles()) return;
    this.updateFrames();
    const isSeen =
      this.isInSight(path.getBounds(), path.fixed) || (oldBounds && this.isInSight(oldBounds, path.fixed));
    if (isSeen) this.requestReDraw();
  }

  /**
   * Paths may overlap, so that the whole canvas is painted anew: once for a batch of messages, and otherwise once for
   * all that happens until the next display frame.
   */
  private requestReDraw(): void {
    const container = this.section?.containerObject;
    if (!container?.drawingAllowed()) container?.setDirty();
    else
      this.nextRepaint ??= requestAnimationFrame(() => {
        this.nextRepaint = undefined;
        container.requestReDraw();
      });
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  /** Negative when `a` lies below `b`. Our own paths are on top, and those of each other view stay together. */
  static renderOrderComparator(a: CanvasPath, b: CanvasPath): number {
    if (a.viewId === b.viewId) return a.groupType - b.groupType || a.zIndex - b.zIndex;
    if (a.viewId === ownViewId) return 1;
    return b.viewId === ownViewId ? -1 : a.viewId - b.viewId;
  }

  private draw(): void {
    // The last frame of the zoom stands in for the tiles to come, and we are in it already.
    if (this.isWaitingForTiles()) return;
    this.updateFrames();
    this.renderOrder ??= sortForDrawing([...this.paths.values()]);
    for (const path of this.renderOrder) this.drawPath(path);
  }

  private drawOnTop(path: CanvasPath): void {
    if (!this.section) return;
    this.updateFrames();
    this.section.containerObject.setPenPosition(this.section);
    this.drawPath(path);
  }

  private drawPath(path: CanvasPath): void {
    const bounds = path.getBounds();
    if (!bounds.isValid() || isUnseen(path, bounds)) return;
    for (const frame of this.framesFor(path.fixed)) if (frame.area.intersects(bounds)) path.draw(frame);
  }

  /** Draws what a path says are its parts. */
  drawParts(path: CanvasPath, frame: PaneFrame): void {
    const { ctx } = this;
    const { origin, scale } = frame;
    ctx.save();
    if (reachesOut(path, frame)) this.clipTo(frame);
    ctx.beginPath();
    for (const part of path.getParts()) {
      for (let i = 0; i < part.length; i += 1) {
        const { x, y } = part[i]!;
        const sectionX = this.mirrored((x - origin.x) * scale);
        const sectionY = (y - origin.y) * scale;
        if (i === 0) ctx.moveTo(sectionX, sectionY);
        else ctx.lineTo(sectionX, sectionY);
      }
      ctx.closePath();
    }
    this.fillStroke(path);
    ctx.restore();
  }

  /** Nothing that is drawn from now on sticks out of the pane. */
  private clipTo({ area, origin, scale }: PaneFrame): void {
    const { ctx } = this;
    const left = this.mirrored(Math.round((area.min.x - origin.x) * scale));
    const right = this.mirrored(Math.round((area.max.x - origin.x) * scale));
    const top = Math.round((area.min.y - origin.y) * scale);
    const bottom = Math.round((area.max.y - origin.y) * scale);
    ctx.beginPath();
    ctx.rect(left, top, right - left, bottom - top);
    ctx.clip();
  }

  private fillStroke(path: CanvasPath): void {
    const { ctx } = this;
    if (path.fill) {
      ctx.globalAlpha = path.fillOpacity;
      ctx.fillStyle = path.fillColor || path.color;
      ctx.fill(path.fillRule);
    }
    if (path.stroke && path.weight > 0) {
      ctx.globalAlpha = path.opacity;
      ctx.lineWidth = path.weight;
      ctx.strokeStyle = path.color;
      ctx.lineCap = path.lineCap;
      ctx.lineJoin = path.lineJoin;
      ctx.stroke();
    }
  }

  private mirrored(x: number): number {
    return this.mirrorWidth === undefined ? x : this.mirrorWidth - x;
  }
}

/** Some shapes are there all the time, and have no area while there is nothing to show. */
function isUnseen({ weight }: CanvasPath, { min, max }: Bounds): boolean {
  return weight === 0 && (min.x === max.x || min.y === max.y);
}

/** A clip costs more than most shapes, which lie within their pane. */
function reachesOut(path: CanvasPath, { area, scale }: PaneFrame): boolean {
  const { min, max } = path.getBounds();
  const line = path.stroke ? path.weight / scale : 0;
  return (
    min.x - line < area.min.x ||
    min.y - line < area.min.y ||
    max.x + line > area.max.x ||
    max.y + line > area.max.y
  );
}

/** Splitter bars lie under everything else. */
function sortForDrawing(paths: CanvasPath[]): CanvasPath[] {
  const isSplitter = (path: CanvasPath): boolean => path.zIndex === -Infinity;
  return [
    ...paths.filter(isSplitter),
    ...paths.filter((path) => !isSplitter(path)).sort(CanvasOverlay.renderOrderComparator),
  ];
}
