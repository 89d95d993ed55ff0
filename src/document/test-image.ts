/*
 * Makes 256 by 256 pictures of one colour for tests, encoding a colour once and decoding it anew
 * for every call.
 */
import type { DecodedImage } from '../channel/incoming-message';

const pngs = new Map<string, Promise<Blob>>();

/** The picture of a tile, in one colour. */
export async function createTestImage(color = 'red'): Promise<DecodedImage> {
  // The promise is stored unsettled, so overlapping calls share one painting.
  if (!pngs.has(color)) pngs.set(color, paint(color));
  const png = await pngs.get(color)!;
  return Object.assign(await createImageBitmap(png), { png });
}

function paint(color: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(256, 256);
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, 256, 256);
  return canvas.convertToBlob();
}
