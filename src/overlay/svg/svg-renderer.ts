import { setPosition } from '../../base/element-position';
import { Bounds, type Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { PaneName } from '../../map/panes';
import type { VectorNode } from './path-nodes';
import type { SVGPath } from './path';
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

  constructor(private readonly place: PaneName | RendererParent = 'overlayPane') {
    this.container.classList.add('vector-shapes');
    this.container.setAttribute('pointer-events', 'none');
  }

  static create<Name extends keyof SVGElementTagNameMap>(name: Name): SVGElementTagNameMap[Name] {
    return document.createElementNS(svgNamespace, name);
  }

  /** A line through the points of each ring. */
  static pointsToPath(rings: readonly (readonly Point[])[], closed: boolean): string {
    const lines = rings.map((ring) => {
      const points = ring.map(({ x, y }, index) => `${index ? 'L' : 'M'}${x} ${y}`);
      return points.join('') + (closed ? 'z' : '');
    });
    return lines.join('') || 'M0 0';
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    map.on('moveend', () => this.update(), this.hooks.signal);
    const parent = typeof this.place === 'string' ? map.getPane(this.place) : this.place.container;
    parent.append(this.container);
    this.update();
  }

  onRemove(): void {
    this.hooks?.abort();
    this.container.remove();
    this.map = undefined;
  }

  /** The view has moved. */
  update(): void {
    if (!this.map) return;
    const { position, bounds } = typeof this.place === 'string' ? locateView(this.map) : this.place.locate();
    setPosition(this.container, position);
    const [x, y, width, height] = bounds.toRectangle();
    const size = bounds.getSize();
    if (!this.size?.equals(size)) setAttributes(this.container, { width, height });
    this.size = size;
    this.container.setAttribute('viewBox', `${x} ${y} ${width} ${height}`);
  }

  // ---- Nodes ------------------------------------------------------------------------------------------------

  initPath(path: SVGPath): void {
    const node = SVGRenderer.create('path');
    path.addPathNode(node, this);
    const { className, interactive } = path.options;
    if (className) node.classList.add(...className.split(' '));
    if (interactive) node.classList.add('map-interactive');
    this.updateStyle(path);
  }

  initGroup(group: DrawnLayer): void {
    group.addPathNode(SVGRenderer.create('g'), this);
  }

  addPath(path: SVGPath): void {
    const node = this.nodeOf(path);
    this.container.append(node);
    if (path.options.interactive) this.map?.eventTargets.set(node, path);
  }

  addGroup(group: DrawnLayer): void {
    this.container.append(this.nodeOf(group));
  }

  removePath(path: SVGPath): void {
    const node = this.nodeOf(path);
    node.remove();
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

  // ---- Look and shape ---------------------------------------------------------------------------------------

  updateStyle(path: SVGPath): void {
    const { options } = path;
    const { stroke, fill, interactive, color } = options;
    setAttributes(this.nodeOf(path), {
      stroke: stroke ? color : 'none',
      'stroke-opacity': stroke && options.opacity,
      'stroke-width': stroke && options.weight,
      'stroke-linecap': stroke && options.lineCap,
      'stroke-linejoin': stroke && options.lineJoin,
      'stroke-dasharray': stroke && options.dashArray,
      'stroke-dashoffset': stroke && options.dashOffset,
      fill: fill ? (options.fillColor ?? color) : 'none',
      'fill-opacity': fill && options.fillOpacity,
      'fill-rule': fill && options.fillRule,
      'pointer-events': options.pointerEvents ?? (interactive ? 'visiblePainted' : 'none'),
    });
  }

  setPath(path: SVGPath, data: string): void {
    this.nodeOf(path).setAttribute('d', data);
  }

  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void {
    this.nodeOf(layer).setAttribute('transform', matrix ? String(matrix) : '');
  }

  private nodeOf(layer: DrawnLayer): VectorNode {
    const node = layer.getPathNode(this);
    if (!node) throw new Error('The shape has no node of this renderer.');
    return node;
  }
}

function locateView(map: DocumentMap): PosBounds {
  const position = map.containerPointToLayerPointIgnoreSplits([0, 0])._round();
  return { position, bounds: new Bounds(position, position.add(map.getSize())) };
}

/** Takes those away that have no value. */
function setAttributes(node: Element, attributes: Record<string, string | number | false | undefined>): void {
  for (const [name, value] of Object.entries(attributes))
    if (value === undefined || value === false) node.removeAttribute(name);
    else node.setAttribute(name, String(value));
}
