/*
 * Drives UserList through the events of a test map and reads the result from the page. A batch
 * counts as told once updateviewslist follows the addview or removeview events, so the tests fire
 * them in that order. The map is shared through one variable that each open replaces, and the
 * clock is faked around every test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createBar } from '../kit/toolbar';
import type { DocumentMap } from '../map/map';
import { addDocument, openTestMap } from './test-map';
import { UserList } from './user-list';

let map: DocumentMap;
const texts = (selector: string): string[] =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
const summary = (): HTMLElement => document.getElementById('userListSummary')!;

/**
 * View ids are positions in the fixed list: Ann is 0, Ben 1, Cem 2. Ann's id is that of the
 * session itself, which is why she is listed as "You".
 */
function join(...names: string[]): void {
  for (const username of names)
    map.fire('addview', {
      viewId: ['Ann', 'Ben', 'Cem'].indexOf(username),
      username,
      extraInfo: undefined,
      readonly: username === 'Cem',
    });
  map.fire('updateviewslist');
}

function open(device: 'desktop' | 'tablet'): UserList {
  ({ map } = openTestMap(device));
  addDocument(map, 'text');
  return new UserList(map);
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Pending timers must run while the fake clock is still in place; the real one would not fire
  // them.
  vi.runAllTimers();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('lists who is here, and tells only of those who come later', () => {
  open('desktop');
  join('Ann');
  expect(summary().hidden).toBe(true);
  // A new map and list, so the join that follows is an opening batch again.
  open('desktop');
  join('Ann', 'Ben');
  expect([summary().title, texts('.note')]).toEqual(['2 users', []]);
  join('Cem');
  expect([texts('.username'), texts('.note')]).toEqual([
    ['You', 'Ben', 'Cem (Readonly)'],
    ['Cem has joined'],
  ]);
  // Had the name been parsed as markup, the tags would be missing from the text content compared
  // below.
  map.fire('removeview', { viewId: 1, username: '<b>Ben</b>' });
  map.fire('updateviewslist');
  // The newest notice takes the place of the last one.
  expect([texts('.username'), texts('.note')]).toEqual([['You', 'Cem (Readonly)'], ['<b>Ben</b> has left']]);
});

test('a click on a user follows them, until one clicks on oneself', () => {
  open('desktop');
  join('Ann', 'Ben', 'Cem');
  summary().click();
  const rows = [...document.querySelectorAll<HTMLElement>('.user-list-item')];
  rows[1]!.click();
  expect(map.followUser).toHaveBeenCalledWith(1);
  expect(rows.map(({ className }) => className.includes('selected-user'))).toEqual([false, true, false]);
  expect(document.getElementById('userListPopover')?.hidden).toBe(true);
  // Row 0 is our own view, so followUser ends the following instead of starting one.
  rows[0]!.click();
  expect(map.setFollowing).toHaveBeenCalledWith(false);
});

test('a reconnection tells of nobody who came or went', () => {
  open('desktop');
  join('Ann', 'Ben');
  // No updateviewslist follows these removals, so "has left" is never told. Our own view then
  // comes back in the next batch, which counts as an opening and drops its news as well.
  for (const viewId of [0, 1]) map.fire('removeview', { viewId, username: 'Somebody' });
  map.fire('wopiprops', {});
  join('Ann', 'Ben');
  expect(texts('.note')).toEqual([]);
});

test.each([
  [[], '2', false],
  [['desktop'], '2', false],
  [['tablet'], '2', true],
  [['true'], '2', true],
])('with "HideUserList" %j, the item on a tablet says "%s"; hidden: %s', (hidden, text, isHidden) => {
  open('tablet');
  map.wopi.HideUserList = hidden;
  // The bar has to exist before the join, because the count is written to it when the list is
  // complete.
  const bar = createBar('actionbar', document.body, [{ type: 'drop', id: 'userlist' }], { label: 'Status' });
  join('Ann', 'Ben');
  expect(bar.get('userlist')).toMatchObject({ text, hidden: isHidden });
  bar.destroy();
});
