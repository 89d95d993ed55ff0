import { createCanvas } from '@napi-rs/canvas';

/** A red one, as a file to insert. */
export function paintPicture(): Buffer {
  const canvas = createCanvas(300, 200);
  const context = canvas.getContext('2d');
  context.fillStyle = '#c0392b';
  context.fillRect(0, 0, 300, 200);
  return canvas.toBuffer('image/png');
}
