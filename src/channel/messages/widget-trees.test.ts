/*
 * Sends widget trees as JSON to a session and checks which event of the map each one ends in. An
 * action of 'update' or 'action' makes a tree a change, whatever its kind; other trees are sorted
 * by form factor, and then by jsontype on the desktop or by type and enabled on a phone. The later
 * tests look into the data of the events.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTestSession } from './test-session';

// Just one test here fakes the timers, and it must not leave them so for those that follow.
afterEach(() => vi.useRealTimers());

const control = { id: 'tab', type: 'control' };

// Undefined stands for a tree that fires nothing: an unknown kind, children that are not an array,
// or a borderwindow on a phone, even an enabled one.
test.each([
  ['desktop', { jsontype: 'dialog', id: 'a' }, 'wiredialog'],
  ['desktop', { jsontype: 'dialog', action: 'close' }, 'wiredialog'],
  ['desktop', { jsontype: 'dialog', action: 'update' }, 'wiredialogupdate'],
  ['desktop', { jsontype: 'sidebar', action: 'action' }, 'wiredialogaction'],
  ['desktop', { jsontype: 'sidebar' }, 'sidebar'],
  ['desktop', { jsontype: 'autofilter' }, 'autofilterdropdown'],
  ['desktop', { jsontype: 'folibar', id: 'f', children: [{ type: 'other' }, control] }, 'folibar'],
  ['desktop', { jsontype: 'unknown' }, undefined],
  ['desktop', { jsontype: 'dialog', children: 'none' }, undefined],
  ['mobile', { jsontype: 'sidebar', enabled: true }, 'mobilewizard'],
  ['mobile', { jsontype: 'sidebar' }, 'closemobilewizard'],
  ['mobile', { type: 'snackbar' }, 'mobilewizard'],
  ['mobile', { type: 'borderwindow', enabled: true }, undefined],
])('on a %s %j fires %s', (formFactor, tree, event) => {
  const { receive, takeLog } = openTestSession({ formFactor });
  receive(`wiredialog: ${JSON.stringify(tree)}`);
  expect(takeLog('deliver').map(([name]) => name)).toEqual(event ? [`fire ${event}`] : []);
});

test("a folibar tree gives its id to the control that is shown, and a notice's events find their callback", () => {
  const { receive, takeLog } = openTestSession();
  // The control arrives with the id 'tab' and leaves with 'f', the id of the tree around it.
  receive(`wiredialog: ${JSON.stringify({ jsontype: 'folibar', id: 'f', children: [control] })}`);
  const callback = vi.fn();
  receive('wiredialog: {"jsontype":"dialog"}', { callback });
  expect(takeLog('deliver')).toEqual([
    ['fire folibar', { id: 'f', type: 'control' }],
    ['fire wiredialog', { data: { jsontype: 'dialog' }, callback }],
  ]);
});

test('a change of a folibar that is not there yet comes a second later', () => {
  // This has to come before the message, or the handler would set its delay on the real clock.
  vi.useFakeTimers();
  const { receive, takeLog } = openTestSession();
  // The session's uiManager has no folibar, which is what makes the change wait.
  receive('wiredialog: {"jsontype":"folibar","action":"update"}');
  expect(takeLog('deliver')).toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(takeLog()).toEqual([['fire wiredialogupdate', { data: { jsontype: 'folibar', action: 'update' } }]]);
});

test('a message box has no fields for editing, however deep they sit', () => {
  const { receive, takeLog } = openTestSession();
  // The field sits two levels down, so the handler has to walk the whole tree and not just the
  // direct children.
  const children = [{ type: 'box', children: [{ type: 'multilineedit', text: 'Hello' }] }];
  receive(`wiredialog: ${JSON.stringify({ jsontype: 'dialog', type: 'messagebox', children })}`);
  expect(takeLog('deliver')[0]).toMatchObject([
    'fire wiredialog',
    { data: { children: [{ children: [{ type: 'fixedtext', text: 'Hello' }] }] } },
  ]);
});

test('gaps among the children are closed, also in what comes anew', () => {
  const { receive, takeLog } = openTestSession();
  // The gaps are in the control of an update and not in the children of the tree, so both places
  // have to be covered.
  const box = { type: 'container', children: [null, control, null] };
  receive(`wiredialog: ${JSON.stringify({ jsontype: 'dialog', action: 'update', control: box })}`);
  expect(takeLog('deliver')[0]).toMatchObject([
    'fire wiredialogupdate',
    { data: { control: { children: [control] } } },
  ]);
});
