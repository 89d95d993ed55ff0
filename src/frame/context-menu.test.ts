import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { commandLabelTable } from '../base/command-label-table';
import { buildCommandLabels, labelOf, removeAccessKey } from '../base/command-labels';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';
import { ContextMenu } from './context-menu';
import { openTestMap } from './test-map';

let map: DocumentMap;
let docType: string;
let hasShape: boolean;
const sendVynCommand = vi.fn();
const clearSelections = vi.fn();
const filterExecCopyPaste = vi.fn((command: string) => command === '.vyn:Copy');

beforeEach(() => {
  vi.clearAllMocks();
  map = openTestMap().map;
  vi.stubGlobal('_VYN', labelOf);
  vi.stubGlobal('vynCommandsArray', buildCommandLabels(commandLabelTable));
  vi.stubGlobal('removeAccessKey', removeAccessKey);
  const place = new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 });
  docType = 'text';
  hasShape = false;
  Object.assign(map, {
    permission: 'edit',
    docLayer: {
      get docType() {
        return docType;
      },
      graphicSelection: {
        get isAny() {
          return hasShape;
        },
        bounds: place,
      },
      textSelections: { clear: clearSelections },
      ownCaret: { bounds: place },
    },
    clipboard: { filterExecCopyPaste },
    sendVynCommand,
    focus: vi.fn(),
    canAcceptKeyboardInput: () => true,
    getContainer: () => document.body,
    isCursorVisible: true,
    latLngToContainerPoint: () => ({ x: 10, y: 20 }),
  });
  new ContextMenu().onAdd(map);
});
afterEach(() => {
  map.fire('closepopups');
  vi.unstubAllGlobals();
});

const item = (name: string, text = name) => ({ type: 'command', text, command: `.vyn:${name}` });
const line = { type: 'separator' };

/** What the menu shows: its texts, "-" for lines, and lists for submenus. */
function show(...menu: object[]): unknown[] {
  map.fire('qocontextmenu', { menu });
  const read = (list: Element): unknown[] =>
    [...list.children].map((entry) => {
      const submenu = entry.querySelector('ul');
      return submenu ? read(submenu) : entry.textContent || '-';
    });
  const opened = document.querySelector('.menu');
  return opened ? read(opened) : [];
}

const choose = (name: string): void =>
  [...document.querySelectorAll('a')].find(({ textContent }) => textContent === name)!.click();

test('only what the page can do is offered, with no lines between nothing', () => {
  const shown = show(
    line,
    item('Nonsense'),
    item('Cut'),
    line,
    { ...item('Copy'), enabled: 'false' },
    line,
    item('FontDialog'),
    item('FontDialog?Word=1', 'F~ont of this word'),
    { type: 'menu', text: '~Empty', command: '.vyn:WrapMenu', menu: [item('Nonsense')] },
    { type: 'menu', text: '~Wrap', command: '.vyn:WrapMenu', menu: [item('WrapOff'), line] },
    line,
  );
  expect(shown).toEqual(['Cut', '-', 'Font\u00a0of this word', [expect.any(String)]]);
});

test.each([
  ['text', ['MergeCells', 'SpellCheckIgnore']],
  ['spreadsheet', ['MergeCells']],
  ['presentation', ['SetDefault']],
  ['drawing', []],
])('in a %s, the menu can hold %j', (type, names) => {
  docType = type;
  const shown = show(item('MergeCells'), item('SetDefault'), item('SpellCheckIgnore'));
  expect(shown).toEqual(names.map((name) => labelOf(`.vyn:${name}`, type, true)));
});

test('a shape can be deleted, and formats to paste are chosen later', () => {
  hasShape = true;
  const special = { type: 'menu', text: 'Paste ~Special', command: '.vyn:Special', menu: [item('Paste')] };
  expect(show(item('Paste'), special)).toEqual([
    'Paste',
    'Delete',
    labelOf('.vyn:PasteSpecial', 'text', true),
  ]);
  choose('Delete');
  expect(sendVynCommand).toHaveBeenCalledExactlyOnceWith('.vyn:Delete');
});

test('a suggestion replaces the word, as it is written, and the clipboard is left to its bridge', () => {
  vi.stubGlobal('_', (text: string) => `translated ${text}`);
  const suggestion = item('SpellCheckApplySuggestion?ApplyRule:string=Spelling_table', 'table');
  expect(show(suggestion, item('SpellCheckIgnoreAll'), item('Copy'))[0]).toBe('table');
  choose('table');
  expect(sendVynCommand).toHaveBeenCalledExactlyOnceWith(suggestion.command);
  expect(clearSelections).toHaveBeenCalledOnce();
  show(item('Copy'));
  choose('Copy');
  expect(sendVynCommand).toHaveBeenCalledOnce();
});

test('readers see none', () => {
  map.permission = 'readonly';
  expect(show(item('Copy'))).toEqual([]);
});

test('phones show it in their panel, without what needs a larger screen', () => {
  vi.stubGlobal('mode', { ...mode, isMobile: () => true });
  Object.assign(map, { uiManager: { phonePanel: {} } });
  const panel = vi.fn();
  map.on('mobilewizard', panel);
  expect(show(item('Copy'), item('SpellingAndGrammarDialog'))).toEqual([]);
  expect(panel.mock.lastCall?.[0].data.children).toEqual([
    expect.objectContaining({ command: '.vyn:Copy', text: 'Copy' }),
  ]);
});
