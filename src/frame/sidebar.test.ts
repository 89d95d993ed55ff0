/*
 * Plays the core's part by firing events on a map, then reads the dock, the saved settings and the
 * messages collected in `sent`. A text document is opened anew before each test; tests that need a
 * presentation or another width from the start call `open` again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import type { DocumentType } from '../document/document-layer';
import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentMap } from '../map/map';
import { createTestFrame } from './test-frame';
import { addDocument, openTestMap } from './test-map';

let map: DocumentMap;
let sent: string[];
const dock = (): HTMLElement => document.getElementById('sidebar-dock-wrapper')!;

/**
 * Ends with edit permission, without which `mayShow` keeps a deck out of sight.
 */
function open(docType: DocumentType): void {
  ({ map, sent } = openTestMap());
  map.uiManager = createTestFrame(map);
  map.uiManager.initializeBasicUI();
  addDocument(map, docType);
  map.setPermission('edit');
  // Emptied in place, as later messages land in this same array.
  sent.length = 0;
}

/**
 * The field's text is the deck's id, so its value tells which deck is shown. `fields` is spread
 * last and can hide the deck.
 */
function showDeck(id: string, fields: WidgetNode = {}): void {
  const children = [{ id: 'name', type: 'edit', text: id }];
  const data = { id: '20', children: [{ id, type: 'deck', children, ...fields }] };
  map.fire('sidebar', { data });
}

beforeEach(() => open('text'));

test('shows a deck, hides without one, and remembers that', () => {
  showDeck('PropertyDeck');
  expect([map.sidebar?.isVisible(), dock().querySelector('input')?.value]).toEqual([true, 'PropertyDeck']);
  showDeck('PropertyDeck', { visible: false });
  expect([map.sidebar?.isVisible(), dock().querySelector('input')]).toEqual([false, null]);
  expect(map.uiManager.getSavedStateOrDefault('ShowSidebar')).toBe(false);
});

// Only "disabled" gives the place up; "false" leaves it free. Once a deck has come, nothing is
// awaited, and "disabled" changes nothing.
test('its place is free before it comes, until the core has none for this document', () => {
  const hasRoom = (): boolean => dock().style.display !== 'none';
  const tell = (state: string): void =>
    map.fire('commandstatechanged', { commandName: '.vyn:Sidebar', state });
  map.sidebar?.awaitFirst();
  tell('false');
  expect([hasRoom(), map.sidebar?.isVisible()]).toEqual([true, false]);
  tell('disabled');
  expect(hasRoom()).toBe(false);
  map.sidebar?.awaitFirst();
  showDeck('PropertyDeck');
  tell('disabled');
  expect([hasRoom(), map.sidebar?.isVisible()]).toEqual([true, true]);
});

// A deck that comes while reading is still built, only hidden, so there is something to show when
// editing returns.
test.each(['readonly', 'view'] as const)(
  '"%s" has no tools, which says nothing about the next document, until one writes again',
  (perm) => {
    showDeck('PropertyDeck');
    map.setPermission(perm);
    expect(map.sidebar?.isVisible()).toBe(false);
    showDeck('PropertyDeck');
    expect(map.sidebar?.isVisible()).toBe(false);
    expect(map.uiManager.getSavedStateOrDefault('ShowSidebar')).toBe(true);
    map.setPermission('edit');
    expect(map.sidebar?.isVisible()).toBe(true);
  },
);

// Only the first row sends: the wanted command is neither reported as on, as in the second, nor
// that of the deck shown, as in the third.
test.each([
  ['PropertyDeck', undefined, ['vyn .vyn:CustomAnimation']],
  ['PropertyDeck', 'true', []],
  ['ZdCustomAnimationDeck', undefined, []],
])('asks for the wanted deck when "%s" comes while its command is "%s"', (deck, state, expected) => {
  open('presentation');
  map.sidebar?.setupTargetDeck('.vyn:CustomAnimation');
  if (state) map.fire('commandstatechanged', { commandName: '.vyn:CustomAnimation', state });
  showDeck(deck);
  expect(sent).toEqual(expected);
});

// Showing the deck saves it and clears `PropertyDeck`, so just one `SidebarShow` precedes its
// command. At 640, below the limit of 900, no deck is asked for.
test.each([
  [1280, ['vyn .vyn:SidebarShow', 'vyn .vyn:MasterSlidesPanel']],
  [640, []],
])('in a window %i wide, a presentation opens with the deck that was last seen: %j', (width, expected) => {
  vi.stubGlobal('innerWidth', width);
  open('presentation');
  showDeck('ZdMasterPagesDeck');
  map.uiManager.initializeSidebar();
  vi.unstubAllGlobals();
  expect(sent).toEqual(expected);
});

// The saved `ShowSidebar` is checked at every width, so the hide command goes out even where no
// deck is requested.
test('what the user has hidden stays so in a narrow window, too', () => {
  vi.stubGlobal('innerWidth', 640);
  showDeck('PropertyDeck');
  showDeck('PropertyDeck', { visible: false });
  map.uiManager.initializeSidebar();
  vi.unstubAllGlobals();
  expect(sent).toEqual(['vyn .vyn:SidebarHide']);
});

test('leaves its room to the document in a window that gets narrow, unless one asks for it there', () => {
  // Set before `open`, as a new sidebar notes whether it has room, and only a change from that
  // counts.
  vi.stubGlobal('innerWidth', 1280);
  open('text');
  showDeck('PropertyDeck');
  // Both steps are needed: the sidebar measures `innerWidth` and takes the event merely as a
  // signal.
  const resize = (width: number): void => {
    vi.stubGlobal('innerWidth', width);
    map.fire('resize', { oldSize: new Point(0, 0), newSize: new Point(width, 600) });
  };
  const close = (): void => void map.fire('sidebar', { data: { id: '20', action: 'close' } });
  // Narrowing only sends the hide command; the core's "close" then hides the dock. As the sidebar
  // is making room, the setting stays true.
  resize(640);
  close();
  expect([map.sidebar?.isVisible(), map.uiManager.getSavedStateOrDefault('ShowSidebar')]).toEqual([
    false,
    true,
  ]);
  resize(1280);
  expect(sent).toEqual(['vyn .vyn:SidebarHide', 'vyn .vyn:SidebarShow']);

  // Already hidden, it sends nothing here. The deck shown next ends the making of room, so this
  // "close" is saved as the user's choice.
  resize(640);
  showDeck('PropertyDeck');
  close();
  expect(map.uiManager.getSavedStateOrDefault('ShowSidebar')).toBe(false);
  vi.unstubAllGlobals();
});

test('who types into a field goes on there when everything comes anew', () => {
  showDeck('PropertyDeck');
  const field = dock().querySelector('input');
  field?.focus();
  field?.setSelectionRange(2, 5);
  showDeck('PropertyDeck');
  const { activeElement } = document;
  // The field is a new element with the same id, and both focus and selection have been carried
  // over to it.
  expect(activeElement).not.toBe(field);
  expect(activeElement).toBe(dock().querySelector('input'));
  expect(activeElement).toMatchObject({ selectionStart: 2, selectionEnd: 5 });
});

test('an update takes the place of its control and leaves the caret where it was', () => {
  showDeck('PropertyDeck');
  dock().querySelector('input')?.focus();
  const control = { id: 'name', type: 'edit', text: 'New' };
  // Passed over despite the matching id, since its `jsontype` is not "sidebar".
  map.fire('wiredialogupdate', { data: { jsontype: 'dialog', control: { ...control, text: 'Other' } } });
  map.fire('wiredialogupdate', { data: { jsontype: 'sidebar', control } });
  expect(dock().querySelector('input')?.value).toBe('New');
  expect(dock().contains(document.activeElement)).toBe(true);
});
