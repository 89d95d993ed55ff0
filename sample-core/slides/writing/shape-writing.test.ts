/*
 * Checks writing in the text of shapes from the outside: users click, type and send commands, and
 * the tests read the shape's text or the messages that came back. A double click opens a text and
 * Escape closes it, while a shape that is merely selected takes commands for its whole text.
 * Further tests cover undo with one and with two users, the clipboard, and tables. Each test
 * builds its own session, so none depends on another.
 */
import { expect, test } from 'vitest';
import { Key } from '../../protocol/keys';
import type { Shape } from '../presentation';
import { TestShapes } from '../test-shapes';

const box: Shape = { kind: 'text', x: 1000, y: 1000, width: 6000, height: 900, text: 'Night train' };
/**
 * With `char=0` the key does not count as a letter, so it cannot begin writing in a shape that is
 * only selected.
 */
const press = (key: number): string => `key type=input char=0 key=${key}`;

test('a double click puts the caret into the text, a second one selects a word, and Escape gives the shape back', async () => {
  const slides = new TestShapes(box);
  const ann = slides.join();
  // The click is at the left edge of the box, so the caret stands before "Night".
  ann.click(1000, 1100, 2).type('A ');
  expect(slides.shapes[0]!.text).toBe('A Night train');
  expect((await ann.hears()).filter((message) => /cursor|graphics/.test(message))).toEqual([
    expect.stringMatching(/^graphicselection: 1000, 1000/),
    expect.stringMatching(/^invalidatecursor: .*"rectangle":"1\d\d\d, 1000, 0, 405"/),
    'cursorvisible: true',
  ]);
  // The text is open by now, so the double click reaches it as one and selects "Night", which the
  // typing replaces.
  ann.click(1600, 1100, 2).type('Day');
  expect(slides.shapes[0]!.text).toBe('A Day train');
  ann.send(press(Key.escape));
  expect(await ann.hears()).toContain('cursorvisible: false');
  // The text was closed already, so this Escape lets go of the shape. The "x" then has nowhere to
  // go, as the box is no placeholder that typing could select.
  ann.send(press(Key.escape)).type('x');
  expect(slides.shapes[0]!.text).toBe('A Day train');
});

test('what one types on a selected shape goes behind its text, and undo takes back a word at a time', () => {
  const slides = new TestShapes(box);
  const ann = slides.join().click(1000, 1100).type(' to Rome');
  const texts = [slides.shapes[0]!.text];
  // `send` returns the user, so `&&` goes on to the text as it is after the undo.
  for (let time = 0; time < 3; time += 1) texts.push(ann.send('.vyn:Undo') && slides.shapes[0]!.text);
  expect(texts).toEqual(['Night train to Rome', 'Night train to ', 'Night train ', 'Night train']);
  // Three undos took "Rome", "to " and the space. One redo brings back just the space, and the
  // caret goes behind it.
  ann.send('.vyn:Redo').type('!');
  expect(slides.shapes[0]!.text).toBe('Night train !');
});

// Ann writes before the last letter, where the text that comes may look like the one behind it.
test.each([
  ['udu', 'x', 'ud!u', 'udx!u'],
  ['bo', 'o', 'b!o', 'bo!o'],
  ['ab', 'box', 'a!b', 'abox!b'],
])(
  'in "%s", one goes on where one had written "%s", also after undo and redo',
  (text, word, undone, redone) => {
    // In the second row, "o" typed into "bo" gives "boo". Compared from the front, "boo" and "bo"
    // differ only after "bo", so the caret would land one letter too far if undo did not know
    // where the writing began.
    const write = (...commands: string[]): unknown => {
      const slides = new TestShapes({ ...box, text: '' });
      const ann = slides.join().click(1000, 1100, 2).type(text).send(press(Key.left)).type(word);
      ann.send(...commands).type('!');
      return slides.shapes[0]!.text;
    };
    expect(write('.vyn:Undo')).toBe(undone);
    expect(write('.vyn:Undo', '.vyn:Redo')).toBe(redone);
  },
);

test('a format is about what is selected in the text, or about all of it with the shape', async () => {
  const slides = new TestShapes(box, { ...box, kind: 'line', y: 5000, text: undefined });
  const ann = slides.join().click(1000, 1100).send('.vyn:CenterPara');
  // With a format of its own, a paragraph is kept as a record, no longer as a plain string.
  expect(slides.shapes[0]!.text).toEqual([{ align: 'center', text: 'Night train' }]);
  ann.click(1000, 1100, 2).send(press(Key.home), press(Key.end + 4096), '.vyn:Italic');
  expect(slides.shapes[0]!.text).toEqual([{ align: 'center', italic: true, text: 'Night train' }]);
  expect(await ann.hears()).toEqual(
    expect.arrayContaining(['statechanged: .vyn:Italic=true', 'statechanged: .vyn:CenterPara=true']),
  );
  // Both shapes end at x=7000, so this click hits neither, and there is no text left for a format.
  ann.click(12000, 7000).send('.vyn:Bold');
  expect(await ann.hears()).toContain('statechanged: .vyn:Italic=disabled');
});

test('others see who writes where, and the caret stays at its letters when they write before it', async () => {
  const slides = new TestShapes(box);
  const [ann, ben] = [slides.join(), slides.join()];
  ann.click(1000, 1100).type('!');
  expect(await ben.hears()).toContainEqual(
    expect.stringMatching(/^invalidateviewcursor: {"viewId":"0","part":"0"/),
  );
  ben.click(1000, 1100, 2).type('The ');
  // Ben's "The " has moved Ann's caret on by four letters, so her "?" still follows her "!".
  ann.type('?');
  expect(slides.shapes[0]!.text).toBe('The Night train!?');
  // Each takes back only what he wrote himself.
  ann.send('.vyn:Undo');
  expect(slides.shapes[0]!.text).toBe('The Night train!');
  // Ben's edit is not the latest in this text, and taking it back must leave Ann's "!" where it
  // is.
  ben.send('.vyn:Undo');
  expect(slides.shapes[0]!.text).toBe('Night train!');
  ben.send('.vyn:Redo');
  expect(slides.shapes[0]!.text).toBe('The Night train!');
});

test('there is one clipboard: what the page puts there is pasted into the text one writes in, and what is copied there can be pasted anywhere', () => {
  const slides = new TestShapes(box);
  const ann = slides.join().click(1000, 1100, 2);
  for (const text of ['One ', 'Two ']) {
    ann.view.clipboard = new Map([['text/plain', Buffer.from(text)]]);
    ann.send('.vyn:Paste');
  }
  expect(slides.shapes[0]!.text).toBe('One Two Night train');
  // The first Escape closes the text and the second lets go of the shape. Pasting outside of a
  // text makes a new shape.
  ann.send('.vyn:SelectAll', '.vyn:Copy', press(Key.escape), press(Key.escape), '.vyn:Paste');
  expect(slides.shapes.map(({ text }) => text)).toEqual(['One Two Night train', 'One Two Night train']);
});

test('a table comes as lines with tabs', () => {
  const slides = new TestShapes({ ...box, text: '' });
  const ann = slides.join().click(1000, 1100, 2);
  const html = '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>';
  ann.view.clipboard = new Map([
    ['text/html', Buffer.from(html)],
    ['text/plain', Buffer.from('a\tb\nc\td')],
  ]);
  ann.send('.vyn:Paste');
  // A string, not records: a text that is no table keeps nothing of cells but their letters.
  expect(slides.shapes[0]!.text).toBe('a\tb\nc\td');
});

test('a table on a slide has cells to write in, gets and loses rows and columns, and goes with its last one', async () => {
  const slides = new TestShapes(box);
  const ann = slides
    .join()
    .send('.vyn:InsertTable {"Columns":{"type":"long","value":2},"Rows":{"type":"long","value":1}}');
  // The table comes behind the box, at index 1. Once it is gone, this gives undefined.
  const cells = (): unknown =>
    (slides.shapes[1]?.text as { text: string }[] | undefined)?.map(({ text }) => text);
  const tab = press(Key.tab);
  // The table has one row of two cells, so the second tab leaves its last cell and adds a row for
  // "c".
  ann.type('a').send(tab).type('b').send(tab).type('c');
  expect(cells()).toEqual(['a', 'b', 'c', '']);
  expect(await ann.hears()).toContain('context: slidra Table');
  // The caret was in "c", in the first column. The new column goes before it, and "d" lands in its
  // top cell.
  ann.send('.vyn:InsertColumnsBefore').type('d');
  expect(cells()).toEqual(['d', 'a', 'b', '', 'c', '']);
  // The caret is still at "d": first the new column goes, then the row with "a" and "b".
  ann.send('.vyn:DeleteColumns', '.vyn:DeleteRows');
  expect(cells()).toEqual(['c', '']);
  ann.send('.vyn:DeleteRows');
  expect(slides.shapes).toHaveLength(1);
  // One undo brings back the whole shape with its cells.
  ann.send('.vyn:Undo');
  expect(cells()).toEqual(['c', '']);
});
