/*
 * Drives the dropdown as the core does, by firing map events with widget trees, and then looks at
 * the page and at the messages sent. `openFilters` sets up the map, a room of known size and the
 * dropdown, and each test begins with it. The dropdown tells a list from a submenu by counting
 * visible widgets, so a tree needs three of them here to open as a list.
 */
import { expect, test } from 'vitest';
import type { MapEvents } from '../map/events';
import { AutofilterDropdown } from './autofilter';
import type { WidgetNode } from './nodes';
import { openTestMap } from './test-map';

const text = (id: string): WidgetNode => ({ id, type: 'fixedtext', text: id });
const tree = (id: string, ...children: WidgetNode[]): WidgetNode => ({
  id,
  type: 'dockingwindow',
  jsontype: 'autofilter',
  posx: '100',
  posy: '40',
  children: [{ type: 'container', children: [{ type: 'container', vertical: true, children }] }],
});
const okButton = { id: 'ok', type: 'pushbutton', text: 'OK' };
const main = (): WidgetNode => tree('5', text('a'), text('b'), okButton);

function openFilters() {
  const { map, sent } = openTestMap();
  // What `findAnchor` reads from the map. Scale 1, no scrolling and no split leave `posx` and
  // `posy` as they are, apart from the headers.
  Object.assign(map, {
    options: { defaultZoom: 10 },
    getZoom: () => 10,
    getZoomScale: () => 1,
    getSize: () => ({ x: 800, y: 600 }),
    getContainer: () => document.body,
    getTopLeftPoint: () => ({ x: 0, y: 0 }),
    getSplitPanesContext: () => undefined,
    leave: () => {},
  });
  Object.assign(map.docLayer!, { isSheetRTL: () => false });
  const room = document.createElement('div');
  // The dropdown looks its room up by this id, and opens nothing without it.
  room.id = 'document-container';
  room.style.cssText = 'position: relative; width: 800px; height: 600px';
  document.body.append(room);
  new AutofilterDropdown().onAdd(map);
  const ids = (): string[] =>
    Array.from(room.children, ({ className, id }) => (className.endsWith('submenu') ? `sub ${id}` : id));
  const release = (): void => map.fire('mouseup', {} as MapEvents['mouseup']);
  return { map, sent, ids, release };
}

test('the core opens and closes the list of values, with one submenu at most', () => {
  const { map, ids } = openFilters();
  // Two levels of containers with one widget make a submenu, and without a list to belong to it is
  // dropped.
  map.fire('autofilterdropdown', tree('6', text('a')));
  expect(ids()).toEqual([]);
  map.fire('autofilterdropdown', main());
  expect(document.activeElement?.id).toBe('ok');
  map.fire('autofilterdropdown', tree('6', text('a')));
  // The hidden third widget is not counted, so this is a submenu as well, and it takes the place
  // of 6.
  map.fire('autofilterdropdown', tree('7', text('a'), text('b'), { ...text('c'), visible: false }));
  expect(ids()).toEqual(['5', 'sub 7']);
  // A close takes away the list too, although it names the submenu: the id is not looked at.
  map.fire('autofilterdropdown', { id: '7', action: 'close' });
  expect(ids()).toEqual([]);
});

test('a press beside the widgets leaves the keyboard where it is', () => {
  const { map } = openFilters();
  map.fire('autofilterdropdown', main());
  // `dispatchEvent` returns false once a listener has called `preventDefault`, so true means that
  // the press may move the focus.
  const takesKeyboard = (id: string): boolean =>
    document
      .getElementById(id)!
      .dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect(['5', 'a', 'ok'].map(takesKeyboard)).toEqual([false, false, true]);
});

test('only a press after it has opened asks the core to close it', () => {
  const { map, sent, ids, release } = openFilters();
  map.fire('autofilterdropdown', main());
  release();
  expect(sent).toEqual([]);
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  release();
  expect(sent).toEqual([
    'dialogevent 5 {"id":"cancel", "cmd": "click", "data": "null", "type": "pushbutton"}',
  ]);
  // Asking is all that happens here. The box goes when the core answers with a close.
  expect(ids()).toEqual(['5']);
});

test('a new widget takes the place of the one before', () => {
  const { map } = openFilters();
  map.fire('autofilterdropdown', main());
  const control = { ...text('a'), text: 'New' };
  map.fire('wiredialogupdate', { data: { jsontype: 'autofilter', id: '5', control } });
  const shown = document.getElementById('5')!.textContent;
  // The order matters: the new widget has to stand before "b", not at the end.
  expect(shown).toMatch(/New.*b.*OK/s);
});

test('Enter in the search field is OK, for all that has been typed', () => {
  const { map, sent } = openFilters();
  map.fire('autofilterdropdown', tree('5', { id: 'search', type: 'edit' }, text('b'), okButton));
  const field = document.querySelector<HTMLInputElement>('#search')!;
  // Setting the value from a script fires no event. The change message therefore comes from the
  // handler of Enter, which has to tell the text before it clicks OK.
  field.value = 'tea';
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(sent).toEqual([
    'dialogevent 5 {"id":"search", "cmd": "change", "data": "tea", "type": "edit"}',
    'dialogevent 5 {"id":"ok", "cmd": "click", "data": "undefined", "type": "pushbutton"}',
  ]);
});

test('Enter on a value is OK, and leaves its tick as one has just set it', () => {
  const { map, sent } = openFilters();
  const list = { id: 'list', type: 'treelistbox', entries: [{ text: 'Tea', row: 0, state: true }] };
  map.fire('autofilterdropdown', tree('5', list, text('b'), okButton));
  const value = document.querySelector<HTMLElement>('[role="treeitem"]')!;
  // The click takes the tick away and sends the one message for the list. If Enter toggled the
  // value again, there would be a second one, and the tick would be back.
  value.click();
  value.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(sent.map((message) => /"id":"(\w+)"/.exec(message)![1])).toEqual(['list', 'ok']);
  expect(value.ariaChecked).toBe('false');
});

test('Tab goes around in the list of values, and does not close it', () => {
  const { map, sent } = openFilters();
  const field = { id: 'search', type: 'edit', text: '' };
  map.fire('autofilterdropdown', tree('5', field, text('b'), okButton));
  const press = (shiftKey = false): string => {
    const event = new KeyboardEvent('keydown', { key: 'Tab', shiftKey, bubbles: true, cancelable: true });
    // An event made by a script doesn't move the focus by itself, so any move seen here is the
    // dropdown's work: from OK, the last stop, around to the search field and back.
    document.activeElement!.dispatchEvent(event);
    return document.activeElement!.id;
  };
  expect([document.activeElement!.id, press(), press(true), sent]).toEqual(['ok', 'search', 'ok', []]);
});
