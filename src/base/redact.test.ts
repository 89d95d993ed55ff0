/*
 * Checks that secrets are replaced by asterisks while the text around them stays readable. The
 * same address is tried plain, encoded once and twice, and in hexadecimal; rows without a secret
 * must come back unchanged.
 */
import { expect, test } from 'vitest';
import { redact } from './redact';

/**
 * The token holds a slash, an apostrophe and an encoded ampersand, none of which may end it early.
 * The parameter behind it begins with the same name but must survive.
 */
const document = `http://host/file?access_token=s3/c'r%26et&access_token_ttl=7`;
/**
 * Encoding turns the token's own "%26" into "%2526", while the "&" that ends it becomes "%26"; the
 * pattern has to tell them apart.
 */
const encoded = encodeURIComponent(document);
/**
 * Encoded text is plain ASCII without control characters, so each letter gives exactly two digits.
 */
const hexadecimal = Array.from(encoded, (letter) => letter.charCodeAt(0).toString(16)).join('');

test.each([
  ['an address', document, 'http://host/file?access_token=***&access_token_ttl=7'],
  [
    'an address inside another',
    `ws://server/mivo/${encoded}/ws?WOPISrc=x`,
    `ws://server/mivo/${encodeURIComponent('http://host/file?access_token=')}***%26access_token_ttl%3D7/ws?WOPISrc=x`,
  ],
  [
    'one inside that again',
    `load url=${encodeURIComponent(encoded)} lang=de`,
    `load url=${encodeURIComponent(encodeURIComponent('http://host/file?access_token='))}***%2526access_token_ttl%253D7 lang=de`,
  ],
  ['a header', '?access_header=Bearer%20s3cret', '?access_header=***'],
  ['an address in hexadecimal', `ws://server/mivo/0x${hexadecimal}/ws`, 'ws://server/mivo/0x***/ws'],
  [
    'a password with odd characters',
    'load url=x password=s3&"cr/et lang=de',
    'load url=x password=*** lang=de',
  ],
  ['a window of the core', 'textinput id=12 text=s3cret', 'textinput id=12 text=***'],
  ['nothing in the document', 'textinput id=0 text=word', 'textinput id=0 text=word'],
  ['a new token', 'resetaccesstoken s3cret', 'resetaccesstoken ***'],
  ['a signature', '{"privateKey":"s3\\"cret","type":"pdf"}', '{"privateKey":"***","type":"pdf"}'],
  ['a clipboard key', 'clipboardkey: s3cret', 'clipboardkey: ***'],
  ['a clipboard address', 'clipboard?ViewId=0&Tag=s3cret', 'clipboard?ViewId=0&Tag=***'],
  [
    'a session in an address',
    'http://server/mivo/x/ws/s3cret/write/12',
    'http://server/mivo/x/ws/***/write/12',
  ],
  ['a new session', 'got session: s3cret', 'got session: ***'],
  ['nothing in other messages', 'status: type=text parts=3', 'status: type=text parts=3'],
])('hides the secret of %s', (_name, text, expected) => {
  expect(redact(text)).toBe(expected);
});
