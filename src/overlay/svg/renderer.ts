/*
 * Draws shapes and groups as nodes within one svg element, which sits in a pane of the map or in
 * the container of a parent that also says which part to show. `_initPath` and `_initGroup` must
 * come first: they make the node and register it on the layer under this renderer, where the other
 * methods look it up. On each `moveend` the element is placed anew and its viewBox follows, so
 * that path data in layer pixels stay valid while the view pans.
 */
import { setPosition } from '../../base/element-position';
import { Bounds, type Point } from '../../base/geometry';
import type { Map as DocumentMap } from '../../map/map';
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
export class SVG implements VectorRenderer {
  readonly _container = SVG.create('svg');
  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;
  /**
   * The size last written to the element. While it stays the same, a move of the view leaves width
   * and height alone.
   */
  private size: Point | undefined;

  constructor(private readonly place: PaneName | RendererParent = 'overlayPane') {
    this._container.classList.add('vector-shapes');
    // The element covers all that it shows, so it must let the pointer through. Nodes of
    // interactive shapes set a value of their own, which wins over the inherited one.
    this._container.setAttribute('pointer-events', 'none');
  }

  static create<Name extends keyof SVGElementTagNameMap>(name: Name): SVGElementTagNameMap[Name] {
    return document.createElementNS(svgNamespace, name);
  }

  /** A line through the points of each ring. */
  static pointsToPath(rings: readonly (readonly Point[])[], closed: boolean): string {
    const lines = rings.map((ring) => {
      // The first point of a ring moves the pen and the others draw: (1, 2), (3, 4) becomes `M1
      // 2L3 4`, and `M1 2L3 4z` when closed.
      const points = ring.map(({ x, y }, index) => `${index ? 'L' : 'M'}${x} ${y}`);
      return points.join('') + (closed ? 'z' : '');
    });
    // Without rings the data would be an empty string. A bare move paints nothing either.
    return lines.join('') || 'M0 0';
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    // An aborted signal cannot be used again, so each adding to a map needs a new controller.
    this.hooks = new AbortController();
    map.on('moveend', () => this._update(), this.hooks.signal);
    const parent = typeof this.place === 'string' ? map.getPane(this.place) : this.place.container;
    parent.append(this._container);
    this._update();
  }

  onRemove(): void {
    this.hooks?.abort();
    this._container.remove();
    this.map = undefined;
  }

  /** The view has moved. */
  _update(): void {
    if (!this.map) return;
    const { position, bounds } = typeof this.place === 'string' ? locateView(this.map) : this.place.locate();
    setPosition(this._container, position);
    const [x, y, width, height] = bounds.toRectangle();
    const size = bounds.getSize();
    if (!this.size?.equals(size)) setAttributes(this._container, { width, height });
    this.size = size;
    this._container.setAttribute('viewBox', `${x} ${y} ${width} ${height}`);
  }

  // ---- Nodes ------------------------------------------------------------------------------------------------

  _initPath(path: SVGPath): void {
    const node = SVG.create('path');
    // Has to precede `_updateStyle`, which finds the node through the layer and throws if it is
    // not there.
    path.addPathNode(node, this);
    const { className, interactive } = path.options;
    // The names need exactly one blank between them: two in a row would yield an empty name, which
    // `classList.add` refuses with an error.
    if (className) node.classList.add(...className.split(' '));
    if (interactive) node.classList.add('map-interactive');
    this._updateStyle(path);
  }

  _initGroup(group: DrawnLayer): void {
    group.addPathNode(SVG.create('g'), this);
  }

  _addPath(path: SVGPath): void {
    const node = this.nodeOf(path);
    this._container.append(node);
    // Leads from the node back to its shape. `_removePath` takes the entry away again.
    if (path.options.interactive) this.map?._targets.set(node, path);
  }

  _addGroup(group: DrawnLayer): void {
    this._container.append(this.nodeOf(group));
  }

  _removePath(path: SVGPath): void {
    const node = this.nodeOf(path);
    node.remove();
    this.map?._targets.delete(node);
  }

  _removeGroup(group: DrawnLayer): void {
    this.nodeOf(group).remove();
  }

  _bringToFront(layer: DrawnLayer): void {
    const node = this.nodeOf(layer);
    // To move a node under the pointer makes the browser think that the pointer has left it.
    if (node.nextSibling) node.parentNode?.append(node);
  }

  _bringToBack(layer: DrawnLayer): void {
    const node = this.nodeOf(layer);
    if (node.previousSibling) node.parentNode?.prepend(node);
  }

  // ---- Look and shape ---------------------------------------------------------------------------------------

  _updateStyle(path: SVGPath): void {
    const { options } = path;
    const { stroke, fill, interactive, color } = options;
    // When the outline or the inside is off, its details become `false` and their attributes are
    // removed. An opacity of 0 is a number and is still written.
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

  _setPath(path: SVGPath, data: string): void {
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
  // One rounded point serves as both place and corner of the viewBox. At 30, 20 with a view of 900
  // by 500, the viewBox is `30 20 900 500`, and layer point 130, 120 appears 100, 100 from the
  // element's corner.
  const position = map.containerPointToLayerPointIgnoreSplits([0, 0])._round();
  return { position, bounds: new Bounds(position, position.add(map.getSize())) };
}

/** Takes those away that have no value. */
function setAttributes(node: Element, attributes: Record<string, string | number | false | undefined>): void {
  for (const [name, value] of Object.entries(attributes))
    if (value === undefined || value === false) node.removeAttribute(name);
    else node.setAttribute(name, String(value));
}
