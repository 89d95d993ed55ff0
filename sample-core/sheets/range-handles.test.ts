/*
 * Drags the corners of a selection by messages and compares the range after each drag, which
 * starts from what the one before left.
 */
import { expect, test } from 'vitest';
import { nameOf } from './model/places';
import { pointIn } from './test-messages';
import { TestSheet } from './test-sheet';

test('either corner of the selected cells can be dragged, also past the other one', () => {
  const sheet = new TestSheet().select('C3:D4');
  const drag = (type: string, ...names: string[]): string => {
    for (const name of names) sheet.send(`selecttext type=${type} ${pointIn(name)}`);
    const { start, end } = sheet.view.selectionOn(sheet.sheet).ranges[0]!;
    return `${nameOf(start)}:${nameOf(end)}`;
  };
  expect(drag('end', 'D4', 'E6')).toBe('C3:E6');
  expect(drag('start', 'C3', 'B2', 'A1')).toBe('A1:E6');
  expect(drag('end', 'E6', 'B2')).toBe('A1:B2');
  // At A1 the drag fixes B2 as the cursor, so going past it turns the range around.
  expect(drag('start', 'A1', 'C3', 'D4')).toBe('B2:D4');
});
