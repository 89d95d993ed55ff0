/*
 * Plays both sides of the talk between the editor and the page around it. A fake parent window
 * receives what WOPI posts, and say dispatches messages as if they came from there; events on the
 * map bring the news of the document, and the test socket collects the commands that result. Both
 * told and socket.take empty what they return, so a test calls them once to drop what its setup
 * caused and again to see what one step did.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestMap, type TestSocket } from '../map/test-map';
import type { DocumentMap } from '../map/map';
import { documentActionFeatures } from './document-actions';
import { WOPI } from './wopi';

interface Told {
  MessageId: string;
  Values: Record<string, unknown>;
}

let map: DocumentMap;
let socket: TestSocket;
let wopi: WOPI;
const host = {
  postMessage: vi.fn<(message: string, origin: string) => void>(),
  location: { origin: 'https://host' },
};
// Set once for the whole file, so all tests share this host. Hence the mock is cleared before each
// of them, and the test that moves the origin puts it back.
Object.defineProperty(window, 'parent', { value: host });
const told = (): Told[] => host.postMessage.mock.calls.splice(0).map(([text]) => JSON.parse(text));

/** A message as from the host page, or from somebody else. */
function say(data: object, event: { source?: object; origin?: string } = {}): void {
  const message = new MessageEvent('message', {
    data: JSON.stringify(data),
    origin: event.origin ?? 'https://host',
  });
  // The MessageEvent constructor refuses a plain object as source, so it is put onto the finished
  // event.
  Object.defineProperty(message, 'source', { value: event.source ?? host });
  window.dispatchEvent(message);
}

beforeEach(() => {
  Object.assign(globalThis, { frameAncestors: '', WOPIPostmessageReady: true, ThisIsAMobileApp: false });
  ({ map, socket } = createTestMap({ wopi: true }));
  wopi = new WOPI(map);
  Object.assign(map, documentActionFeatures, { wopi });
  wopi.enable();
  host.postMessage.mockClear();
});

// say dispatches on the window that all tests share, where a WOPI left enabled would hear the
// messages of later tests too.
afterEach(() => wopi.disable());

/**
 * Document_Loaded needs all three events. The last line drops what they made WOPI tell, so that
 * tests see only their own messages.
 */
function load(): void {
  map.fire('updatepermission', { perm: 'edit' });
  map.fire('viewinfo', []);
  map.fire('docloaded', { status: true });
  told();
}

test('the host hears that the document is there once all has come, and again after a lost connection', () => {
  map.fire('wopiprops', { BaseFileName: 'a.odt', HideUserList: 'mobile,tablet', DisableCopy: 1 });
  expect(wopi).toMatchObject({
    BreadcrumbDocName: 'a.odt',
    HideUserList: ['mobile', 'tablet'],
    DisableCopy: true,
    UserCanNotWriteRelative: false,
  });
  // Each pass fires a loaded status and viewinfo twice, but only one Document_Loaded may come out.
  // The false status at its end stands for the lost connection, after which the load is told anew
  // and Frame_Ready is not.
  for (let time = 0; time < 2; time += 1) {
    map.fire('docloaded', { status: true });
    map.fire('docloaded', { status: false });
    map.fire('viewinfo', []);
    map.fire('updatepermission', { perm: 'edit' });
    map.fire('docloaded', { status: true });
    map.fire('viewinfo', []);
    const statuses = told().map(({ Values }) => Values.Status);
    expect(statuses).toEqual(time === 0 ? ['Frame_Ready', 'Document_Loaded'] : ['Document_Loaded']);
    map.fire('docloaded', { status: false });
  }
});

test('what the storage says again after a rename is no new load', () => {
  load();
  socket.take();
  map.fire('wopiprops', { BaseFileName: 'b.odt', TemplateSaveAs: 'c.odt' });
  expect([wopi.BaseFileName, told(), socket.take()]).toEqual(['b.odt', [], []]);
});

test('only the page around ours may steer the editor, and only from an origin that may', () => {
  load();
  const save = { MessageId: 'Action_Save', Values: { ExtendedData: 'a=b c' } };
  socket.take();
  say(save, { source: window });
  say(save, { source: { postMessage() {} }, origin: 'null' });
  host.location.origin = 'https://other';
  say(save, { origin: 'https://host.evil' });
  expect(socket.take()).toEqual([]);
  // A port passes only where the entry has ':*', so other.example:8080 is refused. The star stands
  // for at least one label before the dot: a.b.wild.example fits in spite of the capital,
  // wild.example and evilwild.example don't.
  frameAncestors = 'host.example:* other.example *.Wild.example:*';
  say(save, { origin: 'https://other.example:8080' });
  say(save, { origin: 'https://host.example.evil' });
  say(save, { origin: 'https://wild.example' });
  say(save, { origin: 'https://evilwild.example' });
  expect(socket.take()).toEqual([]);
  for (const origin of [
    'https://host.example:8080',
    'http://other.example',
    'https://a.b.wild.example:1',
    'null',
  ])
    say(save, { origin });
  // One save for each of the four origins above. The extended data is encoded, as its space would
  // otherwise split the command.
  expect(socket.take()).toEqual(
    Array(4).fill('save dontTerminateEdit=0 dontSaveIfUnmodified=0 extendedData=a%3Db%20c'),
  );
  host.location.origin = 'https://host';
});

// View 0 is a real id although it is falsy. A token with a line break or an id that is no number
// drops the whole command, and 'constructor' must not find what every plain object inherits.
test.each<[id: string, values: Record<string, unknown>, sent: string[]]>([
  ['Close_Session', {}, ['closedocument']],
  ['Reset_Access_Token', { token: 'abc' }, ['resetaccesstoken abc']],
  ['Reset_Access_Token', { token: 'abc\nsave' }, []],
  ['Action_RemoveView', { ViewId: 0 }, ['removesession 0']],
  ['Action_RemoveView', { ViewId: '1 x' }, []],
  ['Host_VersionRestore', { Status: 'Pre_Restore' }, ['versionrestore prerestore']],
  ['Host_VersionRestore', { Status: 'Other' }, []],
  ['constructor', {}, []],
])('"%s" with %o sends %o', (MessageId, Values, sent) => {
  load();
  socket.take();
  say({ MessageId, Values });
  expect(socket.take()).toEqual(sent);
});

test.each([
  ['Close_Session', {}, 'closedocument'],
  ['Host_VersionRestore', { Status: 'Pre_Restore' }, 'versionrestore prerestore'],
])('"%s" wakes a document that nobody has used for long', (MessageId, Values, message) => {
  load();
  map.connection.active = false;
  socket.take();
  say({ MessageId, Values });
  const sent = socket.take();
  // Waking may send more in between, so only the first and the last command count: 'useractive'
  // has to go ahead of the one that was asked for.
  expect([sent[0], sent.at(-1), map.connection.active]).toEqual(['useractive', message, true]);
});

test('only while the user edits, the host page can change the document', () => {
  load();
  const insert = vi.fn();
  map.on('inserturl', insert);
  // The socket is emptied in each round, but the calls of insert add up, so the round that expects
  // one comes last.
  for (const [permission, count] of [
    ['view', 0],
    ['readonly', 0],
    ['edit', 1],
  ] as const) {
    map.options.permission = permission;
    socket.take();
    say({ MessageId: 'Action_Paste', Values: { Mimetype: 'text/plain', Data: 'x' } });
    say({ MessageId: 'Action_InsertGraphic', Values: { url: 'https://host/a.png' } });
    expect([socket.take().length, insert.mock.calls.length]).toEqual([count, count]);
  }
});

test('before the document has loaded, or the host listens, only some commands are carried out', () => {
  say({ MessageId: 'Get_Views' });
  say({ MessageId: 'Disable_Default_UIAction', Values: { action: 'UI_Save', disable: true } });
  expect(map.leftToHost.UI_Save).toBe(true);
  expect(told()).toEqual([]);
  load();
  Object.assign(globalThis, { WOPIPostmessageReady: false });
  say({ MessageId: 'Get_Views' });
  expect(told()).toEqual([]);
  Object.assign(globalThis, { WOPIPostmessageReady: true });
  say({ MessageId: 'Get_Views' });
  // Exactly one answer: the two earlier requests are dropped, not kept until the host listens.
  expect(told()).toMatchObject([{ MessageId: 'Get_Views_Resp', Values: [] }]);
});

test('the result of a save is told once to a host that has asked for it', () => {
  load();
  const answer = { msgId: 'Action_Save_Resp', args: { success: true } };
  map.fire('postMessage', answer);
  expect(told()).toEqual([]);
  say({ MessageId: 'Action_Save', Values: { Notify: true } });
  map.fire('postMessage', answer);
  map.fire('postMessage', answer);
  expect(told()).toMatchObject([{ MessageId: 'Action_Save_Resp', Values: { success: true } }]);
});

test('a save that the host page does for its user is theirs, and all others are its own', () => {
  load();
  const onOwn = vi.fn();
  map.on('hostsave', onOwn);
  say({ MessageId: 'Disable_Default_UIAction', Values: { action: 'UI_Save', disable: true } });
  // With UI_Save left to the host, a user's wish to save goes out as a message, and the next
  // Action_Save counts as its answer. That uses the wish up, so the count goes 1, 1, 2.
  for (const [isAsked, count] of [
    [false, 1],
    [true, 1],
    [false, 2],
  ] as const) {
    if (isAsked) map.fire('postMessage', { msgId: 'UI_Save' });
    say({ MessageId: 'Action_Save', Values: {} });
    expect(onOwn).toHaveBeenCalledTimes(count);
  }
});

test.each([
  ['Action_SaveAs', false],
  ['Action_Save', true],
])('when the connection is lost after "%s", the next save answers it: %s', (MessageId, isAnswer) => {
  load();
  say({ MessageId, Values: { Filename: 'a.odt', Notify: true } });
  map.fire('docloaded', { status: false });
  // Either way the host gets one answer. After Action_SaveAs it is a failure, although this later
  // result is a success; Action_Save stays open over the loss and takes the success as its own.
  map.fire('postMessage', { msgId: 'Action_Save_Resp', args: { success: true } });
  expect(told()).toMatchObject([{ MessageId: 'Action_Save_Resp', Values: { success: isAnswer } }]);
});

test('without a usable origin, nothing is told', () => {
  vi.spyOn(app.console, 'error').mockReturnValue();
  // Without a scheme this is no origin, and a real postMessage would throw on it as a target.
  map.fire('wopiprops', { PostMessageOrigin: 'host.example' });
  map.fire('postMessage', { msgId: 'UI_Share' });
  expect(told()).toEqual([]);
});
