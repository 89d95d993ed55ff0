import type { Browser, Page } from '@playwright/test';
import { median, quantile, type BenchmarkRow } from './benchmark';
import { traceMainThread, type Moment } from './trace';

export const displayFrameMs = 1000 / 60;
const emptyFrames = 300;

/** How long the main thread has worked for each display frame. */
export function workOfFrames(moments: readonly Moment[]): number[] {
  const frames = moments.filter(({ name }) => name === 'Commit');
  return frames.slice(1).map(({ workedMs }, i) => workedMs - frames[i]!.workedMs);
}

/** Beside it stands what a page with nothing but a canvas needs right now: other programs slow down both. */
export async function describeFrames(
  browser: Browser,
  name: string,
  workMs: number[],
): Promise<BenchmarkRow> {
  return {
    name: `What 99 of 100 display frames need while ${name}`,
    value: quantile(workMs, 0.99),
    unit: 'ms',
    besides: { name: 'a page with nothing but a canvas', value: quantile(await drawNothing(browser), 0.99) },
    limit: displayFrameMs,
  };
}

/**
 * We promise to need little more than a bare page that shows as many tiles, whatever the machine can do. Each round counts
 * for itself: all slow frames may be of the one in which the machine had something else to do.
 */
export function compareFrames(
  name: string,
  share: number,
  rounds: number[][],
  bareRounds: number[][],
): BenchmarkRow {
  const worstOf = (rounds: number[][]): number => median(rounds.map((workMs) => quantile(workMs, share)));
  const bareMs = worstOf(bareRounds);
  return {
    name,
    value: worstOf(rounds),
    unit: 'ms',
    besides: { name: 'a bare page that gets and draws as many tiles', value: bareMs },
    limit: 1.2 * bareMs,
  };
}

async function drawNothing(browser: Browser): Promise<number[]> {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.setContent('<canvas width="1920" height="1080"></canvas>');
  await fillCanvas(page, 30);
  const moments = await traceMainThread(browser, page, () => fillCanvas(page, emptyFrames));
  await page.close();
  return workOfFrames(moments);
}

async function fillCanvas(page: Page, frames: number): Promise<void> {
  await page.evaluate(async (frames) => {
    const canvas = document.querySelector('canvas')!;
    const context = canvas.getContext('2d', { alpha: false })!;
    for (let frame = 0; frame < frames; frame += 1) {
      await new Promise(requestAnimationFrame);
      context.fillStyle = frame % 2 === 0 ? 'white' : 'silver';
      context.fillRect(0, 0, canvas.width, canvas.height);
    }
  }, frames);
}
