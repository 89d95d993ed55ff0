/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../page/styles/dialog.css';
import '../../page/styles/widgets.css';
import '../../page/styles/wiredialog.css';
import type { DocumentMap } from '../map/map';
import { DialogManager } from './dialog-manager';
import type { DialogNode } from './dialog-window';
import type { WidgetNode } from './nodes';
import { openTestMap } from './test-map';

/**
 * Replaced before each test. The tests drive the manager only from outside: they fire on `map`
 * what the core would say, then read the page and `sent`, which holds the messages for the core in
 * the order they were sent.
 */
let map: DocumentMap;
let sent: string[];
let manager: DialogManager;

beforeEach(() => {
  ({ map, sent } = openTestMap());
  manager = new DialogManager(map);
  manager.listen();
});

// Runs after a failed test as well, so that the fake clock of one test can't stall those that wait
// for real time.
afterEach(() => vi.useRealTimers());

const field = (text: string): WidgetNode => ({ id: 'name', type: 'edit', text });
/**
 * `fields` comes last and so replaces any default, the children included. There is no callback, so
 * these windows report to the core. An id that is already open takes the path of a window that
 * comes anew.
 */
const show = (id: string, fields: DialogNode = {}): void =>
  map.fire('wiredialog', {
    data: { id, jsontype: 'dialog', type: 'dialog', title: id, children: [field('')], ...fields },
  });
const windowOf = (id: string): HTMLElement => document.getElementById(id)!;
/**
 * In the order of the page, which is the order of opening here, and not the order in which the
 * manager closes them.
 */
const openWindows = (): string[] =>
  [...document.querySelectorAll('.wiredialog-container')].map(({ id }) => id);
/**
 * Goes straight to the manager, so it doesn't matter where the focus is. The result tells whether
 * the key was used.
 */
const pressEscape = (): boolean => manager.handleKeyEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
/** The events that the core got, such as "5 close". */
const events = (): string[] =>
  sent.map((text) => text.replace(/^dialogevent (\S+) .*"cmd": "(\w+)".*/, '$1 $2'));

test('Enter in a field presses the default button', async () => {
  const ok = { id: 'ok', type: 'pushbutton', text: 'OK', has_default: true };
  // The hidden default button passes the click on to `ok`. As `ok` is listed in `responses`, it
  // sends its response, 1, as a "responsebutton".
  show('5', { responses: [{ id: 'ok', response: 1 }], children: [field('Ann'), ok] });
  expect(document.activeElement?.id).toBe('name');
  await userEvent.keyboard('{Enter}');
  expect(sent).toEqual(['dialogevent 5 {"id":"ok", "cmd": "click", "data": "1", "type": "responsebutton"}']);
});

test('Escape closes the last window first, but leaves it to the core to close a pop-up', () => {
  // Keys that are whole numbers come first in an object, in ascending order, and the others follow
  // as they were added. Opened as 12, busypopup, 5, the windows are kept as 5, 12, busypopup, so
  // Escape takes busypopup, then 12, then 5.
  show('12');
  show('busypopup', { type: 'modalpopup' });
  show('5');
  expect(pressEscape()).toBe(true);
  // The pop-up has only asked to be closed, so it is still in the page.
  expect([events(), openWindows()]).toEqual([['busypopup close'], ['12', 'busypopup', '5']]);
  // The core agrees. Until then, the pop-up would remain the last window and get the next Escape,
  // too.
  map.fire('wiredialog', { data: { id: 'busypopup', action: 'close' } });
  expect(document.querySelector('.wiredialog-overlay')).toBeNull();
  pressEscape();
  pressEscape();
  expect(events()).toEqual(['busypopup close', '12 close', '5 close']);
  expect([pressEscape(), manager.hasDialogOpened()]).toEqual([false, false]);
});

test("the button of the core's own notice sends its command, and the core takes away only that notice", () => {
  const notice = (): string | undefined => document.querySelector('.snackbar > span')?.textContent;
  const say = (id: string): void =>
    show(id, {
      type: 'snackbar',
      children: [
        { type: 'fixedtext', text: id },
        { id: 'go', type: 'pushbutton', text: 'Go', command: 'next' },
      ],
    });
  say('7');
  document.querySelector<HTMLElement>('.snackbar-action')!.click();
  expect(sent).toEqual(['dialogevent 7 {"id":"go", "cmd": "click", "data": "next", "type": "pushbutton"}']);
  say('8');
  // The core closes the first notice after the second has taken its place. The ids differ, so the
  // second has to stay.
  map.fire('wiredialog', { data: { id: '7', action: 'close' } });
  expect(notice()).toBe('8');
  map.fire('wiredialog', { data: { id: '8', action: 'close' } });
  expect(notice()).toBeUndefined();
});

test('no tooltip covers what a dialog opens with, until a key leads to another entry', async () => {
  const entries = ['dash', 'dots'].map((text, row) => ({ row, text, selected: row === 0 }));
  const tooltip = (): string | undefined => document.querySelector('.tooltip')?.textContent;
  // The dialog gives the focus to the selected entry, "dash", which alone must not bring up its
  // tooltip.
  show('5', { children: [{ id: 'symbols', type: 'iconview', entries }] });
  expect(tooltip()).toBeUndefined();
  await userEvent.keyboard('{ArrowRight}');
  expect(tooltip()).toBe('dots');
});

test('a dialog with more rows than a screen shows has them all after a moment, or at once if the last has the focus', async () => {
  const children = Array.from({ length: 100 }, (_, row) => ({ id: `row${row}`, type: 'edit' }));
  const isLastVisible = (): boolean => document.getElementById('row99')!.checkVisibility();
  show('5', { vertical: true, children });
  // The first rows are there at once for the focus, while the last is not yet rendered.
  expect([document.activeElement?.id, isLastVisible()]).toEqual(['row0', false]);
  await vi.waitFor(() => expect(isLastVisible()).toBe(true));
  // An entry that the core names for the focus goes before the field where the user was, `row0`,
  // and can only get it if its row is shown already.
  show('5', { vertical: true, children, init_focus_id: 'row99' });
  expect(document.activeElement?.id).toBe('row99');
});

/**
 * Always for window 5. With another `jsontype` the manager ignores the update, even though the id
 * fits.
 */
const update = (control: WidgetNode, jsontype = 'dialog'): void =>
  map.fire('wiredialogupdate', { data: { id: '5', jsontype, control } });

test('the first update puts a window in the middle anew, unless the user has moved it', () => {
  // The window is placed again only some time after an update, so the test moves the clock on by
  // itself.
  vi.useFakeTimers();
  const place = (): string => windowOf('5').style.translate;
  const updateAndWait = (): void => {
    update(field('new'));
    vi.advanceTimersByTime(100);
  };
  show('5');
  const middle = place();
  // Another height gives another middle, so that a new placement can be told from none.
  windowOf('5').style.height = '400px';
  updateAndWait();
  const newMiddle = place();
  expect(newMiddle).not.toBe(middle);

  show('5');
  const title = windowOf('5').querySelector<HTMLElement>('.ui-dialog-titlebar')!;
  // No real pointer belongs to these made-up events, and the browser's own method would throw for
  // an unknown one.
  title.setPointerCapture = () => {};
  title.dispatchEvent(new PointerEvent('pointerdown', { clientX: 100, clientY: 100 }));
  title.dispatchEvent(new PointerEvent('pointermove', { clientX: 90, clientY: 95 }));
  const moved = place();
  expect(moved).not.toBe(middle);
  updateAndWait();
  // The place that the user chose is handed from the old window to the new one, and has to outlast
  // the update that follows as well.
  show('5');
  updateAndWait();
  expect([openWindows(), place()]).toEqual([['5'], moved]);
  // Twice as wide as the page, the window fits nowhere, so its left edge has to end up at 0.
  windowOf('5').style.width = `${innerWidth * 2}px`;
  window.dispatchEvent(new Event('resize'));
  expect(place()).toMatch(/^0px /);
});

test('a window that comes anew leaves the user in the same field', () => {
  const children = [field(''), { id: 'second', type: 'edit' }];
  show('5', { children });
  document.getElementById('second')!.focus();
  // The new window has new elements with the same ids. The field in use is noted before the old
  // window goes, and gets the focus back afterwards.
  show('5', { children });
  expect(document.activeElement?.id).toBe('second');
});

test('who chooses a colour in a dialog stays there', () => {
  show('5', { children: [field(''), { type: 'toolitem', command: '.vyn:FontColor' }] });
  document.querySelector<HTMLElement>('.arrowbackground')!.click();
  document.querySelector<HTMLElement>('.colour-palette [role=gridcell]')!.click();
  expect(sent).toEqual(['vyn .vyn:FontColor?Color:string=000000']);
  // Outside a dialog the document may get the focus after such a choice; here, that would take the
  // user out of the dialog.
  expect(map.focus).not.toHaveBeenCalled();
  expect(document.activeElement?.id).toBe('name');
});

test('what takes the place of a part of a dialog does all that the old one did', () => {
  const ok = { id: 'ok', type: 'pushbutton', text: 'OK' };
  const tabs = (text: string): WidgetNode => ({
    id: 'tabs',
    type: 'tabcontrol',
    selected: 1,
    tabs: [{ id: '1', name: 'page', text }],
    children: [{ type: 'tabpage', children: [{ type: 'fixedtext', text: `${text} page` }] }],
  });
  // The button starts disabled, and the update brings it enabled but without `responses`. The
  // window has to keep these from its first description, or the new button would no longer answer
  // the dialog.
  show('5', { responses: [{ id: 'ok', response: 1 }], children: [tabs('Old'), { ...ok, enabled: false }] });
  update(ok);
  document.getElementById('ok')!.click();
  expect(sent).toEqual(['dialogevent 5 {"id":"ok", "cmd": "click", "data": "1", "type": "responsebutton"}']);

  // Meant for the sidebar, so the dialog must not take it, although both ids fit.
  update(tabs('Other'), 'sidebar');
  update(tabs('New'));
  // A second time, as what has been put in must be replaceable in its turn. The headers stand
  // apart from the pages, so leftovers of either would show up as additional texts.
  update(tabs('Newer'));
  const texts = [...document.querySelectorAll('.ui-tab, .ui-text')].map(({ textContent }) => textContent);
  expect(texts).toEqual(['Newer', 'Newer page']);
});

test('a pop-up stands at its opener, and asks to be closed when the keyboard leaves it', async () => {
  document.body.innerHTML = `<div id="bar"><button class="vynWrap" style="position: fixed; left: 90px; top: 40px">Wrap</button></div>`;
  // `popupParent` and `clickToClose` together lead to the button: the command ".vyn:Wrap" is
  // matched by the class `vynWrap` within `bar`.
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
  // Leaving by Tab and clicking beside the pop-up each ask once. The core hasn't answered, so the
  // window is still open.
  expect([events(), openWindows()]).toEqual([['7 close', '7 close'], ['7']]);
});

test('a menu button closes its pop-up the way it opened it, but never opens it again', () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.id = 'menu';
  button.className = 'menubutton';
  const click = vi.spyOn(button, 'click');
  show('7', { type: 'modalpopup', clickToClose: 'menu' });
  pressEscape();
  // The first Escape only clicks the button and leaves the rest to it, so nothing is sent from
  // here.
  expect([click.mock.calls.length, sent]).toEqual([1, []]);
  // The pop-up has been asked to close already, and another click could open it again. This time
  // the core is told directly.
  pressEscape();
  expect([click.mock.calls.length, events()]).toEqual([1, ['7 close']]);
});

test('without its connection, the core forgets its windows, and we do, too', () => {
  show('5');
  // With a callback of its own, this window doesn't depend on the core and outlives the
  // connection.
  map.fire('wiredialog', { data: { id: 'ours', type: 'dialog' }, callback: () => {} });
  map.fire('docloaded', { status: false });
  expect([openWindows(), sent]).toEqual([['ours'], []]);
});

test('a branch is open once it has come, and one that was closed stays so, however the tree comes anew', () => {
  // Texts and rows are ambiguous on purpose: both "Near" entries have the same text, and "Sun"
  // shares row 0 with the first of them. A branch can't be recognized by one of the two alone.
  const tree = (branch: WidgetNode[]): WidgetNode => ({
    id: 'tree',
    type: 'treelistbox',
    entries: [
      { text: 'Sun', row: 0, ondemand: true, children: branch },
      ...['Earth', 'Mars'].map((text, row) => ({ text: 'Near', row, children: [{ text }] })),
    ],
  });
  const shown = (): string[] =>
    [...document.querySelectorAll<HTMLElement>('.ui-treeview-cell')]
      .filter((cell) => cell.checkVisibility())
      .map(({ textContent }) => textContent);
  show('5', { children: [tree([{ text: '<dummy>' }])] });
  const signs = document.querySelectorAll<HTMLElement>('.ui-treeview-expander');
  // Asks for the branch of "Sun", which so far holds only a placeholder. The next line closes the
  // first "Near", the one with "Earth".
  signs[0]!.click();
  signs[1]!.click();
  // Something else in the tree has changed before the branch comes.
  update(tree([{ text: '<dummy>' }]));
  // The placeholder has come again and not the branch, so "Sun" still counts as closed.
  expect(document.querySelector('[role=treeitem]')!.ariaExpanded).toBe('false');
  update(tree([{ text: 'Light' }]));
  // "Sun" has opened with "Light", and "Earth" is missing because its branch stays closed, while
  // "Mars" is in sight.
  const expected = ['Sun', 'Light', 'Near', 'Near', 'Mars'];
  expect(shown()).toEqual(expected);
  // This time the whole window is new rather than the tree alone, so the state of the branches has
  // to pass from window to window.
  show('5', { children: [tree([{ text: 'Light' }])] });
  expect(shown()).toEqual(expected);
});

test('the keyboard gets to a tree when its selected entry was in a branch that one has closed', () => {
  const tree: WidgetNode = {
    id: 'tree',
    type: 'treelistbox',
    entries: [{ text: 'Sun', row: 0, children: [{ text: 'Light', row: 1, selected: true }] }],
  };
  // The keyboard skips what isn't rendered, so a tab stop inside a closed branch doesn't count.
  const stop = (): string | undefined =>
    [...document.querySelectorAll<HTMLElement>('.ui-treeview [tabindex="0"]')].find((cell) =>
      cell.checkVisibility(),
    )?.textContent;
  // A copy for each showing, so that whatever building does to the nodes can't reach the next one.
  show('5', { children: [structuredClone(tree)] });
  // Hides the selected "Light", which was the tab stop. Without another one in sight, Tab would
  // pass the tree by.
  document.querySelector<HTMLElement>('.ui-treeview-expander')!.click();
  expect(stop()).toBe('Sun');
  // What the core selects anew is in sight.
  update(structuredClone(tree));
  expect(stop()).toBe('Light');
});
