/*
 * Checks which permission comes into force for the one asked for, depending on the device, the
 * file name and the lock, and how the edit button leads from reading to editing. The tests set a
 * permission, press the button, answer the dialog if one opens, and then look at the permission,
 * the button and the messages sent to the core.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { closeAllDialogs, getOpenDialogs } from '../kit/dialog';
import { openTestMap } from './test-map';

afterEach(() => {
  // Walks over a copy, so that no dialog is skipped if closing one takes it out of the list.
  for (const dialog of [...getOpenDialogs()]) dialog.close();
  vi.unstubAllGlobals();
});

const editButton = (): HTMLElement => document.getElementById('mobile-edit-button')!;
const lastMessage = (): string | undefined => getOpenDialogs().at(-1)?.options.message;
const press = (label: string): void =>
  [...document.querySelectorAll<HTMLElement>('dialog button')]
    .find(({ textContent }) => textContent === label)!
    .click();

// Of the names tried on a desktop, only 'notes.txt' is held back. 'archive.txt.gz' merely contains
// the ending and 'data.TXT' has it in capitals, so both are edited at once.
test.each([
  ['desktop', 'a.odt', 'edit', 'edit', false],
  ['desktop', 'a.odt', 'view', 'view', false],
  ['desktop', 'notes.txt', 'edit', 'readonly', true],
  ['desktop', 'archive.txt.gz', 'edit', 'edit', false],
  ['desktop', 'data.TXT', 'edit', 'edit', false],
  ['tablet', 'a.odt', 'edit', 'readonly', true],
  ['mobile', 'a.odt', 'readonly', 'readonly', false],
] as const)(
  'on a %s, "%s" opened with "%s" begins with "%s"; edit button: %s',
  (device, name, asked, ...expected) => {
    const { map } = openTestMap(device);
    map.wopi.BaseFileName = name;
    const announced: string[] = [];
    map.on('updatepermission', ({ perm }) => announced.push(perm));
    map.setPermission(asked);
    expect([map.permission, !editButton().hidden]).toEqual(expected);
    // Listeners hear once, and of the permission in force: 'notes.txt' asks for 'edit' and
    // announces 'readonly'.
    expect(announced).toEqual([expected[0]]);
  },
);

test('the button on a tablet leads to editing, and only then asks the core for an editing session', () => {
  const { map, sent } = openTestMap('tablet');
  map.setPermission('edit');
  expect(sent).toEqual([]);
  editButton().click();
  expect([map.isPermissionEdit(), editButton().hidden, sent]).toEqual([true, true, ['requestqoksession']]);
  expect(map.focus).toHaveBeenCalledOnce();
  // After a new connection, one need not press it again.
  map.renewPermission('edit');
  expect([map.isPermissionEdit(), editButton().hidden]).toEqual([true, true]);
});

// The test presses the first label of each row, which leads to the permission at its end. Where
// copies are forbidden, the offer to save one is missing.
test.each([
  ['notes.txt', false, ['Continue editing', 'Save as ODF format'], 'edit'],
  ['notes.txt', true, ['Continue editing'], 'edit'],
  ['report.xlsb', false, ['Continue read only', 'Save as ODF format'], 'readonly'],
])(
  'before "%s" is edited (copies forbidden: %s), the user chooses',
  (name, isForbidden, labels, permission) => {
    const { map } = openTestMap();
    Object.assign(map.wopi, { BaseFileName: name, UserCanNotWriteRelative: isForbidden });
    map.setPermission('edit');
    editButton().click();
    expect(
      getOpenDialogs()
        .at(-1)
        ?.options.buttons?.map(({ label }) => label),
    ).toEqual(labels);
    press(labels[0]!);
    expect(map.permission).toBe(permission);
  },
);

// The ending is added only where it is not there yet. Another one stays, so 'copy.txt' becomes
// 'copy.txt.odt', while the name proposed in the field has its ending exchanged.
test.each([
  ['copy', 'copy.odt'],
  ['copy.odt', 'copy.odt'],
  ['copy.txt', 'copy.txt.odt'],
])('a copy named "%s" is saved as "%s"', (typed, saved) => {
  const { map } = openTestMap();
  map.wopi.BaseFileName = 'notes.txt';
  map.setPermission('edit');
  editButton().click();
  press('Save as ODF format');
  const field = document.querySelector<HTMLInputElement>('dialog input')!;
  expect(field.value).toBe('notes.odt');
  field.value = typed;
  press('OK');
  expect(map.saveAs).toHaveBeenCalledWith(saved, 'odt');
  // Saving a copy does not open this file for editing.
  expect(map.isPermissionEdit()).toBe(false);
});

test('a file that is locked can be tried again, and only its lock lets the user edit', () => {
  const { map, sent } = openTestMap();
  map.setPermission('readonly');
  map.onLockFailed('Ann has it');
  expect(lastMessage()).toBe(
    'The document could not be locked, and is opened in read-only mode.\nServer returned this reason:\n"Ann has it"',
  );
  closeAllDialogs();
  // A reconnection applies the permission again.
  map.setPermission('edit');
  // After a failed lock, being given 'edit' again is not enough.
  expect(map.isPermissionReadOnly()).toBe(true);
  editButton().click();
  // The press only asks for the lock. Editing begins with onLocked, further down.
  expect(sent).toEqual(['attemptlock']);
  map.onLockFailed('');
  // Without a reason from the server, the message has no part that quotes one.
  expect(lastMessage()).toBe('The document could not be locked.');
  closeAllDialogs();

  map.onLocked();
  expect([map.isPermissionEdit(), editButton().hidden]).toEqual([true, true]);
  // Once the file is locked for the user, a late refusal opens no dialog.
  map.onLockFailed('');
  expect(getOpenDialogs()).toHaveLength(0);
});
