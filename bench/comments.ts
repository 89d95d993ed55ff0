/*
 * Measures what a thousand comments cost when a text opens, when one more arrives, when one
 * scrolls, and when a long thread unfolds. The texts have to be in the folder of the served
 * documents before the benchmark runs. Each measurement is a recording of the main thread with
 * marks set in the page, and script time is read at these marks. The results stand beside the same
 * work without comments, the finished markup, or a bare page that replays the same movement.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { moveBareTiles, watchTiles } from './bare-tiles';
import { layOutAlone, median, newPage, type Benchmark, type BenchmarkTools } from './benchmark';
import { compareFrames, workOfFrames } from './frames';
import { traceMainThread } from './trace';

const commentCount = 1000;
const openings = 9;
const newComments = 9;
/** The comments come after the text. */
const settleMs = 1500;
/**
 * With 60 units for each frame, this scrolls by 27,000 units in all.
 */
const scrollFrames = 450;
const viewport = { width: 1920, height: 1080 };

/** One text with 1,000 comments, and the same without. */
export async function writeReviewedTexts(folder: string): Promise<void> {
  // Both texts come from the same code and have the same words in the same places, so a difference
  // in time is due to the comments alone.
  const write = async (name: string, hasComments: boolean): Promise<void> => {
    const paragraphs = Array.from({ length: commentCount }, (_, i) => {
      const comment = {
        id: String(i + 1),
        author: `Author ${i % 7}`,
        dateTime: '2026-03-12T09:30:00',
        text: `Is sentence ${i + 1} true, and does it have to be this long?`,
      };
      // A string is plain text, while an object carries the comments on its own piece of text.
      const word = hasComments ? { comments: [comment], text: 'word' } : 'word';
      return { text: [`The ${i + 1}th paragraph has a `, word, ' that somebody has asked about.'] };
    });
    await writeFile(join(folder, name), JSON.stringify({ paragraphs }));
  };
  await write('Reviewed.text', true);
  await write('Not reviewed.text', false);
  // Each answer names the one before it as its parent, and only the first has none: the second has
  // the id 2 and the parent 1. This makes one chain that is 1,000 deep, not 1,000 answers to the
  // same comment.
  const answers = Array.from({ length: commentCount }, (_, i) => ({
    id: String(i + 1),
    ...(i > 0 && { parent: String(i) }),
    author: `Author ${i % 7}`,
    dateTime: '2026-03-12T09:30:00',
    text: `This is answer ${i + 1}, and it is as long as most of them are.`,
  }));
  const paragraphs = [{ text: [{ comments: answers, text: 'word' }] }];
  await writeFile(join(folder, 'Discussed.text'), JSON.stringify({ paragraphs }));
}

/** Works on a text that many have commented on. */
export const comments: Benchmark = async (tools) => {
  const { browser, documentAddress } = tools;
  // The name replaces the last part of the document's address, so this text has to be served from
  // the same folder.
  const address = new URL('Reviewed.text', documentAddress).href;
  const addressWithout = new URL('Not reviewed.text', documentAddress).href;
  const without: number[] = [];
  const withAll: number[] = [];
  // Both kinds take turns, so that a machine that gets slower or faster meanwhile affects them
  // alike.
  for (let run = 0; run < openings; run += 1) {
    without.push(await openOnce(tools, addressWithout));
    withAll.push(await openOnce(tools, address));
  }
  const page = await newPage(browser, { viewport });
  await open(page, address);
  const pageWithout = await newPage(browser, { viewport });
  await open(pageWithout, addressWithout);
  const addedMs: number[] = [];
  const addedAloneMs: number[] = [];
  // Both pages stay open for all runs, so the comments of earlier runs are still there when the
  // next one comes.
  for (let run = 0; run < newComments; run += 1) {
    addedMs.push(await addComment(tools, page, run));
    addedAloneMs.push(await addComment(tools, pageWithout, run));
  }
  await pageWithout.close();
  // This has to come before the recording, since the bare page replays the tiles that are noted
  // from here on. The page also has to stay open until then, because its row count, styles and
  // comment area are read from it.
  await watchTiles(page);
  const scrolled = await traceMainThread(browser, page, () => scrollThrough(page));
  const scrolledBare = await moveBareTiles(browser, page, scrolled, { viewport });
  await page.close();
  const threads: Awaited<ReturnType<typeof openThread>>[] = [];
  // One at a time, each in a new window, so no thread is already open when the click comes.
  for (let run = 0; run < openings; run += 1)
    threads.push(await openThread(tools, new URL('Discussed.text', documentAddress).href));
  return [
    {
      name: `All script time to open a thread of ${commentCount} answers beside its small picture`,
      value: median(threads.map(({ openedMs }) => openedMs)),
      unit: 'ms',
      besides: {
        name: 'the browser with its finished markup',
        value: median(threads.map(({ bareMs }) => bareMs)),
      },
      mostTimes: 2.5,
    },
    {
      name: `All script time by which ${commentCount} comments delay the opening of a text`,
      value: Math.max(0, median(withAll) - median(without)),
      unit: 'ms',
      besides: { name: 'the opening without them', value: median(without) },
      mostTimes: 0.5,
    },
    {
      name: `All script time for a comment that joins ${commentCount} others`,
      value: median(addedMs),
      unit: 'ms',
      besides: { name: 'one that is the first', value: median(addedAloneMs) },
      mostTimes: 2.5,
    },
    compareFrames(
      `What 99 of 100 display frames need while one scrolls through ${commentCount} comments`,
      0.99,
      [workOfFrames(scrolled)],
      [scrolledBare],
      2,
    ),
  ];
};

/**
 * The recording starts before the page loads, so the script time at the mark covers the whole
 * opening. The wait at the end of the opening comes before the mark, too, so what scripts do for
 * comments that arrive after the text is counted.
 */
async function openOnce({ browser }: BenchmarkTools, address: string): Promise<number> {
  const page = await newPage(browser, { viewport });
  const moments = await traceMainThread(browser, page, async () => {
    await open(page, address);
    await page.evaluate(() => performance.mark('opened'));
  });
  await page.close();
  return moments.find(({ name }) => name === 'opened')!.scriptMs;
}

/** In a window without room for the boxes. */
async function openThread(
  { browser }: BenchmarkTools,
  address: string,
): Promise<{ openedMs: number; bareMs: number }> {
  const page = await newPage(browser, { viewport: { width: 1280, height: 800 } });
  await open(page, address);
  const moments = await traceMainThread(browser, page, () =>
    page.evaluate(async () => {
      // The recording counts only what callbacks do.
      setTimeout(() => {
        // Set right before the click and in the same callback, so that nothing else comes between
        // them.
        performance.mark('open');
        document.querySelector<HTMLElement>('.mivo-annotation-collapsed')!.click();
      });
      // The timer above fires first, as it has no delay. What the click sets off later still
      // counts if it runs within these 300 ms.
      await new Promise((resolve) => setTimeout(resolve, 300));
      performance.mark('opened');
    }),
  );
  // The popup has to be open still, since its present markup is what gets measured. This happens
  // after the recording, so it adds nothing to it.
  const bareMs = await layOutAlone(page, '#mobile-wizard-popup');
  await page.close();
  const [start, end] = ['open', 'opened'].map((mark) => moments.find(({ name }) => name === mark)!);
  // Script time adds up over the recording, so the difference is what ran between the two marks.
  return { openedMs: end!.scriptMs - start!.scriptMs, bareMs };
}

async function open(page: Page, address: string): Promise<void> {
  await page.goto(address);
  // This is asked again and again while the page loads, so neither the global nor the map need
  // exist yet.
  await page.waitForFunction(() => {
    const map = globalThis.mivo?.Map?.THIS;
    return map?.initComplete && map.painter?.tilesSection?.haveAllTilesInView();
  });
  await page.waitForTimeout(settleMs);
}

/** Somebody else comments on a place in sight. */
async function addComment({ browser }: BenchmarkTools, page: Page, run: number): Promise<number> {
  const moments = await traceMainThread(browser, page, () =>
    page.evaluate(async (run) => {
      const { list } = mivo.Map.THIS!.comments!;
      // The eleventh comment gives the height. A list with fewer has no such entry, and the height
      // is then 5000, which makes the anchor "2000, 5000, 0, 300".
      const [, y] = list.all[10]?.data.anchorPos ?? [0, 5000];
      const comment = {
        action: 'Add',
        id: `added ${run}`,
        parent: '0',
        author: 'Somebody',
        dateTime: '2026-03-12T09:30:00,000000000',
        text: 'And this?',
        resolved: 'false',
        anchorPos: `2000, ${y}, 0, 300`,
        textRange: `2000, ${y}, 500, 300`,
      };
      // The recording counts only what callbacks do.
      setTimeout(() => {
        performance.mark('add');
        mivo.Map.THIS!.fire('commentanswer', { comment });
      });
      await new Promise((resolve) => setTimeout(resolve, 300));
      performance.mark('added');
    }, run),
  );
  const [add, added] = ['add', 'added'].map((mark) => moments.find(({ name }) => name === mark)!);
  return added!.scriptMs - add!.scriptMs;
}

async function scrollThrough(page: Page): Promise<void> {
  await page.evaluate(async (scrollFrames) => {
    const map = mivo.Map.THIS!;
    for (let frame = 0; frame < scrollFrames; frame += 1) {
      // Waiting first gives each display frame one step. Without it, all steps would run in one go
      // and there would be no frames to compare.
      await new Promise(requestAnimationFrame);
      map.fire('scrollby', { x: 0, y: 60 });
    }
  }, scrollFrames);
}
