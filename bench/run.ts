import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { cpus, loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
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

const reportPath = 'bench/README.md';
const reportHeading = '## Latest figures\n';

/** Runs all benchmarks on the page as it would be delivered, prints the figures and keeps them in the README. */
export async function runBenchmarks(chromiumPath: string): Promise<void> {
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
    for (const benchmark of benchmarks) rows.push(...(await benchmark(tools)));
    const report = await format(describe(rows, browser, load), { parser: 'markdown' });
    console.log(report);
    await keep(report);
  } finally {
    await browser.close();
    await core.close();
    await rm(documentsFolder, { recursive: true });
  }
}

function describe(rows: BenchmarkRow[], browser: Browser, load: number): string {
  const lines = rows.map(
    ({ name, value, unit, besides, limit }) =>
      `| ${name} | ${show(value)} ${unit} | ${besides ? `${show(besides.value)} ${unit}: ${besides.name}` : ''} ` +
      `| ${limit === undefined ? '' : `${show(limit)} ${unit}${value > limit ? ', **missed**' : ''}`} |`,
  );
  const date = new Date().toISOString().slice(0, 10);
  return [
    '| what | figure | beside it | limit |',
    '| --- | --- | --- | --- |',
    ...lines,
    '',
    `${date}, Chromium ${browser.version()}, ${cpus()[0]?.model.trim()}, ${cpus().length} cores` +
      ` with ${Math.round(load)} other tasks under way`,
  ].join('\n');
}

/** More digits would only show chance. */
function show(value: number): string {
  return value.toLocaleString('en', { maximumSignificantDigits: 3 });
}

async function keep(report: string): Promise<void> {
  const [introduction] = (await readFile(reportPath, 'utf8')).split(reportHeading);
  await writeFile(reportPath, `${introduction}${reportHeading}\n${report}`);
}
