/*
 * Checks the list of a document's open views and the choice of whom to follow, through the map's
 * methods. Each test reads the results from the map or its layer, from the map's events, and from
 * the messages meant for the host page, which openMap gathers.
 */
import { expect, test, vi } from 'vitest';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from './test-map';
import type { ViewInfo } from './views';

const ann: ViewInfo = { id: 3, userid: 'u1', username: 'Ann', color: 0x0646a2, readonly: '0' };
/**
 * The same user with a second view, a lower id and a picture, which is what gets a view listed by
 * user name.
 */
const annToo: ViewInfo = { ...ann, id: 1, userextrainfo: { avatar: 'ann.png' } };
/**
 * Every plain object inherits a member of this name, so a careless lookup by name would find
 * something wrong. Without a readonly field, the view may not edit.
 */
const constructor: ViewInfo = { id: 2, userid: 'u2', username: 'constructor', color: 0 };

function openMap() {
  const { map } = createTestMap();
  const posted: Record<string, unknown>[] = [];
  // The arguments are laid flat beside the message's name, so one object describes a message.
  map.on('postMessage', ({ msgId, args }) => posted.push({ msgId, ...args }));
  return { map, posted };
}

test('the map and the host page hear who comes and goes', () => {
  const { map, posted } = openMap();
  const heard = vi.fn();
  map.on('addview', heard);
  map.on('removeview', heard);
  map.addView(ann);
  map.removeView(3);
  expect(posted).toEqual([
    expect.objectContaining({
      msgId: 'View_Added',
      ViewId: 3,
      UserName: 'Ann',
      Color: '#0646a2',
      ReadOnly: '0',
    }),
    { msgId: 'View_Removed', Deprecated: true, ViewId: 3 },
  ]);
  // One mock listens to both events, so this also pins their order.
  expect(heard.mock.calls).toEqual([
    [{ viewId: 3, username: 'Ann', extraInfo: undefined, readonly: false }],
    [{ viewId: 3, username: 'Ann' }],
  ]);
  expect(map.hasInfoForView(3)).toBe(false);
});

test('users are found by name, whatever it is, and who does not say that they may edit may not', () => {
  const { map } = openMap();
  for (const info of [ann, annToo, constructor]) map.addView(info);
  // Ids are whole numbers, which objects list in ascending order. Ann's view 1 therefore comes
  // before 3, though it was added later.
  expect(['Ann', 'constructor', 'Ben'].map((name) => map.getViewId(name))).toEqual([1, 2, -1]);
  expect([1, 2].map((id) => map.isViewReadOnly(id))).toEqual([false, true]);
  expect(Object.keys(map.viewInfoByUserName)).toEqual(['Ann']);
  map.removeView(3);
  expect(Object.keys(map.viewInfoByUserName)).toEqual([]);
  expect(map.getViewName(1)).toBe('Ann');
});

test.each([
  ['another user', [true, 5], ['user', 5], [5]],
  ['the editor in place of oneself', [true, 0], ['editor', 7], [7]],
  ['the editor when nobody is named', [undefined, undefined], ['editor', 7], [7]],
  ['nobody', [false, undefined], [undefined, -1], []],
] as const)('one can follow %s', (_name, [isFollowing, viewId], expected, visited) => {
  const { map, posted } = openMap();
  const goTo = vi.fn();
  // The layer starts out following view 9, so a change can be told from what was there. View 0 is
  // the map's own, which nobody can follow, and so the editor 7 takes its place.
  const layer = giveLayer(map, { editorId: 7, followedViewId: 9, viewCursors: { goTo } });
  const deselected = vi.fn();
  map.on('deselectuser', deselected);
  map.setFollowing(isFollowing, viewId);
  const { following, followedViewId: followed } = layer;
  expect([following, followed]).toEqual(expected);
  expect(goTo.mock.calls.flat()).toEqual(visited);
  // The event must name the view that was followed until now, so it has to fire before the id
  // becomes -1.
  expect(deselected.mock.calls).toEqual(followed === -1 ? [[{ viewId: 9 }]] : []);
  expect(posted).toEqual([
    {
      msgId: 'FollowUser_Changed',
      FollowedViewId: followed,
      IsFollowUser: following === 'user',
      IsFollowEditor: following === 'editor',
    },
  ]);
});
