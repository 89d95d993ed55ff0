import { Point, type PointLike } from '../../base/geometry';

/** The six numbers of SVG's `matrix(a b c d e f)`. */
export type MatrixValues = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

/**
 * An affine transformation. What composes it (`_add`, `translate`, `scale`, `rotate`) reads the numbers as SVG does,
 * while `transform` takes b and c the other way round. So `flip` a rotation before it moves points, and flip a copy
 * back for an SVG node. To movements and scales it makes no difference.
 *
 * Everything but `clone` and `transform` changes the matrix itself, so that calls chain.
 */
export class Matrix {
  _matrix: MatrixValues;

  constructor(...values: MatrixValues) {
    this._matrix = values;
  }

  clone(): Matrix {
    return new Matrix(...this._matrix);
  }

  transform(point: PointLike): Point {
    return this._transform(Point.toPoint(point).clone());
  }

  /** Changes the point itself. */
  _transform(point: Point): Point {
    const [a, b, c, d, e, f] = this._matrix;
    const { x, y } = point;
    point.x = a * x + b * y + e;
    point.y = c * x + d * y + f;
    return point;
  }

  /** Without an argument, tells how far the matrix moves. A number counts for both axes. */
  translate(): Point;
  translate(way: number | PointLike): this;
  translate(way?: number | PointLike): Point | this {
    const [, , , , e, f] = this._matrix;
    if (way === undefined) return new Point(e, f);
    const { x, y } = toPair(way);
    return this._add(1, 0, 0, 1, x, y);
  }

  /** Without an argument, tells the factors of both axes. */
  scale(): Point;
  scale(factor: number | PointLike, origin?: PointLike): this;
  scale(factor?: number | PointLike, origin: PointLike = [0, 0]): Point | this {
    const [a, , , d] = this._matrix;
    if (factor === undefined) return new Point(a, d);
    const { x, y } = toPair(factor);
    return this.addAround(origin, x, 0, 0, y);
  }

  /** Clockwise on the screen, where y grows downwards. */
  rotate(radians: number, origin: PointLike = [0, 0]): this {
    const cos = Math.cos(radians);
    const sin = Math.sin(radians);
    return this.addAround(origin, cos, sin, -sin, cos);
  }

  flip(): this {
    const [a, b, c, d, e, f] = this._matrix;
    this._matrix = [a, -b, -c, d, e, f];
    return this;
  }

  /** The other transformation comes first, then what this one did before. */
  _add(other: Matrix): this;
  _add(...values: MatrixValues): this;
  _add(...values: MatrixValues | [Matrix]): this {
    const [a, b, c, d, e, f] = this._matrix;
    const [a2, b2, c2, d2, e2, f2] =
      values[0] instanceof Matrix ? values[0]._matrix : (values as MatrixValues);
    this._matrix = [
      a * a2 + c * b2,
      b * a2 + d * b2,
      a * c2 + c * d2,
      b * c2 + d * d2,
      a * e2 + c * f2 + e,
      b * e2 + d * f2 + f,
    ];
    return this;
  }

  private addAround(origin: PointLike, a: number, b: number, c: number, d: number): this {
    const { x, y } = Point.toPoint(origin);
    return this._add(a, b, c, d, x, y)._add(1, 0, 0, 1, -x, -y);
  }
}

function toPair(value: number | PointLike): Point {
  return typeof value === 'number' ? new Point(value, value) : Point.toPoint(value);
}
