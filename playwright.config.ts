import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/find-programs.mjs';

export default defineConfig({
  testMatch: '{e2e,endure}/*.spec.ts',
  fullyParallel: true,
  // It is emptied first, and other tests have their results beside it.
  outputDir: 'test-results/pages',
  forbidOnly: Boolean(process.env.CI),
  // A busy machine may take its time: this only ends what hangs. Speed is measured in the benchmarks.
  timeout: 180_000,
  // The list of "flaky" ones at the end names those that needed it: they are to be mended.
  retries: 1,
  expect: { timeout: 30_000, toPass: { timeout: 30_000 } },
  use: {
    browserName: 'chromium',
    launchOptions: { executablePath: findChromium() },
    viewport: { width: 1280, height: 800 },
    screenshot: 'only-on-failure',
  },
});
