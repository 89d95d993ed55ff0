/*
 * Sends a text the messages that a page would send, and compares the paragraphs it would save, the
 * states of its buttons and its HTML. The first test runs a table of cases, each with its
 * paragraphs before and after, and undoes them completely. The others follow longer stories, in
 * which each step starts from the caret and the table that the last one left. Commands, keys and
 * typed letters are mixed on purpose, since formats chosen by one of them have to hold for the
 * next.
 */
import { expect, test } from 'vitest';
import { TestText } from './test-text';
import { statesOf } from './text-commands';

const enter = 'key type=input char=13 key=1280';
const tab = 'key type=input char=0 key=1282';
/**
 * Backspace arrives as a removal around the caret and not as a key, so it takes another way
 * through the answers than Enter and Tab.
 */
const backspace = 'removetextcontext id=0 before=1 after=0';

function style(name: string): string {
  return `.vyn:StyleApply {"Style":{"type":"string","value":"${name}"}}`;
}

// Each case has a name, the paragraphs before, what to select, the messages and the paragraphs
// after. A "|" at the end puts the caret behind the text, and alone it means offset 0. "a\n"
// selects a paragraph with its break and so ends at the start of the next one, which must keep its
// style.
test.each<[string, object[], string, string[], object[]]>([
  [
    'bold and its end, each for a piece',
    [{ text: 'one two' }],
    'two',
    ['.vyn:Bold', '.vyn:Italic', '.vyn:Bold'],
    [{ text: ['one ', { italic: true, text: 'two' }] }],
  ],
  [
    'a format for what one types next',
    [{ text: 'a' }],
    'a|',
    [
      '.vyn:FontColor {"FontColor":{"type":"long","value":255}}',
      'textinput id=0 text=b',
      'textinput id=0 text=c',
    ],
    [{ text: ['a', { color: '#0000ff', text: 'bc' }] }],
  ],
  [
    'nothing that the style says already',
    [{ style: 'Heading 1', text: 'Top' }],
    'Top',
    ['.vyn:Bold', '.vyn:Bold', '.vyn:FontHeight {"FontHeight.Height":{"type":"float","value":"18"}}'],
    [{ style: 'Heading 1', text: 'Top' }],
  ],
  [
    'a size that grows from that of the style',
    [{ style: 'Heading 1', text: 'Top' }],
    'Top',
    ['.vyn:Grow'],
    [{ style: 'Heading 1', size: 20, text: 'Top' }],
  ],
  [
    'letters in capitals with their formats',
    [{ text: ['ab', { bold: true, text: 'cd' }] }],
    'bc',
    ['.vyn:ChangeCaseToUpper'],
    [{ text: ['aB', { bold: true, text: 'Cd' }] }],
  ],
  [
    'a style, without the paragraph behind the selection',
    [{ text: 'a' }, { text: 'b' }],
    'a\n',
    [style('Title')],
    [{ style: 'Title', text: 'a' }, { text: 'b' }],
  ],
  [
    'a text below a heading',
    [{ style: 'Heading 1', text: 'Top' }],
    'Top|',
    [enter, 'textinput id=0 text=a'],
    [
      { style: 'Heading 1', text: 'Top' },
      { style: 'Text body', text: 'a' },
    ],
  ],
  [
    'a list with a list inside, and out of both again',
    [{ text: 'a' }],
    'a|',
    [
      '.vyn:DefaultNumbering',
      enter,
      tab,
      'textinput id=0 text=b',
      enter,
      enter,
      enter,
      'textinput id=0 text=c',
    ],
    [{ list: 'number', text: 'a' }, { list: 'number', level: 1, text: 'b' }, { text: 'c' }],
  ],
  ['the end of a list item', [{ list: 'bullet', text: 'a' }], '|', [backspace], [{ text: 'a' }]],
  [
    'the format of what is left of a removed paragraph',
    [{ text: 'a' }, { style: 'Title', text: 'b' }],
    'a\n',
    [backspace],
    [{ style: 'Title', text: 'b' }],
  ],
  [
    'a link, which does not grow behind its end',
    [{ text: 'see here' }],
    'here',
    [
      '.vyn:SetHyperlink {"Hyperlink.Text":{"value":"here"},"Hyperlink.URL":{"value":"https://example.org"}}',
      'textinput id=0 text=!',
    ],
    [{ text: ['see ', { link: 'https://example.org', text: 'here' }, '!'] }],
  ],
  [
    'a page, and no page in a table',
    [{ text: 'a' }, { text: 'b' }],
    'a\n|',
    ['.vyn:InsertPagebreak'],
    [{ text: 'a' }, { startsPage: true, text: 'b' }],
  ],
  [
    'a copied look',
    [{ align: 'center', text: [{ bold: true, text: 'one' }, ' two'] }, { text: 'three' }],
    'on|',
    [
      '.vyn:FormatPaintbrush',
      'mouse type=buttondown x=1500 y=1900 count=1 buttons=1',
      'mouse type=buttonup buttons=1',
    ],
    [
      { align: 'center', text: [{ bold: true, text: 'one' }, ' two'] },
      { align: 'center', bold: true, text: 'three' },
    ],
  ],
  [
    'a misspelled word',
    [{ text: 'in teh box' }],
    'te|',
    ['.vyn:SpellCheckApplySuggestion?ApplyRule:string=Spelling_the'],
    [{ text: 'in the box' }],
  ],
])('commands give %s, and undo takes it all back', (_what, before, selection, messages, after) => {
  const text = new TestText(...before);
  // Compared in the form in which the text writes itself, which need not be the one the case was
  // given in.
  const original = text.paragraphs;
  text.select(selection).send(...messages);
  expect(text.paragraphs).toEqual(after);
  // The number of steps differs from case to case, so it undoes until nothing is left. This also
  // finds a change that was made without a way back.
  while (text.session.canUndo(text.view)) text.session.undo(text.view);
  expect(text.paragraphs).toEqual(original);
});

/**
 * Writes a cell as its number of columns and its text, such as "2: b", and a paragraph that begins
 * no cell as its text alone.
 */
function cells(paragraphs: Record<string, unknown>[]): unknown[] {
  return paragraphs.map(({ begins, columns, text }) =>
    begins ? `${String(columns)}: ${String(text)}` : text,
  );
}

test('a table takes rows and columns, keeps its cells when their text goes, and goes as a whole', () => {
  const text = new TestText({ text: 'a' });
  const insertTable =
    '.vyn:InsertTable {"Columns":{"type":"long","value":2},"Rows":{"type":"long","value":1}}';
  // The caret is in the first cell after the table is inserted. The first Tab goes on to the
  // second cell, and the one in the last cell adds a row, which gives the two empty cells.
  text.select('a|').send(insertTable, 'textinput id=0 text=b', tab, 'textinput id=0 text=c', tab);
  expect(cells(text.paragraphs)).toEqual(['a', '2: b', '2: c', '2: ', '2: ', '']);
  // The caret goes along into what is inserted: "0" lands in the new column beside "b", and "1" in
  // the first cell of the new row above.
  text.select('b|').send('.vyn:InsertColumnsBefore', 'textinput id=0 text=0');
  text.select('c|').send('.vyn:InsertRowsBefore', 'textinput id=0 text=1');
  const full = ['a', '3: 1', '3: ', '3: ', '3: 0', '3: b', '3: c', '3: ', '3: ', '3: ', ''];
  expect(cells(text.paragraphs)).toEqual(full);

  // Three rows of three lose a column and then a row. The 2 * 2 cells left and the paragraphs
  // around them make 6.
  text.select('b|').send('.vyn:DeleteColumns', '.vyn:DeleteRows');
  expect(cells(text.paragraphs)).toHaveLength(6);
  // The key is Control+A. With everything selected the table goes too, and one empty paragraph
  // remains.
  text.send('key type=input char=0 key=8704', backspace);
  expect(text.paragraphs).toEqual([{ text: '' }]);
  // This selection ends where the first cell begins. Removing it must not pull that cell out of
  // the table, so the count stays 6.
  text.send('.vyn:Undo').select('a\n').send(backspace);
  expect(cells(text.paragraphs)).toHaveLength(6);
});

test('who has chosen bold letters, then others, and another margin writes in the usual font', () => {
  const word = 'mountain';
  // The difference between two places in the line, so that neither the indent nor the alignment
  // counts.
  const widthIn = ({ session: { layout } }: TestText): number =>
    layout.caretAt(word.length).x - layout.caretAt(0).x;
  const typed = new TestText({ indent: 17, text: '' });
  // Bold is switched on and off again before there is a letter, so only the format for the next
  // letters can remember it.
  typed.send('.vyn:Bold', '.vyn:Bold', '.vyn:RightPara');
  expect(statesOf(typed.session, typed.view)).toMatchObject({ Bold: false });
  typed.send(`textinput id=0 text=${word}`);
  // Bold letters or another font would make the word wider or narrower than in a plain text.
  expect(widthIn(typed)).toBe(widthIn(new TestText({ text: word })));
});

test('buttons show what is selected, and nothing that is not possible', async () => {
  const text = new TestText(
    { text: ['a', { bold: true, size: 20, text: 'b' }] },
    { style: 'Title', text: 'c' },
  );
  const statesAt = (selection: string): Record<string, unknown> => {
    text.select(selection);
    return statesOf(text.session, text.view);
  };
  expect(statesAt('b')).toMatchObject({ Bold: true, FontHeight: 20, LeftPara: true, Cut: 'enabled' });
  // Letters that differ are not bold as a whole, and their sizes, of which only one is 20, give 0.
  expect(statesAt('ab')).toMatchObject({ Bold: false, FontHeight: 0, StyleApply: 'Default Paragraph Style' });
  // Two paragraphs with different styles have no common name or font to show, hence the empty
  // values.
  expect(statesAt('b\nc')).toMatchObject({ StyleApply: '', CharFontName: '', DecrementLevel: 'disabled' });
  expect(statesAt('c|')).toMatchObject({ Cut: 'disabled', DeleteRows: 'disabled' });
  await text.hear('statechanged: .vyn:InsertObjectChart=disabled');
  text.view.permission = 'readonly';
  // Readers may still copy. The size stays visible because it is a value, while Bold is only a
  // button and is disabled.
  expect(statesAt('b')).toMatchObject({
    Bold: 'disabled',
    Copy: 'enabled',
    Paste: 'disabled',
    FontHeight: 20,
  });
});

test('selected cells are copied as a table, and keys stand for commands', () => {
  const cells = ['a', 'b', 'c', 'd'].map((text, index) => ({
    columns: 2,
    begins: index ? 'cell' : 'table',
    text,
  }));
  const text = new TestText(...cells, { text: '' });
  // From the caret in "d" the whole second row is selected, so the copy must hold "c" and "d" and
  // nothing of the first row.
  text.select('d|').send('.vyn:EntireRow', '.vyn:Copy');
  expect(text.session.selectionAsHtml(text.view)).toMatch(/<tr>\s*<td>\s*<p>c<\/p>\s*<\/td>\s*<td>\s*<p>d</);
  // The empty paragraph behind the table. Pasted inside the table, the cells would not become one
  // of their own.
  const end = text.session.text.length;
  text.session.moveCaret(text.view, { offset: end });
  text.send('.vyn:Paste');
  expect(text.paragraphs.slice(-3)).toMatchObject([
    { begins: 'table', text: 'c' },
    { text: 'd' },
    { text: '' },
  ]);
  // Control+1, the second of the digit shortcuts, which start at 0 with the text body.
  text.send('key type=input char=0 key=8449');
  expect(text.paragraphs.at(-1)).toMatchObject({ style: 'Heading 1' });
});
