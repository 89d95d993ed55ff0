import { Bounds, Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { SVGPath } from './path';
import { SVGRenderer, type PosBounds } from './svg-renderer';
import type { DrawnLayer } from './vector-layer';
import type { VectorRenderer } from './vector-renderer';

const paneIds = ['topleft', 'topright', 'bottomleft', 'bottomright'] as const;
type PaneId = (typeof paneIds)[number];

/**
 * Draws shapes over the panes of a sheet. Each pane has an SVG element of its own that shows its part of the sheet, and
 * every shape stands in all four, so that no shape needs to know of frozen rows and columns.
 */
export class SplitRenderer implements VectorRenderer {
  readonly container = document.createElement('div');
  private readonly children: readonly SVGRenderer[];
  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;

  constructor() {
    this.children = paneIds.map((id) => {
      const child = new SVGRenderer({ container: this.container, locate: () => this.getChildPosBounds(id) });
      child.container.classList.add(`${id}-svg-pane`);
      return child;
    });
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    map.getPane('overlayPane').append(this.container);
    for (const child of this.children) map.addLayer(child);
    const update = (): void => this.children.forEach((child) => child.update());
    for (const type of ['splitposchanged', 'updateparts', 'drag'] as const)
      map.on(type, update, this.hooks.signal);
  }

  onRemove(map: DocumentMap): void {
    this.hooks?.abort();
    for (const child of this.children) map.removeLayer(child);
    this.container.remove();
    this.map = undefined;
  }

  initPath(path: SVGPath): void {
    this.children.forEach((child) => child.initPath(path));
  }

  initGroup(group: DrawnLayer): void {
    this.children.forEach((child) => child.initGroup(group));
  }

  addPath(path: SVGPath): void {
    this.children.forEach((child) => child.addPath(path));
  }

  addGroup(group: DrawnLayer): void {
    this.children.forEach((child) => child.addGroup(group));
  }

  removePath(path: SVGPath): void {
    this.children.forEach((child) => child.removePath(path));
  }

  removeGroup(group: DrawnLayer): void {
    this.children.forEach((child) => child.removeGroup(group));
  }

  setPath(path: SVGPath, data: string): void {
    this.children.forEach((child) => child.setPath(path, data));
  }

  bringToFront(layer: DrawnLayer): void {
    this.children.forEach((child) => child.bringToFront(layer));
  }

  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void {
    this.children.forEach((child) => child.transform(layer, matrix));
  }

  /** Where one of the elements lies, and what it shows. The row and column of pixels before a split belong to none. */
  private getChildPosBounds(id: PaneId): PosBounds {
    const map = this.map!;
    const view = map.getSize();
    const split = map.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
    const origin = map.getPixelOrigin();
    const isFrozen = { x: id.endsWith('left'), y: id.startsWith('top') };
    const start = new Point(isFrozen.x ? 0 : split.x, isFrozen.y ? 0 : split.y);
    const size = new Point(
      isFrozen.x ? split.x - 1 : view.x - start.x,
      isFrozen.y ? split.y - 1 : view.y - start.y,
    );
    const toLayer = (x: number, y: number): Point =>
      map.containerPointToLayerPointIgnoreSplits([x, y])._round();

    const scrolled = toLayer(start.x, start.y);
    const corner = new Point(isFrozen.x ? -origin.x : scrolled.x, isFrozen.y ? -origin.y : scrolled.y);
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
