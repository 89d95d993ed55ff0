import { Bounds, Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { PaneName } from '../../map/panes';
import type { SVGPath } from './path';
import { SVGRenderer, type PosBounds } from './svg-renderer';
import type { DrawnLayer } from './vector-layer';
import type { VectorRenderer } from './vector-renderer';

const paneIds = ['topleft', 'topright', 'bottomleft', 'bottomright'] as const;
const rendererIds = ['fixed', ...paneIds] as const;
type RendererId = (typeof rendererIds)[number];

/**
 * Draws shapes over the panes of a sheet. Each pane has an SVG element of its own that shows its part of the sheet, and
 * every shape stands in all four, so that no shape needs to know of frozen rows and columns. What is fixed stands in
 * one more element, in which the view's corner is the origin.
 */
export class SplitRenderer implements VectorRenderer {
  readonly container = document.createElement('div');
  private readonly children: Record<RendererId, SVGRenderer>;
  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;

  constructor(private readonly pane: PaneName = 'overlayPane') {
    const children = rendererIds.map((id) => {
      const child = new SVGRenderer({ container: this.container, locate: () => this.getChildPosBounds(id) });
      child.container.classList.add(`${id}-svg-pane`);
      return [id, child];
    });
    this.children = Object.fromEntries(children) as Record<RendererId, SVGRenderer>;
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    map.getPane(this.pane).append(this.container);
    for (const id of rendererIds) map.addLayer(this.children[id]);
    const update = (): void => rendererIds.forEach((id) => this.children[id].update());
    for (const type of ['splitposchanged', 'updateparts', 'drag'] as const)
      map.on(type, update, this.hooks.signal);
  }

  onRemove(map: DocumentMap): void {
    this.hooks?.abort();
    for (const id of rendererIds) map.removeLayer(this.children[id]);
    this.container.remove();
    this.map = undefined;
  }

  initPath(path: SVGPath): void {
    this.forEachChild(path, (child) => child.initPath(path));
  }

  initGroup(group: DrawnLayer): void {
    this.forEachChild(group, (child) => child.initGroup(group));
  }

  addPath(path: SVGPath): void {
    this.forEachChild(path, (child) => child.addPath(path));
  }

  addGroup(group: DrawnLayer): void {
    this.forEachChild(group, (child) => child.addGroup(group));
  }

  removePath(path: SVGPath): void {
    this.forEachChild(path, (child) => child.removePath(path));
  }

  removeGroup(group: DrawnLayer): void {
    this.forEachChild(group, (child) => child.removeGroup(group));
  }

  updateStyle(path: SVGPath): void {
    this.forEachChild(path, (child) => child.updateStyle(path));
  }

  setPath(path: SVGPath, data: string): void {
    this.forEachChild(path, (child) => child.setPath(path, data));
  }

  bringToFront(layer: DrawnLayer): void {
    this.forEachChild(layer, (child) => child.bringToFront(layer));
  }

  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void {
    this.forEachChild(layer, (child) => child.transform(layer, matrix));
  }

  private forEachChild({ options }: DrawnLayer, callback: (child: SVGRenderer) => void): void {
    if (options.fixed) callback(this.children.fixed);
    else for (const id of paneIds) callback(this.children[id]);
  }

  /** Where one of the elements lies, and what it shows. The row and column of pixels before a split belong to none. */
  private getChildPosBounds(id: RendererId): PosBounds {
    const map = this.map!;
    const view = map.getSize();
    const split = map.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
    const origin = map.getPixelOrigin();
    const isFrozen = { x: id.endsWith('left'), y: id.startsWith('top') };
    const isFixed = id === 'fixed';
    const start = new Point(isFrozen.x || isFixed ? 0 : split.x, isFrozen.y || isFixed ? 0 : split.y);
    const size = new Point(
      isFrozen.x ? split.x - 1 : view.x - start.x,
      isFrozen.y ? split.y - 1 : view.y - start.y,
    );
    const toLayer = (x: number, y: number): Point =>
      map.containerPointToLayerPointIgnoreSplits([x, y])._round();

    const scrolled = toLayer(start.x, start.y);
    const corner = isFixed
      ? new Point(0, 0)
      : new Point(isFrozen.x ? -origin.x : scrolled.x, isFrozen.y ? -origin.y : scrolled.y);
    if (!map.docLayer?.isSheetRTL())
      return { position: scrolled, bounds: new Bounds(corner, corner.add(size)) };
    // The shapes of such a sheet lie at negative x, and its frozen columns on the right.
    corner.x = -(corner.x + size.x + origin.x) - origin.x;
    return {
      position: toLayer(view.x - start.x - size.x, start.y),
      bounds: new Bounds(corner, corner.add(size)),
    };
  }
}
