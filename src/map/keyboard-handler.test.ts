import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../document/document-layer';
import { Keyboard } from './keyboard-handler';
import type { GivenMapOptions } from './options';
import { StateChangeHandler } from './state-change-handler';
import { createTestMap } from './test-map';
import { giveLayer, sheetsWithCursor } from '../channel/test-layer';
import type { SelectionPaths } from '../overlay/on-canvas/selections';

/**
 * The keyboard asks the state handler whether a master slide is shown before it passes on a plain
 * key, so it can't do without that one.
 */
const handlers = [
  { name: 'stateChangeHandler', handler: StateChangeHandler },
  { name: 'keyboard', handler: Keyboard },
] as const;

/** A map with a document. `press` tells what came of a key: what was sent, and whether the browser was kept from it. */
function openKeyboard({ docType = 'text', ...options }: GivenMapOptions & { docType?: DocumentType } = {}) {
  const { map, socket } = createTestMap(options, { handlers: [...handlers] });
  // Posted keys land in the same list as the messages of the socket, so one array shows both in
  // the order they came.
  giveLayer(map, {
    docType,
    textSelections: { text: { empty: () => false } as SelectionPaths },
    inputForwarding: { postKey: (type, _character, key) => void socket.sent.push(`${type} ${key}`) },
  });
  map.docLoaded = true;
  // The height of 9000 is what the End key is measured against further down.
  vi.stubGlobal('app', { ...app, file: { fileBasedView: false, size: { pixels: [800, 9000] } } });
  const press = (type: 'keydown' | 'keyup', key: KeyboardEventInit): { sent: string[]; isOurs: boolean } => {
    const event = new KeyboardEvent(type, { bubbles: true, cancelable: true, ...key });
    map.getContainer().dispatchEvent(event);
    // Taking empties the list, so each press reports only what it caused itself.
    return { sent: socket.take(), isOurs: event.defaultPrevented };
  };
  return { map, press };
}

/**
 * Call it before openKeyboard(), so that it holds no matter whether the user agent is read on
 * creation or at a key.
 */
function useMac(): void {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)');
}

// The user agent of a Mac would otherwise last into the tests after it.
afterEach(() => {
  vi.restoreAllMocks();
});

// A key counts as held only if its keydown was not taken by the input method. The first Enter
// never gets that far, so its release is dropped, although it looks like an ordinary one with key
// code 13.
test('what an input method takes is not sent, not even the release of the key that ended it', () => {
  const { press } = openKeyboard();
  const enter = { key: 'Enter', code: 'Enter' };
  expect(press('keydown', { ...enter, keyCode: 229, isComposing: true })).toEqual({
    sent: [],
    isOurs: false,
  });
  expect(press('keyup', { ...enter, keyCode: 13 }).sent).toEqual([]);
  // Sends nothing itself, as Enter is left to the text input, but it marks the key as held, and so
  // its release reaches the core.
  press('keydown', { ...enter, keyCode: 13 });
  expect(press('keyup', { ...enter, keyCode: 13 }).sent).toEqual(['up 1280']);
});

// The order matters, because the handler remembers a held AltGr from one key to the next. First
// the event itself reports AltGr, then only the earlier AltGraph key tells, and at last the left
// Alt key clears that memory.
test('AltGr types, whichever way the browser reports it, and Ctrl and Alt on the left do not', () => {
  const { press } = openKeyboard();
  const withBoth = { ctrlKey: true, altKey: true };
  const at = { ...withBoth, key: '@', code: 'KeyQ', keyCode: 81 };
  const nothing = { sent: [], isOurs: false };
  expect(press('keydown', { ...at, modifierAltGraph: true })).toEqual(nothing);
  expect(press('keydown', { ...withBoth, key: 'AltGraph', keyCode: 18, location: 2 })).toEqual(nothing);
  expect(press('keydown', at)).toEqual(nothing);
  press('keydown', { ...withBoth, key: 'Alt', keyCode: 18, location: 1 });
  // The same event as before, now taken as a shortcut: the code of the key plus the bits of Ctrl
  // and Alt.
  expect(press('keydown', at).sent).toEqual([`input ${528 + 8192 + 16384}`]);
});

// Command counts as Ctrl, so with B the core gets 513 + 8192 = 8705. Option alone loses its bit
// for key codes from the digits upwards: 83 becomes plain typing, which is not sent from here. The
// arrow with 37 lies below them, keeps the bit and goes out as 1026 + 16384.
test.each([
  ['Command and Z', { keyCode: 90, metaKey: true }, ['vyn .vyn:Undo'], true],
  ['Command, Shift and Z', { keyCode: 90, metaKey: true, shiftKey: true }, ['vyn .vyn:Redo'], true],
  ['Command and B', { keyCode: 66, metaKey: true }, ['input 8705'], true],
  ['Option and a letter, which types another one', { key: 'ß', keyCode: 83, altKey: true }, [], false],
  ['Option and an arrow', { keyCode: 37, altKey: true }, ['input 17410'], true],
])('on a Mac, %s do what people expect', (_keys, key, sent, isOurs) => {
  useMac();
  expect(openKeyboard().press('keydown', key)).toEqual({ sent, isOurs });
});

test.each([
  ['print', { keyCode: 80, ctrlKey: true }],
  ['showHyperlinkDialog', { keyCode: 75, ctrlKey: true }],
  ['insertComment', { keyCode: 67, ctrlKey: true, altKey: true }],
] as const)('the page carries out the shortcut for "%s" itself', (name, key) => {
  const { map, press } = openKeyboard();
  const operation = vi.fn();
  Object.assign(map, { [name]: operation });
  expect(press('keydown', key)).toEqual({ sent: [], isOurs: true });
  // The release passes through the same handler, but with Ctrl held only a keydown may run a
  // shortcut. Otherwise the operation would be called twice.
  press('keyup', key);
  expect(operation).toHaveBeenCalledOnce();
});

test('help comes with F1, and the list of keys with Ctrl and "?"', () => {
  const { map, press } = openKeyboard();
  map.showHelp = vi.fn();
  press('keydown', { keyCode: 112 });
  press('keydown', { key: '?', keyCode: 191, ctrlKey: true, shiftKey: true });
  expect(vi.mocked(map.showHelp).mock.calls).toEqual([['online-help'], ['keyboard-shortcuts']]);
});

// The host page hears of both attempts. The entry in leftToHost only decides whether the map saves
// as well, and the browser is kept from saving its page even when the map does nothing.
test('saving by keyboard is told to the host page, which may do it itself', () => {
  const { map, press } = openKeyboard({ permission: 'view' });
  map.save = vi.fn();
  const told = vi.fn();
  map.on('postMessage', told);
  map.leftToHost['UI_Save'] = true;
  expect(press('keydown', { keyCode: 83, ctrlKey: true }).isOurs).toBe(true);
  expect(map.save).not.toHaveBeenCalled();
  map.leftToHost['UI_Save'] = false;
  press('keydown', { keyCode: 83, ctrlKey: true });
  expect(map.save).toHaveBeenCalledWith();
  expect(told).toHaveBeenCalledTimes(2);
  expect(told).toHaveBeenCalledWith({ msgId: 'UI_Save', args: { source: 'keyboard' } });
});

// The key code is 111 plus the number of the key, so F2 is 113. F1, F5 and F10 are left out of the
// list because the handler has cases of its own for them.
test('function keys that no browser needs go to the core, and the others stay with the browser', () => {
  const { press } = openKeyboard({ docType: 'spreadsheet' });
  const isSent = (fKey: number, held: KeyboardEventInit = {}): boolean =>
    press('keydown', { key: `F${fKey}`, keyCode: 111 + fKey, ...held }).isOurs;
  expect([2, 3, 4, 6, 7, 8, 9, 11, 12].filter((fKey) => isSent(fKey))).toEqual([2, 4, 8, 9]);
  expect(press('keydown', { key: 'F4', keyCode: 115, shiftKey: true }).sent).toEqual([`input ${771 + 4096}`]);
  // That closes the window.
  expect(isSent(4, { altKey: true })).toBe(false);
});

test('some keys mean something else in spreadsheets and presentations', () => {
  const spreadsheet = openKeyboard({ docType: 'spreadsheet' });
  // With a text cursor, Shift and Space would type a space and be left to the text input. Without
  // one they count as a combination: 1284 + 4096 = 5380.
  spreadsheet.map.isCursorVisible = false;
  expect(spreadsheet.press('keydown', { keyCode: 51, ctrlKey: true }).sent).toEqual([
    'vyn .vyn:SetOptimalColumnWidthDirect',
    'commandvalues command=.vyn:ViewRowColumnHeaders',
  ]);
  expect(spreadsheet.press('keydown', { keyCode: 32, shiftKey: true }).sent).toEqual(['input 5380']);

  const { map, press } = openKeyboard({ docType: 'presentation' });
  const start = vi.fn();
  map.on('fullscreen', start);
  expect(press('keydown', { keyCode: 116 })).toEqual({ sent: [], isOurs: true });
  expect(start).toHaveBeenCalledOnce();
  // From here on plain keys are swallowed, the arrow too. Ctrl+A still gets through, because
  // combinations are sent before the master slide is asked about.
  map.stateChangeHandler.setItemValue('SlideMasterPage', 'true');
  expect(press('keydown', { keyCode: 40 })).toEqual({ sent: [], isOurs: true });
  expect(press('keydown', { keyCode: 65, ctrlKey: true }).sent).toEqual(['input 8704']);
});

test('who may only read moves and zooms with the keyboard, and extends a selection', () => {
  const { map, press } = openKeyboard({ permission: 'view' });
  const scroll = vi.fn();
  map.on('scrollby', scroll);
  map.setZoom = vi.fn();
  press('keydown', { keyCode: 40 });
  // Must not scroll a second time: readers' keys act on keydown only.
  press('keyup', { keyCode: 40 });
  expect(scroll.mock.calls).toEqual([[{ x: 0, y: 20 }]]);
  press('keydown', { keyCode: 187, shiftKey: true });
  expect(map.setZoom).toHaveBeenCalledWith(13, { animate: true });
  // Shift alone makes no combination, so this too goes through the keys for readers, which pass it
  // to the core as 1027 + 4096.
  expect(press('keydown', { keyCode: 39, shiftKey: true }).sent).toEqual(['input 5123']);
});

test.each(['text', 'spreadsheet'] as const)(
  'also who reads a %s that nobody may change moves, searches and selects all, and no other key does anything',
  (docType) => {
    const { map, press } = openKeyboard({ permission: 'readonly', docType });
    const told: unknown[] = [];
    map.on('scrollby', ({ y }) => told.push(y));
    map.on('focussearch', () => told.push('search'));
    press('keydown', { keyCode: 40 });
    press('keydown', { keyCode: 34 });
    press('keydown', { keyCode: 70, ctrlKey: true });
    press('keydown', { keyCode: 35 });
    expect(press('keydown', { keyCode: 35, ctrlKey: true }).sent).toEqual([]);
    // The way left below the visible part. With a scale of 2 and a view that ends at 600, it would
    // be 9000 / 2 - 600 = 3900. End and Ctrl+End both scroll by it, since for readers Ctrl+End is
    // not sent to the core.
    const toEnd = 9000 / app.dpiScale - map.getPixelBounds().max.y;
    expect(told).toEqual([20, Math.round(map.getSize().y * 0.9), 'search', toEnd, toEnd]);
    // The browser would mark the page around the document.
    expect(press('keydown', { keyCode: 65, ctrlKey: true })).toEqual({ sent: ['input 8704'], isOurs: true });
    // Tab, A and F2 are not among the keys for readers, so the handler returns before it touches
    // the event.
    for (const keyCode of [9, 65, 113])
      expect(press('keydown', { keyCode })).toEqual({ sent: [], isOurs: false });
    expect(press('keydown', { keyCode: 90, ctrlKey: true })).toEqual({ sent: [], isOurs: false });
    // End has nowhere to go while the map has no view, so the list keeps its five entries.
    map.isViewSet = false;
    press('keydown', { keyCode: 35 });
    expect(told).toHaveLength(5);
  },
);

test('Ctrl+Home leads who reads a sheet to its first cell', () => {
  const { map, press } = openKeyboard({ permission: 'readonly' });
  giveLayer(map, { sheets: sheetsWithCursor({}) });
  const onScroll = vi.fn();
  map.on('scrollto', onScroll);
  press('keydown', { keyCode: 36, ctrlKey: true });
  expect(onScroll).toHaveBeenCalledWith({ x: 0, y: 0 });
});

// The layer outlives the connection and still takes keys. Only a reload is let go before its
// default is prevented, and only while docLoaded is false.
test('without a connection, keys are sent to wait, and the browser can load the page anew', () => {
  const { map, press } = openKeyboard();
  map.docLoaded = false;
  expect(press('keydown', { keyCode: 37 })).toEqual({ sent: ['input 1026'], isOurs: true });
  expect(press('keydown', { keyCode: 82, ctrlKey: true })).toEqual({ sent: [], isOurs: false });
});

test('while the document is away, only shortcuts that need nothing from it do something', () => {
  const { map, press } = openKeyboard();
  vi.spyOn(map, 'isAway', 'get').mockReturnValue(true);
  const [showHelp, print, insertComment, remind] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  Object.assign(map, { showHelp, print, insertComment });
  map.on('outagereminder', remind);
  // Of what waits, one can take back something.
  expect(press('keydown', { keyCode: 90, ctrlKey: true }).sent).toEqual(['vyn .vyn:Undo']);
  for (const key of [
    { keyCode: 89 },
    { keyCode: 80 },
    { keyCode: 67, altKey: true },
    { key: '?', shiftKey: true },
  ])
    expect(press('keydown', { ...key, ctrlKey: true })).toEqual({ sent: [], isOurs: true });
  // Help still opens. Redo, print and comment each give a reminder instead of acting, which makes
  // three, and undo gives none.
  expect([showHelp, print, insertComment, remind].map(({ mock }) => mock.calls.length)).toEqual([1, 0, 0, 3]);
});

test('Escape anywhere on the page goes to an open dialog of the core', () => {
  const { map } = openKeyboard();
  const handleKeyEvent = ({ keyCode }: KeyboardEvent): boolean => keyCode === 27;
  Object.assign(map, { dialogs: { hasDialogOpened: () => true, handleKeyEvent } });
  // The event has a key code but no key name, so the page's own rule for Escape, which goes by the
  // name, can't be what prevents it. Only the dialog can.
  const event = new KeyboardEvent('keydown', { keyCode: 27, bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(true);
});

test('from a field beside the document, Ctrl+S saves the document and not the page of the browser', () => {
  const { map } = openKeyboard();
  map.save = vi.fn();
  // A keydown carries the code of the capital letter whatever is typed, so "s" gives 83.
  const press = (key: string): boolean => {
    const event = new KeyboardEvent('keydown', {
      key,
      keyCode: key.toUpperCase().charCodeAt(0),
      ctrlKey: true,
      bubbles: true,
      cancelable: true,
    });
    document.body.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect([press('s'), press('a')]).toEqual([true, false]);
  expect(map.save).toHaveBeenCalledOnce();
});

// Fields that take text have an undo of their own, which the document must not take over. A button
// or a select has none, so there the key leads back to the document.
test.each([
  ['button', true],
  ['select', true],
  ['input', false],
  ['textarea', false],
] as const)('from a %s beside the document, Ctrl+Z takes back its last step: %s', (tag, isOurs) => {
  openKeyboard();
  const element = document.body.appendChild(document.createElement(tag));
  element.focus();
  const event = new KeyboardEvent('keydown', {
    key: 'z',
    keyCode: 90,
    ctrlKey: true,
    bubbles: true,
    cancelable: true,
  });
  element.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(isOurs);
  // The next test begins with no control focused.
  element.remove();
});

test('keys lead into the document from nowhere, and so does Ctrl+Z. Escape does from any control', () => {
  const { map } = openKeyboard();
  const focus = vi.spyOn(map, 'focus');
  const key = { key: 'z', keyCode: 90, ctrlKey: true, bubbles: true, cancelable: true };
  document.body.dispatchEvent(new KeyboardEvent('keydown', key));
  expect(focus).toHaveBeenCalledWith(true);
  focus.mockClear();
  const field = document.body.appendChild(document.createElement('input'));
  // The spy lets the real focus() run, so the map may hold the focus since the first key. It has
  // to lose it here, because Escape on the page is ignored while the map has it.
  field.focus();
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect(focus).toHaveBeenCalledOnce();
  field.remove();
});
