import { EventHub } from '../../base/event-hub';
import { Bounds, type Point } from '../../base/geometry';
import type { PaneFrame } from '../../canvas/zoom-frame';
import type { DocumentMap } from '../../map/map';
import type { CanvasOverlay } from './canvas-overlay';
import { HoverPopup } from './hover-popup';
import type { PopupOptions } from '../popup';

/** The order in which the paths of one view are drawn, from the bottom to the top. */
export enum PathGroupType {
  CellSelection,
  TextSelection,
  CellCursor,
  Other,
}

/** How a path looks: the fields of `CanvasPath` that its options set. */
const styleNames = [
  'name',
  'stroke',
  'color',
  'weight',
  'opacity',
  'lineCap',
  'lineJoin',
  'fill',
  'fillColor',
  'fillOpacity',
  'fillRule',
  'thickness',
  'fixed',
] as const;
export type PathStyle = Pick<CanvasPath, (typeof styleNames)[number]>;

export interface PathOptions extends Partial<PathStyle> {
  /** Another user's view; our own when there is none. */
  viewId?: number | string | null;
  groupType?: PathGroupType;
}

export interface CanvasPathEvents {
  /** The path is drawn from now on, and no more. */
  add: void;
  remove: void;
  /** Where the pointer came to the path or left it, in core pixels of the document. */
  mouseenter: { position: Point };
  mouseleave: { position: Point };
}

/** Something that `CanvasOverlay` draws over the document. Its points are core pixels of the document. */
export class CanvasPath extends EventHub<CanvasPathEvents> {
  static countObjects = 0;

  /** For finding out which path is which. The members of a group have names that begin with the group's. */
  name = '';
  stroke = true;
  color = '#3388ff';
  /** The width of the outline in core pixels. */
  weight = 3;
  opacity = 1;
  lineCap: CanvasLineCap = 'round';
  lineJoin: CanvasLineJoin = 'round';
  fill = false;
  fillColor = '#3388ff';
  fillOpacity = 0.2;
  fillRule: CanvasFillRule = 'evenodd';
  /** In core pixels, for shapes that compute their own outline. */
  thickness = 2;
  /** The points count from the corner of the document's area on the canvas, and stay there when it scrolls. */
  fixed = false;

  /** Whose it is; -1 is our own view. */
  readonly viewId: number;
  readonly groupType: PathGroupType;
  private readonly id: number;
  /** Decides between paths of the same view and group: what was made later lies on top. */
  zIndex: number;
  protected renderer: CanvasOverlay | undefined;
  private underMouse = false;
  private readonly hoverPopup = new HoverPopup(this);

  constructor(options: PathOptions = {}) {
    super();
    for (const name of styleNames)
      if (options[name] !== undefined) Object.assign(this, { [name]: options[name] });
    this.viewId = CanvasPath.getViewId(options);
    this.groupType = options.groupType ?? PathGroupType.Other;
    CanvasPath.countObjects += 1;
    this.id = CanvasPath.countObjects;
    this.zIndex = this.id;
  }

  static getViewId({ viewId }: PathOptions): number {
    return viewId === undefined || viewId === null ? -1 : Math.trunc(Number(viewId));
  }

  getId(): number {
    return this.id;
  }

  getMap(): DocumentMap | undefined {
    return this.renderer?.getMap();
  }

  setRenderer(renderer: CanvasOverlay): void {
    this.renderer = renderer;
    this.fire('add');
  }

  setDeleted(): void {
    this.fire('remove');
  }

  // ---- Shape ------------------------------------------------------------------------------------------------

  /** Empty while there is nothing to draw. */
  getBounds(): Bounds {
    return new Bounds();
  }

  /** The lines to draw. */
  getParts(): readonly (readonly Point[])[] {
    return [];
  }

  /** The view has another size. */
  onResize(): void {}

  // ---- Drawing ----------------------------------------------------------------------------------------------

  redraw(oldBounds: Bounds): void {
    this.renderer?.redraw(this, oldBounds);
  }

  /** Draws the path where the frame shows its pane of the document. */
  draw(_frame: PaneFrame): void {}

  // ---- Pointer ----------------------------------------------------------------------------------------------

  isUnderMouse(): boolean {
    return this.underMouse;
  }

  setUnderMouse(isUnderMouse: boolean): void {
    this.underMouse = isUnderMouse;
  }

  onMouseEnter(position: Point): void {
    this.fire('mouseenter', { position });
  }

  onMouseLeave(position: Point): void {
    this.fire('mouseleave', { position });
  }

  // ---- Popup ------------------------------------------------------------------------------------------------

  /** Shows `content` for a moment when the path appears and when the pointer comes to it. Text stays text. */
  bindPopup(content: string | Node, options?: PopupOptions): this {
    this.hoverPopup.bind(content, options);
    return this;
  }

  /** For a while, as if the pointer were there. */
  openPopup(): this {
    this.hoverPopup.open();
    return this;
  }

  /** The path has another shape, or nothing to show any more. */
  protected movePopup(): void {
    this.hoverPopup.follow();
  }
}
