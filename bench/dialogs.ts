/*
 * Measures how long a dialog with many widgets takes to appear, and how long its remaining rows
 * keep a later frame busy. One page opens and closes the same dialog again and again. In each run,
 * the browser also gets the markup of the complete dialog, so that both times have the same
 * measure beside them.
 */
import { median, type Benchmark } from './benchmark';

const runs = 31;

/** 300 widgets of the kinds that most dialogs have. */
const children = Array.from({ length: 100 }, (_, index) => ({
  id: `row${index}`,
  type: 'container',
  children: [
    { id: `label${index}`, type: 'fixedtext', text: `Field ${index}` },
    { id: `field${index}`, type: 'edit', text: 'Text' },
    { id: `box${index}`, type: 'checkbox', text: 'Use it', checked: 'true' },
  ],
}));
/**
 * It stays a string, so that each run parses an object of its own that no earlier run can have
 * changed.
 */
const dialog = JSON.stringify({ id: '5', type: 'dialog', title: 'Options', vertical: true, children });

export const dialogs: Benchmark = async ({ browser, documentAddress }) => {
  const page = await browser.newPage();
  await page.goto(documentAddress);
  await page.waitForFunction(() => mivo?.Map.THIS?.initComplete);
  const openedMs = [];
  const restMs = [];
  const bareMs = [];
  for (let run = 0; run < runs; run += 1) {
    const result = await page.evaluate(async (dialog) => {
      await new Promise(requestAnimationFrame);
      const beginMs = performance.now();
      mivo.Map.THIS!.fire('wiredialog', { data: JSON.parse(dialog) });
      // The element is looked up right after the event, so the dialog has to be built before the
      // call returns.
      const element = document.querySelector<HTMLElement>('.wiredialog-container')!;
      element.getBoundingClientRect();
      const openedMs = performance.now() - beginMs;

      // Rows far out of sight follow after the first frame, before this comes to its turn.
      await new Promise(requestAnimationFrame);
      // Callbacks of one frame run in the order of their requests and get the same time. If the
      // frame has the time 1000 and this one runs at 1008, those before it took up to 8 ms.
      const restMs = await new Promise<number>((resolve) => {
        requestAnimationFrame((frameMs) => resolve(performance.now() - frameMs));
      });

      // The browser parses and lays out the same elements anew.
      const markup = element.outerHTML;
      // The markup has to be read before this, and the id has to be the one that the dialog was
      // opened with.
      mivo.Map.THIS!.fire('wiredialog', { data: { id: '5', action: 'close' } });
      await new Promise(requestAnimationFrame);
      const bareBeginMs = performance.now();
      document.body.insertAdjacentHTML('beforeend', markup);
      document.body.lastElementChild!.getBoundingClientRect();
      const bareMs = performance.now() - bareBeginMs;
      // If the copy stayed, the next run could find it in place of its own dialog, since both have
      // the same class.
      document.body.lastElementChild!.remove();
      return { openedMs, restMs, bareMs };
    }, dialog);
    openedMs.push(result.openedMs);
    restMs.push(result.restMs);
    bareMs.push(result.bareMs);
  }
  await page.close();
  return [
    {
      name: 'A dialog of 300 widgets, until it is there to be painted',
      value: median(openedMs),
      unit: 'ms',
      besides: { name: 'the browser with the finished markup of all of it', value: median(bareMs) },
      mostTimes: 1.5,
    },
    {
      name: 'Its rows out of sight, a frame later',
      value: median(restMs),
      unit: 'ms',
      besides: { name: 'the same', value: median(bareMs) },
      mostTimes: 1.2,
    },
  ];
};
