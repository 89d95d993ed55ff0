import { hull, type Rectangle } from '../shared/rectangle';
import { boundsOf, contains, middleOf, type Point, turn } from '../shared/placement';
import type { Fraction, Shape } from './presentation';

/** How far a click may miss a line. */
const reach = 90;
/** How far a slice of a pie can be pulled out, as a part of its radius. */
const slideWay = 0.5;
const stepsPerTurn = 180;

export function isLine({ kind }: Shape): boolean {
  return kind === 'line' || kind === 'connector';
}

export function thicknessOf({ thickness = 30 }: Shape): number {
  return thickness;
}

/** Where the ends and corners of a shape are, on the slide while the shape stands upright. */
export function pointsOf(shape: Shape): Point[] {
  const diagonal: Fraction[] = [
    [0, 0],
    [1, 1],
  ];
  return (shape.points ?? diagonal).map((fraction) => atFraction(shape, fraction));
}

/** The same shape with its points elsewhere. It stands upright then. */
export function withPoints(shape: Shape, points: Point[]): Shape {
  // An upright line is one twip wide, since no shape is without a width.
  const { x, y, width, height } = boundsOfPoints(points);
  const placed = { ...shape, x, y, width: Math.max(1, width), height: Math.max(1, height) };
  if (shape.angle) placed.angle = 0;
  return { ...placed, points: points.map((point) => toFraction(placed, point)) };
}

export function tipOf(shape: Shape): Point {
  return atFraction(shape, shape.tip ?? [0.2, 1.5]);
}

export function withTip(shape: Shape, tip: Point): Shape {
  return { ...shape, tip: toFraction(shape, tip) };
}

/** A connector leaves its first end along its longer side and turns once, at the point in the middle. */
export function bendOf(shape: Shape): { point: Point; isHorizontal: boolean } {
  const [start, end] = pointsOf(shape) as [Point, Point];
  const isHorizontal = shape.width >= shape.height;
  const { bend = 0.5 } = shape;
  const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
  if (isHorizontal) middle.x = start.x + (end.x - start.x) * bend;
  else middle.y = start.y + (end.y - start.y) * bend;
  return { point: middle, isHorizontal };
}

export function withBend(shape: Shape, to: Point): Shape {
  const [start, end] = pointsOf(shape) as [Point, Point];
  const axis = bendOf(shape).isHorizontal ? 'x' : 'y';
  const way = end[axis] - start[axis];
  const bend = way ? (to[axis] - start[axis]) / way : 0.5;
  return { ...shape, bend: round(Math.min(1, Math.max(0, bend))) };
}

/** The corners that a shape is drawn by, on the slide while it stands upright; undefined for all other shapes. */
export function cornersOf(shape: Shape): Point[] | undefined {
  if (shape.kind === 'slice') return cornersOfSlice(shape);
  if (shape.kind === 'connector') {
    const [start, end] = pointsOf(shape) as [Point, Point];
    const { point, isHorizontal } = bendOf(shape);
    return isHorizontal
      ? [start, { x: point.x, y: start.y }, { x: point.x, y: end.y }, end]
      : [start, { x: start.x, y: point.y }, { x: end.x, y: point.y }, end];
  }
  return shape.kind === 'line' || shape.kind === 'polygon' ? pointsOf(shape) : undefined;
}

/** The way on which a slice leaves its pie. */
export function slideOf({ width, height, from = 0, to = 1 }: Shape): Point {
  const angle = Math.PI * (from + to);
  return {
    x: Math.round((Math.cos(angle) * slideWay * width) / 2),
    y: Math.round((Math.sin(angle) * slideWay * height) / 2),
  };
}

function cornersOfSlice(shape: Shape): Point[] {
  const { width, height, from = 0, to = 1, offset = 0 } = shape;
  const way = slideOf(shape);
  const middle = middleOf(shape);
  const tip = { x: middle.x + way.x * offset, y: middle.y + way.y * offset };
  const steps = Math.max(1, Math.ceil(Math.abs(to - from) * stepsPerTurn));
  const arc = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = 2 * Math.PI * (from + ((to - from) * step) / steps);
    return { x: tip.x + (Math.cos(angle) * width) / 2, y: tip.y + (Math.sin(angle) * height) / 2 };
  });
  return [tip, ...arc];
}

/** The upright rectangle around what one selects. A thin line gets some room, so that one can take hold of it. */
export function frameOf(shape: Shape): Rectangle {
  const corners = cornersOf(shape);
  if (!corners) return boundsOf(shape);
  const { x, y, width, height } = boundsOf(shape, boundsOfPoints(corners));
  const margin = isLine(shape) ? Math.max(reach, thicknessOf(shape) / 2) : 0;
  return { x: x - margin, y: y - margin, width: width + 2 * margin, height: height + 2 * margin };
}

export function moveFrame(shape: Shape, to: Point): Shape {
  const { x, y } = frameOf(shape);
  return { ...shape, x: Math.round(shape.x + to.x - x), y: Math.round(shape.y + to.y - y) };
}

/** Everything that is drawn for the shape besides its text, while it stands upright. */
export function drawnBounds(shape: Shape): Rectangle {
  const { x, y, width, height } = shape;
  if (shape.kind === 'bubble') return hull({ x, y, width, height }, { ...tipOf(shape), width: 0, height: 0 });
  return cornersOf(shape) ? frameOf({ ...shape, angle: 0 }) : { x, y, width, height };
}

export function isHit(shape: Shape, point: Point): boolean {
  const corners = cornersOf(shape);
  if (!corners) return contains(shape, point);
  const upright = turn(point, middleOf(shape), -(shape.angle ?? 0));
  const sides = corners.map((corner, index) => [corner, corners[(index + 1) % corners.length]!] as const);
  if (isLine(shape))
    return sides.slice(0, -1).some(([start, end]) => distanceToSide(upright, start, end) <= reach);
  const isCrossed = sides.filter(
    ([a, b]) =>
      a.y > upright.y !== b.y > upright.y &&
      upright.x < a.x + ((b.x - a.x) * (upright.y - a.y)) / (b.y - a.y),
  );
  // Whoever walks out of a shape crosses its outline an odd number of times.
  return isCrossed.length % 2 === 1;
}

function distanceToSide(point: Point, start: Point, end: Point): number {
  const way = { x: end.x - start.x, y: end.y - start.y };
  const length2 = way.x ** 2 + way.y ** 2 || 1;
  const along = ((point.x - start.x) * way.x + (point.y - start.y) * way.y) / length2;
  const share = Math.min(1, Math.max(0, along));
  return Math.hypot(point.x - start.x - way.x * share, point.y - start.y - way.y * share);
}

function boundsOfPoints(points: Point[]): Rectangle {
  return points.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y), width: 0, height: 0 })).reduce(hull);
}

function atFraction({ x, y, width, height }: Shape, [across, down]: Fraction): Point {
  return { x: x + across * width, y: y + down * height };
}

function toFraction({ x, y, width, height }: Shape, point: Point): Fraction {
  return [round((point.x - x) / width), round((point.y - y) / height)];
}

/** Files are for people to read, too. */
function round(fraction: number): number {
  return Math.round(fraction * 100_000) / 100_000;
}
