import { limitNumber } from './core-numbers';

/** A plain rectangle, in whatever unit its owner uses. */
export type Rectangle = [x: number, y: number, width: number, height: number];

/** A map position. It has no range, and `lat` is negative inside the document. */
export interface LatLng {
  lat: number;
  lng: number;
}

type Pair = readonly [x: number, y: number];
interface Coordinates {
  x: number;
  y: number;
}
export type PointLike = Coordinates | Pair;
export type BoundsLike = Bounds | readonly PointLike[];

/**
 * The whole numbers of a text from the core. Signs and decimal points only separate, like every other character:
 * "-5" reads as 5 and "1.5" as 1 and 5. None is larger than the core can mean.
 */
export function readWholeNumbers(text: string): number[] {
  return text.match(/\d+/g)?.map((digits) => limitNumber(Number(digits))) ?? [];
}

/** A mistake of a caller shows in the browser's console even while our own logging is off. */
function logMisuse(message: string): void {
  // oxlint-disable-next-line no-console
  console.error(message);
}

/**
 * A point, or a size. Operations that start with an underscore change the point and return it, for code that
 * runs on every frame; their twins return a new one. Page scripts use the classes of this file, too:
 * `src/start/published.ts` has all that stays for them.
 */
export class Point {
  x: number;
  y: number;

  constructor(x: number, y: number, round = false) {
    this.x = round ? Math.round(x) : x;
    this.y = round ? Math.round(y) : y;
  }

  static parse(text: string): Point | undefined {
    if (typeof text !== 'string') {
      logMisuse('invalid point string');
      return undefined;
    }
    const [x, y] = readWholeNumbers(text);
    if (x === undefined || y === undefined) {
      logMisuse('incomplete point');
      return undefined;
    }
    return new Point(x, y);
  }

  /** Hands a `Point` back as it is, not as a copy: changing the result then changes the argument. */
  static toPoint(point: PointLike): Point;
  static toPoint(x: number, y: number, round?: boolean): Point;
  static toPoint(point: PointLike | null | undefined): Point | undefined;
  static toPoint(x: number | PointLike | null | undefined, y = NaN, round?: boolean): Point | undefined {
    if (x instanceof Point) return x;
    if (x === undefined || x === null) return undefined;
    if (typeof x === 'number') return new Point(x, y, round);
    return 'x' in x ? new Point(x.x, x.y) : new Point(x[0], x[1]);
  }

  static formatNum(value: number): number {
    return Math.round(value * 100000) / 100000;
  }

  clone(): Point {
    return new Point(this.x, this.y);
  }

  add(point: PointLike): Point {
    return this.clone()._add(Point.toPoint(point));
  }

  _add(point: Coordinates): this {
    this.x += point.x;
    this.y += point.y;
    return this;
  }

  subtract(point: PointLike): Point {
    return this.clone()._subtract(Point.toPoint(point));
  }

  _subtract(point: Coordinates): this {
    this.x -= point.x;
    this.y -= point.y;
    return this;
  }

  multiplyBy(factor: number): Point {
    return this.clone()._multiplyBy(factor);
  }

  _multiplyBy(factor: number): this {
    this.x *= factor;
    this.y *= factor;
    return this;
  }

  divideBy(divisor: number): Point {
    return this.clone()._divideBy(divisor);
  }

  _divideBy(divisor: number): this {
    this.x /= divisor;
    this.y /= divisor;
    return this;
  }

  round(): Point {
    return this.clone()._round();
  }

  _round(): this {
    this.x = Math.round(this.x);
    this.y = Math.round(this.y);
    return this;
  }

  floor(): Point {
    return this.clone()._floor();
  }

  _floor(): this {
    this.x = Math.floor(this.x);
    this.y = Math.floor(this.y);
    return this;
  }

  ceil(): Point {
    return this.clone()._ceil();
  }

  _ceil(): this {
    this.x = Math.ceil(this.x);
    this.y = Math.ceil(this.y);
    return this;
  }

  distanceTo(point: PointLike): number {
    const { x, y } = Point.toPoint(point);
    return Math.sqrt((x - this.x) ** 2 + (y - this.y) ** 2);
  }

  /** Equal up to the error of one calculation, so that 0.1 + 0.2 equals 0.3. */
  equals(point: PointLike): boolean {
    const { x, y } = Point.toPoint(point);
    return Math.abs(x - this.x) < Number.EPSILON && Math.abs(y - this.y) < Number.EPSILON;
  }

  /** Whether this size has room for the other one. */
  contains(size: PointLike): boolean {
    const { x, y } = Point.toPoint(size);
    return Math.abs(x) <= Math.abs(this.x) && Math.abs(y) <= Math.abs(this.y);
  }

  /** Tells whether the value was a new one. */
  setX(x: number): boolean {
    if (x === this.x) return false;
    this.x = x;
    return true;
  }

  setY(y: number): boolean {
    if (y === this.y) return false;
    this.y = y;
    return true;
  }

  assign(point: Coordinates): boolean {
    const isNewX = this.setX(point.x);
    const isNewY = this.setY(point.y);
    return isNewX || isNewY;
  }

  toString(): string {
    return `Point(${Point.formatNum(this.x)}, ${Point.formatNum(this.y)})`;
  }
}

/**
 * A rectangle between two corner points, all sides included. The y axis grows downwards. `extend` and `round`
 * change the bounds although their names have no underscore.
 */
export class Bounds {
  /** Top left. Both corners are missing while the bounds is empty: ask `isValid` first where it may be. */
  min!: Point;
  max!: Point;

  constructor(points?: readonly PointLike[]);
  constructor(a: PointLike, b: PointLike);
  constructor(a?: PointLike | readonly PointLike[], b?: PointLike) {
    const points = b ? [a, b] : Array.isArray(a) ? a : [];
    for (const point of points as PointLike[]) this.extend(point);
  }

  private static between(min: Point, max: Point): Bounds {
    const bounds = new Bounds();
    bounds.min = min;
    bounds.max = max;
    return bounds;
  }

  static parse(text: string): Bounds | undefined {
    const all = Bounds.parseArray(text);
    if (all?.length === 0) logMisuse('incomplete rectangle');
    return all?.[0];
  }

  static parseArray(text: string): Bounds[] | undefined {
    if (typeof text !== 'string') {
      logMisuse('invalid input type, expected string');
      return undefined;
    }
    return readRectangles(text).map(([x, y, width, height]) =>
      Bounds.between(new Point(x, y), new Point(x + width, y + height)),
    );
  }

  /** Hands a `Bounds` back as it is, not as a copy. */
  static toBounds(bounds: BoundsLike): Bounds;
  static toBounds(a: PointLike, b: PointLike): Bounds;
  static toBounds(bounds: BoundsLike | null | undefined): Bounds | undefined;
  static toBounds(a: BoundsLike | PointLike | null | undefined, b?: PointLike): Bounds | undefined {
    if (a === undefined || a === null) return undefined;
    if (a instanceof Bounds) return a;
    return b ? new Bounds(a as PointLike, b) : new Bounds(a as readonly PointLike[]);
  }

  extend(pointLike: PointLike): this {
    const point = Point.toPoint(pointLike);
    if (this.isValid()) {
      this.min.x = Math.min(this.min.x, point.x);
      this.min.y = Math.min(this.min.y, point.y);
      this.max.x = Math.max(this.max.x, point.x);
      this.max.y = Math.max(this.max.y, point.y);
    } else {
      this.min = point.clone();
      this.max = point.clone();
    }
    return this;
  }

  clone(): Bounds {
    return this.isValid() ? Bounds.between(this.min.clone(), this.max.clone()) : new Bounds();
  }

  getCenter(round = false): Point {
    return new Point((this.min.x + this.max.x) / 2, (this.min.y + this.max.y) / 2, round);
  }

  round(): void {
    this.min._round();
    this.max._round();
  }

  getTopLeft(): Point {
    return this.min.clone();
  }

  getTopRight(): Point {
    return new Point(this.max.x, this.min.y);
  }

  getBottomLeft(): Point {
    return new Point(this.min.x, this.max.y);
  }

  getBottomRight(): Point {
    return this.max.clone();
  }

  getSize(): Point {
    return this.max.subtract(this.min);
  }

  contains(other: Point | Pair | BoundsLike): boolean {
    let min: Point;
    let max: Point;
    if (other instanceof Point || isPair(other)) min = max = Point.toPoint(other);
    else ({ min, max } = Bounds.toBounds(other));
    return min.x >= this.min.x && max.x <= this.max.x && min.y >= this.min.y && max.y <= this.max.y;
  }

  /** Rectangles that only touch intersect too. */
  intersects(other: BoundsLike): boolean {
    const { min, max } = Bounds.toBounds(other);
    return max.x >= this.min.x && min.x <= this.max.x && max.y >= this.min.y && min.y <= this.max.y;
  }

  intersectsAny(others: readonly Bounds[]): boolean {
    return others.some((other) => other.intersects(this));
  }

  add(offset: Coordinates): Bounds {
    return this.clone()._add(offset);
  }

  _add(offset: Coordinates): this {
    this.min._add(offset);
    this.max._add(offset);
    return this;
  }

  getPointArray(): [bottomLeft: Point, bottomRight: Point, topLeft: Point, topRight: Point] {
    return [this.getBottomLeft(), this.getBottomRight(), this.getTopLeft(), this.getTopRight()];
  }

  isValid(): boolean {
    return Boolean(this.min && this.max);
  }

  clampX(x: number): number {
    return Math.max(this.min.x, Math.min(this.max.x, x));
  }

  clampY(y: number): number {
    return Math.max(this.min.y, Math.min(this.max.y, y));
  }

  clamp(other: Point): Point;
  clamp(other: Bounds): Bounds;
  clamp(other: Point | Bounds): Point | Bounds | undefined {
    if (other instanceof Point) return new Point(this.clampX(other.x), this.clampY(other.y));
    if (other instanceof Bounds) return Bounds.between(this.clamp(other.min), this.clamp(other.max));
    logMisuse('invalid argument type');
    return undefined;
  }

  equals(other: Bounds): boolean {
    return this.min.equals(other.min) && this.max.equals(other.max);
  }

  toRectangle(): Rectangle {
    return [this.min.x, this.min.y, this.max.x - this.min.x, this.max.y - this.min.y];
  }

  /** The form in which the core writes and reads rectangles. */
  toCoreString(): string {
    return this.toRectangle().join(', ');
  }

  toString(): string {
    return `[${this.min}, ${this.max}]`;
  }
}

function isPair(value: unknown): value is Pair {
  return Array.isArray(value) && typeof value[0] === 'number';
}

/** Every whole group of four numbers in a text from the core. */
export function readRectangles(text: string): Rectangle[] {
  const numbers = readWholeNumbers(text);
  const rectangles: Rectangle[] = [];
  for (let i = 0; i + 4 <= numbers.length; i += 4) rectangles.push(numbers.slice(i, i + 4) as Rectangle);
  return rectangles;
}

/** Maps (x, y) to scale * (a * x + b, c * y + d), and back. */
export class Transformation {
  constructor(
    readonly a: number,
    readonly b: number,
    readonly c: number,
    readonly d: number,
  ) {}

  transform(point: Point, scale?: number): Point {
    return this._transform(point.clone(), scale);
  }

  /** A missing scale and a scale of 0 count as 1, here and on the way back. */
  _transform(point: Point, scale?: number): Point {
    const factor = scale || 1;
    point.x = factor * (this.a * point.x + this.b);
    point.y = factor * (this.c * point.y + this.d);
    return point;
  }

  untransform(point: Coordinates, scale?: number): Point {
    const factor = scale || 1;
    return new Point((point.x / factor - this.b) / this.a, (point.y / factor - this.d) / this.c);
  }
}

/** The map's flat coordinate system: positions are document pixels at zoom level 0, with y turned upwards. */
export const Simple = {
  projection: {
    project: ({ lat, lng }: LatLng) => new Point(lng, lat),
    unproject: ({ x, y }: Coordinates): LatLng => ({ lat: y, lng: x }),
  },
  transformation: new Transformation(1, 0, -1, 0),
  /** Also takes the difference of two levels, which gives the factor between them. */
  scale: (zoom: number): number => 1.2 ** zoom,
  distance: (a: LatLng, b: LatLng): number => Math.sqrt((b.lng - a.lng) ** 2 + (b.lat - a.lat) ** 2),
  /** There are no world bounds, and no axis wraps. */
  infinite: true,
};

/** The document pixel of a map position at a zoom level. */
export function latLngToPoint(position: LatLng, zoom: number): Point {
  return Simple.transformation._transform(Simple.projection.project(position), Simple.scale(zoom));
}

export function pointToLatLng(point: Coordinates, zoom: number): LatLng {
  return Simple.projection.unproject(Simple.transformation.untransform(point, Simple.scale(zoom)));
}

/** What two rectangles share. Those that only touch share nothing. */
export function intersectionOf([x1, y1, w1, h1]: Rectangle, [x2, y2, w2, h2]: Rectangle): Rectangle | null {
  const x = Math.max(x1, x2);
  const y = Math.max(y1, y2);
  const width = Math.min(x1 + w1, x2 + w2) - x;
  const height = Math.min(y1 + h1, y2 + h2) - y;
  return width > 0 && height > 0 ? [x, y, width, height] : null;
}
