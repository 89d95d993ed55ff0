/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../page/styles/dialog.css';
import '../../page/styles/wiredialog.css';
import type { Map as DocumentMap } from '../map/map';
import { Wiredialog } from './dialog-manager';
import type { DialogNode } from './dialog-window';
import type { WidgetNode } from './nodes';
import { openTestMap } from './test-map';

let map: DocumentMap;
let sent: string[];
let manager: Wiredialog;

beforeEach(() => {
  ({ map, sent } = openTestMap());
  manager = new Wiredialog(map);
  manager.listen();
});

afterEach(() => vi.useRealTimers());

const field = (text: string): WidgetNode => ({ id: 'name', type: 'edit', text });
const show = (id: string, fields: DialogNode = {}): void =>
  map.fire('wiredialog', {
    data: { id, jsontype: 'dialog', type: 'dialog', title: id, children: [field('')], ...fields },
  });
const windowOf = (id: string): HTMLElement => document.getElementById(id)!;
const openWindows = (): string[] =>
  [...document.querySelectorAll('.wiredialog-container')].map(({ id }) => id);
const pressEscape = (): boolean => manager.handleKeyEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
/** The events that the core got, such as "5 close". */
const events = (): string[] =>
  sent.map((text) => text.replace(/^dialogevent (\S+) .*"cmd": "(\w+)".*/, '$1 $2'));

test('Enter in a field presses the default button', async () => {
  const ok = { id: 'ok', type: 'pushbutton', text: 'OK', has_default: true };
  show('5', { responses: [{ id: 'ok', response: 1 }], children: [field('Ann'), ok] });
  expect(document.activeElement?.id).toBe('name');
  await userEvent.keyboard('{Enter}');
  expect(sent).toEqual(['dialogevent 5 {"id":"ok", "cmd": "click", "data": "1", "type": "responsebutton"}']);
});

test('Escape closes the last window first, but leaves it to the core to close a pop-up', () => {
  show('12');
  show('busypopup', { type: 'modalpopup' });
  show('5');
  expect(pressEscape()).toBe(true);
  expect([events(), openWindows()]).toEqual([['busypopup close'], ['12', 'busypopup', '5']]);
  map.fire('wiredialog', { data: { id: 'busypopup', action: 'close' } });
  expect(document.querySelector('.wiredialog-overlay')).toBeNull();
  pressEscape();
  pressEscape();
  expect(events()).toEqual(['busypopup close', '12 close', '5 close']);
  expect([pressEscape(), manager.hasDialogOpened()]).toEqual([false, false]);
});

test('a dialog with more rows than a screen shows has them all after a moment, or at once if the last has the focus', async () => {
  const children = Array.from({ length: 100 }, (_, row) => ({ id: `row${row}`, type: 'edit' }));
  const isLastVisible = (): boolean => document.getElementById('row99')!.checkVisibility();
  show('5', { vertical: true, children });
  expect([document.activeElement?.id, isLastVisible()]).toEqual(['row0', false]);
  await vi.waitFor(() => expect(isLastVisible()).toBe(true));
  show('5', { vertical: true, children, init_focus_id: 'row99' });
  expect(document.activeElement?.id).toBe('row99');
});

test('a window that comes anew stays where the user moved it, until an update puts it in the middle', () => {
  vi.useFakeTimers();
  show('5');
  const middle = windowOf('5').style.translate;
  const title = windowOf('5').querySelector<HTMLElement>('.ui-dialog-titlebar')!;
  title.setPointerCapture = () => {};
  title.dispatchEvent(new PointerEvent('pointerdown', { clientX: 100, clientY: 100 }));
  title.dispatchEvent(new PointerEvent('pointermove', { clientX: 90, clientY: 95 }));
  const moved = windowOf('5').style.translate;
  show('5');
  expect([openWindows(), windowOf('5').style.translate]).toEqual([['5'], moved]);
  expect(moved).not.toBe(middle);

  const update = { id: '5', jsontype: 'dialog', control: field('new') };
  map.fire('wiredialogupdate', { data: { ...update, jsontype: 'sidebar' } });
  map.fire('wiredialogupdate', { data: update });
  vi.advanceTimersByTime(100);
  expect(windowOf('5').style.translate).toBe(middle);
  expect(windowOf('5').querySelector<HTMLInputElement>('#name')?.value).toBe('new');
});

test('a pop-up stands at its opener, and asks to be closed when the keyboard leaves it', async () => {
  document.body.innerHTML = `<div id="bar"><button class="vynWrap" style="position: fixed; left: 90px; top: 40px">Wrap</button></div>`;
  show('7', {
    type: 'modalpopup',
    title: '',
    popupParent: 'bar',
    clickToClose: '.vyn:Wrap',
    cancellable: true,
  });
  const { left, top } = windowOf('7').getBoundingClientRect();
  expect([left, top > 40]).toEqual([90, true]);
  await userEvent.tab();
  document.querySelector<HTMLElement>('.wiredialog-overlay')?.click();
  expect([events(), openWindows()]).toEqual([['7 close', '7 close'], ['7']]);
});

test('a menu button closes its pop-up the way it opened it', () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.id = 'menu';
  button.className = 'menubutton';
  const click = vi.spyOn(button, 'click');
  show('7', { type: 'modalpopup', clickToClose: 'menu' });
  pressEscape();
  expect([click.mock.calls.length, sent]).toEqual([1, []]);
});

test('without its connection, the core forgets its windows, and we do, too', () => {
  show('5');
  map.fire('wiredialog', { data: { id: 'ours', type: 'dialog' }, callback: () => {} });
  map.fire('docloaded', { status: false });
  expect([openWindows(), sent]).toEqual([['ours'], []]);
});
