/*
 * Types into the hidden field of a map, by real key presses or by changing its value as an input
 * method does, and compares the messages that reach the socket. Most tests open their own map with
 * openInput, act, and then take what was sent, in order and with nothing left over. The later ones
 * check where the keyboard focus goes for each kind of device, permission and surrounding page.
 * The globals mode, Browser and app.console are shared between tests, so they are set anew or put
 * back.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeWindows } from '../channel/test-frame';
import { userEvent } from 'vitest/browser';
import { Log } from '../base/message-log';
import { Keyboard } from '../map/keyboard-handler';
import { StateChangeHandler } from '../map/state-change-handler';
import { createTestMap } from '../map/test-map';
import { TextInput } from './text-input';

const states = { name: 'stateChangeHandler', handler: StateChangeHandler } as const;

// A new empty object each time, so a flag that one test sets on Browser is gone in the next.
beforeEach(() => void vi.stubGlobal('Browser', {}));

/** A map whose text input has the keyboard, and a platform that changes the field as it likes. */
function openInput(device: Partial<typeof mode> = {}) {
  const { map, socket } = createTestMap({ permission: 'edit' }, { TextInput, handlers: [states] });
  // The three answers are written anew for each map, since a phone from the test before would
  // linger in mode otherwise. What device holds comes last and wins.
  Object.assign(mode, { isDesktop: () => true, isMobile: () => false, isChromebook: () => false }, device);
  map.setPermission('edit');
  map.fire('docloaded', { status: true });
  const field = map.textInput.activeElement();
  field.focus();
  // Drops what opening and focusing may have sent, so that a test sees just what comes of its own
  // steps.
  socket.take();
  // Replaces the whole field and tells of it afterwards, as input methods do, with no key event to
  // go by.
  const change = (typed: string, inputType = 'insertText'): void => {
    // The blanks on both sides are guards that a deletion can take when nothing else is there. The
    // caret goes before the last one: for "word" that is position 5.
    field.value = ` ${typed} `;
    field.setSelectionRange(typed.length + 1, typed.length + 1);
    field.dispatchEvent(new InputEvent('input', { inputType }));
  };
  return { map, socket, field, change };
}

const phone = { isDesktop: () => false, isMobile: () => true };
const text = (encoded: string): string => `textinput id=0 text=${encoded}`;
/**
 * Counts are Unicode characters before and behind the caret, not UTF-16 units.
 */
const deletion = (before: number, after = 0): string =>
  `removetextcontext id=0 before=${before} after=${after}`;
/**
 * The line break at the end belongs to the message.
 */
const key = (char: number, code: number, type = 'input'): string =>
  `key type=${type} char=${char} key=${code}\n`;

// Letters go as text here, while a blank, "?" and "_" go as a key with their character code and a
// release. Shift adds 4096 to the code of Enter: 1280 becomes 5376.
test.each([
  ['letters', 'Äb', [text('%C3%84'), text('b')]],
  [
    'deletions of what was just typed',
    'ab{Backspace}{Backspace}',
    [text('a'), text('b'), deletion(1), deletion(1)],
  ],
  [
    'deletions of what was there before',
    '{Backspace}{Delete}{Backspace}',
    [deletion(1), deletion(0, 1), deletion(1)],
  ],
  ['a deletion behind a blank', 'a {Delete}', [text('a'), key(32, 0), key(0, 1284, 'up'), deletion(0, 1)]],
  ['line breaks', 'a{Enter}{Shift>}{Enter}{/Shift}b', [text('a'), key(13, 1280), key(13, 5376), text('b')]],
  ['characters that end a word', '?_', [key(63, 0), key(0, 4287, 'up'), key(95, 0), key(0, 5384, 'up')]],
])('%s reach the core as they are typed', async (_what, keys, messages) => {
  const { socket } = openInput();
  await userEvent.keyboard(keys);
  expect(socket.take()).toEqual(messages);
});

// Each change is the whole text of the field, not what is new in it. From "teh " to "the " just
// the t stays, so three characters go and "he " is typed. The family is three emojis and two
// joiners, hence a deletion of 5, although it has 8 UTF-16 units.
test.each<[what: string, changes: [typed: string, inputType?: string][], messages: string[]]>([
  ['a suggested word adds what is missing', [['than'], ['thank']], [text('than'), text('k')]],
  [
    'a corrected word is typed anew from the mistake on',
    [['teh '], ['the ']],
    [text('teh%20'), deletion(3), text('he%20')],
  ],
  [
    'several lines come one after the other',
    [['a\n\nb']],
    [text('a'), key(13, 1280), key(13, 1280), text('b')],
  ],
  [
    'an emoji counts as its characters',
    [['👨‍👩‍👧'], ['']],
    [text('%F0%9F%91%A8%E2%80%8D%F0%9F%91%A9%E2%80%8D%F0%9F%91%A7'), deletion(5)],
  ],
  [
    'emojis that begin alike are not mixed',
    [['😀'], ['😁']],
    [text('%F0%9F%98%80'), deletion(1), text('%F0%9F%98%81')],
  ],
  [
    'a character that comes in halves waits for the other one',
    [['\ud83d'], ['\ud83d\ude00']],
    [text('%F0%9F%98%80')],
  ],
  ['a blank stays text', [[' ']], [text('%20')]],
])('on phones, %s', (_what, changes, messages) => {
  const { socket, change } = openInput(phone);
  for (const [typed, inputType] of changes) change(typed, inputType);
  expect(socket.take()).toEqual(messages);
});

test('after a press, a search, an arrow key or an undo on a phone, nothing typed before is sent or deleted again', () => {
  const { map, socket, field, change } = openInput(phone);
  const handle = map.textInput.caretHandle;
  // Its mousedown can bubble up to the page just while the handle is part of it.
  map.addLayer(handle);
  const leave = [
    () => document.body.dispatchEvent(new MouseEvent('mousedown')),
    () => handle.element.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })),
    () => {
      field.blur();
      field.focus();
    },
    () => field.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowLeft' })),
    () => map.fire('commandresult', { commandName: '.vyn:Undo', success: true }),
  ];
  // If "word" were still remembered after the step, the change to "x" would send a deletion of 4
  // first. The second step forgets "x" in the same way, before the next round types "word" again.
  for (const act of leave) {
    change('word');
    act();
    change('x', 'insertText');
    act();
    expect(socket.take()).toEqual([text('word'), text('x')]);
  }
  // An arrow key chooses among the words that an input method offers.
  field.dispatchEvent(new CompositionEvent('compositionstart'));
  // The arrow key must not end the input here, unlike ArrowLeft above. "ni" is still known
  // afterwards, so its two characters are deleted before the chosen one is typed.
  change('ni');
  field.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowDown' }));
  change('你');
  expect(socket.take()).toEqual([text('ni'), deletion(2), text('%E4%BD%A0')]);
});

test('what is typed over a copied selection of the field is no deletion', async () => {
  const { map, socket } = openInput();
  await userEvent.keyboard('ab');
  // Typing over the selection wipes "ab" from the field, yet no deletion may be sent for it.
  // Backspace over the second selection does delete, once.
  map.textInput.select();
  await userEvent.keyboard('x');
  map.textInput.select();
  await userEvent.keyboard('{Backspace}y');
  expect(socket.take()).toEqual([text('a'), text('b'), text('x'), deletion(1), text('y')]);
});

test('who swipes several words away on a phone deletes all of them', async () => {
  const { socket, field, change } = openInput(phone);
  change('one two');
  // The field holds 9 units, and the selection covers the first 8: the guard in front and "one
  // two". The guard does not count, so 7 characters are deleted.
  field.setSelectionRange(0, field.value.length - 1);
  await userEvent.keyboard('{Backspace}x');
  expect(socket.take()).toEqual([text('one%20two'), deletion(7), text('x')]);
});

test('the first letter after a dialog is typed, and deletes nothing', async () => {
  const { socket, field } = openInput();
  await userEvent.keyboard('a');
  field.blur();
  field.focus();
  await userEvent.keyboard('b');
  expect(socket.take()).toEqual([text('a'), text('b')]);
});

test('while the page is blocked nothing is taken, and nothing of it comes later', async () => {
  const { map, socket, change } = openInput();
  let isBlocked = true;
  // Reads the variable at each call, so the page is free again as soon as the test changes it.
  Object.assign(map, { uiManager: { isUIBlocked: () => isBlocked } });
  await userEvent.keyboard('a{Backspace}{Enter}');
  // Comes without a key press, so refusing keys alone would not keep it out.
  change('你', 'insertCompositionText');
  isBlocked = false;
  await userEvent.keyboard('b');
  expect(socket.take()).toEqual([text('b')]);
});

test('what is typed into a window of the core goes to that window, and the formula bar keeps its lines', async () => {
  const { map, socket } = openInput();
  map.fire('changefocuswidget', { winId: '3', acceptInput: true });
  // Makes window 3 the formula bar. Text and deletions then carry its id, and Enter goes as
  // windowkey instead of key.
  map.coreWindows = fakeWindows({ formulaInputBar: { id: 3 } });
  socket.take();
  await userEvent.keyboard('a{Shift>}{Enter}{/Shift}{Backspace}{Enter}{Delete}');
  expect(socket.take()).toEqual([
    'textinput id=3 text=a',
    'windowkey id=3 type=input char=13 key=5376\n',
    'removetextcontext id=3 before=1 after=0',
    'windowkey id=3 type=input char=13 key=1280\n',
    'removetextcontext id=3 before=0 after=1',
  ]);
});

test('while somebody debugs, the log holds what is typed, but not into a window that may ask for a password', async () => {
  const { map } = openInput();
  const log = vi.spyOn(Log, 'log');
  await userEvent.keyboard('x');
  expect(log).not.toHaveBeenCalled();
  app.console.isOn = true;
  await userEvent.keyboard('x');
  expect(log).toHaveBeenCalledWith('send text {"text":"x"}', 'INPUT');
  // Forgets what was logged for the document, where the typed text may be shown.
  log.mockClear();
  map.fire('changefocuswidget', { winId: '3', acceptInput: true });
  await userEvent.keyboard('x');
  // Other tests share this switch, so it is turned off before the checks, which may fail.
  app.console.isOn = false;
  const steps = log.mock.calls.map(([step]) => step.trim());
  expect(steps).toContain('send text');
  // What was typed would stand in braces behind the step, as it does above. The step itself is
  // still logged.
  expect(steps.filter((step) => step.includes('{'))).toEqual([]);
});

// ---- Focus --------------------------------------------------------------------------------------------------

const iPhone = { platform: 'iPhone' };
// Focus and readiness for input can part: the Chromebook keeps the field focused when nobody wants
// to write, and the iPhone stays ready without the focus when no wish is given.
test.each<[device: string, tests: Partial<typeof mode>, navigator: object, results: [boolean, boolean][]]>([
  // For a wish to write, for a wish not to, and for none: whether the field has the focus, and what is remembered.
  [
    'desktop',
    {},
    {},
    [
      [true, true],
      [true, true],
      [true, true],
    ],
  ],
  [
    'phone',
    phone,
    {},
    [
      [true, true],
      [false, false],
      [false, false],
    ],
  ],
  [
    'tablet',
    { isDesktop: () => false },
    {},
    [
      [true, true],
      [false, false],
      [false, false],
    ],
  ],
  [
    'Chromebook',
    { isChromebook: () => true },
    {},
    [
      [true, true],
      [true, false],
      [true, true],
    ],
  ],
  [
    'iPhone',
    phone,
    iPhone,
    [
      [true, true],
      [false, false],
      [false, true],
    ],
  ],
])('%s: the keyboard shows for who wants to write', (_device, tests, navigator, results) => {
  const { map, field } = openInput(tests);
  // A fixed name for the other devices, so that the machine running the tests makes no difference.
  const platform = 'platform' in navigator ? iPhone.platform : 'Linux';
  vi.spyOn(window.navigator, 'platform', 'get').mockReturnValue(platform);
  // The wishes follow each other on one map, so the call without a wish comes after one not to
  // write.
  for (const [index, wish] of [true, false, undefined].entries()) {
    // Without this, the focus could be left from the wish before.
    field.blur();
    map.focus(wish);
    expect([map.hasFocus(), map.canAcceptKeyboardInput()], String(wish)).toEqual(results[index]);
  }
  vi.restoreAllMocks();
});

test('the keyboard follows the permission, and who may edit types wherever the Tab key led', () => {
  const handlers = [states, { name: 'keyboard', handler: Keyboard } as const];
  const { map } = createTestMap({ permission: 'view' }, { TextInput, handlers });
  const [container, field] = [map.getContainer(), map.textInput.activeElement()];
  map.focus();
  expect(document.activeElement).toBe(container);
  // Sets the option and fires the event by hand, so the focus moves because of the event and not
  // of a call to focus.
  map.options.permission = 'edit';
  map.fire('updatepermission', { perm: 'edit' });
  expect(document.activeElement).toBe(field);
  field.blur();
  // Stands for the Tab key, which may lead to the container. With permission to edit, the focus
  // goes on to the field.
  container.focus();
  expect(document.activeElement).toBe(field);
  map.options.permission = 'readonly';
  map.fire('updatepermission', { perm: 'readonly' });
  expect(document.activeElement).toBe(container);
});

test('the keyboard stays with the page around ours until the user comes back, and then the first letter counts', async () => {
  const { map, socket, field } = openInput();
  field.blur();
  // As in a frame, while the user works in the page around it.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  map.focus();
  expect(map.hasFocus()).toBe(false);
  // Comes while the field has no focus, and must not cost the first letter typed later.
  map.textInput.abortComposition();

  hasFocus.mockRestore();
  map.focus();
  await userEvent.keyboard('a');
  expect(socket.take()).toEqual([text('a')]);
});
