import { isLine, pointsOf, withPoints } from './outline';
import { middleOf, type Point, turn } from '../shared/placement';
import type { Fraction, Shape, Slide } from './presentation';
import type { Editor } from './presentation-document';

/** Files hold whole twips, and shares of a length that are rounded. */
const tolerance = 5;

/** The middles of the sides. */
const middles: Fraction[] = [
  [0.5, 0],
  [0, 0.5],
  [1, 0.5],
  [0.5, 1],
];
const middlesOfTriangle: Fraction[] = [
  [0.5, 0],
  [0.25, 0.5],
  [0.75, 0.5],
  [0.5, 1],
];

/** What a line can be tied to: some points of all other shapes, each with its number from 1. */
export function gluePointsFor(shape: Shape, { shapes }: Slide): object | undefined {
  if (!isLine(shape)) return undefined;
  const glueShapes = shapes.flatMap((other, index) =>
    canBeTiedTo(other)
      ? [{ ordnum: index + 1, gluepoints: gluePointsOf(other).map((point) => ({ point })) }]
      : [],
  );
  return { shapes: glueShapes };
}

export function canBeTiedTo(shape: Shape): boolean {
  const { kind, fill, width, height } = shape;
  const isLargeEnough = Math.min(width, height) > 300;
  return (
    Boolean(fill ?? shape.picture) &&
    isLargeEnough &&
    !isLine(shape) &&
    kind !== 'slice' &&
    kind !== 'polygon'
  );
}

function gluePointsOf(shape: Shape): Point[] {
  const { x, y, width, height, angle, kind } = shape;
  return (kind === 'triangle' ? middlesOfTriangle : middles).map(([across, down]) => {
    const point = turn({ x: x + across * width, y: y + down * height }, middleOf(shape), angle);
    return { x: Math.round(point.x), y: Math.round(point.y) };
  });
}

export function nearestGluePoint(shape: Shape, to: Point): Point {
  const distanceTo = (point: Point): number => distance(point, to);
  return gluePointsOf(shape).reduce((best, point) => (distanceTo(point) < distanceTo(best) ? point : best));
}

/** Lines that end at a side of a shape stay there, wherever the shape goes. Nothing else ties the two. */
export function takeLinesAlong(editor: Editor, part: number, before: Shape, after: Shape): void {
  if (!canBeTiedTo(before)) return;
  const [old, now] = [gluePointsOf(before), gluePointsOf(after)];
  if (old.every((point, side) => distance(point, now[side]!) === 0)) return;
  for (const [index, line] of editor.slides[part]!.shapes.entries()) {
    if (!isLine(line)) continue;
    const points = pointsOf(line).map((point) => turn(point, middleOf(line), line.angle));
    const followed = points.map((point) => {
      const side = old.findIndex((gluePoint) => distance(gluePoint, point) <= tolerance);
      return now[side] ?? point;
    });
    if (followed.some((point, end) => point !== points[end]))
      editor.changeShape({ part, index }, withPoints(line, followed));
  }
}

function distance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
