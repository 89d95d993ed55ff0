import type { Browser, Page } from '@playwright/test';

/** A moment on the page's main thread. Waiting does not count, nor do other programs on the machine. */
export interface Moment {
  /** That of a `performance.mark` in the page, or "Commit" when a display frame is done. */
  name: string;
  /** How long the thread has worked until then. */
  workedMs: number;
  /** How much of that were our scripts. */
  scriptMs: number;
}

interface TraceEvent {
  cat: string;
  name: string;
  pid: number;
  tid: number;
  /** On the thread's own clock, in microseconds. */
  tts?: number;
  tdur?: number;
}

const markCategory = 'blink.user_timing';
const categories = [markCategory, 'devtools.timeline', 'disabled-by-default-devtools.timeline'];
const scriptEvents = new Set(['FunctionCall', 'RunMicrotasks']);

/** What happens on the main thread while the page is busy with `action`. */
export async function traceMainThread(
  browser: Browser,
  page: Page,
  action: () => Promise<void>,
): Promise<Moment[]> {
  await browser.startTracing(page, { categories });
  await page.evaluate(() => performance.mark('begin'));
  await action();
  const trace = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const { pid, tid } = trace.traceEvents.find(({ cat, name }) => cat === markCategory && name === 'begin')!;
  const events = trace.traceEvents
    .filter((event) => event.pid === pid && event.tid === tid && event.tts !== undefined)
    .map(({ cat, name, tts = 0, tdur = 0 }) => ({ cat, name, begin: tts / 1000, end: (tts + tdur) / 1000 }))
    .sort((one, other) => one.begin - other.begin);

  const moments: Moment[] = [];
  let scriptMs = 0;
  let script = { begin: 0, end: 0 };
  for (const { cat, name, begin, end } of events)
    if (scriptEvents.has(name)) {
      // Functions that run within others count already.
      if (begin < script.end) continue;
      scriptMs += script.end - script.begin;
      script = { begin, end };
    } else if (cat === markCategory || name === 'Commit')
      moments.push({
        name,
        workedMs: end,
        scriptMs: scriptMs + Math.min(end, script.end) - script.begin,
      });
  return moments;
}
