import type { LatLng, Point } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { sanitiseSvg } from '../../base/sanitise-svg';
import type { DocumentMap } from '../../map/map';
import type { DragConstraint } from './drag-constraint';
import { followPress } from './follow-press';
import { PathDrag } from './path-drag';
import { scopeIds } from './scope-ids';
import { ShapeHandles } from './shape-handles';
import { SVGRectangle } from '../svg/polyline';
import type { TransformEvents } from './transform-events';
import { VectorLayer } from '../svg/vector-layer';
import { getRenderer } from '../svg/vector-renderer';

export interface SelectedShapeEvents extends TransformEvents {
  /** The pointer was pressed on the shape, and where; nothing may come of it. */
  graphicmovestart: { pos: LatLng };
  /** Comes once for each start, but not when the shape leaves the map meanwhile. */
  graphicmoveend: { pos: LatLng };
  /** The shape leaves its place, is somewhere else, and stays there until the core tells where it is. */
  dragstart: void;
  drag: { matrix: DOMMatrix };
  dragend: { change: (position: LatLng) => LatLng };
}

export interface SelectedShapeOptions {
  draggable: boolean;
  dragConstraint?: DragConstraint;
}

/** The selected shape: one drags it, and sees its preview under the pointer. */
export class SelectedShape extends VectorLayer<SelectedShapeEvents> {
  /** Somebody drags the shape or one of its handles. The document hears nothing of the mouse then. */
  isDragged = false;
  readonly handles = new ShapeHandles(this);

  /** Unseen, but it catches the pointer. */
  private readonly frame: SVGRectangle;
  /** One for each renderer. */
  private previews: SVGSVGElement[] = [];
  /** The preview is seen, if there is one. */
  isPreviewing = false;
  private hooks: AbortController | undefined;
  private drag: PathDrag | undefined;
  private press: AbortController | undefined;

  constructor(
    private bounds: LatLngBounds,
    readonly options: SelectedShapeOptions,
  ) {
    super();
    this.frame = new SVGRectangle(bounds, {
      className: 'shape-frame',
      stroke: false,
      fillOpacity: 0,
      interactive: options.draggable,
    });
    for (const type of ['scalestart', 'rotatestart'] as const) this.on(type, () => this.showPreview());
  }

  onAdd(map: DocumentMap): void {
    const renderer = getRenderer(map);
    this.map = map;
    this.renderer = renderer;
    renderer.initGroup(this);
    renderer.addGroup(this);
    this.frame.attach(map, renderer);
    for (const [pane, group] of this.nodes) {
      const frame = this.frame.nodes.get(pane)!;
      frame.addEventListener('mousedown', this.onPress);
      group.append(frame);
      group.classList.add('control-buttons-disabled');
    }
    this.hooks = new AbortController();
    map.on('viewreset', () => this.redraw(), this.hooks.signal);
  }

  /** A drag under way ends without a word, since the shape is not what it was. */
  onRemove(): void {
    this.forgetDrag();
    this.hooks?.abort();
    this.renderer?.removeGroup(this);
    this.nodes.clear();
    this.frame.detach();
    this.previews = [];
    this.map = undefined;
    this.renderer = undefined;
  }

  getBounds(): LatLngBounds {
    return this.bounds;
  }

  override transformPositions(change: (position: LatLng) => LatLng): void {
    this.bounds = new LatLngBounds(change(this.bounds.getSouthWest()), change(this.bounds.getNorthEast()));
    this.redraw();
  }

  override redraw(): void {
    this.frame.setBounds(this.bounds);
    this.placePreviews();
  }

  // ---- The preview ------------------------------------------------------------------------------------------

  setPreview(text: string): void {
    this.removePreview();
    const picture = sanitiseSvg(text);
    if (!picture) return;
    scopeIds(picture);
    picture.setAttribute('preserveAspectRatio', 'none');
    picture.setAttribute('pointer-events', 'none');
    for (const group of this.nodes.values()) {
      const preview = picture.cloneNode(true) as SVGSVGElement;
      // The frame stays on top.
      group.prepend(preview);
      this.previews.push(preview);
    }
    this.placePreviews();
    if (!this.isPreviewing) this.hidePreview();
  }

  private removePreview(): void {
    for (const preview of this.previews.splice(0)) preview.remove();
  }

  private showPreview(): void {
    this.isPreviewing = true;
    for (const preview of this.previews) preview.style.display = '';
  }

  /** It is seen from the moment in which the shape or a handle moves, and until somebody calls this. */
  hidePreview(): void {
    this.isPreviewing = false;
    for (const preview of this.previews) preview.style.display = 'none';
  }

  /** Nobody can take hold of it any more. */
  keepOnlyPreview(): void {
    for (const node of this.frame.nodes.values()) node.remove();
  }

  private placePreviews(): void {
    if (!this.map) return;
    const { x, y } = this.map.latLngToLayerPoint(this.bounds.getNorthWest());
    const end = this.map.latLngToLayerPoint(this.bounds.getSouthEast());
    const place = { x, y, width: end.x - x, height: end.y - y };
    for (const preview of this.previews)
      for (const [name, value] of Object.entries(place)) preview.setAttribute(name, String(value));
  }

  // ---- Dragging. Fingers and the markers of a table call these by themselves. -------------------------------

  /** While the caret stands in the shape, one selects its text. */
  get canBeDragged(): boolean {
    return this.options.draggable && !this.map?.docLayer?.ownCaret.isVisible();
  }

  onDragStart(press: MouseEvent): void {
    const { map, options } = this;
    if (!map || !this.canBeDragged) return;
    this.forgetDrag();
    this.drag = new PathDrag(map, press, options.dragConstraint);
    this.fire('graphicmovestart', { pos: map.layerPointToLatLng(this.drag.locate(press)) });
  }

  onDrag(event: MouseEvent): void {
    const { drag } = this;
    if (!drag) return;
    const isFirst = !drag.moved;
    if (!drag.move(event)) return;
    if (isFirst) {
      this.showPreview();
      this.bringToFront();
      this.fire('dragstart');
    }
    const matrix = new DOMMatrix().translate(drag.way.x, drag.way.y);
    this.showTransformed(matrix);
    this.fire('drag', { matrix });
  }

  onDragEnd(event: MouseEvent): void {
    const { map, drag } = this;
    if (!map || !drag) return;
    this.forgetDrag();
    // The document must hear of the mouse again before it gets a click.
    this.fire('graphicmoveend', { pos: map.layerPointToLatLng(drag.locate(event)) });
    if (drag.moved) {
      this.stayAt(map, drag.way);
    } else if (event.type === 'mouseup') {
      // It was a click on the document after all.
      map.handleDOMEvent(drag.press);
      map.handleDOMEvent(event);
    }
  }

  private readonly onPress = (event: MouseEvent): void => {
    if (event.button !== 0) return;
    this.onDragStart(event);
    const { map } = this;
    if (!map || !this.drag) return;
    // Neither the map nor the browser is to make anything of it.
    event.stopPropagation();
    event.preventDefault();
    this.press = new AbortController();
    const move = (at: MouseEvent): void => this.onDrag(at);
    followPress(event, { map, move, end: (at) => this.onDragEnd(at) }, this.press);
    if (this.options.dragConstraint) this.endOutside(this.press.signal);
  };

  /** A shape that can't follow the pointer everywhere is dragged only as long as the pointer is on it. */
  private endOutside(signal: AbortSignal): void {
    const frames = [...this.frame.nodes.values()];
    const onLeave = (event: MouseEvent): void => {
      // It may go to another pane of the sheet.
      if (!frames.some((frame) => frame === event.relatedTarget)) this.onDragEnd(event);
    };
    for (const frame of frames) frame.addEventListener('mouseout', onLeave, { signal });
  }

  private forgetDrag(): void {
    this.press?.abort();
    this.drag = undefined;
  }

  /** Until the core tells where the shape is now. */
  private stayAt(map: DocumentMap, way: Point): void {
    const change = (position: LatLng): LatLng => map.unproject(map.project(position)._add(way));
    this.transformPositions(change);
    this.showInPlace();
    this.fire('dragend', { change });
  }
}
