/*
 * Checks how document addresses are put together from the page variables and the page's query. The
 * functions read those variables as globals at the moment of the call, so each test sets them
 * first and calls afterwards. Expected addresses are written out in full, because the order of the
 * parts and the number of encodings matter.
 */
import { beforeEach, expect, test } from 'vitest';
import * as addresses from './addresses';

const source = 'https%3A%2F%2Fhost.example%2Ffiles%2F1';
const document = 'https://host.example/files/1';
const encoded = 'https%3A%2F%2Fhost.example%2Ffiles%2F1';

beforeEach(() => {
  Object.assign(globalThis, {
    host: 'wss://server.example',
    webserver: 'https://server.example',
    serviceRoot: '/root',
    hexifyUrl: false,
    wopiSrc: '',
    accessToken: '',
    accessTokenTTL: '',
    accessHeader: '',
  });
});

/**
 * Goes the way of the bootstrap: `wopiSrc` has to be set between the two calls, since the address
 * takes its WOPISrc parameter from the global and not from `found`.
 */
function earlyAddress(query: string): string {
  const found = addresses.readDocumentSource(query);
  globalThis.wopiSrc = found.wopiSrc;
  return addresses.earlySocketAddress(found, 'edit');
}

// The token is encoded twice, once as a parameter and once with the whole document part: "t&1"
// becomes "t%261" and then "t%25261". The closing "/ws" lands behind "compat=", or behind the
// suffix "/ws" when there is no query.
test.each([
  ['without access', {}, `?WOPISrc=${source}`, `${encoded}/ws?WOPISrc=${source}&compat=/ws`],
  [
    'with a token, which goes before a header',
    { accessToken: 't&1', accessHeader: 'h' },
    `?WOPISrc=${source}`,
    `${encoded}%3Faccess_token%3Dt%25261%26access_token_ttl%3D/ws?WOPISrc=${source}&compat=/ws`,
  ],
  [
    'with a header behind a query',
    { accessHeader: 'h' },
    `?WOPISrc=${source}%3Fa`,
    `${encoded}%3Fa%26access_header%3Dh/ws?WOPISrc=${source}%3Fa&compat=/ws`,
  ],
  ['of a file, which takes no token', { accessToken: 't' }, '?file_path=/a.odt', '%2Fa.odt/ws/ws'],
])('the address of a document %s', (_what, variables, query, expected) => {
  Object.assign(globalThis, variables);
  expect(earlyAddress(query)).toBe(`wss://server.example/root/mivo/${expected}`);
});

test('a malformed source is kept instead of stopping the page', () => {
  expect(addresses.readDocumentSource('?WOPISrc=100%').docURL).toBe('100%');
});

test('the hexadecimal form hides everything behind the root', () => {
  const plain = earlyAddress(`?WOPISrc=${source}`);
  globalThis.hexifyUrl = true;
  // Hexadecimal digits contain no "x", so this splits in one place. The closing "/ws" stands
  // outside the encoded body and is taken off before decoding.
  const [root, body] = earlyAddress(`?WOPISrc=${source}`).split('0x');
  expect(root + addresses.hexDecode(body!.replace(/\/ws$/, '')) + '/ws').toBe(plain);
});

test('a download has its own suffix and query', () => {
  expect(addresses.makeHttpUrlWopiSrc('/mivo/', document, '/download/7', 'a=b')).toBe(
    `https://server.example/root/mivo/${encoded}/download/7?a=b/ws`,
  );
});

// The line feed needs its leading zero, and the byte order mark must survive decoding.
test.each([
  ['A\n', '0x410a'],
  ['\ufeffé€😀', '0xefbbbfc3a9e282acf09f9880'],
])('%j is %s in hexadecimal, and back', (text, hexadecimal) => {
  expect(addresses.hexEncode(text)).toBe(hexadecimal);
  expect(addresses.hexDecode(hexadecimal)).toBe(text);
});

test.each([
  ['wss://server.example//', 'https:', 'https://server.example'],
  ['WS://server.example:9980', 'http:', 'http://server.example:9980'],
  ['ws://server.example', 'file:', 'https://server.example'],
  ['', 'file:', ''],
])('the web server of "%s" on a page of "%s" is "%s"', (host, protocol, expected) => {
  expect(addresses.webServerOf(host, protocol)).toBe(expected);
});
