/*
 * Checks the order in which a search visits cells and sheets, by repeating it from wherever the
 * last one left the cursor.
 */
import { expect, test } from 'vitest';
import { nameOf } from './model/places';
import { Sheet } from './model/sheet';
import { TestSheet } from './test-sheet';

test('a search goes on through all sheets and around, past what nobody can see', () => {
  // B4 shows "rents" and so matches by its result, not its formula. A3 would match too, but its
  // row is hidden.
  const sheet = new TestSheet({ A1: 'rent', B4: '=A1&"s"', A3: 'Rent' }, { rows: { hidden: ['3'] } });
  const other = Sheet.named('Notes');
  sheet.session.edit(sheet.view, (editor) => {
    editor.insertSheet(other, 1);
    editor.enter(other, { column: 2, row: 1 }, 'No rent in May');
  });
  const find = (fields: object): string => {
    const search = { phrase: 'rent', isBackward: false, findsAll: false, x: 0, y: 0, ...fields };
    const found = sheet.session.find(sheet.view, search);
    return `${found.length}: ${sheet.sheet.name} ${nameOf(sheet.view.selectionOn(sheet.sheet).cursor)}`;
  };
  expect([1, 2, 3, 4].map(() => find({}))).toEqual([
    '1: Costs B4',
    '1: Notes C2',
    '1: Costs A1',
    '1: Costs B4',
  ]);
  // From B4 the search goes back to A1, then around to the other sheet.
  expect([1, 2].map(() => find({ isBackward: true }))).toEqual(['1: Costs A1', '1: Notes C2']);
  expect(find({ findsAll: true })).toBe('3: Notes C2');
  expect(find({ phrase: 'garden' })).toBe('0: Notes C2');
});
