/*
 * Drives a table of two rows and two columns, a b over c d, between two plain paragraphs. One test
 * drags its borders and checks both what the page is told and what the cells store. The other
 * selects a column with the mouse and checks that edits reach its cells alone.
 */
import { expect, test } from 'vitest';
import { TestText } from '../test-text';

/**
 * Cells follow each other in reading order, and the one that begins with "table" opens a new
 * table.
 */
const cell = (text: string, begins = 'cell'): object => ({ columns: 2, begins, text });
const openTable = (): TestText =>
  new TestText({ text: 'above' }, cell('a', 'table'), cell('b'), cell('c'), cell('d'), { text: 'below' });

/** The borders as the page was told last. */
function bordersOf({ told }: TestText) {
  const message = told.findLast((line) => line.startsWith('tableselected:'))!;
  // The name of the message, its colon and the space after it take 15 characters.
  const { columns, rows } = JSON.parse(message.slice(15));
  // Gives the first inner border and the outer edge, for columns and then for rows. Outside a
  // table there are no columns, and the result is undefined.
  return columns && [columns, rows].map(({ entries, right }) => [entries[0].position, right].map(Number));
}

const move = (type: string, index: number, offset: number): string =>
  `.vyn:TableChangeCurrentBorderPosition ${JSON.stringify({
    BorderType: { type: 'string', value: type },
    Index: { type: 'uint16', value: index },
    Offset: { type: 'int32', value: offset },
  })}`;

test('borders move as far as they can, and are kept with the text', async () => {
  const text = openTable().select('c|');
  const settle = () => new Promise((resolve) => setTimeout(resolve, 50));
  // The page is told a little later, not within send, so each look at the borders waits first.
  await settle();
  const [[border, right], [, bottom]] = bordersOf(text);
  expect([border, right]).toEqual([4680, 9360]);
  text.send(move('column-middle', 0, 1000.4), move('column-right', 0, -100), move('row-right', 0, 500));
  await settle();
  expect(bordersOf(text)).toEqual([
    [5680, 9260],
    [expect.any(Number), bottom + 500],
  ]);
  // The left cells take 4680 + 1000 = 5680, and the right ones what remains up to 9260, which is
  // 3580. Both rows store the same widths.
  expect(text.paragraphs.slice(1, 5).map(({ cellWidth }) => cellWidth)).toEqual([5680, 3580, 5680, 3580]);

  // When a column comes or goes, all share the width again.
  text.send('.vyn:InsertColumnsAfter', '.vyn:DeleteColumns', move('column-middle', 0, 99999));
  await settle();
  // The border was pushed by 99999 but has to stay left of the outer edge.
  expect(bordersOf(text)[0][0]).toBeLessThan(9260);
  // Six steps: three borders moved, a column added, a column deleted, and one more border moved.
  text.send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect(text.paragraphs[1]).not.toHaveProperty('cellWidth');
  text.select('below|');
  await settle();
  expect(bordersOf(text)).toBeUndefined();
});

test('who selects a column formats, copies and empties its cells, and leaves those between them alone', () => {
  const text = openTable();
  const middle = (word: string): string => {
    // The line feeds around the word make sure that a whole cell is found, and the 1 skips the
    // first of them.
    const { x, y, height } = text.session.layout.caretAt(text.session.text.indexOf(`\n${word}\n`) + 1);
    return `x=${x} y=${y + height / 2}`;
  };
  text.send(`selecttext type=start ${middle('b')}`, `selecttext type=end ${middle('d')}`);
  // "c" lies between the two in the text but in the other column, so it is left out.
  expect(text.session.selectedText(text.view).text).toBe('b\nd');
  text.send('.vyn:Bold');
  const bold = (): unknown[] =>
    text.paragraphs.filter((paragraph) => paragraph.bold).map((cell) => cell.text);
  expect(bold()).toEqual(['b', 'd']);
  text.send('.vyn:Bold');
  expect(bold()).toEqual([]);
  text.send('removetextcontext id=0 before=1 after=0');
  const words = (): unknown => text.paragraphs.map((paragraph) => paragraph.text).join(' ');
  // The emptied cells remain as paragraphs without text, hence the double spaces.
  expect(words()).toBe('above a  c  below');
  text.send('.vyn:Undo');
  // One undo brings back both cells, so emptying them was a single step.
  expect(words()).toBe('above a b c d below');
});
