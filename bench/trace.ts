import type { Browser, Page } from '@playwright/test';

/** A moment on the page's main thread. Waiting does not count, nor do other programs on the machine. */
export interface Moment {
  /** That of a `performance.mark` in the page, or "Commit" when a display frame is done. */
  name: string;
  /** How long the thread has worked until then. */
  workedMs: number;
  /** The time that had passed until then, with all waiting. */
  atMs: number;
  /** How much of that were our scripts. */
  scriptMs: number;
}

interface TraceEvent {
  cat: string;
  name: string;
  pid: number;
  tid: number;
  /** In microseconds. */
  ts: number;
  dur?: number;
  /** The same on the thread's own clock, which rests while the thread does. */
  tts?: number;
  tdur?: number;
}

/** The begin or end of an event. */
interface Instant {
  wallUs: number;
  threadUs: number;
  workedMs: number;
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
  const {
    pid,
    tid,
    ts: beginUs,
  } = trace.traceEvents.find(({ cat, name }) => cat === markCategory && name === 'begin')!;
  const events = trace.traceEvents
    .filter((event) => event.pid === pid && event.tid === tid && event.tts !== undefined)
    .map(({ cat, name, ts, dur = 0, tts = 0, tdur = 0 }) => ({
      cat,
      name,
      first: { wallUs: ts, threadUs: tts, workedMs: 0 },
      last: { wallUs: ts + dur, threadUs: tts + tdur, workedMs: 0 },
    }));
  addUpWork(events.flatMap(({ first, last }) => [first, last]));
  events.sort(
    (one, other) => one.first.workedMs - other.first.workedMs || other.last.workedMs - one.last.workedMs,
  );

  const moments: Moment[] = [];
  let scriptMs = 0;
  let script = { begin: 0, end: 0 };
  for (const { cat, name, first, last } of events) {
    const begin = first.workedMs;
    const end = last.workedMs;
    if (scriptEvents.has(name)) {
      // Functions that run within others count already.
      if (begin < script.end) continue;
      scriptMs += script.end - script.begin;
      script = { begin, end };
    } else if (cat === markCategory || name === 'Commit')
      moments.push({
        name,
        workedMs: end,
        atMs: (last.wallUs - beginUs) / 1000,
        scriptMs: scriptMs + Math.min(end, script.end) - script.begin,
      });
  }
  return moments;
}

/**
 * On a virtual machine the thread's clock now and then leaps ahead by several milliseconds within a few microseconds. No
 * thread works longer than time passes, so we count the shorter of the two from each instant to the next.
 */
function addUpWork(instants: Instant[]): void {
  instants.sort((one, other) => one.wallUs - other.wallUs || one.threadUs - other.threadUs);
  let before = instants[0];
  for (const instant of instants) {
    const passedUs = Math.min(instant.wallUs - before!.wallUs, instant.threadUs - before!.threadUs);
    instant.workedMs = before!.workedMs + Math.max(0, passedUs) / 1000;
    before = instant;
  }
}
