/*
 * Feeds raw message texts into a test session and checks what comes of them: entries in a log,
 * dialogs left open, or state on the map. A log entry named "deliver" means that the document's
 * layer got the message, while names beginning with "fire" stand for map events. Each case opens a
 * session of its own before it sends anything.
 */
import { expect, test, vi } from 'vitest';
import { openDialog } from '../kit/dialog';
import { openTestSession } from './messages/test-session';

// A row's outcome holds unless its handler returns another. The colon is part of the prefix, so
// "statusindicatorfinish:" is not taken for "statusindicator:", whose row would let it through to
// the layer. "tile:" fits no row and goes on unhandled.
test.each([
  ['tile: part=0 x=0', true],
  ['statusindicator: connect', true],
  ['statusindicatorfinish:', false],
  ['perm: edit', false],
  ['filemode:{"readOnly":false}', true],
  ['mobile: readonlymode', true],
  ['wiredialog: {}', true],
  ['commandresult: {"command":"other"}', false],
])('"%s" reaches the layer: %s', (message, isDelivered) => {
  const { receive, takeLog } = openTestSession();
  receive(message);
  expect(takeLog().some(([name]) => name === 'deliver')).toBe(isDelivered);
});

test('the parameters of a message are read only when a handler needs them', () => {
  const { receive, socket } = openTestSession();
  receive('tile: part=0 x=0');
  receive('wiredialog: {"id":"a"}');
  expect(socket.parseServerCmd).not.toHaveBeenCalled();
});

test.each([
  ['save', true, 0],
  ['save', false, 1],
  ['load', true, 1],
])('"%s" with the success %s leaves %i dialogs open', (command, success, count) => {
  const { receive, dialogs } = openTestSession();
  openDialog({ title: 'Earlier' });
  receive(`commandresult: ${JSON.stringify({ command, success })}`);
  expect(dialogs).toHaveLength(count);
});

// The record is parsed while the arguments for `map.fire` are still being built, so the throw
// comes before the event, and no outcome is returned.
test('a message whose record is malformed throws and changes nothing', () => {
  const { receive, takeLog } = openTestSession();
  expect(() => receive('wopi: none')).toThrow();
  expect(takeLog()).toEqual([]);
});

test.each([
  [
    'commandresult: {"command":"save","success":true}',
    [['fire postMessage', { msgId: 'Action_Save_Resp', args: { success: true } }]],
  ],
  [
    'commandresult: {"command":"save","success":false,"errorMsg":"full"}',
    [['fire postMessage', { msgId: 'Action_Save_Resp', args: { success: false, errorMsg: 'full' } }]],
  ],
  ['loadstorage: failed', [['fire postMessage', { msgId: 'App_LoadingStatus', args: { Status: 'Failed' } }]]],
  [
    'blockui: rename',
    [['fire blockUI', { message: 'The document is being renamed and will reload shortly' }]],
  ],
  ['blockui: other', [['fire blockUI', {}]]],
  ['statusindicatorstart: Loading now', [['fire statusindicator', { statusType: 'start', text: 'Loading' }]]],
  ['statusindicatorsetvalue: 50', [['fire statusindicator', { statusType: 'setvalue', value: '50' }]]],
  ['statusindicatorsetvalue: none', []],
  [
    'hyperlinkclicked: http://x/ coordinates: 1, 2, 3, 4',
    [['fire hyperlinkclicked', { url: 'http://x/', coordinates: '1, 2, 3, 4' }]],
  ],
  ['hyperlinkclicked: http://x/', [['fire hyperlinkclicked', { url: 'http://x/', coordinates: '' }]]],
])('"%s" is passed on to those whom it concerns', (message, expected) => {
  const { receive, takeLog } = openTestSession();
  receive(message);
  // Deliveries are left out here: "hyperlinkclicked:" goes on to the layer as well, yet its
  // expected list names just the event.
  expect(takeLog('deliver')).toEqual(expected);
});

test('a ready connection ends the retries', () => {
  const { receive, map } = openTestSession();
  map.connection.reconnectCount = 3;
  // With a minute to go, the retry can't run during the test, so an empty purpose must come from
  // the message.
  map.connection.retryTimer.once('unloading', 60_000, () => {});
  receive('statusindicator: ready');
  expect(map.connection).toMatchObject({ reconnectCount: 0, retryTimer: { purpose: '' } });
});

// No ping of the session's own is outstanding, so `delivery.onPong()` returns false and the number
// goes on to the debugging.
test('the answer to a ping goes to the tile debugging', () => {
  const { receive, map } = openTestSession();
  const onPong = vi.fn();
  Object.assign(map.docLayer!.tileDebugging, { onPong });
  receive('pong rendercount=12');
  expect(onPong).toHaveBeenCalledWith(12);
});
