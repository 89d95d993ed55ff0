import { setPosition } from '../base/element-position';
import { EventHub } from '../base/event-hub';
import { Point, type LatLng } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { sanitiseSvg } from '../base/sanitise-svg';
import type { Map as DocumentMap } from '../map/map';
import type { EventTargetOnMap } from '../map/page-events';
import type { Layer } from '../map/parts';

interface HandleRecord {
  /** Where the handle is. */
  pos: LatLng;
  /** The core's number of the handle. */
  handleId: number;
  /** Of a glue point. */
  ordNum?: number;
}

export interface SVGGroupEvents {
  graphicmovestart: { pos: LatLng };
  graphicmoveend: { pos: LatLng };
  scalestart: HandleRecord;
  scaleend: HandleRecord;
  /** In radians, counter-clockwise on the screen, from 0 up to a full turn. */
  rotatestart: { rotation: number };
  rotateend: { rotation: number };
}

export interface SVGGroupOptions {
  draggable: boolean;
  dragConstraint?: object;
  /** The preview, which may come later. */
  svg?: string;
}

export interface TransformOptions {
  scaling: boolean;
  rotation: boolean;
  uniformScaling: boolean;
  isRotated: boolean;
  /** As the core sends them. */
  handles: object;
  shapes: object[];
  shapeType?: number;
  scaleSouthAndEastOnly: boolean;
}

/** Stands in for the handles that scale and rotate the shape. */
class NoHandles {
  enable(_options: TransformOptions): void {}
  disable(): void {}

  getMarker(_layerPoint: Point): EventTargetOnMap | undefined {
    return undefined;
  }
}

/** The frame around the selected shape. One drags the shape with it, and then sees its preview under the pointer. */
export class SVGGroup extends EventHub<SVGGroupEvents> implements Layer {
  isDragged = false;
  readonly transform = new NoHandles();

  private readonly frame = document.createElement('div');
  private readonly preview = document.createElement('div');
  /** Keeps the ids of the preview apart from those of the page. */
  private readonly pictures = this.preview.attachShadow({ mode: 'open' });
  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;
  private drag: { press: MouseEvent; last: MouseEvent; hooks: AbortController } | undefined;

  constructor(
    private bounds: LatLngBounds,
    private readonly options: SVGGroupOptions,
  ) {
    super();
    this.frame.className = 'shape-frame';
    this.frame.classList.toggle('draggable', options.draggable);
    this.preview.className = 'shape-preview';
    this.setVisible(false);
    this.frame.append(this.preview);
    this.frame.addEventListener('mousedown', this.onPress);
    if (options.svg) this.addEmbeddedSVG(options.svg);
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    map.on('viewreset', () => this.place(), this.hooks.signal);
    map.getPane('overlayPane').append(this.frame);
    this.place();
  }

  /** A drag under way ends without a word, since the shape is not what it was. */
  onRemove(): void {
    this.forgetDrag();
    this.hooks?.abort();
    this.frame.remove();
    this.map = undefined;
  }

  getBounds(): LatLngBounds {
    return this.bounds;
  }

  private place(): void {
    const { topLeft, size } = this.locate();
    setPosition(this.frame, topLeft);
    this.frame.style.width = `${size.x}px`;
    this.frame.style.height = `${size.y}px`;
  }

  private locate(): { topLeft: Point; size: Point } {
    const topLeft = this.map!.latLngToLayerPoint(this.bounds.getNorthWest());
    return { topLeft, size: this.map!.latLngToLayerPoint(this.bounds.getSouthEast())._subtract(topLeft) };
  }

  // ---- The preview ------------------------------------------------------------------------------------------

  addEmbeddedSVG(text: string): void {
    const picture = sanitiseSvg(text);
    if (!picture) return;
    picture.setAttribute('width', '100%');
    picture.setAttribute('height', '100%');
    picture.setAttribute('preserveAspectRatio', 'none');
    this.pictures.append(picture);
  }

  removeEmbeddedSVG(): void {
    this.pictures.replaceChildren();
  }

  setVisible(isVisible: boolean): void {
    this.preview.hidden = !isVisible;
  }

  // ---- Dragging. The touch handler calls these by itself. ---------------------------------------------------

  /** While the caret stands in the shape, one selects its text. */
  _onDragStart(press: MouseEvent): void {
    if (!this.map || !this.options.draggable || this.map._docLayer?.isCursorVisible()) return;
    this.drag = { press, last: press, hooks: new AbortController() };
    this.fire('graphicmovestart', { pos: this.positionOf(press) });
  }

  _onDrag(event: MouseEvent): void {
    if (!this.drag) return;
    this.drag.last = event;
    const way = this.wayTo(event);
    if (!way.x && !way.y) return;
    // A click alone shows no preview.
    this.frame.classList.add('moved');
    setPosition(this.frame, this.locate().topLeft._add(way));
  }

  _onDragEnd(event: MouseEvent): void {
    const { map, drag } = this;
    if (!map || !drag) return;
    const hasMoved = this.frame.classList.contains('moved');
    if (hasMoved) this.stayAt(this.wayTo(event));
    this.forgetDrag();
    this.fire('graphicmoveend', { pos: this.positionOf(event) });
    if (hasMoved) return;
    // It was a click on the document after all.
    map._handleDOMEvent(drag.press);
    map._handleDOMEvent(event);
  }

  private readonly onPress = (event: MouseEvent): void => {
    if (event.button !== 0) return;
    this._onDragStart(event);
    if (!this.drag) return;
    // Neither the map nor the browser is to make anything of it.
    event.stopPropagation();
    event.preventDefault();
    const { signal } = this.drag.hooks;
    document.addEventListener('mousemove', (move) => this._onDrag(move), { signal });
    document.addEventListener('mouseup', (release) => this._onDragEnd(release), { signal });
    // Nobody will tell us of the release.
    window.addEventListener('blur', () => this.drag && this._onDragEnd(this.drag.last), { signal });
  };

  private forgetDrag(): void {
    this.drag?.hooks.abort();
    this.drag = undefined;
    this.frame.classList.remove('moved');
  }

  private wayTo({ clientX, clientY }: MouseEvent): Point {
    const { press } = this.drag!;
    return new Point(clientX - press.clientX, clientY - press.clientY);
  }

  /** Until the core tells where the shape is now. */
  private stayAt(way: Point): void {
    const { topLeft, size } = this.locate();
    const corner = topLeft.add(way);
    this.bounds = new LatLngBounds(
      this.map!.layerPointToLatLng(corner),
      this.map!.layerPointToLatLng(corner.add(size)),
    );
  }

  /** Shapes in a sheet that runs from right to left lie at negative x. */
  private positionOf(event: MouseEvent): LatLng {
    const position = this.map!.mouseEventToLatLng(event);
    return this.map!._docLayer?.isTabuloRTL() ? this.map!.negateLatLng(position) : position;
  }
}
