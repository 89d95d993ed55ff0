import { createMouseEvent } from '../base/mouse-event';
import type { LatLng } from '../base/geometry';
import { restPixels } from '../kit/gestures';
import type { Click, MouseMessageType } from '../document/input-forwarding';
import type { DragPointer } from './draggable';
import type { DocumentMap } from './map';
import type { EventTargetOnMap } from './page-events';

type Finger = Pick<Touch, 'clientX' | 'clientY'>;
type MapPointer = Pick<PointerEvent, 'clientX' | 'clientY' | 'target'>;

/** What a finger drags. */
export interface TouchDrag {
  /** The document glides on when it is thrown. All else stays where it is put down. */
  canBeThrown?: boolean;
  start(pointer: PointerEvent): void;
  move(pointer: PointerEvent): void;
  end(pointer: PointerEvent): void;
}

/** Finds what is under the finger: a handle of a selected shape, the shape, the cell cursor, or the document. */
export function dragUnder(map: DocumentMap, pointer: PointerEvent): TouchDrag {
  const shapeDrag = dragShapeUnder(map, pointer);
  if (shapeDrag) return shapeDrag;
  const { docLayer: layer } = map;
  // A selected shape may lie over the cell.
  const isOnCell =
    !layer?.graphicSelection.isAny &&
    layer?.sheets?.cells.cursor.bounds.contains(map.mouseEventToLatLng(pointer));
  return isOnCell ? dragInCore(map, pointer) : dragMap(map, pointer);
}

/** For a finger on the selected shape or one of its handles. */
export function dragShapeUnder(map: DocumentMap, pointer: PointerEvent): TouchDrag | undefined {
  const { docLayer: layer } = map;
  const graphic = layer?.graphicSelection.marker;
  const handle = shapeHandleUnder(map, pointer);
  // The finger has gone some way until it was clear that it drags. The handle, or the shape, is to go it, too.
  if (handle)
    return {
      start: () => map.fireDOMEvent(handle, pointer, 'mousedown'),
      move: (at) => map.fireDOMEvent(map, at, 'mousemove'),
      end: (at) => map.fireDOMEvent(map, at, 'mouseup'),
    };

  if (!layer?.graphicSelection.isAny || !graphic?.getBounds().contains(positionAmongShapes(map, pointer)))
    return undefined;
  // The rows and columns of a selected table belong to the core.
  if (layer.tableSelection.isAny) return dragInCore(map, pointer);
  // When the shape fills the whole view, its frame is out of sight, and the finger moves the view.
  if (!graphic.canBeDragged || graphic.getBounds().contains(map.getBounds())) return undefined;
  return {
    start: () => graphic.onDragStart(createMouseEvent('mousedown', pointer)),
    move: (at) => graphic.onDrag(createMouseEvent('mousemove', at)),
    end: (at) => graphic.onDragEnd(createMouseEvent('mouseup', at)),
  };
}

/** The handle that a finger takes hold of, which it may just miss. */
export function shapeHandleUnder(map: DocumentMap, finger: Finger): EventTargetOnMap | undefined {
  const shape = map.docLayer?.graphicSelection.marker;
  return shape?.handles.handleAt(map.latLngToLayerPoint(positionAmongShapes(map, finger)));
}

/** Shapes in a sheet that runs from right to left lie at negative x. */
function positionAmongShapes(map: DocumentMap, finger: Finger): LatLng {
  const position = map.mouseEventToLatLng(finger);
  return map.docLayer?.isSheetRTL() ? map.negateLatLng(position) : position;
}

/** From where the finger was put down: by the time that it clearly drags, it may be on another cell. */
function dragInCore(map: DocumentMap, down: PointerEvent): TouchDrag {
  const post = (type: MouseMessageType, at: PointerEvent): void =>
    postMouse(map, type, map.mouseEventToLatLng(at));
  return {
    start: () => post('buttondown', down),
    move: (at) => post('move', at),
    end: (at) => post('buttonup', at),
  };
}

function dragMap(map: DocumentMap, down: PointerEvent): TouchDrag {
  const { draggable } = map.dragging;
  return {
    canBeThrown: true,
    start: (at) => {
      if (!map.scrollingIsHandled) startMapDrag(map, endOfRest(down, at));
    },
    move: (at) => {
      if (!map.scrollingIsHandled) draggable.onMove(asMouse('mousemove', at));
    },
    end: (at) => {
      // The document stays where the finger has left it, not where the last display frame has.
      if (draggable.moving) draggable.updatePosition();
      draggable.onUp(asMouse('mouseup', at));
    },
  };
}

/** Goes past the drag helper's threshold at once, since the finger has moved enough, and loses none of its way. */
export function startMapDrag(map: DocumentMap, pointer: MapPointer): void {
  const { draggable } = map.dragging;
  draggable.onDown(asMouse('mousedown', pointer));
  const { clientX, clientY } = pointer;
  const firstMove = { clientX: clientX + 1, clientY: clientY + 1, autoscroll: true };
  draggable.onMove({ ...asMouse('mousemove', pointer), ...firstMove });
  draggable.startPos = map.getMapPanePos();
}

export function postMouse(map: DocumentMap, type: MouseMessageType, position: LatLng, click?: Click): void {
  const layer = map.docLayer!;
  layer.inputForwarding.postMouse(type, layer.latLngToTwips(position), click);
}

/** The map's drag helper knows mice only. */
export function asMouse(type: string, { clientX, clientY, target }: MapPointer): DragPointer {
  return { type, clientX, clientY, target, button: 0, shiftKey: false, preventDefault: () => {} };
}

/**
 * With the way until then, the document would jump when its drag begins. A fast finger is much further on already, and that
 * way counts.
 */
function endOfRest(down: PointerEvent, { clientX, clientY, target }: PointerEvent): MapPointer {
  const [x, y] = [clientX - down.clientX, clientY - down.clientY];
  const part = Math.min(1, restPixels / Math.hypot(x, y));
  return { clientX: down.clientX + x * part, clientY: down.clientY + y * part, target };
}
