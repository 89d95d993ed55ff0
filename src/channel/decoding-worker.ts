import { decodePng } from './decode-png';
import type { DecodingAnswer, DecodingBatch, DecodingRequest } from './picture-decoder';

addEventListener('message', async ({ data }: MessageEvent<DecodingBatch<DecodingRequest>>) => {
  const contents = await Promise.all(data.contents.map(answer));
  const bitmaps = contents.flatMap((found) => ('bitmap' in found ? [found.bitmap] : []));
  postMessage({ id: data.id, contents } satisfies DecodingBatch<DecodingAnswer>, { transfer: bitmaps });
});

// The page sends nothing to a second worker before it is there.
postMessage({ id: 0, contents: [] } satisfies DecodingBatch<DecodingAnswer>);

// The first date that a page writes takes it ten milliseconds and more, unless another of its threads has done so.
new Intl.DateTimeFormat(undefined, { weekday: 'short', month: 'short' }).format();

async function answer({ png, options, isUrgent }: DecodingRequest): Promise<DecodingAnswer> {
  try {
    const bitmap = await decodePng(png, options, { transfer: [png.buffer], isUrgent });
    // On its way to the page, a bitmap loses whatever else it has.
    return { bitmap, coverage: bitmap.coverage };
  } catch (error) {
    return { error };
  }
}
