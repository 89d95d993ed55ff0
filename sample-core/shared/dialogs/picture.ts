import { createCanvas, type SKRSContext2D, SvgExportFlag } from '@napi-rs/canvas';

/** The address of a picture that is sharp on every screen. Its letters are drawn as shapes. */
export function drawPicture(width: number, height: number, draw: (context: SKRSContext2D) => void): string {
  const canvas = createCanvas(width, height, SvgExportFlag.ConvertTextToPaths);
  draw(canvas.getContext('2d'));
  return `data:image/svg+xml;base64,${canvas.getContent().toString('base64')}`;
}
