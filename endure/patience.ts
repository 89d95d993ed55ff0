import { expect as expectSoon } from '../e2e/editor';

/** Rather tell what one waits for in vain than wait until the day is over. But a busy machine may take minutes. */
export const longestWaitMs = 180_000;

/** For what may go while one looks at it. Whoever does that again and again would wait for it in vain. */
export const glance = { timeout: 5000 };

export const expect = expectSoon.configure({ timeout: longestWaitMs });
