import { median, openDocument, type Benchmark } from './benchmark';
import { measureStates, statesName } from './command-states';

const runs = 15;

/** The toolbar in tabs: some 200 tools, built just when the document appears. */
export const tabbedToolbar: Benchmark = async ({ browser, documentAddress }) => {
  const address = new URL(documentAddress);
  address.searchParams.set('userinterfacemode', 'folibar');
  const page = await openDocument(browser, address.href);
  const statesMs = await measureStates(page);
  const { builtMs, changedMs } = await page.evaluate(async (runs) => {
    const map = mivo.Map.THIS!;
    const builtMs: number[] = [];
    const changedMs: number[] = [];
    for (let run = 0; run < runs; run += 1) {
      map.uiManager.folibar!.onRemove();
      await new Promise(requestAnimationFrame);
      const beginMs = performance.now();
      const folibar = map.uiManager.parts.folibar!('text');
      folibar.onAdd(map);
      builtMs.push(performance.now() - beginMs);
      folibar.mayShow = true;
      folibar.showTabs();
      map.uiManager.folibar = folibar;
      for (const name of ['Insert', 'Review', 'Home']) {
        await new Promise(requestAnimationFrame);
        const tab = document.getElementById(`${name}-tab-label`)!;
        const clickedMs = performance.now();
        tab.click();
        document.getElementById('toolbar-wrapper')!.getBoundingClientRect();
        changedMs.push(performance.now() - clickedMs);
      }
    }
    return { builtMs, changedMs };
  }, runs);
  await page.close();
  return [
    { name: 'The toolbar in tabs built for a text', value: median(builtMs), unit: 'ms', limit: 1000 / 60 },
    { name: 'Another of its tabs, until it is laid out', value: median(changedMs), unit: 'ms', limit: 8 },
    { name: `${statesName} with it`, value: statesMs, unit: 'ms', limit: 5 },
  ];
};
