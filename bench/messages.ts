/*
 * Measures how many messages a second the page handles, beside a bare loop that only cuts the kind
 * from each text. Each run hands the same batch straight to the inbox and waits for the event that
 * tells of its end, all within the page and by its clock. The runs share one page, so each must
 * take its listener away again.
 */
import { median, openDocument, type Benchmark } from './benchmark';

const runs = 31;
const batchSize = 10_000;

/** What the core tells most often: small changes of state, which the document's layer takes. */
const kinds = [
  'statechanged: .vyn:Bold=true',
  'statechanged: .vyn:CharFontName=DejaVu Sans',
  'statechanged: .vyn:StatusPageStyle=Page 1 of 12',
  'cursorvisible: true',
  'textselectioncontent: a word',
];

export const messages: Benchmark = async ({ browser, documentAddress }) => {
  const page = await openDocument(browser, documentAddress);
  const texts = Array.from({ length: batchSize }, (_, index) => `${kinds[index % kinds.length]}`);

  const handledMs = [];
  const bareMs = [];
  for (let run = 0; run < runs; run += 1) {
    const result = await page.evaluate(async (texts) => {
      const map = mivo.Map.THIS!;
      const heard = new AbortController();
      const done = new Promise<number>((resolve) => {
        map.on('messagesdone', () => resolve(performance.now()), heard.signal);
      });
      const beginMs = performance.now();
      // Due just before the batch's own timer: the time until then is no work.
      const batchBegin = new Promise<number>((resolve) => setTimeout(() => resolve(performance.now()), 1));
      for (const data of texts) app.socket!.inbox.receive(data);
      const receivedMs = performance.now();
      // Adds the time to receive the batch to the time from its timer to its end. Received from 0
      // to 4 ms, with the timer at 5 and the end at 45, that makes 4 + 40 = 44 ms; the idle
      // millisecond is left out.
      const handledMs = receivedMs - beginMs + (await done) - (await batchBegin);
      heard.abort();

      const kinds = new Set<string>();
      const bareBeginMs = performance.now();
      for (const text of texts) kinds.add(text.slice(0, text.indexOf(':')));
      return { handledMs, bareMs: performance.now() - bareBeginMs };
    }, texts);
    handledMs.push(result.handledMs);
    bareMs.push(result.bareMs);
  }
  await page.close();

  // A batch of 10,000 handled in 50 ms makes 200,000 a second.
  const perSecond = (durationMs: number): number => (batchSize / durationMs) * 1000;
  return [
    {
      name: `Messages handled, in a batch of ${batchSize.toLocaleString('en')}`,
      value: perSecond(median(handledMs)),
      unit: 'a second',
      besides: { name: 'a bare loop that reads their kinds', value: perSecond(median(bareMs)) },
    },
  ];
};
