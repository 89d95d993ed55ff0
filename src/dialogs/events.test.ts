import { beforeEach, expect, test, vi } from 'vitest';
import { WidgetBuilder, type BuilderOptions } from './builder';
import { dialogEvent, dialogState } from './events';
import { openTestMap } from './test-map';

let session: ReturnType<typeof openTestMap>;
beforeEach(() => {
  session = openTestMap();
  Object.assign(dialogState, { firstDialogHandled: false, mobileDialogId: undefined });
});

const createBuilder = (options: Partial<BuilderOptions> = {}): WidgetBuilder =>
  new WidgetBuilder({ map: session.map, ...options });

test.each([
  ['checkbox', 'change', 'cb', true, '{"id":"cb", "cmd": "change", "data": "true", "type": "checkbox"}'],
  [
    'edit',
    'change',
    'a"b',
    'say "\\"',
    '{"id":"a\\"b", "cmd": "change", "data": "say \\"\\\\\\"", "type": "edit"}',
  ],
  [
    'treeview',
    'change',
    't',
    { row: 3, value: true },
    '{"id":"t", "cmd": "change", "data": "%7B%22row%22%3A3%2C%22value%22%3Atrue%7D", "type": "treeview"}',
  ],
  [
    'dialog',
    'close',
    '__DIALOG__',
    null,
    '{"id":"__DIALOG__", "cmd": "close", "data": "null", "type": "dialog"}',
  ],
  [
    'menubutton',
    'toggle',
    'm',
    undefined,
    '{"id":"m", "cmd": "toggle", "data": "undefined", "type": "menubutton"}',
  ],
])('tells the core of %s %s with the id %s and %j', (objectType, eventType, id, data, expected) => {
  expect(dialogEvent(12, { objectType, eventType, id, data })).toBe(`dialogevent 12 ${expected}`);
});

test('sends the command of a tool button as such', () => {
  const { callback } = createBuilder();
  callback('toolbutton', 'click', { id: 'b' }, '.vyn:StyleApply?Style:string=Heading 2 a');
  callback('toolbutton', 'click', undefined, 'no command');
  expect(session.sent).toEqual(['vyn .vyn:StyleApply?Style:string=Heading%202%20a']);
});

test('names its own window, then that of the phone, then none', () => {
  const report = (windowId?: number): void =>
    createBuilder({ windowId }).callback('edit', 'change', { id: 'a' }, '');
  report(0);
  report();
  dialogState.mobileDialogId = 7;
  report();
  expect(session.sent.map((text) => text.split(' ')[1])).toEqual(['0', '-1', '7']);
});

test('who does not answer the first question before the document loads leaves the editor', () => {
  const onClose = vi.fn();
  Object.assign(session.map, { leave: onClose });
  const { callback } = createBuilder();
  callback('responsebutton', 'click', { id: 'abort' }, '7');
  callback('responsebutton', 'click', { id: 'cancel' }, 0);
  expect([onClose.mock.calls.length, session.sent.length]).toEqual([1, 2]);
});

test('who closes a dialog while the connection is away stays in the editor', () => {
  const onClose = vi.fn();
  Object.assign(session.map, { leave: onClose, docLoaded: false, docLoadedOnce: true });
  createBuilder().callback('dialog', 'close', { id: '__DIALOG__' }, null);
  expect(onClose).not.toHaveBeenCalled();
});

test('while the page is blocked, nothing is told', () => {
  Object.assign(session.map, { uiManager: { isUIBlocked: () => true } });
  createBuilder().callback('edit', 'change', { id: 'a' }, '');
  expect(session.sent).toEqual([]);
});
