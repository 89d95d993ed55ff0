import { Point, type LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { Layer } from '../../map/parts';
import {
  createPointHandle,
  createResizeHandle,
  createSpecialHandle,
  handleRadius,
  type Handle,
} from './handle';
import type { HandlePlace, HandlePlaces } from './handle-places';
import { Marker } from '../marker';
import type { TransformOptions } from './shape-handles';
import type { PathOptions } from '../svg/path';
import { thinLine } from './thin-line';
import { SVGPolygon, SVGPolyline } from '../svg/polyline';

/** Where they stand in the list of handles around a shape, which begins at the lower left corner. */
const top = 3;
const firstAtRightSide = 5;
const bottom = 7;

/** All handles of a shape as they are drawn. */
export class HandleSet {
  /** Clockwise from the lower left corner, so that opposite ones are four apart; or none. */
  readonly around: Handle[];
  /** Connects them. */
  readonly outline: SVGPolygon | undefined;
  /** Of lines and polygons. */
  readonly points: Handle[];
  readonly custom: Handle[];
  /** What the shape is tied to. */
  readonly anchor: Marker | undefined;
  readonly rotation: { handle: Handle; line: SVGPolyline } | undefined;
  /** Where a line will go whose point was dragged. */
  private guide: SVGPolyline | undefined;

  constructor(
    private readonly map: DocumentMap,
    places: HandlePlaces,
    { scaling, rotation, scaleSouthAndEastOnly, isRotated }: TransformOptions,
  ) {
    const { around, points, custom, anchor } = places;
    const eighths = countEighths(around);
    this.around = (scaling ? around : []).map((place, index) =>
      createResizeHandle(place, index, {
        eighths,
        isUsable: (!scaleSouthAndEastOnly || index >= firstAtRightSide) && hasRoom(map, around, index),
      }),
    );
    this.points = points.map(createPointHandle);
    this.custom = custom.map(({ position }) => createSpecialHandle(position));
    this.anchor =
      anchor &&
      new Marker(anchor.position, { className: 'anchor-marker', size: [18, 18], interactive: true });
    if (around.length === 0) return;
    const corners = around.filter((_place, index) => index % 2 === 0).map(({ position }) => position);
    this.outline = new SVGPolygon([corners], thinLine(!isRotated));
    if (rotation && points.length === 0)
      this.rotation = createRotationHandle(map, around, thinLine(!isRotated));
  }

  /** Those that follow when the whole shape is transformed, and that a finger can take hold of. */
  get followers(): Handle[] {
    if (this.points.length > 0) return this.points;
    return [...this.around, ...this.custom, ...(this.rotation ? [this.rotation.handle] : [])];
  }

  show(): void {
    const { outline, around, custom, points, anchor, rotation } = this;
    this.add([outline, rotation?.line, ...around, ...custom, ...points, anchor, rotation?.handle]);
  }

  showGuide(guide: SVGPolyline): void {
    this.remove([this.guide]);
    this.guide = guide;
    this.add([guide]);
  }

  hide(): void {
    this.remove([this.outline, this.guide, ...this.around, ...this.points]);
    this.hideSpecial();
  }

  /** While one resizes the shape, all other handles are in the way. */
  hideSpecial(): void {
    this.remove([...this.custom, this.anchor, this.rotation?.line, this.rotation?.handle]);
  }

  /** Where a drag has taken them. */
  moveTo(change: (position: LatLng) => LatLng): void {
    for (const part of [...this.followers, this.outline, this.rotation?.line]) {
      part?.showInPlace();
      part?.transformPositions(change);
    }
    this.show();
  }

  /** Several may be within reach of a finger. */
  findNearest(point: Point): Handle | undefined {
    const distanceTo = (handle: Handle): number => handle.getLayerPoint(this.map).distanceTo(point);
    return this.followers
      .filter((handle) => handle.options.interactive && handle.containsPoint(point))
      .sort((a, b) => distanceTo(a) - distanceTo(b))[0];
  }

  private add(layers: (Layer | undefined)[]): void {
    for (const layer of layers) if (layer) this.map.addLayer(layer);
  }

  private remove(layers: (Layer | undefined)[]): void {
    for (const layer of layers) if (layer) this.map.removeLayer(layer);
  }
}

/** On a short side, the handle in its middle would cover those in the corners. On a long side of a thin shape, it covers the shape. */
function hasRoom(map: DocumentMap, around: HandlePlace[], index: number): boolean {
  if (index % 2 === 0) return true;
  const distance = (from: number, to: number): number => {
    const [start, end] = [from, to].map((place) =>
      map.latLngToLayerPoint(around[place % around.length]!.position),
    );
    return start!.distanceTo(end!);
  };
  const isLong = distance(index - 1, index + 1) >= 6 * handleRadius();
  return isLong && distance(index, index + 4) >= 4 * handleRadius();
}

/** How far the shape is turned clockwise, to the nearest eighth of a turn. */
function countEighths(around: HandlePlace[]): number {
  if (around.length === 0) return 0;
  const [from, to] = [around[bottom]!.position, around[top]!.position];
  const turns = Math.atan2(to.lng - from.lng, to.lat - from.lat) / (2 * Math.PI);
  return (Math.round(turns * 8) + 8) % 8;
}

/** Beyond the upper side, as the shape stands. */
function createRotationHandle(
  map: DocumentMap,
  around: HandlePlace[],
  lineStyle: Partial<PathOptions>,
): HandleSet['rotation'] {
  const from = map.latLngToLayerPoint(around[bottom]!.position);
  const to = map.latLngToLayerPoint(around[top]!.position);
  const lengthPixels = mode.isDesktop() ? 20 : 40;
  // A shape without a height has no direction either.
  const height = to.distanceTo(from);
  const direction = height ? to.subtract(from).divideBy(height) : new Point(0, -1);
  const position = map.layerPointToLatLng(to.add(direction.multiplyBy(lengthPixels)));
  const line = new SVGPolyline([[around[top]!.position, position]], lineStyle);
  return { handle: createSpecialHandle(position), line };
}
