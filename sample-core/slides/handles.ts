import { nearestGluePoint } from './connecting';
import { bendOf, frameOf, isLine, pointsOf, tipOf, withBend, withPoints, withTip } from './outline';
import { dragHandle, handlesOf, middleOf, type Point, resizePicture, turn } from '../shared/placement';
import type { Shape } from './presentation';

/** The core's numbers for kinds of handles. Those around a shape have 1 to 8. */
const Kind = { point: 9, anchor: 16, custom: 22 } as const;
/** The pointers over a point: it moves sideways, up and down, or anywhere. */
const Pointer = { vertical: 8, horizontal: 10, any: 38 } as const;

/** Those around a shape have the numbers 1 to 8 for themselves, too. */
const cornerHandle = 9;
const tipHandle = 10;
/** Its ends are 1 and 2. */
const bendHandle = 3;

const cornerHandleGap = 225;

interface Handle {
  id: number;
  kind: number;
  point: Point;
  pointer?: number;
}

/** What the page needs to draw the handles of a shape, by group and kind. */
export function describeHandles(shape: Shape): object {
  const isDrawnByPoints = isLine(shape) || shape.kind === 'polygon';
  // A slice can't be resized, but pages draw their outline of a shape by these.
  const around = isDrawnByPoints
    ? []
    : handlesOf(shape.kind === 'slice' ? frameOf(shape) : shape).map(({ id, point }) => ({
        id,
        kind: id,
        point,
      }));
  const turned = (point: Point): Point => {
    const { x, y } = turn(point, middleOf(shape), shape.angle);
    return { x: Math.round(x), y: Math.round(y) };
  };
  const { x, y } = shape;
  return {
    kinds: {
      rectangle: byKind(around),
      poly: byKind(isDrawnByPoints ? pointHandles(shape, turned) : []),
      custom: byKind(
        shape.corner
          ? [{ id: cornerHandle, kind: Kind.custom, point: turned({ x: x + cornerHandlePlace(shape), y }) }]
          : [],
      ),
      anchor: byKind(
        shape.kind === 'bubble' ? [{ id: tipHandle, kind: Kind.anchor, point: turned(tipOf(shape)) }] : [],
      ),
    },
  };
}

function pointHandles(shape: Shape, turned: (point: Point) => Point): Handle[] {
  const handles: Handle[] = pointsOf(shape).map((point, index) => ({
    id: index + 1,
    kind: Kind.point,
    point: turned(point),
    pointer: Pointer.any,
  }));
  if (shape.kind !== 'connector') return handles;
  const { point, isHorizontal } = bendOf(shape);
  const pointer = isHorizontal ? Pointer.horizontal : Pointer.vertical;
  return [...handles, { id: bendHandle, kind: Kind.point, point: turned(point), pointer }];
}

/** Where there are none, pages expect an empty text. */
function byKind(handles: Handle[]): object | '' {
  if (handles.length === 0) return '';
  const groups: Record<number, Handle[]> = {};
  for (const handle of handles) (groups[handle.kind] ??= []).push(handle);
  return groups;
}

export interface HandleMove {
  /** The core's number of the handle. */
  handle: number;
  to: Point;
  /** The shape that the end of a line was dropped on. */
  onto?: Shape;
}

/** The shape once one of its handles is at another place. */
export function moveHandle(shape: Shape, { handle, to, onto }: HandleMove): Shape {
  const upright = turn(to, middleOf(shape), -(shape.angle ?? 0));
  if (shape.kind === 'connector' && handle === bendHandle) return withBend(shape, upright);
  if (isLine(shape) || shape.kind === 'polygon') {
    const points = pointsOf(shape).map((point) => turn(point, middleOf(shape), shape.angle));
    if (!points[handle - 1]) return shape;
    return withPoints(
      shape,
      points.with(handle - 1, onto && isLine(shape) ? nearestGluePoint(onto, to) : to),
    );
  }
  if (handle === cornerHandle) return { ...shape, corner: limitCorner(shape, upright.x - shape.x) };
  if (handle === tipHandle) return withTip(shape, upright);
  return { ...shape, ...(shape.picture ? resizePicture : dragHandle)(shape, handle, to) };
}

/** It keeps away from the handle in the corner itself. */
function cornerHandlePlace(shape: Shape): number {
  return Math.max(cornerHandleGap, limitCorner(shape, shape.corner ?? 0));
}

/** Without a round corner there would be no handle to get it back. */
function limitCorner({ width, height }: Shape, corner: number): number {
  return Math.round(Math.max(1, Math.min(corner, width / 2, height / 2)));
}
