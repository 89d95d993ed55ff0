/*
 * Tests the trees of nodes that the menu bar makes for phones, using a menu bar from
 * openTestMenubar. The tests change the layer, the permission, the core's states or the host's
 * wishes and generate a tree afterwards, since a tree is a snapshot and doesn't follow later
 * changes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { WidgetNode } from '../dialogs/nodes';
import type { MenuItemNode } from '../dialogs/widgets/menu-item';
import type { DocumentType } from '../document/document-layer';
import { openTestMenubar } from './test-menubar';

// ThisIsAMobileApp is stubbed as a global below and would otherwise leak into later tests.
afterEach(() => vi.unstubAllGlobals());

const list = (node: WidgetNode | undefined): string[] =>
  (node?.children ?? []).map((child) => child?.text ?? '');
/**
 * Follows the texts down the tree, one level for each name; a name that isn't there makes the
 * result undefined.
 */
const find = (node: WidgetNode, ...path: string[]): WidgetNode | undefined =>
  path.reduce<WidgetNode | undefined>(
    (level, name) => level?.children?.find((child) => child?.text === name) ?? undefined,
    node,
  );

test.each<[DocumentType, string]>([
  ['text', 'Track Changes'],
  ['spreadsheet', 'Data'],
  ['presentation', 'Slide'],
  ['drawing', 'Page'],
])('the menu of a %s has no lines, and "%s" only for who may write', (docType, own) => {
  const { layer, menubar, allow } = openTestMenubar();
  // No rebuild is needed, as the type is read from the layer at each call.
  layer.docType = docType;
  const titles = list(menubar.generateFullMenuStructure());
  expect(titles.slice(0, 4)).toEqual(['Search', 'File', 'Download as', 'Edit']);
  expect(titles).toContain(own);
  expect(titles).not.toContain('');
  allow('readonly');
  expect(list(menubar.generateFullMenuStructure()).slice(0, 3)).toEqual(['Search', 'File', 'Download as']);
  expect(list(menubar.generateFullMenuStructure())).not.toContain(own);
});

test('entries are ticked by what the core says at that moment', () => {
  const { menubar, tell } = openTestMenubar();
  const spelling = (): WidgetNode | undefined =>
    find(menubar.generateFullMenuStructure(), 'View', 'Automatic Spell Checking');
  tell('SpellOnline', 'false');
  // createNode leaves the property out when an entry isn't on; it is never false.
  expect(spelling()).not.toHaveProperty('checked');
  tell('SpellOnline', 'true');
  expect(spelling()).toHaveProperty('checked', true);
});

test('each page style can have a header, which is switched on once', () => {
  const { map, menubar, layer } = openTestMenubar();
  layer.commandValues.toolbar['.vyn:StyleApply'] = { HeaderFooter: ['Left page', 'Left page', 'First'] };
  const state = { 'Left page': true, First: false };
  vi.spyOn(map.stateChangeHandler, 'getItemValue').mockImplementation((command) =>
    command === '.vyn:InsertPageHeader' ? state : undefined,
  );
  const headers = find(menubar.generateInsertMenuStructure(), 'Header and Footer', 'Header')?.children;
  // 'All' is the entry as defined; the other two come from listPageStyles, where the doubled 'Left
  // page' has become one and its space '%20'. Only a state of true sets checked, so 'First' has
  // none.
  expect(headers?.map((node) => [node?.text, node?.enabled, node?.checked, node?.command])).toEqual([
    ['All', false, undefined, '.vyn:InsertPageHeader?On:bool=true'],
    ['Left page', true, true, '.vyn:InsertPageHeader?PageStyle:string=Left%20page&On:bool=true'],
    ['First', true, undefined, '.vyn:InsertPageHeader?PageStyle:string=First&On:bool=true'],
  ]);
});

test('the phone app has no full screen, and the host can hide entries', () => {
  const { menubar } = openTestMenubar();
  const view = (): string[] => list(find(menubar.generateFullMenuStructure(), 'View'));
  expect(view()).toContain('Full Screen');
  vi.stubGlobal('ThisIsAMobileApp', true);
  expect(view()).not.toContain('Full Screen');
  expect(list(menubar.generateFullMenuStructure())).toContain('Export as');
  // hideItem knows only ids of the bar, so the ids there and in the phone's menus must agree.
  menubar.hideItem('downloadas');
  menubar.hideItem('view');
  expect(list(menubar.generateFullMenuStructure())).not.toContain('View');
});

test("readers find the host's buttons in the menu", () => {
  const { map, menubar, allow } = openTestMenubar();
  const told = vi.fn();
  map.on('postMessage', told);
  allow('readonly');
  map.fire('addmenu', { id: 'stamp', label: 'Stamp' });
  const entry = find(menubar.generateFullMenuStructure(), 'Stamp') as MenuItemNode;
  entry.callback!();
  expect(told).toHaveBeenCalledExactlyOnceWith({ msgId: 'Clicked_Button', args: { Id: 'stamp' } });
  // While one edits, hostNodes is empty, though the menu bar still keeps the entry.
  allow('edit');
  expect(list(menubar.generateFullMenuStructure())).not.toContain('Stamp');
});
