/*
 * Tests the address field and the function button of the formula bar in a test spreadsheet. The
 * tests fire the map's events in place of the core, act as the user in the page, and compare the
 * commands that went out. `openFormulaBar` has to come first in each.
 */
import { userEvent } from 'vitest/browser';
import { expect, test, vi } from 'vitest';
import { openTestDocument } from '../../document/test-document';
import { bars } from '../../kit/toolbar';
import { FormulaBar } from './formula-bar';

function openFormulaBar() {
  const opened = openTestDocument('spreadsheet');
  const { map, socket } = opened;
  // `onAdd` looks for this element and does nothing without it.
  document.body.insertAdjacentHTML('beforeend', '<div id="formulabar" style="display: none"></div>');
  new FormulaBar().onAdd(map);
  map.fire('doclayerinit');
  const field = document.querySelector<HTMLInputElement>('#addressInput')!;
  // Taking empties the list, so each check sees just the commands since the one before.
  const takeCommands = (): string[] => socket.take().filter((message) => message.startsWith('vyn '));
  return { ...opened, field, takeCommands };
}

test('goes to the cell that one types, and shows the one with the cell cursor', async () => {
  const { map, field, takeCommands } = openFormulaBar();
  map.fire('celladdress', { address: 'A1' });
  await userEvent.click(field);
  await userEvent.keyboard('b7');
  // The field has the focus, so the new address is remembered but does not overwrite what is being
  // typed.
  map.fire('celladdress', { address: 'A2' });
  expect(field.value).toBe('b7');

  // Drawing the bar anew must keep the field with its text and focus, or Enter would not send
  // "b7".
  bars.get('formulabar')?.refresh();
  await userEvent.keyboard('{Enter}');
  expect(takeCommands()).toEqual(['vyn .vyn:GoToCell {"ToPoint":{"type":"string","value":"b7"}}']);
  expect(map.hasFocus()).toBe(true);
  // Enter gave the focus back to the map, so the field follows the cell cursor again.
  map.fire('celladdress', { address: 'B7' });
  expect(field.value).toBe('B7');

  await userEvent.click(field);
  // Escape sends its command and moves the focus to the map; the blur then puts "B7" back.
  await userEvent.keyboard('nonsense{Escape}');
  expect([takeCommands(), field.value, map.hasFocus()]).toEqual([['vyn .vyn:Cancel'], 'B7', true]);
  await userEvent.click(field);
  // Tab only leaves the field: the blur restores the address, and nothing is sent.
  await userEvent.keyboard('c3{Tab}');
  expect([takeCommands(), field.value]).toEqual([[], 'B7']);
});

test('shows no address as long as nobody knows where the user is', () => {
  const { map, field } = openFormulaBar();
  map.fire('celladdress', { address: 'B4' });
  const isPlaceless = vi.spyOn(map.textInput, 'isPlaceless', 'get').mockReturnValue(true);
  // This empties the field but not the remembered address, so "B4" can return below without the
  // core telling it again.
  map.fire('userplace');
  expect(field.value).toBe('');
  isPlaceless.mockReturnValue(false);
  map.fire('userplace');
  expect(field.value).toBe('B4');
});

test('lets nobody go elsewhere or copy who may not', () => {
  const { map, field, takeCommands } = openFormulaBar();
  map.wopi.DisableCopy = true;
  // `dispatchEvent` returns false when a listener prevented the default, which here is the
  // copying.
  expect(field.dispatchEvent(new ClipboardEvent('copy', { cancelable: true }))).toBe(false);
  map.options.permission = 'readonly';
  // The bar checks the permission when this event comes; changing the option alone would leave the
  // field enabled.
  map.fire('updatepermission', { perm: 'readonly' });
  bars.get('formulabar')?.click('functiondialog');
  expect([takeCommands(), field.disabled]).toEqual([[], true]);
});

test('opens the list of functions, on phones the one that has come already', () => {
  const { map, takeCommands } = openFormulaBar();
  const click = (): void => bars.get('formulabar')?.click('functiondialog');
  click();
  expect(takeCommands()).toEqual(['vyn .vyn:FunctionDialog']);
  map.fire('commandstatechanged', { commandName: '.vyn:FunctionDialog', state: 'disabled' });
  click();
  expect(takeCommands()).toEqual([]);
  map.fire('commandstatechanged', { commandName: '.vyn:FunctionDialog', state: 'enabled' });
  vi.stubGlobal('mode', { ...mode, isMobile: () => true });
  const open = vi.fn();
  map.on('mobilewizard', open);
  // With this data at hand, a phone opens the list from it and asks the core for nothing.
  map.functionWizardData = { id: 'functions', type: 'container' };
  click();
  expect([takeCommands(), open.mock.calls]).toEqual([[], [[{ data: map.functionWizardData }]]]);
});
