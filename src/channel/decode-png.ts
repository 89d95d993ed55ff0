/**
 * Decodes on the thread that calls it: `pictureDecoder` is what the page wants. Whoever has no more use for the bytes
 * hands over their buffer in `transfer`, which frees it at once; there must be nothing else in it.
 */
export async function decodePng(
  png: Uint8Array<ArrayBuffer>,
  options: ImageBitmapOptions = {},
  transfer: ArrayBuffer[] = [],
): Promise<ImageBitmap> {
  const type = 'image/png';
  if (!globalThis.ImageDecoder) return createImageBitmap(new Blob([png], { type }), options);
  // Takes half the time, since it doesn't tell the browser's other processes of each picture.
  const decoder = new ImageDecoder({ data: png, type, transfer });
  try {
    const { image } = await decoder.decode();
    const bitmap = await createImageBitmap(image, options);
    image.close();
    return bitmap;
  } finally {
    decoder.close();
  }
}
