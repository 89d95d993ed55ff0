/*
 * Runs `goToPage` on a three-page text, once with the right to edit and once without, and checks
 * the messages sent, the current page and the scroll offset.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Permission } from '../frame/permissions';
import { openTestDocument } from '../document/test-document';
import { navigationFeatures } from './navigation';

afterEach(() => vi.unstubAllGlobals());

const threePages = 'status: type=text parts=3 current=0 width=15000 height=30000 viewid=0 pagerectangles=';

function openPages(permission: Permission) {
  const opened = openTestDocument('text', permission);
  Object.assign(opened.map, navigationFeatures);
  opened.receive(`${threePages}0,0,15000,9000;0,10000,15000,9000;0,20000,15000,9000`);
  // What opening the document sent must not count among the messages that a test expects.
  opened.socket.take();
  return opened;
}

test('who edits goes to a page with the caret, and stays at the last one', () => {
  const { map, socket, layer } = openPages('edit');
  // No answer comes between the steps, so each counts from the page just set: 1, 2, nothing for 3,
  // 1, 0, nothing for 7.
  for (const page of ['next', 'next', 'next', 'prev', 0, 7] as const) map.goToPage(page);
  expect(socket.take()).toEqual([2, 3, 2, 1].map((page) => `setpage page=${page - 1}`));
  expect(layer._currentPage).toBe(0);
});

test('who reads scrolls there, and still sees the end of the page before', () => {
  const { map, socket } = openPages('readonly');
  map.goToPage('next');
  // Of 500 pixels, a quarter; the page starts at pixel 666.
  expect(map.scrollOffset().y).toBeCloseTo(10_000 / 15 - 125, -1);
  expect(socket.take().filter((message) => message.startsWith('setpage'))).toEqual([]);
});
