/*
 * Draws the button in the lower right corner of a cell's rectangle, white on blue while filtering
 * and dark on white otherwise, in canvas pixels.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Rectangle } from '../shared/rectangle';
import { filterButtonSize } from './filtering';

/** At the end of a heading: an arrow, or a funnel where something is left out. */
export function paintFilterButton(
  context: SKRSContext2D,
  { x, y, width, height }: Rectangle,
  isFiltering: boolean,
  twipsPerPixel: number,
): void {
  // A cell of 64 by 17 pixels, at 15 twips to a pixel, gives min(64, 17, 18) - 1 = 16. In very low
  // or narrow cells the result falls below 6 and nothing is painted.
  const size = filterButtonSize(width, height, twipsPerPixel) - 1;
  if (size < 6) return;
  const left = x + width - size - 1;
  const top = y + height - size - 1;
  context.fillStyle = isFiltering ? '#1a5fb4' : '#ffffff';
  context.strokeStyle = isFiltering ? '#1a5fb4' : '#a6adb7';
  context.lineWidth = 1;
  context.beginPath();
  context.roundRect(left + 1.5, top + 1.5, size - 3, size - 3, 2);
  context.fill();
  context.stroke();
  const middle = left + size / 2;
  const reach = size / 5;
  context.fillStyle = isFiltering ? '#ffffff' : '#3b424b';
  context.beginPath();
  context.moveTo(middle - reach, top + size / 2 - reach / 2);
  context.lineTo(middle + reach, top + size / 2 - reach / 2);
  context.lineTo(middle, top + size / 2 + reach * (isFiltering ? 1.3 : 0.7));
  context.fill();
}
