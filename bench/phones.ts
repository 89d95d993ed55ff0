import {
  devices,
  type Browser,
  type BrowserContextOptions,
  type CDPSession,
  type Page,
} from '@playwright/test';
import { moveBareTiles, watchTiles } from './bare-tiles';
import { layOutAlone, median, openDocument, type Benchmark, type BenchmarkRow } from './benchmark';
import { compareFrames, workOfFrames } from './frames';
import { traceMainThread } from './trace';

/** Phones are that much slower than what we measure on. */
const slowness = 4;
const openings = 5;
/** What else the machine does falls into one or the other. */
const scrollRounds = 9;
const swipesEach = 3;

/** What somebody with a phone waits for. */
export const phones: Benchmark = async ({ browser, longDocumentAddress }) => {
  const page = await openDocument(browser, longDocumentAddress, phoneOptions());
  const session = await page.context().newCDPSession(page);
  await page.evaluate(() => document.getElementById('mobile-edit-button')!.click());
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  // The test runner leaves listeners in the page when it taps on something itself.
  const frames = await scroll(browser, page, session);
  const rows = [await openProperties(page), frames];
  await page.close();
  return rows;
};

function phoneOptions(): BrowserContextOptions {
  const { defaultBrowserType: _, ...options } = devices['Pixel 7']!;
  return options;
}

/** From the core's answer to the tap, until the panel is there to be painted. */
async function openProperties(page: Page): Promise<BenchmarkRow> {
  await page.evaluate(() => {
    const map = mivo.Map.THIS!;
    const fire = map.fire.bind(map);
    map.fire = (...event: Parameters<typeof fire>) => {
      const beginMs = performance.now();
      fire(...event);
      if (event[0] !== 'mobilewizard') return;
      // What comes after a frame's callbacks comes after its layout and painting, too.
      requestAnimationFrame(() => {
        setTimeout(() => Reflect.set(globalThis, 'panelMs', performance.now() - beginMs));
      });
    };
  });
  const times: number[] = [];
  const bareTimes: number[] = [];
  for (let opening = 0; opening < openings; opening += 1) {
    await page.evaluate(() => Reflect.deleteProperty(globalThis, 'panelMs'));
    await page.locator('#tb_actionbar_item_mobile_wizard').tap();
    const result = await page.waitForFunction(() => Reflect.get(globalThis, 'panelMs') as number | undefined);
    times.push((await result.jsonValue())!);
    await page.waitForTimeout(300);
    bareTimes.push(await layOutAlone(page, '#mobile-wizard'));
    await page.locator('#tb_actionbar_item_mobile_wizard').tap();
    await page.locator('#mobile-wizard').waitFor({ state: 'hidden' });
  }
  return {
    name: 'On a phone, from the core’s answer to the painted panel with the properties of a text',
    value: median(times),
    unit: 'ms',
    besides: { name: 'laying out its finished markup, without painting', value: median(bareTimes) },
    mostTimes: 12,
  };
}

/** A finger throws the text again and again. */
async function scroll(browser: Browser, page: Page, session: CDPSession): Promise<BenchmarkRow> {
  await watchTiles(page);
  const rounds: number[][] = [];
  const bareRounds: number[][] = [];
  for (let round = 0; round < scrollRounds; round += 1) {
    const moments = await traceMainThread(browser, page, () => swipe(page, session));
    rounds.push(workOfFrames(moments));
    bareRounds.push(await moveBareTiles(browser, page, moments, phoneOptions(), slowness));
  }
  return compareFrames(
    'On a phone, what 95 of 100 display frames need while the text scrolls',
    0.95,
    rounds,
    bareRounds,
  );
}

async function swipe(page: Page, session: CDPSession): Promise<void> {
  for (let swipe = 0; swipe < swipesEach; swipe += 1) {
    await session.send('Input.synthesizeScrollGesture', {
      x: 200,
      y: 500,
      yDistance: -350,
      speed: 900,
      gestureSourceType: 'touch',
      preventFling: false,
    });
    await page.waitForTimeout(700);
  }
}
