/*
 * Checks how Print opens, keeps and removes its frames, with a fake clock in place of five real
 * minutes. The first test follows three frames through their lives; the second follows a failed
 * fetch, which must end before any frame is made.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import { Print } from './printing';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('each print has a frame for five minutes, and leaves the focus where the user is', async () => {
  vi.useFakeTimers();
  const { map } = createTestMap({}, { handlers: [] });
  const print = new Print(map);
  const frames = (): HTMLIFrameElement[] => [...document.querySelectorAll<HTMLIFrameElement>('.print-frame')];
  const field = document.createElement('input');
  document.body.append(field);
  const printNow = (): void => {
    field.focus();
    print.open(new Blob());
    // The load handler is called by hand, and print() is replaced so that no real dialog opens.
    const frame = print.frame!;
    vi.spyOn(frame.contentWindow!, 'print').mockReturnValue();
    print.onLoaded(frame);
    expect(document.activeElement).toBe(field);
  };
  // Nothing is ever shown in this one.
  print.open(new Blob());
  printNow();
  vi.advanceTimersByTime(100_000);
  printNow();
  const last = print.frame;
  // The clock stands at 300,000: both frames from the start are gone, and the one opened at
  // 100,000 has 100,000 left.
  vi.advanceTimersByTime(200_000);
  expect(frames()).toEqual([last]);
  expect(document.activeElement).toBe(field);
  vi.advanceTimersByTime(100_000);
  expect(frames()).toEqual([]);
});

test('nothing is printed when the file can not be had', async () => {
  const { map } = createTestMap({}, { handlers: [] });
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('Gone', { status: 404 })));
  const print = new Print(map);
  await print.onFileReady('/gone');
  expect(print.frame).toBeUndefined();
});
