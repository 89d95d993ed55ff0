/*
 * Checks that a formatted file gives back what was written to it, and what reading adds or
 * refuses. Texts go through read and write of formattedFile in both directions, starting once from
 * JSON and once from runs. The last test is about StyledText alone, on whose runs and comparisons
 * the others rely.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { StyledText } from '../shared/styled-text';
import { formattedFile } from './text-file';

function fileOf(...paragraphs: unknown[]): string {
  return JSON.stringify({ paragraphs });
}

const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/** With a name that fits. */
function pictureFileOf(address: string): string {
  // The name comes from the address itself, so each address that a test passes gets its own.
  const name = `picture-${createHash('sha256').update(address).digest('hex').slice(0, 16)}`;
  return JSON.stringify({ paragraphs: [{ text: '' }], pictures: { [name]: address } });
}

test('a file keeps what it says, fields that we don’t know included', () => {
  const paragraphs = [
    { style: 'Title', color: '#ff0000', text: 'All red' },
    { list: 'number', level: 1, text: ['one ', { bold: true, link: 'https://example.org', text: 'two' }] },
    { italic: true, text: '' },
    { author: 'Ann', text: 'three' },
  ];
  const written = formattedFile.write(formattedFile.read(fileOf(...paragraphs)));
  expect(JSON.parse(written)).toEqual({ paragraphs });
  // Writing what was just read must give the very same characters, not only the same fields.
  expect(formattedFile.write(formattedFile.read(written))).toBe(written);
});

test('comments and changes are about the same letters and paragraphs when a file is read again', () => {
  const comments = [{ id: '1', author: 'Ann', dateTime: '2026-03-12T09:30:00', text: 'Why?' }];
  const change = { index: 1, kind: 'insert', author: 'Ben', dateTime: '2026-03-12T09:30:00' } as const;
  // The line feed before "three" has a comment and a change that "three" itself lacks. They
  // survive because the file keeps them under lineFeed; as fields of the paragraph they would hold
  // for its letters too.
  const whole = StyledText.join([
    StyledText.of('\none\n'),
    StyledText.of('two', { comments }),
    StyledText.of('\n', { comments, change }),
    StyledText.of('three'),
    StyledText.of('\n', { change }),
  ]);
  expect(formattedFile.read(formattedFile.write(whole)).runs).toEqual(whole.runs);
});

test('one can write above and below a table, also when the file has nothing there', () => {
  const cell = { columns: 1, begins: 'table', text: 'a' };
  // Of the four characters, only the second line feed and the "a" are from the file. The first and
  // the last are empty paragraphs that reading adds.
  expect(formattedFile.read(fileOf(cell)).text).toBe('\n\na\n');
});

test('a picture that is not what its name says is refused', () => {
  expect(() => formattedFile.read(pictureFileOf(`${pixel}" onerror="alert(1)`))).toThrow('is damaged');
});

test('texts of several formats fall into runs, and know how far they are alike', () => {
  const text = StyledText.of('ab').plus(StyledText.of('cd', { bold: true }));
  expect(text.runs.map((run) => run.text)).toEqual(['ab', 'cd']);
  // The letters are alike throughout, but from the third on the formats differ, so only 2 count.
  expect(text.commonLength(StyledText.of('abcd'))).toBe(2);
  expect(text.equals(text.slice(0, 2).plus(text.slice(2)))).toBe(true);
});
