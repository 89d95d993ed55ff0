/*
 * Checks which messages are recorded and what the saved file holds. The entries and the debugging
 * flag belong to the module, so they are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSilentConsole, setLogging } from './logging';
import { Log } from './message-log';

beforeEach(() => {
  app.console = createSilentConsole();
  vi.spyOn(console, 'log').mockReturnValue();
});
afterEach(() => {
  Log.clear();
  Log.isTileDebugOn = false;
  vi.restoreAllMocks();
});

/**
 * Catches the link instead of downloading, then reads the blob through its address, which `save`
 * revokes only after a minute.
 */
async function savedText(): Promise<string> {
  const links: HTMLAnchorElement[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    links.push(this);
  });
  Log.save();
  const [link] = links;
  expect(link!.download).toMatch(/^\d+\.csv$/);
  expect(link!.dataset['downloadurl']).toBe(`text/csv:${link!.download}:${link!.href}`);
  return (await fetch(link!.href)).text();
}

test('saves one line for each message, in the order of time', async () => {
  setLogging(true);
  Log.log('late', 'INPUT', undefined, 30);
  Log.log('tile:\r\nnext\nlast', 'INCOMING', '0:256:10:0', 20);
  expect(await savedText()).toBe('20.INCOMING.tile: next last.0:256:10:0\n30.INPUT.late.\n');
  setLogging(false);
});

test('records only while somebody debugs, and keeps only the last messages', async () => {
  Log.log('private', 'INPUT');
  Log.isTileDebugOn = true;
  // Times start at 1, since 0 would be replaced by the current time. The last of the 10,001
  // messages pushes out the one of time 1.
  for (let time = 1; time <= 10_001; time++) Log.log('x', 'INPUT', '', time);
  const lines = (await savedText()).split('\n');
  expect(lines[0]).toBe('2.INPUT.x.');
  // These are 10,000 entries and the empty text behind the last line break.
  expect(lines).toHaveLength(10_001);
});
