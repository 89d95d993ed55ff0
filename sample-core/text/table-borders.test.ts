/*
 * Drags table borders by command and checks both what the page is told and what the text saves.
 * News of the borders is awaited before each look at it. The steps build on one another, so the
 * end has to undo all six commands to reach a table without widths of its own.
 */
import { expect, test } from 'vitest';
import { TestText } from './test-text';

const cell = (text: string, begins = 'cell'): object => ({ columns: 2, begins, text });
const openTable = (): TestText =>
  new TestText({ text: 'above' }, cell('a', 'table'), cell('b'), cell('c'), cell('d'), { text: 'below' });

/** The borders as the page was told last. */
function bordersOf({ told }: TestText) {
  const message = told.findLast((line) => line.startsWith('tableselected:'))!;
  // Skips the 14 characters of "tableselected:" and the one behind them.
  const { columns, rows } = JSON.parse(message.slice(15));
  // Outside a table the message has no columns, and the result is undefined.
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
  await settle();
  const [[border, right], [, bottom]] = bordersOf(text);
  expect([border, right]).toEqual([4680, 9360]);
  // 4680 + 1000.4 ends at 5680, without the fraction, and 9360 - 100 at 9260, which leaves 9260 -
  // 5680 = 3580 for the second column.
  text.send(move('column-middle', 0, 1000.4), move('column-right', 0, -100), move('row-right', 0, 500));
  await settle();
  expect(bordersOf(text)).toEqual([
    [5680, 9260],
    [expect.any(Number), bottom + 500],
  ]);
  expect(text.paragraphs.slice(1, 5).map(({ cellWidth }) => cellWidth)).toEqual([5680, 3580, 5680, 3580]);

  // A new column takes its share, and gives it back.
  text.send('.vyn:InsertColumnsAfter', '.vyn:DeleteColumns', move('column-middle', 0, 99999));
  await settle();
  expect(bordersOf(text)[0][0]).toBeLessThan(9260);
  text.send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect(text.paragraphs[1]).not.toHaveProperty('cellWidth');
  text.select('below|');
  await settle();
  expect(bordersOf(text)).toBeUndefined();
});
