/*
 * Gets a message's picture from `earlyPictures`, looked up by the message's whole buffer, or else
 * from the decoder, and marks it confirmed only in the first case.
 */
import type { DecodedImage, IncomingMessage } from './incoming-message';
import { pictureDecoder } from './picture-decoder';

/** Takes tiles that the page's start has decoded already. */
export async function decodePicture(
  { imgBytes, imgIndex }: IncomingMessage,
  isUrgent = false,
): Promise<DecodedImage> {
  const png = imgBytes!.subarray(imgIndex);
  const early = globalThis.earlyPictures?.get(imgBytes!.buffer);
  const bitmap = await (early ?? pictureDecoder.decode(png, {}, isUrgent));
  return Object.assign(bitmap, { png, isConfirmed: early !== undefined });
}
