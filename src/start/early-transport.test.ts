/*
 * Drives `openEarlyTransport` and `createWebSocket` with a fake `WebSocket`, calling the handlers
 * that the code puts on it as a browser would. The tests follow a connection from its address and
 * handshake to the queue of early messages and the handover to the `Socket`, and then cover
 * failures.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ReadyState } from '../channel/transport';
import { createWebSocket, openEarlyTransport } from './early-transport';

const source = { wopiSrc: '', docURL: '/a.odt', accessParameters: {} };
const addresses: string[] = [];

/**
 * Notes its address and what is sent, and connects to nothing. It must not start as closed, since
 * `openEarlyTransport` would then set no handlers.
 */
class SocketClient {
  readyState: number = ReadyState.connecting;
  binaryType = 'blob';
  readonly sent: string[] = [];
  onopen?: () => void;
  onmessage?: (event: { data: unknown }) => void;

  constructor(address: string) {
    addresses.push(address);
  }

  send(message: string): void {
    this.sent.push(message);
  }
}

beforeEach(() => {
  addresses.length = 0;
  vi.stubGlobal('WebSocket', SocketClient);
  // `unstubAllGlobals` doesn't undo these, so they are set anew here, which also clears what a
  // test has changed.
  Object.assign(globalThis, {
    host: 'ws://server.example',
    serviceRoot: '',
    hexifyUrl: false,
    wopiSrc: '',
    docURL: '/a.odt',
    socketProxy: false,
    processMivoUrl: undefined,
    getParameterByName: () => '',
  });
  return () => vi.unstubAllGlobals();
});

function open(): SocketClient {
  openEarlyTransport(source);
  return globalThis.socket as unknown as SocketClient;
}

test('the document is asked for as soon as the transport is open', () => {
  const transport = open();
  expect(transport.binaryType).toBe('arraybuffer');
  // The event alone isn't enough: nothing is sent until `readyState` says open, too.
  transport.onopen!();
  expect(transport.sent).toEqual([]);
  transport.readyState = ReadyState.open;
  transport.onopen!();
  expect(transport.sent).toEqual([
    expect.stringMatching(/^mivoclient 0\.1 /),
    expect.stringMatching(/^load url=%2Fa\.odt/),
  ]);
});

test('the core hears from the beginning that one only reads', () => {
  // The permission becomes part of the document's address and is encoded with it, hence
  // `%3Fpermission%3Dview`.
  globalThis.getParameterByName = (name) => (name === 'permission' ? 'view' : '');
  open();
  expect(addresses).toEqual(['ws://server.example/mivo/%2Fa.odt%3Fpermission%3Dview/ws/ws']);
});

test('early messages wait in their order, and go before the first that the Socket takes itself', () => {
  const transport = open();
  transport.onmessage!({ data: 'one' });
  transport.onmessage!({ data: 'two' });
  expect(queueMsg).toEqual(['one', 'two']);

  // The handler looks up `globalThis.socket` at each message. So the old transport's third message
  // finds this one, which first empties the queue and then takes "three".
  const received: unknown[] = [];
  Object.assign(globalThis, {
    socket: {
      handle: () => {},
      takeEarlyMessages: () => received.push(...queueMsg.splice(0)),
      inbox: { receive: (data: unknown) => received.push(data) },
    },
  });
  transport.onmessage!({ data: 'three' });
  expect(received).toEqual(['one', 'two', 'three']);
});

test('a frame that nobody can read keeps no other from arriving', () => {
  const transport = open();
  // These bytes are not valid UTF-8. Data is queued before `EarlyTiles` looks at it, so an error
  // there is only logged and the frame stays in the queue.
  const broken = new Uint8Array([0xff, 0xfe]).buffer;
  for (const data of [broken, 'next']) transport.onmessage!({ data });
  expect(queueMsg).toEqual([broken, 'next']);
});

test('the page goes on when no transport can be opened', () => {
  vi.stubGlobal('WebSocket', () => {
    throw new SyntaxError('bad address');
  });
  // The error is caught while connecting, and the queue was created before that, so it is there
  // and empty.
  expect(open()).toBeUndefined();
  expect(queueMsg).toEqual([]);
});

test('a connection that fails leaves no token in the log', () => {
  const log = vi.spyOn(app.console, 'log');
  const transport = open() as unknown as WebSocket;
  const address = 'ws://server.example/x?access_token=secret';
  // The reason quotes the address with its token. The log has to keep the code, 1006, and lose the
  // token.
  const closing = new CloseEvent('close', { code: 1006, reason: address });
  transport.onerror!(new Event('error'));
  transport.onclose!(closing);
  expect(log).toHaveBeenCalledTimes(2);
  expect(JSON.stringify(log.mock.calls)).toContain('1006');
  // An event that is logged itself would lead to its transport.
  expect(log.mock.calls.flat().every((value) => typeof value === 'string')).toBe(true);
  expect(log.mock.calls.join()).not.toContain('secret');
});

test('an integrating page may change the address', () => {
  // The default set before each test is `undefined`, with which the address stays as it is.
  globalThis.processMivoUrl = ({ url, type }) => `${url}?via=${type}`;
  createWebSocket('ws://server.example/x');
  expect(addresses).toEqual(['ws://server.example/x?via=ws']);
});
