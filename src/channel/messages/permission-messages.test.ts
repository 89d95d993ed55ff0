/*
 * Checks how the permission a page was opened with combines with the one the server sends, in
 * `app.file` as well as in the map's options.
 */
import { expect, test } from 'vitest';
import { openTestSession } from './test-session';

// A page opened for "view" stays there when told "edit" or `readOnly`, although `disableSidebar`
// still follows the `perm:` message.
test.each([
  ['edit', 'perm: view', 'view', { disableSidebar: true, readOnly: false }],
  ['edit', 'perm: readonly', 'readonly', { disableSidebar: true, readOnly: true }],
  ['view', 'perm: edit', 'view', { disableSidebar: false, readOnly: false }],
  [
    'edit',
    'filemode:{"readOnly":true,"editComment":true}',
    'readonly',
    { readOnly: true, editComment: true },
  ],
  ['view', 'filemode:{"readOnly":true}', 'view', { readOnly: false, editComment: false }],
] as const)('opened for "%s", "%s" leaves "%s"', (opened, message, permission, file) => {
  const { receive, map, takeLog } = openTestSession();
  map.options.permission = opened;
  receive(message);
  expect(takeLog('deliver')).toEqual([['renewPermission', permission]]);
  expect(map.options.permission).toBe(permission);
  expect(app.file).toMatchObject(file);
});
