/*
 * Checks when listeners start and stop hearing events.
 */
import { expect, test } from 'vitest';
import { EventHub } from './event-hub';

test('a listener hears events until its signal aborts, also when it goes while we fire', () => {
  const hub = new EventHub<{ moved: number; done: void }>();
  const heard: string[] = [];
  const stop = new AbortController();
  hub.on('moved', (x) => {
    heard.push(`first ${x}`);
    stop.abort();
  });
  hub.on('moved', (x) => heard.push(`second ${x}`), stop.signal);
  // The first listener aborts the second's signal during this call, yet the second still hears 1,
  // because `fire` copied the set beforehand.
  hub.fire('moved', 1);
  hub.fire('moved', 2);
  hub.fire('done');
  expect(heard).toEqual(['first 1', 'second 1', 'first 2']);
  expect(hub.listens('done')).toBe(false);
});
