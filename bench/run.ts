/*
 * Builds the page, starts a sample core and a browser, runs the chosen benchmarks one after
 * another and writes their rows as a Markdown table. The benchmarks share one browser and one
 * core, so they must not overlap. After each of them the whole report is written anew with all
 * rows so far, which keeps earlier figures if a later benchmark fails. A missed limit is only
 * marked in the table and stops nothing.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { cpus, loadavg, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { chromium, type Browser } from '@playwright/test';
import { format } from 'prettier';
import { startSampleCore } from '../sample-core/main';
import { buildPage } from '../scripts/build';
import type { BenchmarkRow, BenchmarkTools } from './benchmark';
import { commandStates } from './command-states';
import { comments, writeReviewedTexts } from './comments';
import { dialogs } from './dialogs';
import { fastTyping } from './fast-typing';
import { loading } from './loading';
import { messages } from './messages';
import { writeLargeSheet } from './large-sheet';
import { moving, movingOnSheet } from './moving';
import { painting } from './painting';
import { phones } from './phones';
import { sheetHeaders } from './sheet-headers';
import { sheetCursor } from './sheet-cursor';
import { slides } from './slides';
import { tabbedToolbar } from './tabbed-toolbar';
import { tiles } from './tiles';
import { typing } from './typing';

const benchmarks = [
  loading,
  messages,
  painting,
  tiles,
  moving,
  movingOnSheet,
  sheetCursor,
  typing,
  fastTyping,
  dialogs,
  commandStates,
  tabbedToolbar,
  sheetHeaders,
  slides,
  phones,
  comments,
];

const reportPath = 'test-results/benchmarks.md';

/** Runs those of these names on the page as it would be delivered, or all, and writes their figures down. */
export async function runBenchmarks(chromiumPath: string, names: readonly string[]): Promise<void> {
  // Read before the build and the browser start, so that their own work does not count as other
  // tasks.
  const [load = 0] = loadavg();
  await buildPage();
  const documentsFolder = await mkdtemp(join(tmpdir(), 'documents-'));
  await writeLargeSheet(join(documentsFolder, 'Large.sheet'));
  await writeReviewedTexts(documentsFolder);
  const core = await startSampleCore({ port: 0, documentsFolder, hasSamples: true });
  const browser = await chromium.launch({ executablePath: chromiumPath });
  try {
    const tools: BenchmarkTools = {
      browser,
      documentAddress: `${core.address}open/Welcome.txt`,
      longDocumentAddress: `${core.address}open/300 pages.txt`,
      largeSheetAddress: `${core.address}open/Large.sheet`,
    };
    const rows: BenchmarkRow[] = [];
    let report = '';
    await mkdir(dirname(reportPath), { recursive: true });
    for (const benchmark of benchmarks) {
      // A benchmark goes by its function's name, which JavaScript takes from the constant it is
      // assigned to, such as 'movingOnSheet'. The order is that of the list, not of the names
      // given.
      if (names.length > 0 && !names.includes(benchmark.name)) continue;
      rows.push(...(await benchmark(tools)));
      report = await format(describe(rows, browser, load), { parser: 'markdown' });
      // All of them take a while, and one may not wait for the end.
      await writeFile(reportPath, report);
    }
    console.log(report);
  } finally {
    // Runs after a failure, too. The folder goes last, once the core that was given it has closed.
    await browser.close();
    await core.close();
    await rm(documentsFolder, { recursive: true });
  }
}

function describe(rows: BenchmarkRow[], browser: Browser, load: number): string {
  const lines = rows.map(
    ({ name, value, unit, besides, mostTimes }) =>
      `| ${name} | ${show(value)} ${unit} | ${besides ? `${show(besides.value)} ${unit}: ${besides.name}` : ''} ` +
      `| ${besides && mostTimes !== undefined ? judge(value / besides.value, mostTimes) : ''} |`,
  );
  const date = new Date().toISOString().slice(0, 10);
  return [
    '| what | figure | beside it | times that |',
    '| --- | --- | --- | --- |',
    ...lines,
    '',
    `${date}, Chromium ${browser.version()}, ${cpus()[0]?.model.trim()}, ${cpus().length} cores` +
      ` with ${Math.round(load)} other tasks under way`,
  ].join('\n');
}

/**
 * Compares the unrounded ratio: 1.504 against 1.5 reads '1.5 of at most 1.5' and is still marked
 * as missed.
 */
function judge(times: number, mostTimes: number): string {
  return `${show(times)} of at most ${show(mostTimes)}${times > mostTimes ? ', **missed**' : ''}`;
}

/** More digits would only show chance. */
function show(value: number): string {
  // 1234.5 becomes '1,230' and 0.04567 becomes '0.0457'.
  return value.toLocaleString('en', { maximumSignificantDigits: 3 });
}
