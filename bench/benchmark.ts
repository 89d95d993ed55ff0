import type { Browser, BrowserContext, BrowserContextOptions, Page } from '@playwright/test';

export interface BenchmarkRow {
  name: string;
  value: number;
  unit: string;
  /** What to hold the value against, in the same unit: the browser's own limit where there is one. */
  besides?: { name: string; value: number };
  /** What we promise: the value is at most so many times what stands beside it, on any machine. */
  mostTimes?: number;
}

export interface BenchmarkTools {
  browser: Browser;
  /** Of a short text document. */
  documentAddress: string;
  /** Of one with 300 pages. */
  longDocumentAddress: string;
  /** Of a spreadsheet that is in use up to its last row and column. */
  largeSheetAddress: string;
}

export type Benchmark = (tools: BenchmarkTools) => Promise<BenchmarkRow[]>;

const settleMs = 700;

/** An empty window in which our functions can run. */
export async function newPage(
  place: Browser | BrowserContext,
  options?: BrowserContextOptions,
): Promise<Page> {
  const page = 'newContext' in place ? await place.newPage(options) : await place.newPage();
  // The script runner calls this for each named function, also for those that then run in the page.
  await page.addInitScript('globalThis.__name = (value) => value;');
  // For tests, each part of the canvas has an element that goes along with it. Users have none.
  await page.addInitScript(() => Object.defineProperty(navigator, 'webdriver', { value: false }));
  return page;
}

/** Opens a document in a window of its own and waits until one sees it and can work on it. */
export async function openDocument(
  browser: Browser | BrowserContext,
  address: string,
  options?: BrowserContextOptions,
): Promise<Page> {
  const page = await newPage(browser, options);
  await page.goto(address);
  await waitUntil(page, () => {
    const map = mivo?.Map.THIS;
    return map?.initComplete && map.painter?.tilesSection?.haveAllTilesInView();
  });
  // Bars and their pictures still come in. They take room from the view, which then gets another zoom.
  await page.waitForTimeout(settleMs);
  return page;
}

/** The test runner's own way leaves listeners in the page, which then run at each press. */
async function waitUntil(page: Page, isReached: () => boolean | undefined): Promise<void> {
  while (!(await page.evaluate(isReached))) await page.waitForTimeout(50);
}

/** What the browser needs to read the finished markup of this element, and to lay it out beside the one that is there. */
export async function layOutAlone(page: Page, selector: string): Promise<number> {
  const runs = 15;
  const durationsMs = await page.evaluate(
    async ([selector, runs]) => {
      const element = document.querySelector(selector)!;
      const markup = element.outerHTML;
      const durationsMs: number[] = [];
      for (let run = 0; run < runs; run += 1) {
        await new Promise(requestAnimationFrame);
        const beginMs = performance.now();
        element.insertAdjacentHTML('afterend', markup);
        const copy = element.nextElementSibling!;
        copy.getBoundingClientRect();
        durationsMs.push(performance.now() - beginMs);
        copy.remove();
      }
      return durationsMs;
    },
    [selector, runs] as const,
  );
  return median(durationsMs);
}

/** One slow run, for whatever reason, must not decide. */
export function median(values: number[]): number {
  return quantile(values, 0.5);
}

/** The value that this share of the others stays below. */
export function quantile(values: number[], share: number): number {
  const sorted = [...values].sort((one, other) => one - other);
  return sorted[Math.floor(sorted.length * share)]!;
}
