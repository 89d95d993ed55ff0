/*
 * Runs pictures of two pixels through a `PictureDecoder` with the real worker, with one that fails
 * at once, and without `ImageDecoder`. Real canvases paint the PNG and read the bitmap back, so
 * the pixels themselves are compared.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { PictureDecoder } from './picture-decoder';

afterEach(() => vi.unstubAllGlobals());

/** Half of it is transparent, as the room between two pages is. */
async function paintPng(opaquePixels = 1): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(2, 1);
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'rgb(200, 100, 50)';
  context.fillRect(0, 0, opaquePixels, 1);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

function readPixels(bitmap: ImageBitmap): number[] {
  const context = new OffscreenCanvas(2, 1).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  return [...context.getImageData(0, 0, 2, 1).data];
}

/** As where the server's rules for the page allow no workers. */
class ForbiddenWorker extends EventTarget {
  /**
   * The error comes a task later, since the decoder adds its listener only after the constructor
   * has returned.
   */
  constructor() {
    super();
    setTimeout(() => this.dispatchEvent(new Event('error')));
  }
  /**
   * Silence keeps the batch under way until the error hands it to `decodePng`.
   */
  postMessage(): void {}
}

test.each([
  ['in a worker', {}],
  ['where workers are forbidden', { Worker: ForbiddenWorker }],
  ['in a browser without a decoder for it', { Worker: ForbiddenWorker, ImageDecoder: undefined }],
])('decodes a picture as it is %s', async (_where, globals: Record<string, unknown>) => {
  for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value);
  const decoder = new PictureDecoder();
  const png = await paintPng();
  // This shares a batch with the next picture, and its failure must not spoil that one. The
  // expectation is attached before anything is awaited, so the rejection never counts as
  // unhandled.
  const broken = expect(decoder.decode({ png: new Uint8Array([1, 2, 3]) })).rejects.toThrow();
  expect(readPixels(await decoder.decode({ png }))).toEqual([200, 100, 50, 255, 0, 0, 0, 0]);
  expect((await decoder.decode({ png, options: { resizeWidth: 1, resizeHeight: 1 } })).width).toBe(1);
  await broken;
});

test.each([
  [0, 'none'],
  [1, 'part'],
  [2, 'all'],
])('knows how much %i opaque pixels of two hide', async (opaquePixels, coverage) => {
  expect((await new PictureDecoder().decode({ png: await paintPng(opaquePixels) })).coverage).toBe(coverage);
});
