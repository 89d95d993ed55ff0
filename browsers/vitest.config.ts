import { defineConfig } from 'vitest/config';

/** What every browser must do, in those that have no place in the other tests. */
export default defineConfig({
  test: {
    root: import.meta.dirname,
    retry: 1,
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
