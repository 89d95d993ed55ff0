import { Path2D, type SKRSContext2D } from '@napi-rs/canvas';
import { shapes } from '../../scripts/icons/shapes';
import { getOrCreate } from '../shared/get-or-create';
import type { Rectangle } from '../shared/rectangle';
import type { Shape } from './presentation';

type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

interface Figure {
  path: Path2D;
  /** In the units of the drawing, which are not square any more once the figure fills its shape. */
  bounds: Rectangle;
}

const figures = new Map<string, Figure>();
const identity: Matrix = [1, 0, 0, 1, 0, 0];
/** These are pierced, while lines within others only structure them. */
const hollow = /_(ring|frame)$/;
/** These are lines more than areas. */
const lineFigures = /bracket|brace|line-callout|scroll|sun/;

export function isFigure(name: string): boolean {
  return name in shapes;
}

/** How wide a figure is for its height. */
export function proportionOf(name: string): number {
  const { width, height } = figureOf(name).bounds;
  return width / height;
}

/** What one picks by an icon looks like the icon. */
export function drawFigure(context: SKRSContext2D, shape: Shape, fill: string): void {
  const { figure = '' } = shape;
  if (!isFigure(figure)) return;
  const placed = placeIn(shape, figureOf(figure));
  context.fillStyle = fill;
  const hasLines = lineFigures.test(figure);
  if (!hasLines) context.fill(placed, hollow.test(figure) ? 'evenodd' : 'nonzero');
  context.strokeStyle = hasLines ? fill : '#00000055';
  context.lineWidth = hasLines ? 75 : 30;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.stroke(placed);
}

function placeIn({ x, y, width, height }: Rectangle, { path, bounds }: Figure): Path2D {
  const [a, d] = [width / bounds.width, height / bounds.height];
  const placed = new Path2D();
  placed.addPath(path, { a, b: 0, c: 0, d, e: x - bounds.x * a, f: y - bounds.y * d });
  return placed;
}

function figureOf(name: string): Figure {
  return getOrCreate(figures, name, () => {
    const path = readDrawing(shapes[name]!);
    const [left, top, right, bottom] = path.computeTightBounds();
    return { path, bounds: { x: left, y: top, width: right - left || 1, height: bottom - top || 1 } };
  });
}

/** One path of all that an icon consists of. */
function readDrawing(markup: string): Path2D {
  const whole = new Path2D();
  const groups: Matrix[] = [identity];
  for (const [, end, name = '', fields = ''] of markup.matchAll(/<(\/?)(\w+)([^>]*)>/g)) {
    if (end) {
      groups.pop();
      continue;
    }
    const field = (wanted: string): string => new RegExp(`\\b${wanted}="([^"]*)"`).exec(fields)?.[1] ?? '';
    const matrix = multiply(groups.at(-1)!, readTransform(field('transform')));
    if (name === 'g') groups.push(matrix);
    const [a, b, c, d, e, f] = matrix;
    const piece = readPiece(name, (wanted) => Number(field(wanted)), field('d'));
    whole.addPath(piece, { a, b, c, d, e, f });
  }
  return whole;
}

function readPiece(name: string, number: (field: string) => number, outline: string): Path2D {
  const piece = new Path2D(outline);
  if (name === 'circle') piece.arc(number('cx'), number('cy'), number('r'), 0, 2 * Math.PI);
  else if (name === 'rect')
    piece.roundRect(number('x'), number('y'), number('width'), number('height'), number('rx'));
  else if (name === 'line') {
    piece.moveTo(number('x1'), number('y1'));
    piece.lineTo(number('x2'), number('y2'));
  }
  return piece;
}

function readTransform(text: string): Matrix {
  const [, name = '', list = ''] = /(\w+)\(([^)]*)\)/.exec(text) ?? [];
  const numbers = list.split(/[\s,]+/).map(Number);
  const [first = 0, x = 0, y = 0] = numbers;
  if (name === 'matrix') return numbers as unknown as Matrix;
  if (name === 'translate') return [1, 0, 0, 1, first, x];
  if (name !== 'rotate') return identity;
  const [sin, cos] = [Math.sin((first * Math.PI) / 180), Math.cos((first * Math.PI) / 180)];
  return [cos, sin, -sin, cos, x - x * cos + y * sin, y - x * sin - y * cos];
}

function multiply([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix {
  return [a * g + c * h, b * g + d * h, a * i + c * j, b * i + d * j, a * k + c * l + e, b * k + d * l + f];
}
