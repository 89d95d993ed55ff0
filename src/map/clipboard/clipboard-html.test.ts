/*
 * Checks that HTML which goes out to the clipboard is known again when it comes back. What
 * `wrapText` and `contentStub` build is read by `stripHTML`, `isStub` and `readOrigin`; an origin
 * that fails the checks of `readOrigin` gives an empty string. The last table is about
 * `linkToAddress`.
 */
import { expect, test } from 'vitest';
import { contentStub, isStub, wrapText } from './clipboard-html';
import { linkToAddress } from './link-address';
import { readOrigin } from './origin';
import { stripHTML } from './plain-text';

const address = 'https://one.example/mivo/clipboard?WOPISrc=a%20b&ServerId=s&ViewId=0&Tag=k';

test('a text comes out of its HTML as it went in, and says where it is from', () => {
  const html = wrapText(address, 'a<b>c & d');
  // The address is encoded as a whole, so its `%20` stands there as `%2520`; `readOrigin` has to
  // decode just once.
  expect(html).toBe(`<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.0 Transitional//EN">
<html>
  <head>
    <meta http-equiv="content-type" content="text/html; charset=utf-8"/>
    <meta name="origin" content="${encodeURIComponent(address)}"/>
  </head>
<body>a&lt;b&gt;c &amp; d</body></html>`);
  expect(stripHTML(html)).toBe('a<b>c & d');
  expect(readOrigin(html)).toBe(address);
  expect(isStub(html)).toBe(false);
});

test('a stub tells readers of plain text what to do, with the name of the product as text', () => {
  globalThis.brandProductName = '<img src=x onerror=alert()>';
  const html = contentStub(address);
  // Put back before the checks, so that one that fails does not leave it to the tests after it.
  globalThis.brandProductName = undefined;
  expect(isStub(html)).toBe(true);
  expect(readOrigin(html)).toBe(address);
  expect(stripHTML(html)).toMatch(
    /^Stub HTML Message\s+To paste outside <img src=x onerror=alert\(\)>, please/,
  );
});

test.each([
  ['of another program', '<p>no origin</p>'],
  ['that never ends', `<meta name="origin" content="${encodeURIComponent(address)}`],
  ['without its key', origin(address.replace('&Tag=k', ''))],
  [
    'that hides the parameters in another one',
    origin(`https://evil.example/x?y=${encodeURIComponent(address)}`),
  ],
  ['that is no web address', origin(address.replace('https:', 'javascript:'))],
  ['that cannot be decoded', '<meta name="origin" content="%E0%A4%A"/>'],
])('HTML with an origin %s is foreign', (_what, html) => {
  expect(readOrigin(html)).toBe('');
});

function origin(text: string): string {
  return `<meta name="origin" content="${encodeURIComponent(text)}"/>`;
}

const end = '</p>\n</body>\n</html>';

// Only a link right before `end` gives way: the full stop in the third row keeps everything as it
// was. `&amp;` stays escaped, as the result is still HTML.
test.each([
  [`<p><a href="https://a.example/?b&amp;c">text</a>${end}`, `<p>https://a.example/?b&amp;c${end}`],
  [`<a href="one">1</a> and <a href="two">2</a>${end}`, `<a href="one">1</a> and two${end}`],
  [`<a href="one">1</a>.${end}`, `<a href="one">1</a>.${end}`],
])('%j becomes the address of its last link', (html, expected) => {
  expect(linkToAddress(html)).toBe(expected);
});
