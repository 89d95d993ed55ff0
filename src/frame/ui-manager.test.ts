/*
 * Drives a UIManager through map events and its own methods, then checks what the page shows or
 * which calls the mocked bars have logged. Before each test a new map and frame are made under
 * fake timers, so waits pass only when a test advances the clock. Tests that need another device,
 * mode or log open a second map, which also replaces the whole page body. The mocks sit on shared
 * prototypes and globals, so the cleanup after each test matters to the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PhonePanel } from '../dialogs/phone/phone-panel';
import { closeAllDialogs, getOpenDialogs, openDialog } from '../kit/dialog';
import { hideSnackbar } from '../kit/snackbar';
import { createBar } from '../kit/toolbar';
import type { DocumentMap } from '../map/map';
import { followUnsavedWork } from '../map/unsaved-work';
import { showFittingItems } from './bars/item-visibility';
import { StatusBar } from './bars/status-bar';
import { StatusLine } from './status-line';
import { createTestFrame } from './test-frame';
import { addDocument, openTestMap } from './test-map';
import type { UIManager } from './ui-manager';

let map: DocumentMap;
let manager: UIManager;
/**
 * Gives undefined when no element matches, which is how the tests below tell that something is
 * absent rather than empty.
 */
const textOf = (selector: string): string | undefined => document.querySelector(selector)?.textContent;
const status = (): string | undefined => textOf('.status-line');

// The order counts. Fake timers come first so that no real timer is started. StatusBar's onAdd is
// mocked again only after createTestFrame, whose logging mock would otherwise replace this one,
// and before initializeBasicUI, which adds the bar. Thus a real StatusLine is on the page to be
// read.
beforeEach(() => {
  vi.useFakeTimers();
  ({ map } = openTestMap());
  followUnsavedWork(map);
  manager = map.uiManager = createTestFrame(map);
  vi.spyOn(StatusBar.prototype, 'onAdd').mockImplementation((map) => new StatusLine().onAdd(map));
  manager.initializeBasicUI();
});

// Dialogs and the snackbar are closed while the mocks and globals that they may use are still in
// place.
afterEach(() => {
  closeAllDialogs();
  hideSnackbar();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// Follows the order of the checks in StatusLine.describe(): connection, busy text, document,
// permission, unsaved work. A loaded document reads as read-only until setPermission is called,
// and a busy text hides unsaved changes. The stubbed socket has no transport, so triesNoMore() is
// false and the final "Not connected" comes from staysAway.
test('says what the page is doing, the most urgent first', () => {
  expect(status()).toBe('Connecting...');
  map.fire('statusindicator', { statusType: 'setvalue', value: '50' });
  expect(status()).toBe('Loading... 50%');
  map.fire('statusindicator', { statusType: 'finish' });
  map.fire('docloaded', { status: true });
  expect(status()).toBe('Read-only');
  map.setPermission('edit');
  expect(status()).toBe('All changes saved');
  map.fire('unsentwork', { isThere: true });
  expect(status()).toBe('Unsaved changes');
  map.fire('unsentwork', { isThere: false });
  expect(status()).toBe('All changes saved');
  map.fire('commandstatechanged', { commandName: '.vyn:ModifiedStatus', state: 'true' });
  expect(status()).toBe('Unsaved changes');
  map.fire('showbusy', { label: 'Reconnecting...' });
  expect(status()).toBe('Reconnecting...');
  map.connection.fatal = true;
  map.fire('error', { msg: 'Gone' });
  expect(status()).toBe('Not connected');
});

// The popup is due 700 ms after the latest reason. The second one arrives at 600 ms, so at 1299 ms
// in total there is still nothing, and one millisecond later the popup appears. Its label comes
// without the trailing dots. After hidebusy, a further 700 ms must not bring it back.
test('a wait is shown only when it lasts, and counts anew from the last reason', () => {
  map.fire('showbusy', { label: 'Saving...' });
  vi.advanceTimersByTime(600);
  map.fire('showbusy', { label: 'Renaming...' });
  vi.advanceTimersByTime(699);
  expect(textOf('#busypopup')).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(textOf('#busylabel')).toBe('Renaming');
  map.fire('hidebusy');
  vi.advanceTimersByTime(700);
  expect(textOf('#busypopup')).toBeUndefined();
});

// The wait of 1000 ms is longer than the 700 ms after which the popup would otherwise appear, so
// its absence is due to isAway. The status line still names the wait.
test('while the connection comes back, nothing lies over what one writes', () => {
  Object.assign(map, { isAway: true });
  map.fire('showbusy', { label: 'Reconnecting...' });
  vi.advanceTimersByTime(1000);
  expect([status(), textOf('#busypopup')]).toEqual(['Reconnecting...', undefined]);
});

// Without a loaded document the status falls back to "Connecting..." once the block is lifted. The
// second block has no message and is never lifted by unblockUI; docloaded with a false status has
// to end it.
test('blocks the interface until the core lifts the block, or its connection goes', () => {
  map.fire('blockUI', { message: 'Reloading' });
  expect([manager.isUIBlocked(), status()]).toEqual([true, 'Reloading']);
  map.fire('unblockUI');
  expect([manager.isUIBlocked(), status()]).toEqual([false, 'Connecting...']);
  map.fire('blockUI', {});
  map.fire('docloaded', { status: false });
  expect(manager.isUIBlocked()).toBe(false);
});

// At 18 seconds the second snackbar is only 9 seconds old, so a timer left over from the first
// must not remove it. The tags in its text have to show up as plain characters, which proves that
// the label is not parsed as HTML.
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

// In a replacement string, "$&" stands for the matched text, so the second case fails if the kind
// is put into the message by a plain replace. In the last case the list must be empty: the earlier
// dialog is closed although no new one opens. Were it still there, its missing message would show
// as undefined.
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

// The address is shown in full in every case, but confirming opens just the web and mail
// addresses. The optional click lets the other cases pass whether or not they offer a primary
// button; what counts is that window.open is not called.
test.each([
  ['https://example.com/?a=<b>', true],
  ['mailto:ann@example.com', true],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
  ['no address', false],
])('asks before it follows %s; can be opened: %s', (url, canOpen) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  map.fire('warn', { url, cmd: 'openlink' });
  expect(textOf('.external-address p')).toBe(url);
  document.querySelector<HTMLElement>('.dialog-buttons .primary')?.click();
  expect(open.mock.calls).toEqual(canOpen ? [[url, '_blank', 'noopener']] : []);
});

// U+202E makes the text after it run from right to left, so a reversed path could be read as a
// different address. It must therefore appear as its percent-encoded UTF-8 bytes. In the second
// case, all that stands before the @ is a user name and not the host, so it is left out of the
// address shown.
test.each([
  ['turns its letters around', '/\u202Emoc.knab//:sptth', 'https://evil.example/%E2%80%AEmoc.knab//:sptth'],
  ['has a user name', '/', 'https://evil.example/', 'bank.example&login=yes@'],
])('an address that %s is not shown as the one that it imitates', (_name, path, expected, user = '') => {
  map.fire('warn', { url: `https://${user}evil.example${path}`, cmd: 'openlink' });
  expect([textOf('.external-address strong'), textOf('.external-address p')]).toEqual([
    'evil.example',
    expected,
  ]);
});

// The last column has three values: true means the button opens the address, false that the button
// is there but opens nothing, and undefined that there is no button, as without an address it
// would have nothing to do.
test.each([
  ['https://example.com/', 'Read more', true],
  ['javascript:alert(1)', 'Run', false],
  [undefined, 'Read more', undefined],
])('a notice with the address %s and the button "%s" opens it: %s', (action, actionLabel, opens) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  map.fire('infobar', { msg: 'News', action, actionLabel });
  const button = document.querySelector<HTMLElement>('.dialog-buttons .primary');
  expect(button !== null).toBe(opens !== undefined);
  button?.click();
  expect(open).toHaveBeenCalledTimes(opens ? 1 : 0);
});

// Hiding twice reports one change, since the second call finds nothing to do. The choice belongs
// to the document type: hidden for texts, the bar still defaults to visible for spreadsheets.
// There uiDefaults turns it off, until the user's own choice overrides that default.
test('keeps what the user hides, for this kind of document', () => {
  addDocument(map, 'text');
  const changes = vi.fn();
  map.on('statusbarchanged', changes);
  manager.hideStatusBar();
  manager.hideStatusBar();
  expect([manager.isStatusBarVisible(), changes.mock.calls.length]).toEqual([false, 1]);
  expect(manager.getSavedStateOrDefault('ShowStatusbar')).toBe(false);
  addDocument(map, 'spreadsheet');
  expect(manager.getSavedStateOrDefault('ShowStatusbar')).toBe(true);
  vi.stubGlobal('uiDefaults', { spreadsheet: { ShowStatusbar: false } });
  expect(manager.getSavedStateOrDefault('ShowStatusbar')).toBe(false);
  manager.showStatusBar();
  expect(manager.getSavedStateOrDefault('ShowStatusbar')).toBe(true);
});

/**
 * Names the bars added since the last call, in order. splice(0) empties the log as it reads, so
 * the early bars are not counted again among the late ones.
 */
const added = (log: string[]): string =>
  log
    .splice(0)
    .filter((entry) => entry.endsWith(' onAdd'))
    .map((entry) => entry.split(' ')[0])
    .join(' ');

// The third column holds the bars that initializeBasicUI adds, the fourth those that follow once
// the document type is known and its layer is ready. On phones the mode makes no difference to
// either. Elsewhere it decides between the folibar and the menubar with the top toolbar.
test.each([
  ['mobile', 'classic', 'menubar documentNameInput', 'mobileBottomBar'],
  ['mobile', 'folibar', 'menubar documentNameInput', 'mobileBottomBar'],
  ['tablet', 'classic', 'signingBar statusBar documentNameInput', 'ruler menubar topToolbar'],
  ['desktop', 'folibar', 'signingBar statusBar documentNameInput', 'folibar ruler'],
] as const)('on a %s in %s mode, a text has its bars', (device, mode, early, late) => {
  ({ map } = openTestMap(device));
  vi.stubGlobal('userInterfaceMode', mode);
  const log: string[] = [];
  const frame = createTestFrame(map, log);
  frame.initializeBasicUI();
  // Phones go on listening for the way back.
  map.leave = vi.fn();
  expect(added(log)).toBe(early);
  addDocument(map, 'text');
  frame.initializeSpecializedUI('text');
  map.fire('doclayerinit');
  expect(added(log)).toBe(late);
});

// A saved choice goes before the one in the address: asked for the folibar with "true" saved for
// CompactMode, the frame is classic. The key has null where a document type would stand, as no
// document is open yet.
test.each([
  ['folibar', undefined, 'folibar'],
  ['folibar', 'true', 'classic'],
  ['', 'false', 'folibar'],
  ['', undefined, 'classic'],
])('the address asks for "%s" and the user has chosen "%s": %s', (asked, saved, expected) => {
  vi.stubGlobal('userInterfaceMode', asked);
  if (saved) localStorage.setItem('UIDefaults_null_CompactMode', saved);
  expect(createTestFrame(map).getCurrentMode()).toBe(expected);
});

// Asking for the current mode or an unknown one touches no bar, even with force, and saves
// nothing. In a real switch the old bars go before the new ones come, and each new bar is then
// given the calls that it was not there to receive, such as onDocLayerInit.
test('changes the mode with all bars, and new ones learn what they have missed', () => {
  ({ map } = openTestMap());
  const log: string[] = [];
  const frame = createTestFrame(map, log);
  frame.initializeBasicUI();
  addDocument(map, 'text');
  frame.initializeSpecializedUI('text');
  map.fire('doclayerinit');
  // The mocks hold on to this very array, so it must be emptied in place; a new array would stay
  // empty whatever the bars did.
  log.length = 0;
  map.fire('changeuimode', { mode: 'classic' });
  map.fire('changeuimode', { mode: 'unknown', force: true });
  // After a lost connection. The next document may still open as its address asks.
  map.fire('changeuimode', { mode: 'classic', force: true });
  expect(log).toEqual([]);
  expect(localStorage.getItem('UIDefaults_null_CompactMode')).toBeNull();
  map.fire('changeuimode', { mode: 'folibar' });
  expect(log).toEqual([
    'menubar onRemove',
    'topToolbar onRemove',
    'folibar onAdd',
    'folibar onUpdatePermission',
  ]);
  log.length = 0;
  map.fire('changeuimode', { mode: 'classic' });
  expect(log.join()).toBe(
    'folibar onRemove,menubar onAdd,menubar onDocLayerInit,topToolbar onAdd,topToolbar onWopiProps,' +
      'topToolbar onDocLayerInit,topToolbar onUpdatePermission,topToolbar updateControlsState',
  );
  expect(frame.getCurrentMode()).toBe('classic');
});

// CompactMode set to true means classic, so the server's default and the user's switch disagree
// here. The switch has to win although the browser may not store it.
test('where the browser keeps nothing, one still changes the mode that the server has set', () => {
  ({ map } = openTestMap());
  vi.stubGlobal('isLocalStorageAllowed', false);
  vi.stubGlobal('uiDefaults', { null: { CompactMode: true } });
  const frame = createTestFrame(map);
  addDocument(map, 'text');
  frame.initializeSpecializedUI('text');
  map.fire('changeuimode', { mode: 'folibar' });
  vi.stubGlobal('isLocalStorageAllowed', true);
  expect(frame.getCurrentMode()).toBe('folibar');
});

// Each case runs twice. The user folds the menus away both times, but in the second run the host
// hides them as well, and only that must outlast the change.
test.each<[step: string, take: (map: DocumentMap) => void]>([
  ['reads', (map) => map.setPermission('readonly')],
  ['gets the tabs', (map) => map.fire('changeuimode', { mode: 'folibar' })],
])('menus that were folded away come back when one %s, and those that the host hid do not', (_step, take) => {
  for (const isByHost of [false, true]) {
    ({ map } = openTestMap());
    const frame = createTestFrame(map);
    addDocument(map, 'text');
    frame.initializeSpecializedUI('text');
    map.setPermission('edit');
    frame.toggleMenubar();
    if (isByHost) frame.hideMenubar();
    take(map);
    expect(frame.isMenubarHidden()).toBe(isByHost);
  }
});

// The mode itself stays "folibar" throughout; the permission alone swaps the bars, and exactly one
// of the two exists at a time.
test('the tabbed toolbar gives way to the menus while one may only read', () => {
  ({ map } = openTestMap());
  vi.stubGlobal('userInterfaceMode', 'folibar');
  const frame = createTestFrame(map);
  frame.initializeBasicUI();
  addDocument(map, 'text');
  frame.initializeSpecializedUI('text');
  const bars = (): boolean[] => [map.menubar !== undefined, frame.folibar !== undefined];
  map.setPermission('readonly');
  expect(bars()).toEqual([true, false]);
  map.setPermission('edit');
  expect(bars()).toEqual([false, true]);
});

// Three buttons are inserted before any bar exists, so the frame has to keep them. The second has
// the id of the first and is ignored, and "run" asks to stand before "share", which gives run,
// share, save. Without edit permission the same buttons become menu entries instead, in the order
// of their insertion; "run" has no hint, so its label is empty.
test("the host's buttons come as soon as there is a bar for them, and load nothing but pictures", () => {
  const button = { id: 'share', imgurl: 'https://example.com/a.svg', hint: 'Share' };
  const entries: string[] = [];
  map.on('addmenu', ({ label }) => entries.push(label));
  manager.insertButton(button);
  manager.insertButton({ ...button, hint: 'Again' });
  manager.insertButton({
    id: 'run',
    imgurl: 'javascript:alert(1)',
    vynCommand: '.vyn:Run',
    insertBefore: 'share',
  });
  const bar = createBar('editbar', document.body, [{ type: 'button', id: 'save' }], { label: 'Tools' });
  map.setPermission('edit');
  expect(bar.items.map(({ id }) => id)).toEqual(['run', 'share', 'save']);
  expect(bar.get('share')).toMatchObject({ hint: 'Share', postmessage: true });
  expect(bar.get('run')).toMatchObject({ imgurl: undefined, postmessage: false });
  // The bar is then told directly to show the button, as other code might do. Inserting the
  // buttons again must bring back the host's wish to hide it.
  manager.showButton('share', false);
  bar.show('share');
  // A mode switch or a reconnection builds the bar anew.
  manager.insertCustomButtons();
  expect(bar.get('share')?.hidden).toBe(true);
  // What comes back with each selection on this device stays away, too.
  bar.insert(undefined, [{ type: 'button', id: 'sidebar', desktop: true }]);
  // showFittingItems decides by context which items to show, so it could bring this one back. The
  // host's choice has to hold against it.
  manager.showButton('sidebar', false);
  showFittingItems(bar, 'Table');
  expect(bar.get('sidebar')?.hidden).toBe(true);
  expect(entries).toEqual([]);
  for (const permission of ['readonly', 'view'] as const) map.setPermission(permission);
  expect(entries.splice(0)).toEqual(['Share', '', 'Share', '']);
  // With tabs, too, which stay out of sight for whoever is about to edit.
  manager.folibar = { insertButtonToShortcuts: vi.fn(), showShortcutsButton: vi.fn() } as never;
  map.setPermission('readonly');
  expect(entries).toEqual(['Share', '']);
  bar.destroy();
});

// The wish to hide is kept by id, even while no button with that id exists, and is applied when
// the button arrives.
test('a button that the host has hidden before it comes stays hidden', () => {
  const bar = createBar('editbar', document.body, [{ type: 'button', id: 'save' }], { label: 'Tools' });
  map.setPermission('edit');
  manager.showButton('share', false);
  manager.insertButton({ id: 'share', imgurl: '', hint: 'Share' });
  expect(bar.get('share')?.hidden).toBe(true);
});

// A button not marked as mobile is still put into the bar, but hidden, so its id can be found
// there. In the menus, which serve while one only reads, it is left out altogether.
test("phones have those of the host's buttons that are for them", () => {
  vi.spyOn(mode, 'isMobile').mockReturnValue(true);
  const bar = createBar('editbar', document.body, [{ type: 'button', id: 'save' }], { label: 'Tools' });
  map.setPermission('edit');
  const imgurl = 'https://example.com/a.svg';
  manager.insertButton({ id: 'share', imgurl });
  manager.insertButton({ id: 'call', imgurl, vynCommand: '', mobile: true });
  expect(bar.items.map(({ id, hidden }) => [id, Boolean(hidden)])).toEqual([
    ['share', true],
    ['call', false],
    ['save', false],
  ]);
  expect(bar.get('call')).toMatchObject({ postmessage: true });
  const entries: string[] = [];
  map.on('addmenu', ({ id }) => entries.push(id));
  map.setPermission('readonly');
  expect(entries).toEqual(['call']);
  bar.destroy();
});

// Each simulated step back may undo one level only. While the panel is open it takes the step,
// whatever context the history entry names, and editing goes on. Once it is closed, a step ends
// editing, and just the next one leaves the document.
test('going back on a phone leaves the panel, then editing, then the document', () => {
  ({ map } = openTestMap('mobile'));
  let isOpen = true;
  const frame = createTestFrame(map);
  vi.spyOn(PhonePanel.prototype, 'isOpen').mockImplementation(() => isOpen);
  const goLevelUp = vi.spyOn(PhonePanel.prototype, 'goLevelUp').mockReturnValue();
  // Must follow createTestFrame, which stubs Params with its own value, and come before
  // initializeBasicUI.
  vi.stubGlobal('Params', { closeButtonEnabled: '1' });
  frame.initializeBasicUI();
  map.leave = vi.fn();
  const goBack = (context: string): boolean =>
    window.dispatchEvent(new PopStateEvent('popstate', { state: { context } }));
  map.setPermission('edit');
  document.getElementById('mobile-edit-button')?.click();
  // After an outage, the last steps are some of the editor's own.
  for (const context of ['mobile-wizard', 'app-started']) {
    goBack(context);
    expect(goLevelUp).toHaveBeenCalled();
    // Clears the count so that the second round has to prove a call of its own.
    goLevelUp.mockClear();
  }
  expect(map.isPermissionEdit()).toBe(true);
  isOpen = false;
  // While isGoingBack is true, the step counts as the panel's own, so it must not end editing even
  // though the panel is already closed.
  const isGoingBack = vi.spyOn(PhonePanel.prototype, 'isGoingBack', 'get').mockReturnValue(true);
  goBack('mobile-wizard');
  expect(map.isPermissionEdit()).toBe(true);
  isGoingBack.mockReturnValue(false);
  goBack('app-started');
  expect(map.isPermissionEdit()).toBe(false);
  expect(map.leave).not.toHaveBeenCalled();
  goBack('app-started');
  expect(map.leave).toHaveBeenCalledOnce();
});
