/*
 * Keeps the nodes of shapes and groups in one svg element, which shows either the whole view or
 * the part that a parent locates. A node is stored on the layer with this renderer as its key, so
 * several renderers can draw the same shape. `SVGPath` relies on the order of calls: `initPath`
 * makes the node and gives it its look, `setPath` gives it its outline, and `addPath` puts it on
 * the page and opens it to the pointer. The look is written only at `initPath`, so later changes
 * to the options do not show.
 */
import { setPosition } from '../../base/element-position';
import { Bounds, type Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { PathOptions, SVGPath } from './path';
import type { DrawnLayer } from './vector-layer';
import type { VectorRenderer } from './vector-renderer';

const svgNamespace = 'http://www.w3.org/2000/svg';

/** The part of the document that a renderer shows, in layer pixels, and where in the map pane it shows it. */
export interface PosBounds {
  position: Point;
  bounds: Bounds;
}

/** Several renderers that share the work. */
export interface RendererParent {
  container: HTMLElement;
  locate(): PosBounds;
}

/** Draws shapes as elements of the page, which hear of the pointer where they are painted. */
export class SVGRenderer implements VectorRenderer {
  readonly container = SVGRenderer.create('svg');
  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;
  private size: Point | undefined;

  /** Without a parent, it shows the whole view. */
  constructor(private readonly parent?: RendererParent) {
    this.container.classList.add('vector-shapes');
    // Passed on to the nodes unless they say otherwise, as `setLook` does for each path. Without
    // it, the empty parts of the element would catch the pointer.
    this.container.setAttribute('pointer-events', 'none');
  }

  static create<Name extends keyof SVGElementTagNameMap>(name: Name): SVGElementTagNameMap[Name] {
    // `createElement` would make an HTML element of that name, which paints no shape.
    return document.createElementNS(svgNamespace, name);
  }

  /** A line through the points of each ring. */
  static pointsToPath(rings: readonly (readonly Point[])[], closed: boolean): string {
    const lines = rings.map((ring) => {
      const points = ring.map(({ x, y }, index) => `${index ? 'L' : 'M'}${x} ${y}`);
      // Each ring is closed by itself, so that several rings stay separate outlines within one
      // node.
      return points.join('') + (closed ? 'z' : '');
    });
    return lines.join('') || 'M0 0';
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    // A parent may call `update` more often, as `SplitRenderer` does during a drag.
    map.on('moveend', () => this.update(), this.hooks.signal);
    (this.parent?.container ?? map.getPane('overlayPane')).append(this.container);
    this.update();
  }

  onRemove(): void {
    this.hooks?.abort();
    this.container.remove();
    this.map = undefined;
  }

  /** The view has moved. */
  update(): void {
    // There is no view to measure before the renderer is added and after it is removed.
    if (!this.map) return;
    const { position, bounds } = this.parent?.locate() ?? locateView(this.map);
    setPosition(this.container, position);
    const [x, y, width, height] = bounds.toRectangle();
    const size = bounds.getSize();
    if (!this.size?.equals(size)) setAttributes(this.container, { width, height });
    this.size = size;
    // As large as the element itself, so that one unit of path data is one CSS pixel. Only the
    // corner changes when the view pans.
    this.container.setAttribute('viewBox', `${x} ${y} ${width} ${height}`);
  }

  // ---- Nodes ------------------------------------------------------------------------------------------------

  initPath(path: SVGPath): void {
    const node = SVGRenderer.create('path');
    path.nodes.set(this, node);
    const { className, interactive } = path.options;
    if (className) node.classList.add(...className.split(' '));
    if (interactive) node.classList.add('map-interactive');
    setLook(node, path.options);
  }

  initGroup(group: DrawnLayer): void {
    group.nodes.set(this, SVGRenderer.create('g'));
  }

  addPath(path: SVGPath): void {
    const node = this.nodeOf(path);
    this.container.append(node);
    // Needs the map, so the renderer has to be added before its shapes, as `getRenderer` sees to.
    if (path.options.interactive) this.map?.eventTargets.set(node, path);
  }

  addGroup(group: DrawnLayer): void {
    this.container.append(this.nodeOf(group));
  }

  removePath(path: SVGPath): void {
    const node = this.nodeOf(path);
    node.remove();
    // A shape that is not interactive has no entry, and then this does nothing.
    this.map?.eventTargets.delete(node);
  }

  removeGroup(group: DrawnLayer): void {
    this.nodeOf(group).remove();
  }

  bringToFront(layer: DrawnLayer): void {
    const node = this.nodeOf(layer);
    // To move a node under the pointer makes the browser think that the pointer has left it.
    if (node.nextSibling) node.parentNode?.append(node);
  }

  setPath(path: SVGPath, data: string): void {
    this.nodeOf(path).setAttribute('d', data);
  }

  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void {
    // An empty value stands for no transform, so the path data alone decide the place again.
    this.nodeOf(layer).setAttribute('transform', matrix ? String(matrix) : '');
  }

  /**
   * Throws if `initPath` or `initGroup` has not run for this renderer, or if the layer has been
   * detached and its nodes cleared.
   */
  private nodeOf(layer: DrawnLayer): SVGGraphicsElement {
    const node = layer.nodes.get(this);
    if (!node) throw new Error('The shape has no node of this renderer.');
    return node;
  }
}

function locateView(map: DocumentMap): PosBounds {
  // Rounded to whole pixels and used for both the place and the bounds, so that the two cannot
  // drift apart.
  const position = map.containerPointToLayerPointIgnoreSplits([0, 0])._round();
  return { position, bounds: new Bounds(position, position.add(map.getSize())) };
}

function setLook(node: SVGPathElement, options: PathOptions): void {
  const { stroke, fill, color } = options;
  setAttributes(node, {
    stroke: stroke ? color : 'none',
    fill: fill ? (options.fillColor ?? color) : 'none',
    'pointer-events': options.interactive ? 'visiblePainted' : 'none',
  });
  // The node is new, so details of an outline or inside that is off can be left out and nothing
  // has to be removed.
  if (stroke)
    setAttributes(node, {
      'stroke-opacity': options.opacity,
      'stroke-width': options.weight,
      'stroke-linecap': 'round',
      'stroke-linejoin': 'round',
    });
  // With `evenodd`, a ring within another cuts a hole, whichever way the two run.
  if (fill) setAttributes(node, { 'fill-opacity': options.fillOpacity, 'fill-rule': 'evenodd' });
}

function setAttributes(node: Element, attributes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, String(value));
}
