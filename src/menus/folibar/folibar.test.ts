/*
 * Runs the toolbar against a page, a map and a socket made for testing. `openFolibar` sets them up
 * for one kind of document and returns helpers that read the tabs from the page. Most tests then
 * fire map events or click, and check the DOM or the messages taken from the socket. Time is
 * faked, so repeated questions to the core can be counted without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WidgetChange } from '../../dialogs/nodes';
import type { DocumentType } from '../../document/document-layer';
import { formattingFeatures } from '../../frame/bars/formatting';
import { closeAllPopups } from '../../kit/popup';
import { openTestMenubar } from '../test-menubar';
import { breakInTwo } from './arrange';
import { Folibar } from './folibar';
import { tabsOf } from './tabs/tabs';

beforeEach(() => {
  // The question to the core repeats on an interval, so the clock must be faked before a toolbar
  // starts it.
  vi.useFakeTimers();
  vi.stubGlobal('groupDownloadAsForFb', undefined);
});
afterEach(() => vi.useRealTimers());

const ask = 'vyn .vyn:ToolbarMode?Mode:string=folibar_online.ui';

async function openFolibar(kind: DocumentType = 'text') {
  const { map, socket } = openTestMenubar({ ...formattingFeatures, docLoaded: true });
  Object.assign(map.docLayer!, { docType: kind, graphicSelection: { isAny: false } });
  document.body.innerHTML = `
    <nav class="main-nav"><input id="main-menu-state" hidden><div id="document-titlebar"></div>
      <div id="closebuttonwrapper"></div></nav>
    <div id="toolbar-wrapper"><div id="toolbar-logo"></div></div><div id="document-container"></div>`;
  // The UI manager keeps the folded state in this variable. Tests read it through a function,
  // since a plain value would not show later changes.
  let isCollapsed = false;
  Object.assign(map.uiManager!, {
    isFolibarCollapsed: () => isCollapsed,
    collapseFolibar: () => (isCollapsed = true),
    extendFolibar: () => (isCollapsed = false),
    isRulerVisible: () => true,
  });
  // Taking the messages empties the socket, so what a test takes later begins with the toolbar's
  // own.
  socket.take();
  const folibar = new Folibar(kind);
  folibar.onAdd(map);
  folibar.onUpdatePermission('edit');
  await Promise.resolve();
  const tab = (name: string): HTMLElement => document.getElementById(`${name}-tab-label`)!;
  const shown = (): string[] =>
    [...document.querySelectorAll('.ui-tab:not(.hidden)')].map(({ id }) => id.replace('-tab-label', ''));
  const selected = (): string | undefined => document.querySelector('.ui-tab.selected')?.id;
  return { map, socket, folibar, tab, shown, selected, isCollapsed: () => isCollapsed };
}

test('a tab for what is selected shows, and takes over only when the kind of selection changes', async () => {
  const { map, tab, shown, selected } = await openFolibar();
  const focus = vi.spyOn(map, 'focus');
  expect(shown()).not.toContain('Table');
  // Graphic keeps the tab of Draw, since one tab can serve several contexts, and Chart leads back
  // to Home.
  const steps: [context: string, selected: string][] = [
    ['Table', 'Table'],
    ['Text', 'Home'],
    ['Draw', 'Draw'],
    ['Graphic', 'Draw'],
    ['Chart', 'Home'],
  ];
  for (const [context, name] of steps) {
    map.fire('contextchange', { context });
    expect(selected(), context).toBe(`${name}-tab-label`);
  }
  // Chart was the last context, so hearing it again must not take one away from the tab just
  // clicked.
  tab('View').click();
  map.fire('contextchange', { context: 'Chart' });
  expect(selected()).toBe('View-tab-label');
  expect(focus).not.toHaveBeenCalled();
  // The keyboard was on a tool that is hidden now.
  document.querySelector<HTMLElement>('#View .vynface')!.focus();
  focus.mockClear();
  map.fire('contextchange', { context: 'Table' });
  expect(focus).toHaveBeenCalledOnce();
});

test('a click on the open tab folds the tools away until one clicks a tab, whatever one selects meanwhile', async () => {
  const { map, tab, selected, isCollapsed } = await openFolibar();
  // Home is selected from the start, so this first click already folds.
  tab('Home').click();
  expect(isCollapsed()).toBe(true);
  // The change of context goes to the new tab by a click event of its own, which must not unfold
  // the tools.
  map.fire('contextchange', { context: 'Table' });
  expect([selected(), isCollapsed()]).toEqual(['Table-tab-label', true]);
  tab('Table').click();
  expect([selected(), isCollapsed()]).toEqual(['Table-tab-label', false]);
  tab('Table').click();
  tab('Insert').click();
  expect(isCollapsed()).toBe(false);
  expect(document.getElementById('Insert')?.classList).not.toContain('hidden');
});

test('what is selected brings no tools back to somebody who may only read by now', async () => {
  const { map, isCollapsed } = await openFolibar();
  // Losing the right to edit folds the tools, and getting it back unfolds them. The selection in
  // between must not unfold them.
  map.fire('updatepermission', { perm: 'view' });
  map.fire('contextchange', { context: 'Table' });
  expect(isCollapsed()).toBe(true);
  map.fire('updatepermission', { perm: 'edit' });
  expect(isCollapsed()).toBe(false);
});

test.each([
  ['text', 3],
  ['presentation', 1],
] as const)('the core of a %s is asked until it answers, %i times in seven seconds', async (kind, times) => {
  const { map, socket, folibar } = await openFolibar(kind);
  // A text is asked at once and again after 3000 and 6000 ms, which makes three. A presentation is
  // asked once, with no interval.
  vi.advanceTimersByTime(7000);
  expect(socket.take().filter((message) => message === ask)).toHaveLength(times);
  // The answer stops the interval; for a text, these 9000 ms would otherwise bring three more
  // questions.
  map.fire('folibar', { id: '30' });
  vi.advanceTimersByTime(9000);
  expect(socket.take()).toEqual([]);
  folibar.onRemove();
  expect(socket.take()).toEqual(['vyn .vyn:ToolbarMode?Mode:string=Default']);
  expect(document.querySelector('.folibar, .hasfolibar, #toolbar-up')).toBeNull();
});

test('the core fills the list of styles, and hears which one is chosen', async () => {
  const { map, socket } = await openFolibar();
  // Drops the first question, so the final check sees only what the click sends.
  socket.take();
  map.fire('folibar', { id: '30' });
  const entries = [
    { text: 'Heading 1', row: '0' },
    { text: 'Title', row: '1' },
  ];
  const control = { id: 'stylesview', type: 'iconview', entries };
  // Two updates in a row replace the list twice, yet one click must send one message, not two.
  for (const _time of [1, 2])
    map.fire('wiredialogupdate', { data: { jsontype: 'folibar', action: 'update', control } });
  // This toolbar has no such widget.
  map.fire('wiredialogupdate', {
    data: { jsontype: 'folibar', action: 'update', control: { id: 'stylesview', type: 'pushbutton' } },
  });
  // The list must still be here after the update with a type that builds nothing. The `30` in the
  // message is the id from the `folibar` event.
  document.querySelectorAll<HTMLElement>('#stylesview > *')[1]!.click();
  expect(socket.take()).toEqual([
    'dialogevent 30 {"id":"stylesview", "cmd": "select", "data": "1", "type": "iconview"}',
  ]);
});

test('a list in which one is choosing stays when the core renews it, and is new once it closes', async () => {
  const { map } = await openFolibar('spreadsheet');
  const tell = (selected: string): void =>
    map.fire('wiredialogupdate', {
      data: {
        jsontype: 'folibar',
        action: 'update',
        control: {
          id: 'numbertype',
          type: 'listbox',
          entries: ['General', 'Date'],
          selectedEntries: [selected],
        },
      } as WidgetChange,
    });
  tell('0');
  // Looks the input up each time, since a renewed list brings a new one.
  const field = (): HTMLInputElement => document.querySelector('#numbertype input')!;
  field().dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  const list = document.querySelector('.select-list')!;
  tell('1');
  // The second update has arrived but waits: the open list is still in the page, and the field has
  // its old value.
  expect([list.isConnected, field().value]).toEqual([true, 'General']);
  closeAllPopups();
  await Promise.resolve();
  expect([list.isConnected, field().value]).toEqual([false, 'Date']);
});

test('one may always paste, and the languages tick the current one', async () => {
  const { map, tab } = await openFolibar('spreadsheet');
  const tell = (commandName: string, state: string) =>
    map.fire('commandstatechanged', { commandName, state });
  // Both get the same state. Cut shows that it arrives, so Paste does not stay ready merely for
  // lack of news.
  for (const name of ['Paste', 'Cut']) tell(`.vyn:${name}`, 'disabled');
  const isDisabled = (id: string) => document.querySelector(`#Home #${id}`)!.classList.contains('disabled');
  expect(['Paste', 'Cut'].map(isDisabled)).toEqual([false, true]);

  map.docLayer!.commandValues.languages = ['English (USA);en-US', 'English (UK);en-GB'];
  tell('.vyn:LanguageStatus', 'English (UK);en-GB;');
  tab('Review').click();
  document.querySelector<HTMLElement>('#LanguageMenu button')!.click();
  const menu = document.querySelector('[role=menu]')!;
  // A spreadsheet has one scope, so the top level holds a single entry with the languages below
  // it.
  expect(menu.querySelectorAll(':scope > li')).toHaveLength(1);
  expect([...menu.querySelectorAll('.qo-menu-item-checked')].map(({ textContent }) => textContent)).toEqual([
    'English (UK)',
  ]);
});

test("a host page's button stays hidden while others come", async () => {
  const { map, folibar } = await openFolibar();
  const told = vi.fn();
  map.on('postMessage', told);
  const button = { id: 'share', imgurl: '', hint: 'Share' };
  folibar.insertButtonToShortcuts(button);
  // The same id a second time adds no second button: there are three cells below, not four.
  folibar.insertButtonToShortcuts(button);
  folibar.showShortcutsButton('save', false);
  folibar.insertButtonToShortcuts({ ...button, id: 'bold', vynCommand: 'Bold' });
  const cells = [...document.querySelectorAll<HTMLElement>('.folibar-shortcuts-bar > *')];
  // Save comes first, and stays hidden although `bold` was added after it was hidden.
  expect(cells.map(({ hidden }) => hidden)).toEqual([true, false, false]);
  cells[1]!.querySelector('button')!.click();
  expect(told).toHaveBeenCalledWith(
    expect.objectContaining({ msgId: 'Clicked_Button', args: { Id: 'share' } }),
  );
});

test.each([
  ['', 0],
  ['true', 1],
])(
  'earlier versions have a tool where the page was opened with "%s" for them',
  async (revHistoryEnabled, count) => {
    const { folibar } = await openFolibar();
    // Set only after the toolbar has opened, so the value has to be read when the button is
    // inserted.
    vi.stubGlobal('Params', { revHistoryEnabled });
    folibar.insertButtonToShortcuts({
      id: 'versions',
      imgurl: '',
      hint: 'Versions',
      vynCommand: 'rev-history',
    });
    expect(document.querySelectorAll('.folibar-shortcuts-bar > :last-child button')).toHaveLength(count);
  },
);

test('the file tab offers what the host allows', async () => {
  const { map } = await openFolibar();
  // Makes the tabs anew at each call, so the second check sees the settings changed in between.
  const namesInFile = (): string => JSON.stringify(tabsOf(map, 'text')[0]!.items.filter(Boolean));
  expect(namesInFile()).toMatch(/\.vyn:Save".*downloadas-epub/);
  Object.assign(map.wopi, { HideSaveOption: true, UserCanNotWriteRelative: true });
  vi.stubGlobal('groupDownloadAsForFb', true);
  vi.stubGlobal('enableMacrosExecution', 'false');
  // `downloadas-container` may stay: the lookahead lets it pass, while any single format fails the
  // test.
  expect(namesInFile()).not.toMatch(/Save|RunMacro|downloadas-(?!container)/);
});

test('labels below large icons take two lines, as short as they can be', () => {
  const names = [
    'Save',
    'Kopf- und Fußzeile',
    'Bullets and Numbering',
    'Report an issue',
    'サイドバー',
    '解決済みのコメント',
  ];
  // For `Report an issue`, a break after the first word gives lines of 6 and 8 characters, and
  // after the second 9 and 5. The longer line decides, so 8 beats 9 and the first break is taken.
  // `Save` has no place to break and comes back as it was.
  expect(names.map(breakInTwo)).toEqual([
    'Save',
    'Kopf-\u2060\u00a0und Fußzeile',
    'Bullets\u00a0and Numbering',
    'Report an\u00a0issue',
    'サイドバー',
    '解決済みの\u200bコメント',
  ]);
});

test('while one chooses from the menu of a tool, its tab stays', async () => {
  const { map, selected } = await openFolibar();
  document.querySelector<HTMLElement>('#LineSpacing .vynface')!.click();
  // The open menu holds the change back. Once it closes, the stored context is shown without
  // another event.
  map.fire('contextchange', { context: 'Table' });
  expect(selected()).toBe('Home-tab-label');
  closeAllPopups();
  await Promise.resolve();
  expect(selected()).toBe('Table-tab-label');
});
