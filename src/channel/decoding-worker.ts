import { decodePng } from './decode-png';
import type { DecodingAnswer, DecodingRequest } from './picture-decoder';

addEventListener('message', async ({ data: { id, png, options } }: MessageEvent<DecodingRequest>) => {
  try {
    const bitmap = await decodePng(png, options, [png.buffer]);
    postMessage({ id, bitmap } satisfies DecodingAnswer, { transfer: [bitmap] });
  } catch (error) {
    postMessage({ id, error } satisfies DecodingAnswer);
  }
});
