/*
 * Types into the document's name field as a user would, and checks what it shows and whether the
 * new name leads to a rename, a copy or nothing. openName builds the page and the map, then fires
 * the two events that bring the field to life. The properties given to it decide what the user may
 * do, and the spies it returns show what was asked of the map.
 */
import { expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import type { GivenMapOptions } from '../map/options';
import { DocumentNameInput } from './document-name';

function openName(properties: object, options: GivenMapOptions = {}) {
  const { map } = createTestMap({
    wopi: true,
    wopiSrc: 'http://host/wopi/files/reports/q3.ods',
    ...options,
  });
  // The field must be in the page before onAdd looks for it. Replacing it also quiets the window
  // listener of an earlier call, whose field can no longer have the focus.
  document.body.innerHTML =
    '<label for="document-name-input">Document name</label><input id="document-name-input" disabled hidden>';
  const actions = { saveAs: vi.fn(), renameFile: vi.fn(), onGotFocus: vi.fn(), onLostFocus: vi.fn() };
  const wopi = { BaseFileName: 'q3.ods', BreadcrumbDocName: 'Quarterly figures', ...properties };
  // The names are read from map.wopi, not from the event, so this has to come before "wopiprops"
  // is fired.
  Object.assign(map, actions, { wopi });
  new DocumentNameInput().onAdd(map);
  map.fire('wopiprops', wopi);
  map.fire('doclayerinit');
  const field = document.querySelector<HTMLInputElement>('#document-name-input')!;
  const press = (key: string) => field.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
  return { field, press, ...actions };
}

test('the Android app has its own copy of the document, and shows no name for that', () => {
  vi.stubGlobal('ThisIsTheAndroidApp', true);
  // Without a WOPI host, showName would reveal the field; on Android it must not.
  const { field } = openName({}, { wopi: false, doc: 'file:///cache/copy123.ods' });
  vi.unstubAllGlobals();
  expect(field.hidden).toBe(true);
});

/**
 * Just an explicit false makes the field editable; a missing value leaves it disabled.
 */
const writable = { UserCanNotWriteRelative: false };
const renamable = { ...writable, UserCanRename: true, SupportsRename: true };

test("the browser's tab has the document's name, and the field has a label in the user's language", () => {
  vi.stubGlobal('_', (text: string) => `${text}, translated`);
  const { field } = openName({});
  vi.unstubAllGlobals();
  expect([document.title, field.labels![0]!.textContent]).toEqual([
    'Quarterly figures',
    'Document name, translated',
  ]);
});

test('shows the name that the host gives, and offers that of the file to whoever may change it', () => {
  const { field, press, onGotFocus } = openName(writable);
  // The path is "/wopi/files/reports/q3.ods" without "/wopi/files", the file's name and the last
  // slash.
  expect([field.value, field.hidden, field.title]).toEqual([
    'Quarterly figures',
    false,
    'q3.ods\nPath: /reports',
  ]);
  field.focus();
  // The selection ends at the last dot, so typing replaces "q3" and keeps ".ods".
  expect([field.value, field.value.slice(0, field.selectionEnd!)]).toEqual(['q3.ods', 'q3']);
  press('Escape');
  expect(field.value).toBe('Quarterly figures');
  // Bars leave the keyboard where it is.
  field.focus();
  field.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(document.activeElement).toBe(field);
  // A dispatched event does not move the focus by itself, so it is the field's own listener that
  // gives it up. With Escape, that makes two returns to the document.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect([field.value, document.activeElement, onGotFocus.mock.calls.length]).toEqual([
    'Quarterly figures',
    document.body,
    2,
  ]);
  expect(openName({}).field.disabled).toBe(true);
});

// ".1" is no document format, so it stays part of the name, while ".ODS" counts as the file's own
// ending. "q3" gets ".ods" back and is then the old name, so nothing happens. ".ods" has no stem,
// and ".summary" begins with a dot.
test.each([
  [renamable, 'summary.ods', 'renameFile', 'summary'],
  [renamable, 'q3.xlsx', 'saveAs', 'q3.xlsx'],
  [renamable, 'q3.ots', 'saveAs', 'q3.ots'],
  [renamable, 'summary', 'renameFile', 'summary'],
  [renamable, 'Plan v2.1', 'renameFile', 'Plan v2.1'],
  [renamable, 'Plan.ODS', 'renameFile', 'Plan'],
  [renamable, '.ods', undefined, undefined],
  [renamable, '.summary', undefined, undefined],
  [renamable, 'q3.ods', undefined, undefined],
  [renamable, 'q3', undefined, undefined],
  [writable, 'Plan v2.1', 'saveAs', 'Plan v2.1.ods'],
  [{ ...renamable, BaseFileName: 'README' }, 'Plan v2.1', 'renameFile', 'Plan v2.1'],
])('with %o, "%s" goes to %s', (properties, name, action, argument) => {
  const opened = openName(properties);
  // Focusing puts the file's name into the field, so the new name has to be set afterwards.
  opened.field.focus();
  opened.field.value = name;
  opened.press('Enter');
  // Both are checked, so a rename that also saved a copy would fail; where no action is given,
  // neither may be called.
  for (const other of ['saveAs', 'renameFile'] as const)
    expect(opened[other].mock.calls).toEqual(other === action ? [[argument]] : []);
});
