/*
 * Sets up two test projects with the same generous limits: one runs in Node, the other in a
 * headless Chromium that findChromium locates.
 */
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './scripts/find-programs.mjs';

/** Other work may fill the processor. These limits only end what hangs. */
const patience = {
  retry: 1,
  testTimeout: 180_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: 60_000 } },
};

/**
 * The file name decides where a test under src/base runs: x.page.test.ts goes to the browser,
 * x.test.ts to Node. Tests in the other folders of src go to the browser under either name, so the
 * two patterns must be changed together.
 */
export default defineConfig({
  test: {
    // Of all projects.
    browser: { connectTimeout: 180_000 },
    projects: [
      {
        test: {
          name: 'node',
          ...patience,
          include: ['{src/base,sample-core,scripts,page,l10n,endure}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
          setupFiles: ['scripts/test-globals.ts'],
        },
      },
      {
        test: {
          name: 'page',
          ...patience,
          include: ['src/*/**/*.test.ts'],
          exclude: ['src/base/**/!(*.page).test.ts'],
          setupFiles: ['scripts/test-globals.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
