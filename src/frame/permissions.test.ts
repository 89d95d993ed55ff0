import { afterEach, expect, test, vi } from 'vitest';
import { closeAllDialogs, getOpenDialogs } from '../kit/dialog';
import { openTestMap } from './test-map';

afterEach(() => {
  closeAllDialogs();
  vi.unstubAllGlobals();
});

test('announces each permission, and asks the core for an editing session', () => {
  const { map, sent } = openTestMap();
  const announced: string[] = [];
  map.on('updatepermission', ({ perm }) => announced.push(perm));
  map.setPermission('view');
  expect([map.isPermissionEdit(), map.isPermissionReadOnly(), sent]).toEqual([false, false, []]);
  map.setPermission('edit');
  expect([map.isPermissionEdit(), sent]).toEqual([true, ['requestqoksession']]);
  expect(announced).toEqual(['view', 'edit']);
});

test('a file that is locked can be tried again until the user may edit', () => {
  const { map, sent } = openTestMap();
  const editButton = (): HTMLElement | null => document.getElementById('mobile-edit-button');
  const lastAlert = (): string | undefined => getOpenDialogs().at(-1)?.options.message;
  map.setPermission('readonly');
  map.onLockFailed('Ann has it');
  expect(lastAlert()).toBe(
    'The document could not be locked, and is opened in read-only mode.\nServer returned this reason:\n"Ann has it"',
  );
  editButton()?.click();
  expect(sent).toEqual(['attemptlock']);
  map.onLockFailed('');
  expect(lastAlert()).toBe('The document could not be locked.');

  closeAllDialogs();
  map.setPermission('edit');
  expect(editButton()).toBeNull();
  map.onLockFailed('');
  expect(getOpenDialogs()).toHaveLength(0);
});

test('keeps the restrictions of one map from another', () => {
  const { map } = openTestMap();
  map._setRestrictions({ IsRestrictedUser: 1, RestrictedCommandList: ['.vyn:Italic'] });
  expect(map.Restriction).toEqual({ isRestrictedUser: true, restrictedCommandList: ['.vyn:Italic'] });
  expect(openTestMap().map.Restriction.isRestrictedUser).toBe(false);
});
