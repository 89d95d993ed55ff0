/*
 * Measures a talk of 500 slides in five rows: opening, the order in which the strip asks for
 * pictures, stepping on, inserting and scrolling. The openings each get a page of their own, while
 * the other four rows share one page and so build on each other. Each insertion leaves its slide
 * in the talk, and the strip is scrolled and copied only after that. Insertion and scrolling are
 * recorded with `traceMainThread`, whereas the other rows read the clock or the messages within
 * the page. Where the page's own work is timed, a bare counterpart or a plain time of the browser
 * stands beside it.
 */
import type { Browser, Page } from '@playwright/test';
import {
  median,
  newPage,
  openDocument,
  type Benchmark,
  type BenchmarkRow,
  type BenchmarkTools,
} from './benchmark';
import { compareFrames, workOfFrames } from './frames';
import { traceMainThread } from './trace';

const slideCount = 500;
const scrollFrames = 240;
const openings = 5;
const insertions = 7;
const steps = 20;
const viewport = { width: 1920, height: 1080 };

/** When the first slide was there, and the whole strip, from the start of the page. */
interface Seen {
  /**
   * Zero stands for "not seen yet" in both fields, which the checks in `openAndLook` rely on.
   */
  documentMs: number;
  stripMs: number;
}

/** Works on a talk of 500 slides, with the small ones beside it. */
export const slides: Benchmark = async (tools) => {
  const address = new URL('500 slides.slides', tools.documentAddress).href;
  const rows = [await describeOpening(tools, address)];
  const context = await tools.browser.newContext({ viewport });
  const page = await openDocument(context, address);
  await page.evaluate(() => {
    mivo.Map.THIS!.painter!.sections.testing = false;
  });
  rows.push(await describeOrder(page));
  rows.push(await describeNext(page));
  const insertMs = [];
  // One after another on the same page, so the strip has 507 pictures after the seventh.
  for (let i = 0; i < insertions; i += 1) insertMs.push(await insertSlide(tools, page));
  rows.push({
    name: `All script time for a slide that comes in front of ${slideCount - 1}`,
    value: median(insertMs),
    unit: 'ms',
    besides: { name: 'giving as many bare pictures new numbers', value: await numberPictures(tools) },
    mostTimes: 6,
  });
  const scrolled = await traceMainThread(tools.browser, page, () => scrollStrip(page));
  // Copied only after the first scroll, so that the markup holds what scrolling has put into the
  // strip. Both then get exactly the same scroll.
  const copy = await copyStrip(page);
  const scrolledBare = await traceMainThread(tools.browser, copy, () => scrollStrip(copy));
  rows.push(
    compareFrames(
      'What 99 of 100 display frames need while one scrolls through the small slides',
      0.99,
      [workOfFrames(scrolled)],
      [workOfFrames(scrolledBare)],
      6,
    ),
  );
  // This closes the copied strip too, since `copyStrip` opens its page in the same context.
  await context.close();
  return rows;
};

async function describeOpening({ browser }: BenchmarkTools, address: string): Promise<BenchmarkRow> {
  const delaysMs = [];
  const viewsMs = [];
  for (let run = 0; run < openings; run += 1) {
    const { documentMs, stripMs } = await openAndLook(browser, address);
    // The strip may be complete before the first view is. With the strip at 850 ms and the view at
    // 900 ms this counts 0, not -50.
    delaysMs.push(Math.max(0, stripMs - documentMs));
    viewsMs.push(documentMs);
  }
  return {
    name: `From the first view of ${slideCount} slides to the strip with all of them`,
    value: median(delaysMs),
    unit: 'ms',
    besides: { name: 'from the start of the page to the first view', value: median(viewsMs) },
    mostTimes: 0.05,
  };
}

/** Looks on each display frame what is there. */
async function openAndLook(browser: Browser, address: string): Promise<Seen> {
  const page = await newPage(browser, { viewport });
  // An init script runs before the page's own scripts, so it has to be added before `goto`. It
  // watches from the start, and `performance.now()` counts from the beginning of that navigation.
  await page.addInitScript((slideCount) => {
    const seen: Seen = { documentMs: 0, stripMs: 0 };
    Reflect.set(globalThis, 'seen', seen);
    const look = (): void => {
      // None of these objects exists in the first frames, hence the optional steps. Until the
      // section is there, the view counts as not seen.
      const section = globalThis.mivo?.Map?.THIS?.painter?.tilesSection;
      // `||=` writes only while the field is still 0, so a later frame cannot move the first time.
      if (section?.haveAllTilesInView()) seen.documentMs ||= performance.now();
      if (document.querySelectorAll('#slide-sorter img').length === slideCount)
        seen.stripMs ||= performance.now();
      // The watch ends itself once both times are known, and costs the page nothing from then on.
      if (!seen.documentMs || !seen.stripMs) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  }, slideCount);
  await page.goto(address);
  // Playwright asks again as long as the answer is falsy, so `undefined` keeps it waiting until
  // both times are set.
  const handle = await page.waitForFunction(() => {
    const seen: Seen = Reflect.get(globalThis, 'seen');
    return seen.documentMs && seen.stripMs ? seen : undefined;
  });
  const seen = (await handle.jsonValue())!;
  await page.close();
  return seen;
}

/** Jumps to the middle of the strip and reads in which order it asks for pictures there. */
async function describeOrder(page: Page): Promise<BenchmarkRow> {
  const [farTooEarly, inSight] = await page.evaluate(async () => {
    const strip = document.getElementById('slide-sorter')!;
    const asked: number[] = [];
    const socket = app.socket!;
    const { sendMessage } = socket;
    // Listens in on outgoing messages and still passes each on, with the socket as `this`. The
    // original function is put back after the wait.
    socket.sendMessage = (message) => {
      // A message such as "tile part=12 id=3" yields 12. Other messages do not match, and the
      // empty list then leaves `part` undefined.
      const [, part] = /^tile .*part=(\d+).* id=/.exec(String(message)) ?? [];
      if (part) asked.push(Number(part));
      sendMessage.call(socket, message);
    };
    strip.scrollTop = strip.scrollHeight / 2;
    await new Promise((resolve) => setTimeout(resolve, 1500));
    socket.sendMessage = sendMessage;
    const { top, bottom } = strip.getBoundingClientRect();
    // Places are read only after the wait, when the strip rests at its new position. A slide that
    // is in sight by just a part of its height counts as seen.
    const isSeen = asked.map((part) => {
      const place = document.getElementById(`preview-frame-part-${part}`)!.getBoundingClientRect();
      return place.bottom > top && place.top < bottom;
    });
    // Only requests before the last one in sight can have delayed it. If slides 250, 400, 251 and
    // 401 are asked for and 250 and 251 are in sight, slide 400 alone counts as too early, beside
    // two in sight.
    return [
      isSeen.slice(0, isSeen.lastIndexOf(true)).filter((seen) => !seen).length,
      isSeen.filter(Boolean).length,
    ];
  });
  return {
    name: 'Small slides out of sight that are asked for before those in sight',
    value: farTooEarly!,
    unit: 'slides',
    besides: { name: 'those in sight', value: inSight! },
    mostTimes: 0,
  };
}

/** Leafs on through slides that were shown before, until each is on the canvas as a whole. */
async function describeNext(page: Page): Promise<BenchmarkRow> {
  const [shownMs, framesMs] = await page.evaluate(async (steps) => {
    const map = mivo.Map.THIS!;
    const painter = map.painter!;
    const container = painter.sections;
    const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    // Shows slides 0 to 20 once, so that each of the 20 measured steps leads to a slide that was
    // shown before.
    for (let part = 0; part <= steps; part += 1) {
      map.setPart(part);
      await wait(150);
    }
    map.setPart(0);
    await wait(500);
    const { drawSections } = container;
    const shownMs: number[] = [];
    const framesMs: number[] = [];
    let begunMs: number | undefined;
    // Looks after each drawing whether a step is under way and all its tiles are there. Clearing
    // `begunMs` lets only the first complete drawing of a step count.
    container.drawSections = (...frame) => {
      drawSections.apply(container, frame);
      if (begunMs === undefined || !painter.tilesSection!.haveAllTilesInView()) return;
      shownMs.push(performance.now() - begunMs);
      begunMs = undefined;
    };
    for (let step = 0; step < steps; step += 1) {
      // Two callbacks in a row give the length of a display frame just before the step, as a
      // measure for this machine.
      const frameMs = await new Promise(requestAnimationFrame);
      framesMs.push((await new Promise(requestAnimationFrame)) - frameMs);
      // Set before `setPart`, so that a drawing within that call would count as well.
      begunMs = performance.now();
      map.setPart('next');
      await wait(200);
    }
    container.drawSections = drawSections;
    return [shownMs, framesMs];
  }, steps);
  // A step that is not complete within its 200 ms is overwritten by the next and leaves no time
  // behind. With 19 times for 20 steps the value is therefore Infinity, rather than a median of
  // the quicker ones.
  return {
    name: 'From a step to the next slide, seen before, to the canvas with all of it',
    value: shownMs!.length === steps ? median(shownMs!) : Infinity,
    unit: 'ms',
    besides: { name: 'from one display frame to the next', value: median(framesMs!) },
    mostTimes: 1.5,
  };
}

/** Returns how long all scripts take together until everything has its place again. */
async function insertSlide({ browser }: BenchmarkTools, page: Page): Promise<number> {
  // Going back to the first slide happens before the recording, so its work does not count.
  await page.evaluate(async () => {
    mivo.Map.THIS!.setPart(0);
    await new Promise((resolve) => setTimeout(resolve, 600));
  });
  const moments = await traceMainThread(browser, page, () =>
    page.evaluate(async () => {
      const count = document.querySelectorAll('#slide-sorter img').length;
      performance.mark('insert');
      mivo.Map.THIS!.insertPage();
      // The new picture shows that the answer has arrived. The 300 ms after it leave room for
      // scripts that follow, and waiting itself adds nothing to `scriptMs`.
      while (document.querySelectorAll('#slide-sorter img').length === count)
        await new Promise((resolve) => setTimeout(resolve, 10));
      await new Promise((resolve) => setTimeout(resolve, 300));
      performance.mark('inserted');
    }),
  );
  const [insert, inserted] = ['insert', 'inserted'].map((mark) => moments.find(({ name }) => name === mark)!);
  // `scriptMs` runs on from the start of the recording, so the difference is what lies between the
  // two marks.
  return inserted!.scriptMs - insert!.scriptMs;
}

async function numberPictures({ browser }: BenchmarkTools): Promise<number> {
  const page = await newPage(browser, { viewport });
  const ms = await page.evaluate((slideCount) => {
    const pictures = Array.from({ length: slideCount }, () => document.createElement('img'));
    document.body.append(...pictures);
    // The 500 pictures are in the page already. Timed are one more in front and new numbers for
    // all the others, where the first becomes "picture-1" with the text "Picture 2".
    const beganMs = performance.now();
    document.body.prepend(document.createElement('img'));
    for (const [i, picture] of pictures.entries()) {
      picture.id = `picture-${i + 1}`;
      picture.alt = `Picture ${i + 2}`;
    }
    return performance.now() - beganMs;
  }, slideCount);
  await page.close();
  return ms;
}

/** A page with nothing but the strip, as it has become. */
async function copyStrip(page: Page): Promise<Page> {
  const markup = await page.evaluate(() => {
    const styles = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];
    // The `href` property is the full address, even where the markup has a relative one, so the
    // links work from the copy too.
    const links = styles.map(({ href }) => `<link rel="stylesheet" href="${href}">`).join('');
    const strip = document.getElementById('presentation-controls-wrapper')!.outerHTML;
    return `${links}<div id="main-document-content">${strip}</div>`;
  });
  const copy = await newPage(page.context());
  // Only pages of the same server see its pictures.
  await copy.goto(new URL('/', page.url()).href);
  await copy.setContent(markup);
  return copy;
}

/** Slowly enough to look at the slides, and then on to the end. */
async function scrollStrip(page: Page): Promise<void> {
  await page.evaluate(async (scrollFrames) => {
    const strip = document.getElementById('slide-sorter')!;
    strip.scrollTop = 0;
    for (let frame = 0; frame < scrollFrames; frame += 1) {
      await new Promise(requestAnimationFrame);
      // The first 120 frames move 40 pixels each, 4800 in all. The other 120 share the whole
      // height among them: at 60000 pixels that is 500 a frame. This reaches the end from
      // anywhere, and the browser stops there.
      strip.scrollTop += frame < scrollFrames / 2 ? 40 : (2 * strip.scrollHeight) / scrollFrames;
    }
  }, scrollFrames);
}
