import { decodePng, type Coverage, type DecodingRequest } from './decode-png';

export type DecodingAnswer = { bitmap: ImageBitmap; coverage: Coverage } | { error: unknown };

/** What has waited for the worker to start reaches it within this time. */
const firstPauseMs = 10;

let lastAnswer = Promise.resolve();

addEventListener('message', ({ data }: MessageEvent<DecodingRequest[]>) => {
  lastAnswer = lastAnswer.then(() => answerAll(data));
});

// The page sends nothing to a second worker before it is there.
postMessage([]);

// The first date that a page writes takes it ten milliseconds and more, unless another of its threads has done so. The
// first tiles come before that.
setTimeout(async () => {
  await lastAnswer;
  new Intl.DateTimeFormat(undefined, { weekday: 'short', month: 'short' }).format();
}, firstPauseMs);

async function answerAll(requests: readonly DecodingRequest[]): Promise<void> {
  const answers: DecodingAnswer[] = [];
  // Several at once would take so much memory that they are later, all of them.
  for (const request of requests) answers.push(await answer(request));
  const bitmaps = answers.flatMap((found) => ('bitmap' in found ? [found.bitmap] : []));
  postMessage(answers, { transfer: bitmaps });
}

async function answer(request: DecodingRequest): Promise<DecodingAnswer> {
  try {
    const bitmap = await decodePng(request, [request.png.buffer]);
    // On its way to the page, a bitmap loses whatever else it has.
    return { bitmap, coverage: bitmap.coverage };
  } catch (error) {
    return { error };
  }
}
