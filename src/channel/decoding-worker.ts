import { decodePng } from './decode-png';
import type { DecodingAnswer, DecodingBatch, DecodingRequest } from './picture-decoder';

/** What has waited for the worker to start reaches it within this time. */
const firstPauseMs = 10;

let lastAnswer = Promise.resolve();

addEventListener('message', ({ data }: MessageEvent<DecodingBatch<DecodingRequest>>) => {
  lastAnswer = lastAnswer.then(() => answerAll(data));
});

// The page sends nothing to a second worker before it is there.
postMessage({ id: 0, contents: [] } satisfies DecodingBatch<DecodingAnswer>);

// The first date that a page writes takes it ten milliseconds and more, unless another of its threads has done so. The
// first tiles come before that.
setTimeout(async () => {
  await lastAnswer;
  new Intl.DateTimeFormat(undefined, { weekday: 'short', month: 'short' }).format();
}, firstPauseMs);

async function answerAll({ id, contents: requests }: DecodingBatch<DecodingRequest>): Promise<void> {
  const contents: DecodingAnswer[] = [];
  // Several at once would take so much memory that they are later, all of them.
  for (const request of requests) contents.push(await answer(request));
  const bitmaps = contents.flatMap((found) => ('bitmap' in found ? [found.bitmap] : []));
  postMessage({ id, contents } satisfies DecodingBatch<DecodingAnswer>, { transfer: bitmaps });
}

async function answer({ png, options, isUrgent }: DecodingRequest): Promise<DecodingAnswer> {
  try {
    const bitmap = await decodePng(png, options, { transfer: [png.buffer], isUrgent });
    // On its way to the page, a bitmap loses whatever else it has.
    return { bitmap, coverage: bitmap.coverage };
  } catch (error) {
    return { error };
  }
}
