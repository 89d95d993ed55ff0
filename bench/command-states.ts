/*
 * Measures how long the toolbar takes to follow a burst of command states, up to its finished
 * layout. One document is opened, and burst after burst then reaches its map as events. The median
 * of these times stands beside what the browser needs for the toolbar's finished markup, which is
 * read after the last burst.
 */
import type { Page } from '@playwright/test';
import { layOutAlone, median, openDocument, type Benchmark, type BenchmarkRow } from './benchmark';

const runs = 31;
const burstSize = 150;

/** As when the caret goes from plain text to a heading: all tools, boxes and fields have something new to show. */
const states: [command: string, one: string, other: string][] = [
  ...'Bold Italic Underline Strikeout DefaultBullet DefaultNumbering LeftPara CenterPara RightPara JustifyPara'
    .split(' ')
    .map((name): [string, string, string] => [`.vyn:${name}`, 'true', 'false']),
  ...'Undo Redo IncrementIndent DecrementIndent InsertTable InsertSymbol HyperlinkDialog Copy Cut'
    .split(' ')
    .map((name): [string, string, string] => [`.vyn:${name}`, 'enabled', 'disabled']),
  ['.vyn:StyleApply', 'Heading 1', 'Text body'],
  ['.vyn:CharFontName', 'DejaVu Sans', 'DejaVu Serif'],
  ['.vyn:FontHeight', '18', '12'],
  ['.vyn:FontColor', '255', '0'],
  ['.vyn:StatePageNumber', 'Page 1 of 12', 'Page 2 of 12'],
  ['.vyn:StateWordCount', '1,234 words, 5,678 characters', '1 words, 5 characters'],
];

export const commandStates: Benchmark = async ({ browser, documentAddress }) => {
  const page = await openDocument(browser, documentAddress);
  const row = await describeStates(page, `${burstSize} command states, until the bars are laid out`);
  await page.close();
  return [row];
};

export async function describeStates(page: Page, name: string): Promise<BenchmarkRow> {
  const shownMs = [];
  for (let run = 0; run < runs; run += 1) {
    // The core also tells of many commands that nothing on the page shows.
    const burst = Array.from({ length: burstSize }, (_, index) => {
      // The table has 25 entries, so indexes 25 to 149 fall back to names from .vyn:Other25 to
      // .vyn:Other149.
      const [command, one, other] = states[index] ?? [`.vyn:Other${index}`, 'enabled', 'disabled'];
      // Even runs send the last value of an entry and odd runs the one before it, so each burst
      // changes what the previous one has set.
      return { commandName: command, state: run % 2 ? one : other };
    });
    shownMs.push(
      await page.evaluate(async (burst) => {
        await new Promise(requestAnimationFrame);
        const beginMs = performance.now();
        for (const state of burst) mivo.Map.THIS!.fire('commandstatechanged', state);
        // Reading the box forces the layout now. Otherwise it would follow after the clock has
        // stopped.
        document.getElementById('toolbar-wrapper')!.getBoundingClientRect();
        return performance.now() - beginMs;
      }, burst),
    );
  }
  const bareMs = await layOutAlone(page, '#toolbar-wrapper');
  return {
    name,
    value: median(shownMs),
    unit: 'ms',
    besides: { name: 'the browser with the finished markup of the toolbar', value: bareMs },
    mostTimes: 0.5,
  };
}
