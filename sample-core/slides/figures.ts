/*
 * Renders an icon in a given fill from SVG once, keeps that square bitmap in a map for the life of
 * the module, and on later calls only draws the kept bitmap, stretched into the shape's rectangle.
 */
import { type Canvas, createCanvas, Image, type SKRSContext2D } from '@napi-rs/canvas';
import { shapes } from '../../scripts/icons/shapes';
import { getOrCreate } from '../shared/get-or-create';
import type { Shape } from './presentation';

const pixels = 600;
const images = new Map<string, Canvas>();

/** What one picks by an icon looks like the icon. */
export function drawFigure(context: SKRSContext2D, shape: Shape, fill: string): void {
  const { figure = '', x, y, width, height } = shape;
  // Asks for own keys only, so a figure called "toString" is not taken for an icon. An unknown
  // name draws nothing.
  if (!Object.hasOwn(shapes, figure)) return;
  const image = getOrCreate(images, `${figure} ${fill}`, () => {
    const looks = `fill="${fill}" stroke="#000" stroke-opacity="0.3" stroke-width="0.25"`;
    // Most icons leave two of their 24 units free around them.
    const place = `width="${pixels}" height="${pixels}" viewBox="1.5 1.5 21 21"`;
    const drawn = new Image();
    drawn.src = Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" ${place} ${looks}>${shapes[figure]}</svg>`,
    );
    const canvas = createCanvas(pixels, pixels);
    canvas.getContext('2d').drawImage(drawn, 0, 0);
    return canvas;
  });
  context.drawImage(image, x, y, width, height);
}
