// Measures how fast the page is, prints the figures and keeps them in test-results/benchmarks.md.
import { installPackages, needChromium } from './install.mjs';

installPackages();
const chromiumPath = needChromium();
const { tsImport } = await import('tsx/esm/api');
const { runBenchmarks } = await tsImport('../bench/run.ts', import.meta.url);
await runBenchmarks(chromiumPath, process.argv.slice(2));
