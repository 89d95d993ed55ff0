/*
 * Drives a real Socket and ConnectionState over a scripted transport, and checks when they
 * connect, what they send and what the user is told. createSocket() builds a small map around the
 * two, and the createWebSocket stub records the transports it hands out, so the length of
 * `transports` counts the attempts. A test plays the server on the newest of them with open(),
 * hear() and break(). The clock is fake, and much of what follows an event runs on timers, so
 * results show after the clock has moved; where promises take part, it has to move with the async
 * variant.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildErrorMessages } from '../base/error-messages';
import { EventHub } from '../base/event-hub';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { ConnectionState } from './connection-state';
import { secondQuestionMs } from './delivery';
import { Socket } from './socket';
import { createLayer } from './test-layer';
import type { Transport } from './transport';

class TestTransport implements Transport {
  readyState = 0;
  binaryType = '';
  onopen: Transport['onopen'] = null;
  onmessage: Transport['onmessage'] = null;
  onerror: Transport['onerror'] = null;
  onclose: Transport['onclose'] = null;
  readonly sent: unknown[] = [];

  constructor(readonly address = '') {}

  send(message: unknown): void {
    this.sent.push(message);
  }
  /**
   * Unlike a browser's socket, this one reports no close event afterwards. A test that needs the
   * event calls break(), or replaces close() with it.
   */
  close(): void {
    this.readyState = 3;
  }
  open(): void {
    this.readyState = 1;
    this.onopen?.(new Event('open'));
  }
  break(): void {
    this.readyState = 3;
    this.onclose?.(new CloseEvent('close'));
  }
  /** Without the handshake and the load request. */
  get later(): unknown[] {
    return this.sent.slice(2);
  }
}

let transports: TestTransport[];
let errors: MapEvents['error'][];
const newest = (): TestTransport => transports.at(-1)!;
const hear = (data: string) => newest().onmessage?.(new MessageEvent('message', { data }));

beforeEach(() => {
  // Other tests run beside this one and keep settings in the same storage.
  vi.stubGlobal('isLocalStorageAllowed', false);
  // This fakes Date as well, which reconnect() needs: it works out the rest of a pause from
  // Date.now().
  vi.useFakeTimers();
  transports = [];
  errors = [];
  vi.stubGlobal('queueMsg', []);
  vi.stubGlobal('mode', { isDesktop: () => true });
  vi.stubGlobal('errorMessages', buildErrorMessages());
  // The space and the equals sign would split the load request if they went out as they are, so
  // they show whether the language is encoded.
  vi.stubGlobal('getParameterByName', (name: string) => (name === 'lang' ? 'de x=1' : ''));
  vi.stubGlobal('makeWsUrlWopiSrc', (path: string, text: string) => path + text);
  vi.stubGlobal('createWebSocket', (address: string) => {
    transports.push(new TestTransport(address));
    return newest();
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function createSocket(options: Partial<DocumentMap['options']> = {}) {
  const onMessage = vi.fn();
  const layer = createLayer({ onMessage });
  const hub = new EventHub<MapEvents>();
  const map = Object.assign(hub, {
    connection: new ConnectionState(hub as DocumentMap),
    options: { doc: 'http://host/a b.odt', docParams: {}, tileWidthTwips: 1, tileHeightTwips: 1, ...options },
    wopi: { DisableInactiveMessages: false },
    uiManager: { isUIBlocked: vi.fn(() => false) },
    textInput: { hideCursor: vi.fn(), holdBack: () => false },
    docLayer: undefined as unknown,
    docLoadedOnce: false,
    docPassword: undefined as string | undefined,
    showBusy: vi.fn(),
    hideBusy: vi.fn(),
    getCurrentPartNumber: () => 3,
    getCenter: () => ({ lat: 0, lng: 0 }),
    getZoom: () => 10,
    // `socket` is declared further down. That works because this runs after createSocket() has set
    // it.
    loadDocument: () => socket.connect(),
    activate: vi.fn(() => {
      // Retries of the timer come through here just like clicks. So the timer's purpose must be
      // cleared before its callback runs: if it still said 'unloading', the map would count as
      // suspended and the retry would stop itself.
      if (map.connection.suspended) return;
      map.connection.retryTimer.cancel();
      if (socket.connected()) map.connection.active = true;
      else socket.connect();
    }),
  });
  map.on('error', (error) => errors.push(error));
  const socket: Socket = new Socket(map as unknown as DocumentMap);
  return { map, socket, layer, onMessage };
}

test('what the page has asked for before is lost with the connection of that time', () => {
  const early = new TestTransport();
  early.readyState = 1;
  const request = { part: 0 };
  vi.stubGlobal('earlyRequest', request);
  const { socket } = createSocket();
  socket.connect(early);
  // Taking over the early transport leaves the request in place. It is the next connect(), after
  // the break, that clears it.
  expect(globalThis.earlyRequest).toBe(request);
  early.break();
  socket.connect();
  expect(globalThis.earlyRequest).toBeUndefined();
});

test('greets the core, asks for the document and then sends what waited, in order', () => {
  // The timestamp holds what looks like a second field. It has to arrive as `1%20options%3Dx`, one
  // value, or the core would read an `options` field that nobody has set.
  const { map, socket, layer } = createSocket({ timestamp: '1 options=x' });
  map.docPassword = 'a b%';
  map.docLayer = layer;
  socket.connect();
  socket.sendMessage('first');
  socket.sendMessage('second');
  expect(newest().sent).toEqual([]);

  newest().open();
  expect(newest().sent).toEqual([
    expect.stringMatching(/^mivoclient 0\.1 \d+(\.5)? \d+(\.\d+)?$/),
    'load url=http%3A%2F%2Fhost%2Fa%20b.odt part=3 timestamp=1%20options%3Dx password=a%20b% lang=de%20x%3D1',
    'first',
    'second',
  ]);
});

test('takes over an early transport and what it brought, without greeting again', () => {
  const { map, socket, layer, onMessage } = createSocket();
  map.docLayer = layer;
  queueMsg.push('early: 1', 'early: 2');
  const early = new TestTransport();
  early.readyState = 1;
  socket.connect(early);
  // This arrives through the handler before any timer has run, and still must come after the two
  // that waited in queueMsg.
  early.onmessage?.(new MessageEvent('message', { data: 'late: 3' }));
  vi.runAllTimers();
  expect(onMessage.mock.calls.map(([text]) => text)).toEqual(['early: 1', 'early: 2', 'late: 3']);
  expect(early.sent).toEqual([]);
  expect(transports).toEqual([]);
});

test.each([
  ['http://host/a', { access_token: 'a b' }, '/mivo/http://host/a?access_token=a+b&permission=edit'],
  ['http://host/a?x=1', { access_token: 't' }, '/mivo/http://host/a?x=1&access_token=t&permission=edit'],
])('connects to %s with its parameters', (doc, docParams, address) => {
  // The second row already has a query, so its parameters are joined with an ampersand instead of
  // a second question mark. The space in the first token becomes a plus sign, as in a form.
  createSocket({ doc, docParams, permission: 'edit' }).socket.connect();
  expect(newest().address).toBe(address);
});

test('keeps an access token out of the error about a connection that cannot be made', () => {
  vi.stubGlobal('createWebSocket', (address: string) => {
    // The thrown text quotes the whole address with its token. The user still gets the end of that
    // text, so the token has to be cut out of it rather than the text be dropped.
    throw new Error(`The URL ${address} is invalid`);
  });
  createSocket({ docParams: { access_token: 'secret' } }).socket.connect();
  expect(errors).toEqual([expect.objectContaining({ cmd: 'socket', kind: 'failed', id: 3 })]);
  expect(errors[0]!.msg).toMatch(/^Oops, .* is invalid$/);
  expect(errors[0]!.msg).not.toContain('secret');
});

const bytes = new ArrayBuffer(1);
// Inactivity holds back keys and binary data, but a save still goes out, as do the two messages
// about activity. A blocked view, a fatal error and a map that was torn down let none of the five
// through.
test.each<[state: string, change: (map: ReturnType<typeof createSocket>['map']) => void, sent: unknown[]]>([
  ['active', () => {}, ['key', bytes, 'save a=1', 'userinactive', 'useractive']],
  ['inactive', (map) => (map.connection.active = false), ['save a=1', 'userinactive', 'useractive']],
  ['blocked', (map) => map.uiManager.isUIBlocked.mockReturnValue(true), []],
  ['broken by a fatal error', (map) => (map.connection.fatal = true), []],
  ['torn down', (map) => (map.connection.ended = true), []],
])('sends what it may while the view is %s', (_state, change, sent) => {
  const { map, socket } = createSocket();
  socket.connect();
  newest().open();
  change(map);
  for (const message of ['key', bytes, 'save a=1', 'userinactive', 'useractive']) socket.sendMessage(message);
  expect(newest().later).toEqual(sent);
});

test('comes back from a lost connection: at once, then after growing pauses, one attempt at a time', () => {
  const { map, socket, layer } = createSocket();
  map.docLayer = layer;
  socket.connect();
  newest().open();
  map.fire('docloaded', { status: true });
  // Without this, reportFailure() would fire an error at the second break.
  map.docLoadedOnce = true;

  newest().break();
  vi.advanceTimersByTime(10);
  expect(map.showBusy).toHaveBeenCalledWith('Reconnecting...');
  expect(transports).toHaveLength(2);
  expect(errors).toEqual([]);

  // The break above has set `attempts` to 1, so these rounds wait 1000 * 2 ** 0, 2 ** 1 and 2 ** 2
  // ms. The pause counts from the moment handed to reconnect(), so time spent on handling the
  // break does not lengthen it.
  for (const pauseMs of [1000, 2000, 4000]) {
    const count = transports.length;
    // Clicks meanwhile do not start over.
    map.activate();
    expect(transports).toHaveLength(count);
    newest().break();
    vi.advanceTimersByTime(pauseMs - 50);
    expect(transports).toHaveLength(count);
    vi.advanceTimersByTime(50);
    expect(transports).toHaveLength(count + 1);
  }
  // Who has the document on screen goes on with it.
  expect(errors).toEqual([]);

  socket.sendMessage('useractive');
  newest().open();
  expect(newest().later).toEqual(['useractive']);
  // A loaded document sets `attempts` back to 0, so the next break is followed by a new attempt at
  // once. With the count still at 4, it would wait 8000 ms.
  map.fire('docloaded', { status: true });
  vi.advanceTimersByTime(100_000);
  expect(transports).toHaveLength(5);

  newest().break();
  vi.advanceTimersByTime(10);
  expect(transports).toHaveLength(6);
});

test('who opens a document and gets none is told once', () => {
  const { socket } = createSocket();
  socket.connect();
  // The first break starts the retries quietly, the second finds `attempts` at 1 and reports, and
  // the third finds that the user was told. Five seconds outlast the pauses of 0, 1000 and 2000
  // ms.
  for (let attempt = 1; attempt <= 3; attempt += 1) {
    newest().break();
    vi.advanceTimersByTime(5000);
  }
  expect(errors).toEqual([expect.objectContaining({ cmd: 'socket', kind: 'closed', id: 4 })]);
});

test('a network that comes back ends the pause, and shows soon whether the old connection has survived', async () => {
  const { map, socket } = createSocket();
  const comeBack = () => window.dispatchEvent(new Event('online'));
  socket.connect();
  newest().open();
  for (const pauseMs of [0, 1000, 2000, 4000]) {
    newest().break();
    vi.advanceTimersByTime(pauseMs + 10);
  }
  newest().break();
  vi.advanceTimersByTime(10);
  const { length: count } = transports;
  // This was the fifth break, so 8000 ms of pause are due and 10 have passed. hurry() replaces the
  // timer with one of 0 ms and lowers `attempts` to 1, so that later pauses start small again.
  comeBack();
  vi.advanceTimersByTime(1);
  expect(transports).toHaveLength(count + 1);

  newest().open();
  map.fire('docloaded', { status: true });
  socket.sendMessage('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(1);
  hear('pong rendercount=1');
  comeBack();
  hear('pong rendercount=1');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(transports).toHaveLength(count + 1);
  // The same event as before, but now no pong follows. The connection counts as dead within 8010
  // ms, whereas the answered one above was kept for ten seconds.
  comeBack();
  await vi.advanceTimersByTimeAsync(8010);
  expect(transports).toHaveLength(count + 2);
});

test('gives up an attempt that neither opens nor fails, and begins the next one without a pause', () => {
  const { map, socket, layer } = createSocket();
  map.docLayer = layer;
  socket.connect();
  for (let count = 1; count <= 5; count += 1) {
    expect(transports).toHaveLength(count);
    const hanging = newest();
    // Giving up closes the transport, and here that must bring the close event from which the next
    // attempt follows.
    hanging.close = () => hanging.break();
    // The pause is counted from an earlier moment than the close, so the time spent hanging is
    // part of it. Before the fifth attempt 4000 ms are due, and they are long over when the fourth
    // is given up.
    vi.advanceTimersByTime(10_010);
  }
});

test('a document that was only silent is back at once, also when the user has left meanwhile', async () => {
  const { map, socket } = createSocket();
  const silences: boolean[] = [];
  map.on('linesilent', ({ isSilent }) => silences.push(isSilent));
  socket.connect();
  newest().open();
  socket.sendMessage('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(1);
  hear('pong rendercount=1');
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  socket.sendMessage('textinput id=0 text=b');
  await vi.advanceTimersByTimeAsync(5000);
  // With the user away, a minute of silence does not cost the connection. An active user would
  // have got a new one by then, as the next test shows.
  map.connection.active = false;
  await vi.advanceTimersByTimeAsync(60_000);
  // Any news from the core ends the silence, even if it answers no question.
  hear('statusindicatorsetvalue: 50');
  expect(silences).toEqual([true, false]);
  expect(transports).toHaveLength(1);
});

test('a connection that dies without a word is given up, and one that is only slow is not', async () => {
  const { socket } = createSocket();
  socket.connect();
  newest().open();
  socket.sendMessage('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(1);
  hear('pong rendercount=1');
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  // Now both questions about the first letter are answered. Nothing is owed any more, so the quiet
  // minute that follows proves nothing against the connection.
  hear('pong rendercount=1');
  await vi.advanceTimersByTimeAsync(60_000);

  socket.sendMessage('textinput id=0 text=b');
  await vi.advanceTimersByTimeAsync(25_000);
  // This answers nothing, but it shows that the line is alive and starts the wait anew. The
  // connection therefore stands 50 seconds after the letter, which is 25 after this message, and
  // is given up by 35 after it.
  hear('statusindicatorsetvalue: 50');
  await vi.advanceTimersByTimeAsync(25_000);
  expect(transports).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(transports).toHaveLength(2);
});

test('the first letter after a long pause gets its own time for an answer', async () => {
  const { socket } = createSocket();
  socket.connect();
  newest().open();
  const pong = () => hear('pong rendercount=1');
  for (const letter of 'ab') {
    socket.sendMessage(`textinput id=0 text=${letter}`);
    await vi.advanceTimersByTimeAsync(1);
    pong();
  }
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  pong();
  await vi.advanceTimersByTimeAsync(29_000);
  // At the end of the next wait the core has been silent for 34 seconds, but just 5 of them count,
  // because nothing was owed before this letter.
  socket.sendMessage('textinput id=0 text=c');
  await vi.advanceTimersByTimeAsync(5000);
  expect(transports).toHaveLength(1);
  pong();
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  pong();

  // Networks forget a connection that has been silent for minutes.
  await vi.advanceTimersByTimeAsync(180_000);
  // After three minutes of silence the letter gets about 8 seconds, between 7900 and 8100 ms, and
  // not the 25 or more that a recently heard line is given.
  socket.sendMessage('textinput id=0 text=d');
  await vi.advanceTimersByTimeAsync(7900);
  expect(transports).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(200);
  expect(transports).toHaveLength(2);
  newest().open();
  // The letter went out on the old connection and is not repeated on the new one.
  expect(newest().sent).toEqual([expect.stringMatching(/^mivoclient /), expect.stringMatching(/^load /)]);
});

test.each<[why: string, change: (state: ConnectionState) => void]>([
  ['the document is idle', (state) => (state.waitsFor = 'user')],
  [
    'the server restarts and has a timer of its own',
    (state) => state.retryTimer.once('server restart', 200_000, () => {}),
  ],
  ['a fatal error was shown', (state) => (state.fatal = true)],
  ['the map was torn down', (state) => (state.ended = true)],
])('does not reconnect by itself when %s', (_why, change) => {
  const { map, socket } = createSocket();
  socket.connect();
  newest().open();
  newest().break();
  // Even the first retry goes through a timer, so a state that is set right after the break still
  // prevents it.
  change(map.connection);
  // Shorter than the 200,000 ms of the restart timer, so that one does not fire in this span.
  vi.advanceTimersByTime(100_000);
  expect(transports).toHaveLength(1);
});

test('what was received but not handled yet goes with a connection that we close', () => {
  const { map, socket, layer, onMessage } = createSocket();
  map.docLayer = layer;
  socket.connect();
  newest().open();
  // Both arrive before either is handled. Handling the first closes the connection, and the
  // second, still in the queue, must not reach the layer.
  for (const data of ['close: reloadafterrename', 'invalidatetiles: EMPTY']) hear(data);
  vi.advanceTimersByTime(2);
  expect(onMessage).not.toHaveBeenCalled();
  vi.advanceTimersByTime(3000);
  newest().open();
  hear('tile: new');
  vi.advanceTimersByTime(2);
  expect(onMessage.mock.calls).toEqual([['tile: new', undefined]]);
});

test('a message that explains the closing is handled before anything reconnects, also when somebody types or clicks', () => {
  const { map, socket } = createSocket();
  socket.connect();
  newest().open();
  hear('close: idle');
  // 2 is CLOSING. The reason is received but not handled yet, so `waitsFor` is still unset and
  // cannot hold back the message, the close event or the click that follow.
  newest().readyState = 2;
  socket.sendMessage('typed');
  newest().break();
  map.activate();
  vi.advanceTimersByTime(10_000);
  expect(map.connection.waitsFor).toBe('user');
  expect(transports).toHaveLength(1);
});

test.each([
  ['without an answer', []],
  ['right after the answer', ['error: cmd=load kind=docunloading']],
])(
  'a retry that dies %s while the server cleans up counts as one more, until it gives up',
  (_when, answer) => {
    const { map, socket } = createSocket();
    socket.connect();
    newest().open();
    socket.close();
    expect(map.connection.retryAfterUnloading()).toBe(true);
    for (let retry = 1; retry <= 10; retry += 1) {
      // The impatient use up no retries.
      map.activate();
      // The purpose 'unloading' suspends the connection, so the click leaves the timer running.
      expect(transports).toHaveLength(retry);
      vi.advanceTimersByTime(500 * retry ** 2 + 10);
      expect(transports).toHaveLength(retry + 1);
      answer.forEach(hear);
      newest().break();
      vi.advanceTimersByTime(3);
    }
    expect(errors).toEqual([{ msg: errorMessages.docunloadinggiveup }]);
    // One from the direct call and one for each of the ten breaks. An error answer and the break
    // after it must count once together, or the limit would be reached after about half the
    // retries.
    expect(map.connection.reconnectCount).toBe(11);
  },
);

test('sending on a closed transport connects again, and the message waits', () => {
  const { map, socket } = createSocket();
  socket.connect();
  newest().open();
  // 3 is CLOSED, and no close event has come, so it is the next message that finds out.
  newest().readyState = 3;
  // A listener that sends during the change must not connect once more.
  map.on('docloaded', () => socket.sendMessage('nested'));
  socket.sendMessage('typed');
  expect(transports).toHaveLength(2);
  newest().open();
  // The nested message is sent while the first one is still being dealt with, yet it must not
  // overtake it.
  expect(newest().later).toEqual(['typed', 'nested']);
});

const minuteMs = 60_000;

test('a new access token holds for this connection and the next, and ends the warnings about the old one', () => {
  const { map, socket } = createSocket({
    doc: 'http://host/a',
    wopi: true,
    docParams: { access_token: 'old', access_token_ttl: String(Date.now() + minuteMs) },
  });
  const warn = vi.fn();
  map.on('warn', warn);
  socket.connect();
  // The transport was made with the old token in its address, so the new one has to follow as a
  // message once the connection is open.
  socket.renewToken('new');
  newest().open();
  map.fire('docloaded', { status: true });
  // Token messages must pass in an inactive view too, or the session would run out while the user
  // is away.
  map.connection.active = false;
  socket.renewToken('newer');
  expect(newest().later).toEqual(['resetaccesstoken new', 'resetaccesstoken newer']);
  // The old token ends after one minute, so a warning timer that was still set for it would show
  // up here.
  vi.advanceTimersByTime(5 * minuteMs);
  expect(warn).not.toHaveBeenCalled();
  socket.close();
  socket.connect();
  // The old end time must not be passed on with the new token, so it goes out as 0.
  expect(newest().address).toBe('/mivo/http://host/a?access_token=newer&access_token_ttl=0');
});

test('a new access token brings back only a document that has waited for it', () => {
  const { map, socket } = createSocket({ wopi: true });
  socket.connect();
  newest().open();
  // As while the user is asked for a password.
  socket.close();
  // The document is away, but `waitsFor` is not 'token', so a new token is kept for later and
  // connects nothing.
  socket.renewToken('new');
  expect(transports).toHaveLength(1);
  socket.connect();
  newest().open();
  socket.awaitToken();
  map.activate();
  expect(transports).toHaveLength(2);
  socket.renewToken('newer');
  expect(newest().address).toContain('access_token=newer');
  // The server refuses the one before, and another has come meanwhile.
  newest().open();
  socket.renewToken('newest');
  // The refusal concerns the token this connection was made with. A newer one is already here, so
  // there is nothing to wait for and the next attempt starts at once.
  socket.awaitToken();
  expect(newest().address).toContain('access_token=newest');
  expect(transports).toHaveLength(4);
});

// The 60 days of the first row are 5,184,000,000 ms, more than the 2,147,483,647 that a browser's
// timer can hold. A longer delay fires almost at once, so without care this row would warn
// immediately.
test.each([
  ['long before', 60 * 24 * 60 * minuteMs, undefined],
  ['shortly before', 10 * minuteMs, /^Your session will expire in .*\d.* Please save/],
  ['after', -minuteMs, /^Your session has been expired/],
])('%s the access runs out, warns as it should', (_when, leftMs, text) => {
  const { map, socket } = createSocket({
    docParams: { access_token: 't', access_token_ttl: String(Date.now() + leftMs) },
  });
  const warnings: unknown[] = [];
  map.on('warn', ({ msg }) => warnings.push(msg));
  socket.connect();
  newest().open();
  vi.advanceTimersByTime(1);
  expect(warnings).toEqual([]);
  map.fire('docloaded', { status: true });
  // A document may load again on the same connection. The second event must not add a second
  // warning.
  map.fire('docloaded', { status: true });
  vi.advanceTimersByTime(1);
  expect(warnings).toEqual(text ? [expect.stringMatching(text)] : []);
  // The warning is repeated, once within these two minutes. Closing the socket then ends the
  // repeats, as the ten minutes below show.
  vi.advanceTimersByTime(2 * minuteMs);
  expect(warnings).toHaveLength(text ? 2 : 0);
  socket.close();
  vi.advanceTimersByTime(10 * minuteMs);
  expect(warnings).toHaveLength(text ? 2 : 0);
});
