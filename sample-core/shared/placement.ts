import type { Rectangle } from './rectangle';

export interface Point {
  x: number;
  y: number;
}

/** Where a shape is: a rectangle, turned about its middle. */
export interface Placement extends Rectangle {
  /** In degrees, counter-clockwise. */
  angle?: number;
}

/** A shape that is smaller could not be taken hold of any more. */
const smallestSide = 150;

/** By the core's numbers of the handles: on which side of the middle each stands. */
const handleSides: Record<number, [x: -1 | 0 | 1, y: -1 | 0 | 1]> = {
  1: [-1, -1],
  2: [0, -1],
  3: [1, -1],
  4: [-1, 0],
  5: [1, 0],
  6: [-1, 1],
  7: [0, 1],
  8: [1, 1],
};

export function middleOf({ x, y, width, height }: Rectangle): Point {
  return { x: x + width / 2, y: y + height / 2 };
}

export function turn(point: Point, middle: Point, degrees = 0): Point {
  const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
  const x = point.x - middle.x;
  const y = point.y - middle.y;
  // On a screen, y grows downwards.
  return { x: middle.x + x * cos + y * sin, y: middle.y + y * cos - x * sin };
}

/** The upright rectangle around a placement, or around a piece of what is turned with it. */
export function boundsOf(placement: Placement, piece: Rectangle = placement): Rectangle {
  const { x, y, width, height } = piece;
  const corners = [
    { x, y },
    { x: x + width, y },
    { x, y: y + height },
    { x: x + width, y: y + height },
  ].map((corner) => turn(corner, middleOf(placement), placement.angle));
  const xs = corners.map((corner) => corner.x);
  const ys = corners.map((corner) => corner.y);
  const left = Math.round(Math.min(...xs));
  const top = Math.round(Math.min(...ys));
  return {
    x: left,
    y: top,
    width: Math.round(Math.max(...xs)) - left,
    height: Math.round(Math.max(...ys)) - top,
  };
}

export function contains(placement: Placement, point: Point): boolean {
  const { x, y } = turn(point, middleOf(placement), -(placement.angle ?? 0));
  return (
    x >= placement.x &&
    x <= placement.x + placement.width &&
    y >= placement.y &&
    y <= placement.y + placement.height
  );
}

export function handlesOf(placement: Placement): { id: number; point: Point }[] {
  const middle = middleOf(placement);
  return Object.entries(handleSides).map(([id, [sideX, sideY]]) => {
    const upright = {
      x: middle.x + (sideX * placement.width) / 2,
      y: middle.y + (sideY * placement.height) / 2,
    };
    const { x, y } = turn(upright, middle, placement.angle);
    return { id: Number(id), point: { x: Math.round(x), y: Math.round(y) } };
  });
}

/** The handles around a rectangle, as pages need them to draw it. */
export function describeAround(placement: Placement): object {
  const handles = handlesOf(placement).map((handle) => [handle.id, [{ ...handle, kind: handle.id }]]);
  return { kinds: { rectangle: Object.fromEntries(handles) as object, poly: '', custom: '', anchor: '' } };
}

/** Pictures keep their proportions when one drags a corner. */
export function resizePicture(placement: Placement, handle: number, to: Point): Placement {
  const [sideX = 0, sideY = 0] = handleSides[handle] ?? [];
  if (!sideX || !sideY) return dragHandle(placement, handle, to);
  const { width, height, angle } = placement;
  const dragged = dragHandle(placement, handle, to);
  const scale = Math.max(dragged.width / width, dragged.height / height);
  const middle = middleOf(placement);
  const opposite = { x: middle.x - (sideX * width) / 2, y: middle.y - (sideY * height) / 2 };
  const corner = { x: opposite.x + sideX * width * scale, y: opposite.y + sideY * height * scale };
  return dragHandle(placement, handle, turn(corner, middle, angle));
}

/** Where a shape is once one of its handles is at another place, while the opposite one stays. */
export function dragHandle(placement: Placement, handle: number, to: Point): Placement {
  const sides = handleSides[handle];
  if (!sides) return placement;
  const [sideX, sideY] = sides;
  const { width, height, angle = 0 } = placement;
  const middle = middleOf(placement);
  const opposite = turn(
    { x: middle.x - (sideX * width) / 2, y: middle.y - (sideY * height) / 2 },
    middle,
    angle,
  );
  // The way between the two, as it would be if the shape stood upright.
  const upright = turn(to, opposite, -angle);
  const wayX = stretch(upright.x - opposite.x, sideX);
  const wayY = stretch(upright.y - opposite.y, sideY);
  const newMiddle = turn({ x: opposite.x + wayX / 2, y: opposite.y + wayY / 2 }, opposite, angle);
  return placeAround(newMiddle, {
    ...placement,
    width: sideX ? Math.abs(wayX) : width,
    height: sideY ? Math.abs(wayY) : height,
  });
}

/** A handle may be dragged past the opposite one. Those in the middle of a side move in one direction only. */
function stretch(way: number, side: number): number {
  return side === 0 ? 0 : Math.sign(way || side) * Math.max(smallestSide, Math.abs(way));
}

/** Makes a shape higher or lower at its lower side. */
export function withHeight<Placed extends Placement>(placement: Placed, height: number): Placed {
  const middle = middleOf(placement);
  const below = { x: middle.x, y: middle.y + (height - placement.height) / 2 };
  return { ...placement, ...placeAround(turn(below, middle, placement.angle), { ...placement, height }) };
}

/** Turns a shape by some more degrees about a point, which need not be its middle. */
export function turnAbout(placement: Placement, point: Point, degrees: number): Placement {
  const angle = ((((placement.angle ?? 0) + degrees) % 360) + 360) % 360;
  return placeAround(turn(middleOf(placement), point, degrees), {
    ...placement,
    angle: Math.round(angle * 100) / 100,
  });
}

/** Files hold whole twips. */
function placeAround(middle: Point, placement: Placement): Placement {
  const width = Math.round(placement.width);
  const height = Math.round(placement.height);
  return {
    ...placement,
    x: Math.round(middle.x - width / 2),
    y: Math.round(middle.y - height / 2),
    width,
    height,
  };
}
