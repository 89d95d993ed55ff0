import type { Point } from '../../base/geometry';
import { Switchable } from '../../base/switchable';
import type { EventTargetOnMap } from '../../map/page-events';
import { CustomDrag } from './custom-drag';
import { followHandle, type Grip } from './follow-handle';
import { GluePoints } from './glue-points';
import { GuidedDrag } from './guided-drag';
import type { DraggedShape, HandleDrag } from './handle-drag';
import {
  readGluePoints,
  readHandles,
  type GlueShape,
  type HandlePlaces,
  type HandleRecord,
} from './handle-places';
import { HandleSet } from './handle-set';
import { RotationDrag } from './rotation';
import { ScaleDrag } from './scaling';
import type { SelectedShape } from './selected-shape';
import { SVGRectangle } from '../svg/polyline';
import { thinLine } from './thin-line';

/** What the core and the document's layer tell of a shape that can be transformed. */
export interface TransformOptions {
  scaling: boolean;
  rotation: boolean;
  /** Corners keep the proportions; Shift turns that around. */
  uniformScaling: boolean;
  /** By an angle other than a quarter turn. */
  isRotated: boolean;
  /** As the core sends them. */
  handles: HandleRecord;
  shapes: GlueShape[];
  shapeType: number;
  /** Of a table, whose left and upper sides stay where they are. */
  scaleSouthAndEastOnly: boolean;
}

const defaults: TransformOptions = {
  scaling: true,
  rotation: true,
  uniformScaling: true,
  isRotated: false,
  handles: {},
  shapes: [],
  shapeType: 0,
  scaleSouthAndEastOnly: false,
};

const straightLine = 2;

/**
 * The handles around the selected shape. They show what a drag will do and tell the shape about it. Where the shape and
 * its handles are then, only the core knows: after each change it sends a new selection, which gets new handles.
 */
export class ShapeHandles extends Switchable {
  private options = defaults;
  private shape: DraggedShape | undefined;
  /** Ends what we listen to while a handle is dragged. */
  private drag: AbortController | undefined;

  constructor(private readonly group: SelectedShape) {
    super();
  }

  /** For a shape that is on the map. */
  override enable(options: Partial<TransformOptions> = {}): void {
    if (!this.group.map?.docLayer || this.enabled()) return;
    this.options = { ...defaults, ...options };
    super.enable();
  }

  /** The handle under a finger. On a small shape all are within reach, but one drags it by its middle. */
  handleAt(layerPoint: Point): EventTargetOnMap | undefined {
    if (!this.shape) return undefined;
    const { map, group, handles } = this.shape;
    const handle = handles.findNearest(layerPoint);
    const middle = map.latLngToLayerPoint(group.getBounds().getCenter());
    const isOnMiddle =
      handle && layerPoint.distanceTo(middle) < layerPoint.distanceTo(handle.getLayerPoint(map));
    return isOnMiddle ? undefined : handle;
  }

  /** A drag under way ends without a word, since the shape is not what it was. */
  protected override addHooks(signal: AbortSignal): void {
    const { group, options } = this;
    const map = group.map!;
    const layer = map.docLayer!;
    const places = readHandles(options.handles, layer);
    const handles = new HandleSet(map, places, options);
    // Where there is nothing to drag, nothing can be tied to other shapes.
    const shapes = handles.followers.length > 0 ? options.shapes : [];
    const gluePoints = new GluePoints(map, readGluePoints(shapes, layer));
    const shape = { map, layer, group, handles, gluePoints, options };
    this.shape = shape;
    handles.show();
    this.listenToHandles(shape, places);
    this.giveWayToShape(shape, signal);
    // While one writes in the shape, its handles would be in the way.
    let isHidden = false;
    map.on(
      'handlerstatus',
      ({ hidden }) => {
        if (hidden === isHidden) return;
        isHidden = hidden;
        if (hidden) handles.hide();
        else handles.show();
      },
      signal,
    );
    signal.addEventListener('abort', () => {
      this.drag?.abort();
      handles.hide();
      gluePoints.remove();
      this.shape = undefined;
    });
  }

  // ---- What each handle does --------------------------------------------------------------------------------

  private listenToHandles(shape: DraggedShape, places: HandlePlaces): void {
    const { around, custom, anchor, rotation } = shape.handles;
    around.forEach((handle, index) =>
      this.onPress(handle, () => {
        const origin = around[(index + 4) % around.length]!;
        return new ScaleDrag(shape, {
          handle,
          origin,
          id: places.around[index]!.id,
          isCorner: index % 2 === 0,
        });
      }),
    );
    custom.forEach((handle, index) =>
      this.onPress(handle, () => new CustomDrag(shape, handle, places.custom[index]!)),
    );
    if (anchor) this.onPress(anchor, () => new CustomDrag(shape, anchor, places.anchor!));
    if (rotation) this.onPress(rotation.handle, () => new RotationDrag(shape, rotation.handle));
    this.listenToPoints(shape, places);
  }

  private listenToPoints(shape: DraggedShape, { points: places }: HandlePlaces): void {
    const { points } = shape.handles;
    const ends = places.filter(({ axis }) => !axis);
    places.forEach((place, index) => {
      const handle = points[index]!;
      const after = points[(index + 1) % ends.length]!;
      const before = points[(index - 1 + ends.length) % ends.length]!;
      // A connector finds its own way between its ends, so that we can only stretch it.
      const isLineOrPolygon = this.options.shapeType === straightLine || ends.length > 2;
      this.onPress(handle, () => {
        if (place.axis || isLineOrPolygon) return new GuidedDrag(shape, { handle, place, before, after });
        return new ScaleDrag(shape, {
          handle,
          origin: after,
          id: place.id,
          isCorner: index % 2 === 0,
          isFree: true,
        });
      });
    });
  }

  private onPress(grip: Grip, createDrag: () => HandleDrag): void {
    grip.on('mousedown', ({ originalEvent: press }) => {
      if (press.type === 'mousedown' && press.button !== 0) return;
      // The release of a finger may have been lost.
      this.drag?.abort();
      this.drag = new AbortController();
      followHandle(this.shape!, { grip, press, drag: createDrag() }, this.drag);
    });
  }

  // ---- When the shape itself is dragged ---------------------------------------------------------------------

  /** An outline takes the place of the handles. */
  private giveWayToShape({ map, group, handles }: DraggedShape, signal: AbortSignal): void {
    const outline = handles.outline ?? new SVGRectangle(group.getBounds(), thinLine(true));
    group.on(
      'dragstart',
      () => {
        handles.hide();
        map.addLayer(outline);
      },
      signal,
    );
    group.on('drag', ({ matrix }) => outline.showTransformed(matrix), signal);
    group.on('dragend', ({ change }) => handles.moveTo(change), signal);
    signal.addEventListener('abort', () => map.removeLayer(outline));
  }
}
