/*
 * Pins down what HTML from the clipboard turns into, first by itself and then inside a document.
 * The early cases hand HTML straight to the reader and compare either the saved paragraphs or the
 * mere text, and one sends a whole document out as HTML and back. The paste cases go through a
 * view with a clipboard, send the command, and then undo it. The last ones feed in huge or
 * endlessly nested pages, where the shape of the input matters more than the result.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { escapeMarkup, writeHtml } from '../../protocol/html';
import { TestText } from '../test-text';
import { formattedFile } from '../text-file';
import { writeBody } from '../text-html';
import { readPastedHtml } from './pasted-html';

/** As browsers write the looks of a page onto what is copied from it. */
function pageLook(color: string, ground = 'rgb(255, 255, 255)'): string {
  // The reader takes "orphans" as the sign that a whole page's look was written here, so it has to
  // stay in this string. The 15px become 11.25 points, rounded to 11.5, and serve as the size
  // around, not as a size of the letters.
  return `style="color: ${color}; background-color: ${ground}; font-family: Arial, sans-serif; font-size: 15px; font-style: normal; font-weight: 400; orphans: 2; text-align: start; white-space: normal"`;
}

/**
 * Its highest channel is 34, below the 100 up to which a colour counts as ink, so no colour is
 * expected in the results.
 */
const light = pageLook('rgb(32, 33, 34)');
/**
 * Almost white also counts as ink: the lowest channel is 230 and the channels lie only 13 apart.
 * The dark ground stands on block elements here, where no highlight is read from it.
 */
const dark = pageLook('rgb(230, 237, 243)', 'rgb(13, 17, 23)');
const body = { style: 'Text body' };
/**
 * What the first paragraph of a cell carries. Further paragraphs of the same cell have the columns
 * but no "begins", as "e" shows below.
 */
const cell = { columns: 2, begins: 'cell' };

// A row holds a name, the HTML and the paragraphs as they are saved. In the table case, "a" spans
// two columns and "b" two rows, so an empty cell follows each place that is covered: a, empty, b,
// c, empty, d. The inner table adds no cells, and its "d" and "e" become two paragraphs of one.
test.each<[string, string, object[]]>([
  [
    'headings, whatever the page makes of them',
    `<h1 ${light}>Top</h1><h2 ${dark}><span style="color: #c00">Red</span> and <i>slanted</i></h2><h6>Small</h6>`,
    [
      { style: 'Heading 1', text: 'Top' },
      {
        style: 'Heading 2',
        text: [{ color: '#cc0000', text: 'Red' }, ' and ', { italic: true, text: 'slanted' }],
      },
      { style: 'Heading 4', text: 'Small' },
    ],
  ],
  [
    'letters, without the ink, the font and the size of the page',
    `<p ${dark}>a <b>b</b> <span style="color: oklch(0.628 0.2577 29.23); font-weight: 600">red</span>
      <span style="font-size: 30px">big</span> <code>code</code> <u>u</u> <s>s</s> x<sup>2</sup>
      <span style="background: #ff0">lit</span> <b style="font-weight: normal">c</b></p>`,
    [
      {
        ...body,
        text: [
          'a ',
          { bold: true, text: 'b' },
          ' ',
          { bold: true, color: '#ff0000', text: 'red' },
          ' ',
          { size: 22.5, text: 'big' },
          ' ',
          { font: 'DejaVu Sans Mono', text: 'code' },
          ' ',
          { underline: 'single', text: 'u' },
          ' ',
          { strikeout: true, text: 's' },
          ' x',
          { script: 'super', text: '2' },
          ' ',
          { highlight: '#ffff00', text: 'lit' },
          ' c',
        ],
      },
    ],
  ],
  [
    'links that lead to a page, and nothing that runs or is hidden',
    `<p><a href="https://a.org/?b=1&amp;c=2" style="color: blue">a</a><a href="javascript:alert(1)">b</a>
      <img src=x onerror="alert(1)"><script>alert(1)</script><span style="display: none">c</span></p>`,
    [{ ...body, text: [{ link: 'https://a.org/?b=1&c=2', text: 'a' }, 'b'] }],
  ],
  [
    'lists in lists, and items of several paragraphs with one mark',
    '<ol><li><p>a</p><p>b</p><ul><li>c</li></ul></li>\n<li>d<br>e</li></ol><ul style="list-style: none"><li>f</li></ul>',
    [
      { ...body, list: 'number', text: 'a' },
      { ...body, list: 'number', bullet: '', text: 'b' },
      { ...body, list: 'bullet', level: 1, text: 'c' },
      { ...body, list: 'number', below: 0, text: 'd' },
      { ...body, list: 'number', bullet: '', text: 'e' },
      { ...body, text: 'f' },
    ],
  ],
  [
    'tables with large cells, and text around them',
    `<table><tr><th colspan=2>a</th></tr><tr><td rowspan=2>b</td><td align=right>c</td></tr>
      <tr><td><table><tr><td>d</td><td>e</td></tr></table></td></tr></table>`,
    [
      { ...body, text: '' },
      { ...cell, begins: 'table', bold: true, text: 'a' },
      { ...cell, text: '' },
      { ...cell, text: 'b' },
      { ...cell, align: 'right', text: 'c' },
      { ...cell, text: '' },
      { ...cell, text: 'd' },
      { columns: 2, text: 'e' },
      { ...body, text: '' },
    ],
  ],
  [
    'mails that stand in a table, and lines with their blanks',
    '<table><tr><td><div>a<br><br>b</div><pre>c  d\n e</pre><p style="text-align: center">f</p></td></tr></table>',
    [
      { text: 'a' },
      { text: '' },
      { text: 'b' },
      { style: 'Preformatted Text', text: 'c  d' },
      { style: 'Preformatted Text', text: ' e' },
      { ...body, align: 'center', text: 'f' },
    ],
  ],
])('takes from a page %s', (_what, html, expected) => {
  // Goes through the saved form, so that formats are compared as plain JSON and not as the objects
  // of StyledText.
  expect(JSON.parse(formattedFile.write(readPastedHtml(html).whole)).paragraphs).toEqual(expected);
});

// In the last row, the lone no-break space opens the line and leaves a usual blank waiting, which
// is written once "and" follows. The browser's row has a start mark without an end mark, so the
// whole page is read and its title must be dropped as a hidden element.
test.each([
  [
    'our own',
    writeHtml(`<p><br/></p>\n<p>${escapeMarkup('a <b> "&amp;"')}</p>\n<p><br/></p>\n<p>c</p>`, ''),
    '\na <b> "&amp;"\n\nc',
  ],
  [
    'that of a browser',
    '<html><head><title>No</title></head>\n<body><!--StartFragment--><ul>\n <li>one\n <b>two</b> <i>3</i></li></ul><div>a<br><br>b&nbsp;&#8212;</div></body></html>',
    'one two 3\na\n\nb\u00a0—',
  ],
  ['a piece of a line', '<span><span>&nbsp;</span>and </span><em>time</em>', ' and time'],
])('reads the text of HTML, %s', (_whose, html, expected) => {
  // The text begins with the line feed of its first paragraph, which slice(1) takes off. A line
  // feed that is still in front, as in the first row, means an empty paragraph.
  expect(readPastedHtml(html).whole.text.slice(1)).toBe(expected);
});

test('what is copied from one document to another stays as it was', () => {
  const file = readFileSync(new URL('../../documents/Bread for a slow Sunday.text', import.meta.url), 'utf8');
  const whole = formattedFile.read(file);
  // Comparing the saved strings covers formats as well as letters, so a look that gets lost on the
  // way out or back in fails here.
  expect(formattedFile.write(readPastedHtml(writeBody(whole)).whole)).toBe(formattedFile.write(whole));
});

// A row holds a name, the paragraphs before, the place with a bar for the caret, the HTML and the
// paragraphs after. The span and the "i" have no block around them, so they are a piece of a line
// and take on the red heading. An h1 is a block and brings its own paragraph.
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
    '<span>and </span><i>a</i>',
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
    'paragraphs before a text, which stays what it was',
    [{ ...body, align: 'right', text: 'b' }],
    '|',
    '<h1>a</h1><ul><li>c</li></ul>',
    [
      { style: 'Heading 1', text: 'a' },
      { ...body, list: 'bullet', text: 'c' },
      { ...body, align: 'right', text: 'b' },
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
  // Both kinds are on offer, and "plain" is in none of the expected results, so a paste that took
  // the plain text would fail.
  text.view.clipboard = new Map([
    ['text/plain', Buffer.from('plain')],
    ['text/html', Buffer.from(html)],
  ]);
  text.send('.vyn:Paste');
  expect(text.paragraphs).toEqual(after);
  // A single Undo has to bring everything back, however many paragraphs came in.
  expect(text.send('.vyn:Undo').paragraphs).toEqual(before);
});

// The sizes are the point: work that grows with the square of 200,000 elements would take 40
// billion steps. The formats have differing attributes so that the parser reopens them all in the
// next paragraph, which nests one level deeper each time until the limit of 400 is passed and only
// the text is kept.
test.each([
  ['marks of a copied part that never ends', '<!--StartFragment-->'.repeat(50_000), 'a'],
  ['elements in each other', '<div>'.repeat(200_000), 'a'],
  [
    'formats that no paragraph ends',
    Array.from({ length: 50_000 }, (_, index) => `<p><b a=${index}>`).join(''),
    'a',
  ],
  ['cells over many others', '<table>' + '<tr><td colspan=99 rowspan=99>'.repeat(30_000), 'a'],
])('%s keep nobody waiting', (_what, html, text) => {
  // Trimming takes off the blanks that replaced tags and the line feeds of empty paragraphs and
  // cells.
  expect(readPastedHtml(`${html}${text}`).whole.text.trim()).toBe(text);
});
