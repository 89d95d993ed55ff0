/*
 * Checks what becomes of HTML on its way into a text. Pages are read and compared as paragraphs in
 * the form of the file, a whole document goes through HTML and back, and pieces are pasted into
 * small texts and taken back again.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { readPastedHtml } from './pasted-html';
import { TestText } from './test-text';
import { formattedFile } from './text-file';
import { writeBody } from './text-html';

const body = { style: 'Text body' };
/**
 * The first paragraph of a cell. One with `columns` but no `begins` goes on in the cell before it.
 */
const cell = { columns: 2, begins: 'cell' };

// The heading's `orphans` makes its colour and size count for nothing, and a `javascript:` address
// leaves just the letters of its link. The table's first row has one cell of two, so an empty one
// fills it up; c and d become two paragraphs of one cell.
test.each<[string, string, object[]]>([
  [
    'letters, without the looks of the page',
    `<h2 style="color: #eee; font-size: 15px; orphans: 2">Top</h2>\n<p>a <b>b</b> <span style="color: red">red</span>
      <a href="https://a.org/?b=1&amp;c=2">c</a><a href="javascript:alert(1)">d</a>\n<script>alert(1)</script></p>`,
    [
      { style: 'Heading 2', text: 'Top' },
      {
        ...body,
        text: [
          'a ',
          { bold: true, text: 'b' },
          ' ',
          { color: '#ff0000', text: 'red' },
          ' ',
          { link: 'https://a.org/?b=1&c=2', text: 'c' },
          'd',
        ],
      },
    ],
  ],
  [
    'lists in lists, and items of several lines with one mark',
    '<ol><li>a<br>b<ul><li>c</li></ul></li>\n<li>d</li></ol>',
    [
      { ...body, list: 'number', text: 'a' },
      { ...body, list: 'number', bullet: '', text: 'b' },
      { ...body, list: 'bullet', level: 1, text: 'c' },
      { ...body, list: 'number', text: 'd' },
    ],
  ],
  [
    'tables, and those in them as text',
    '<table><tr><th>a</th></tr><tr><td>b</td><td><table><tr><td>c</td><td>d</td></tr></table></td></tr></table>',
    [
      { text: '' },
      { ...cell, begins: 'table', bold: true, text: 'a' },
      { ...cell, text: '' },
      { ...cell, text: 'b' },
      { ...cell, text: 'c' },
      { columns: 2, text: 'd' },
      { text: '' },
    ],
  ],
])('takes from a page %s', (_what, html, expected) => {
  expect(JSON.parse(formattedFile.write(readPastedHtml(html).whole)).paragraphs).toEqual(expected);
});

test('what is copied from one document to another stays as it was', () => {
  const file = readFileSync(new URL('../documents/Bread for a slow Sunday.text', import.meta.url), 'utf8');
  const whole = formattedFile.read(file);
  // Both sides are written anew, so the layout of the file on disk makes no difference.
  expect(formattedFile.write(readPastedHtml(writeBody(whole)).whole)).toBe(formattedFile.write(whole));
});

// The bar shows where the paste goes. Behind `one ` the piece has no block, so it joins the red
// heading and adds only its italics.
test.each<[string, object[], string, string, object[]]>([
  [
    'a heading into an empty paragraph',
    [{ text: '' }],
    '|',
    '<h1>a</h1>',
    [{ style: 'Heading 1', text: 'a' }],
  ],
  [
    'a word among others, which it looks like',
    [{ style: 'Heading 1', color: '#ff0000', text: 'one two' }],
    'one |',
    '<span>and&nbsp;</span><i>a</i>',
    [
      {
        style: 'Heading 1',
        text: [
          { color: '#ff0000', text: 'one and ' },
          { color: '#ff0000', italic: true, text: 'a' },
          { color: '#ff0000', text: 'two' },
        ],
      },
    ],
  ],
  [
    'a table into a cell, as text',
    [{ text: '' }, { ...cell, begins: 'table', text: 'a' }, { ...cell, text: 'b' }, { text: '' }],
    'a|',
    '<p>c</p><table><tr><td>d</td><td>e</td></tr></table><p>f</p>',
    [
      { text: '' },
      { ...cell, begins: 'table', text: 'ac' },
      { columns: 2, text: 'd' },
      { columns: 2, text: 'e' },
      { ...body, columns: 2, text: 'f' },
      { ...cell, text: 'b' },
      { text: '' },
    ],
  ],
])('pastes %s', (_what, before, place, html, after) => {
  const text = new TestText(...before).select(place);
  // The two forms differ, so a paste that took the plain one would fail.
  text.view.clipboard = new Map([
    ['text/plain', Buffer.from('plain')],
    ['text/html', Buffer.from(html)],
  ]);
  text.send('.vyn:Paste');
  expect(text.paragraphs).toEqual(after);
  // One undo takes back the whole paste, even where it made several paragraphs.
  expect(text.send('.vyn:Undo').paragraphs).toEqual(before);
});
