import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { closeAllDialogs, getOpenDialogs, openDialog } from '../kit/dialog';
import { hideSnackbar } from '../kit/snackbar';
import type { Map } from '../map/map';
import { openTestMap } from './test-map';
import { UIManager } from './ui-manager';

let map: Map;
let manager: UIManager;
const textOf = (selector: string): string | undefined => document.querySelector(selector)?.textContent;
const status = (): string | undefined => textOf('.status-line');

beforeEach(() => {
  vi.useFakeTimers();
  ({ map } = openTestMap());
  manager = map.uiManager = new UIManager(map, {});
  manager.initializeBasicUI();
});

afterEach(() => {
  closeAllDialogs();
  hideSnackbar();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('says what the page is doing, the most urgent first', () => {
  expect(status()).toBe('Connecting...');
  map.fire('statusindicator', { statusType: 'setvalue', value: '50' });
  expect(status()).toBe('Loading... 50%');
  map.fire('statusindicator', { statusType: 'finish' });
  map.fire('docloaded', { status: true });
  expect(status()).toBe('Read-only');
  map.setPermission('edit');
  expect(status()).toBe('All changes saved');
  map.fire('commandstatechanged', { commandName: '.vyn:ModifiedStatus', state: 'true' });
  expect(status()).toBe('Unsaved changes');
  map.fire('showbusy', { label: 'Reconnecting...' });
  expect(status()).toBe('Reconnecting...');
  map.connection.fatal = true;
  map.fire('error', { msg: 'Gone' });
  expect(status()).toBe('Not connected');
});

test('a wait is shown only when it lasts, and counts anew from the last reason', () => {
  map.fire('showbusy', { label: 'Saving...' });
  vi.advanceTimersByTime(600);
  map.fire('showbusy', { label: 'Renaming...' });
  vi.advanceTimersByTime(699);
  expect(textOf('.busy-notice')).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(textOf('.busy-notice')).toBe('Renaming...');
  map.fire('hidebusy');
  expect(textOf('.busy-notice')).toBeUndefined();
});

test('blocks the interface until the core lifts the block', () => {
  map.fire('blockUI', { message: 'Reloading' });
  expect([manager.isUIBlocked(), status()]).toEqual([true, 'Reloading']);
  map.fire('unblockUI');
  expect([manager.isUIBlocked(), status()]).toEqual([false, 'Connecting...']);
});

test('a snackbar replaces the last one, lives its own time and runs its action once', () => {
  const reload = vi.fn();
  manager.showSnackbar('Server is away');
  vi.advanceTimersByTime(9000);
  manager.showSnackbar('Server is <b>back</b>', 'RELOAD', reload);
  vi.advanceTimersByTime(9000);
  expect(textOf('.snackbar > span')).toBe('Server is <b>back</b>');
  document.querySelector<HTMLElement>('.snackbar-action')?.click();
  expect(reload).toHaveBeenCalledOnce();
  expect(textOf('.snackbar')).toBeUndefined();
});

test.each([
  ['a text', { msg: '<i>Disk</i> full' }, '<i>Disk</i> full'],
  [
    'a failed command',
    { cmd: 'save', kind: '$& broken' },
    'The server encountered a $& broken error while parsing the save command.',
  ],
  ['a document that is retried anyway', { cmd: 'load', kind: 'docunloading' }, undefined],
])('an error with %s takes the place of earlier dialogs', (_name, error, expected) => {
  openDialog({ title: 'Earlier' });
  map.fire('error', error);
  expect(getOpenDialogs().map(({ options }) => options.message)).toEqual(expected ? [expected] : []);
});

test('after a fatal error the phone app offers the way back to its documents', () => {
  const postMobileMessage = vi.fn();
  vi.stubGlobal('ThisIsAMobileApp', true);
  vi.stubGlobal('postMobileMessage', postMobileMessage);
  map.connection.fatal = true;
  map.fire('error', { msg: 'Gone' });
  document.querySelector<HTMLElement>('.dialog-buttons .primary')?.click();
  expect(postMobileMessage).toHaveBeenCalledWith('BYE');
});

test.each([
  ['https://example.com/?a=<b>', true],
  ['mailto:ann@example.com', true],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
  ['no address', false],
])('asks before it follows %s; can be opened: %s', (url, canOpen) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  map.fire('hyperlinkclicked', { url, coordinates: '' });
  expect(textOf('.external-address')).toBe(url);
  document.querySelector<HTMLElement>('.dialog-buttons .primary')?.click();
  expect(open.mock.calls).toEqual(canOpen ? [[url, '_blank', 'noopener']] : []);
});

test('shows the name that the host gives the document', () => {
  const field = document.querySelector<HTMLInputElement>('#document-name-input');
  map.fire('wopiprops', { BaseFileName: 'q3.ods', BreadcrumbDocName: 'Quarterly figures' });
  expect([field?.value, field?.hidden]).toEqual(['Quarterly figures', false]);
});
