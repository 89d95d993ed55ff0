import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './scripts/find-chromium.mjs';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: ['{src/base,sample-core,scripts,page,l10n}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
          setupFiles: ['scripts/test-setup.ts'],
        },
      },
      {
        test: {
          name: 'page',
          include: ['src/*/**/*.test.ts'],
          exclude: ['src/base/**/!(*.page).test.ts'],
          setupFiles: ['scripts/test-setup.ts'],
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
