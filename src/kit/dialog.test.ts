/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test } from 'vitest';
import '../../page/styles/dialog.css';
import { askToConfirm } from './confirm';
import { closeAllDialogs, getOpenDialogs, isAnyDialogActive, openDialog, type DialogOptions } from './dialog';

/**
 * The callbacks in `notes` read this variable when they run, so `beforeEach` can give each test a
 * new array.
 */
let log: unknown[] = [];
const notes: DialogOptions = {
  onAnswer: (answer, value) => log.push([answer, value]),
  onClose: (byUser) => log.push(byUser ? 'closed by user' : 'closed'),
};
/**
 * The main button stands second on purpose: Enter must find it by its kind, not by its place.
 */
const okAndDiscard: DialogOptions['buttons'] = [
  { label: 'Discard', answer: 'discard' },
  { label: 'OK', answer: 'ok', kind: 'primary' },
];
const shown = (): (string | undefined)[] => getOpenDialogs().map(({ options }) => options.title);

beforeEach(() => {
  // The editor needs the focus before a dialog opens, since a dialog notes the active element when
  // it is constructed.
  document.body.innerHTML = '<textarea id="editor"></textarea>';
  document.getElementById('editor')?.focus();
  log = [];
});

afterEach(() => {
  // Closing splices the very array that `getOpenDialogs` returns, so a loop over it without the
  // copy would skip dialogs.
  for (const dialog of [...getOpenDialogs()]) dialog.close();
});

test('asks for a password that must be given, and hands it over with the answer', async () => {
  openDialog({
    ...notes,
    message: 'Secret?',
    buttons: okAndDiscard,
    field: { name: 'password', type: 'password', label: 'Password', required: true },
  });
  // The empty required field fails the browser's own validation, so no submit event comes and the
  // dialog stays open.
  await userEvent.keyboard('{Enter}');
  expect(log).toEqual([]);
  await userEvent.keyboard('p&ss{Enter}');
  // The dialog closes before it hands over the answer, but reads the field before both.
  expect(log).toEqual(['closed by user', ['ok', 'p&ss']]);
});

test('Enter never takes the button that throws work away just because it stands first', async () => {
  openDialog({ ...notes, title: 'Changed', buttons: okAndDiscard });
  await userEvent.keyboard('{Enter}');
  expect(log).toContainEqual(['ok', '']);
});

test('the blank after a word is no answer to a dialog that opens in the middle of it', async () => {
  await userEvent.keyboard('wor');
  openDialog({ ...notes, title: 'Changed', buttons: okAndDiscard });
  // The dialog opened with its OK button focused, so the blank and Enter land there and must be
  // swallowed as the rest of the typing.
  await userEvent.keyboard('d and{Enter}');
  expect(log).toEqual([]);
  await new Promise((resolve) => setTimeout(resolve, 750));
  await userEvent.keyboard('{Enter}');
  expect(log).toContainEqual(['ok', '']);
});

test('text from outside stays text, and names the dialog', () => {
  const { element } = openDialog({ title: '<img src=x>', message: '<b>Ann</b> & Bob' });
  expect(element.querySelector('img, b')).toBeNull();
  const idOfName = element.getAttribute('aria-labelledby') ?? '';
  // With a title, the title is the name and the message only the description.
  expect(document.getElementById(idOfName)?.textContent).toBe('<img src=x>');
});

test('gives the focus back to where it was, whatever order several dialogs close in', () => {
  const lower = openDialog({ title: 'lower', buttons: okAndDiscard });
  const upper = openDialog({ title: 'upper', buttons: okAndDiscard });
  // `upper` found the focus on a button inside `lower`. When `lower` closes, it passes on its own
  // place to return to, the editor; otherwise `upper` would later focus a button that is gone.
  lower.close();
  expect(upper.element.contains(document.activeElement)).toBe(true);
  upper.close();
  expect(document.activeElement?.id).toBe('editor');
});

test('a dialog that waits for the user, or in which one writes, stays when all others are closed', () => {
  // Each is decided differently: `idle` by its option, `name` because it contains an input, and
  // `question` has neither, so it goes.
  openDialog({ title: 'idle', staysOnCloseAll: true });
  openDialog({ title: 'name', field: { name: 'name', type: 'text', label: 'Name' } });
  openDialog({ title: 'question' });
  closeAllDialogs();
  expect(shown()).toEqual(['idle', 'name']);
});

// Without any control, Enter closes only where a click on the overlay would, hence the two
// opposite rows for it. In the last row the close button has the focus, and Enter presses it.
test.each<[string, DialogOptions, boolean]>([
  ['{Escape}', {}, true],
  // A browser may grant the page only one refusal.
  ['{Escape}{Escape}{Escape}', { closesOnEscape: false }, false],
  ['{Enter}', {}, true],
  ['{Enter}', { closesOnOverlayClick: false }, false],
  ['{Enter}', { hasCloseButton: true, buttons: [], message: 'Read this' }, true],
])('%s in a dialog with %o closes it: %s', async (keys, options, closes) => {
  const dialog = openDialog({ title: 'Inactive', ...options });
  await userEvent.keyboard(keys);
  // Both are checked because a browser may close the element by force while the dialog still
  // counts as open; it must then be shown again.
  expect([getOpenDialogs().length, dialog.element.open]).toEqual(closes ? [0, false] : [1, true]);
});

test('a click beside the content closes, but not the end of a selection that began in it', async () => {
  const { element, content } = openDialog({ title: 'Some text' });
  // The browser sends the click after such a drag to the overlay, as the common ancestor of both
  // ends. Only the remembered mousedown tells it from a real one.
  await userEvent.dragAndDrop(content, element, { targetPosition: { x: 5, y: 5 } });
  expect(getOpenDialogs()).toHaveLength(1);
  await userEvent.click(element, { position: { x: 5, y: 5 } });
  expect(getOpenDialogs()).toHaveLength(0);
});

test('a question in the corner leaves the page usable, and goes with Escape once one is in it', async () => {
  const { content } = openDialog({ message: 'News', inCorner: true, hasCloseButton: true });
  expect([isAnyDialogActive(), document.activeElement?.id]).toEqual([false, 'editor']);
  // The focus is still in the editor, so this key never reaches the dialog's own listener.
  await userEvent.keyboard('{Escape}');
  expect(getOpenDialogs()).toHaveLength(1);
  content.querySelector('button')?.focus();
  await userEvent.keyboard('{Escape}');
  expect([getOpenDialogs().length, document.activeElement?.id]).toEqual([0, 'editor']);
});

test.each([
  ['{Enter}', ['done']],
  ['{Escape}', []],
])(
  '%s answers a question, which neither news nor a click on a notice below it closes',
  async (keys, expected) => {
    // No `onClose` is passed on, so Escape leaves the log empty, and only the agreeing button
    // writes to it.
    const { element } = askToConfirm('Delete this slide?', () => log.push('done'));
    closeAllDialogs();
    // The press on the overlay must not take the focus from the agreeing button, or the Enter that
    // follows would miss it.
    await userEvent.click(element, { position: { x: 5, y: 5 } });
    await userEvent.keyboard(keys);
    expect(log).toEqual(expected);
  },
);
