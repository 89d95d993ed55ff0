import { expect as expectSoon } from '../e2e/editor';

/** Rather tell what one waits for in vain than wait until the day is over. But a busy machine may take minutes. */
export const longestWaitMs = 180_000;

export const expect = expectSoon.configure({ timeout: longestWaitMs });
