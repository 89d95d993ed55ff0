import { expect, test } from 'vitest';
import { readClipboardContent, writeClipboardContent } from './clipboard-content';
import { parseDocumentAddress } from './document-address';
import { readRecords, writeRecord } from './polling-records';

const document = 'http://127.0.0.1:9980/documents/A%20b.txt';
const body = encodeURIComponent(`${document}?access_token=a%2Bb&permission=view`);
const query = `?WOPISrc=${encodeURIComponent(document)}&compat=`;

test.each([
  ['with a host', `/mivo/${body}/ws${query}/ws`, { document, accessToken: 'a+b', permission: 'view' }],
  [
    'in hexadecimal digits',
    `/mivo/0x${Buffer.from(`${body}/ws${query}`).toString('hex')}/ws`,
    { document, accessToken: 'a+b', permission: 'view' },
  ],
  ['of a file', '/mivo/%2Fa.txt/ws/ws', { document: '/a.txt', accessToken: '', permission: '' }],
  [
    'of the polling channel',
    `/mivo/${body}/ws${query}/ws/12ab/write/7`,
    {
      document,
      accessToken: 'a+b',
      permission: 'view',
      polling: { session: '12ab', command: 'write', serial: 7 },
    },
  ],
  ['of something else', '/mivo/clipboard?WOPISrc=a', undefined],
])('reads an address %s', (_kind, address, expected) => {
  expect(parseDocumentAddress(address)).toEqual(expected);
});

test('polling records keep bytes and letters apart, and end at the first broken one', () => {
  expect(writeRecord(26, 'é')).toEqual(Buffer.from('T0x1a\n0x2\né\n'));
  expect(writeRecord(1, Buffer.from([255])).toString('latin1')).toBe('B0x1\n0x1\n\xff\n');
  const records = Buffer.from('B0x0\n0x4\né\n \nB0x1\n0x1\nb\nB0x2\n9\nc\nB0x3\n0x1\nd\n');
  expect(readRecords(records)).toEqual([
    { serial: 0, text: 'é\n ' },
    { serial: 1, text: 'b' },
  ]);
});

test('clipboard content survives its way through the format, and other content is told apart', () => {
  const records = new Map([
    ['text/plain', Buffer.from('a\nb')],
    ['image/png', Buffer.from([0, 10, 255])],
  ]);
  const content = writeClipboardContent(records);
  expect(readClipboardContent(content)).toEqual(records);
  expect(readClipboardContent(content.subarray(0, -2))).toBeUndefined();
  expect(readClipboardContent(Buffer.from('<!DOCTYPE HTML>\n<html>\n</html>\n'))).toBeUndefined();
});
