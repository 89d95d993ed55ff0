/*
 * Builds the tabbed toolbar 15 times in a running page and switches between its tabs, timing both.
 * Before that, the same page serves for the row of command states, and after it for laying out the
 * finished markup alone, which both toolbar rows are compared with. Each run removes the toolbar
 * that the run before left in `uiManager`.
 */
import { layOutAlone, median, openDocument, type Benchmark } from './benchmark';
import { describeStates } from './command-states';

const runs = 15;

/** The toolbar in tabs: some 200 tools, built just when the document appears. */
export const tabbedToolbar: Benchmark = async ({ browser, documentAddress }) => {
  const address = new URL(documentAddress);
  address.searchParams.set('userinterfacemode', 'folibar');
  const page = await openDocument(browser, address.href);
  const states = await describeStates(page, 'As many command states with the toolbar in tabs');
  const { builtMs, changedMs } = await page.evaluate(async (runs) => {
    const map = mivo.Map.THIS!;
    const builtMs: number[] = [];
    const changedMs: number[] = [];
    for (let run = 0; run < runs; run += 1) {
      map.uiManager.folibar!.onRemove();
      // The frame lets the removal take effect before the clock starts.
      await new Promise(requestAnimationFrame);
      const beginMs = performance.now();
      const folibar = map.uiManager.parts.folibar!('text');
      folibar.onAdd(map);
      builtMs.push(performance.now() - beginMs);
      folibar.onUpdatePermission('edit');
      // Outside the measured time, but needed: the next run calls `onRemove` on what is stored
      // here.
      map.uiManager.folibar = folibar;
      for (const name of ['Insert', 'Review', 'Home']) {
        await new Promise(requestAnimationFrame);
        const tab = document.getElementById(`${name}-tab-label`)!;
        const clickedMs = performance.now();
        tab.click();
        // Reading the size forces the browser to lay out at once, so the time includes layout and
        // not just the click's handlers.
        document.getElementById('toolbar-wrapper')!.getBoundingClientRect();
        changedMs.push(performance.now() - clickedMs);
      }
    }
    return { builtMs, changedMs };
  }, runs);
  const besides = {
    name: 'the browser with its finished markup',
    value: await layOutAlone(page, '#toolbar-wrapper'),
  };
  await page.close();
  return [
    {
      name: 'The toolbar in tabs built for a text',
      value: median(builtMs),
      unit: 'ms',
      besides,
      mostTimes: 1.5,
    },
    {
      name: 'Another of its tabs, until it is laid out',
      value: median(changedMs),
      unit: 'ms',
      besides,
      mostTimes: 0.4,
    },
    states,
  ];
};
