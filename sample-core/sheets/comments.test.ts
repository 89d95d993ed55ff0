/*
 * Sends commands to a test sheet, as a page would, and follows one comment through editing,
 * deleting, moving, copying, cutting and undoing. After these steps the comments are read from the
 * document as "place text" strings. The steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { nameOf } from './model/places';
import { SheetDocument } from './model/sheet-document';
import { TestSheet } from './test-sheet';

/**
 * Wraps each value as commands expect it: { Text: 'Oh' } becomes {"Text":{"value":"Oh"}}.
 */
const args = (values: Record<string, string>): string =>
  JSON.stringify(Object.fromEntries(Object.entries(values).map(([name, value]) => [name, { value }])));

const commentsOf = ({ commentedCells }: SheetDocument): string[] =>
  commentedCells.map(({ place, comment }) => `${nameOf(place)} ${comment.text}`);

test('a comment stays with its cell, whatever is done to the cell, and is kept in the file', () => {
  const sheet = new TestSheet({ A1: '3', B2: '2', B3: '1' }).select('B2');
  const { document } = sheet.session;
  sheet.send(
    `.vyn:InsertAnnotation ${args({ Text: 'Why?' })}`,
    `.vyn:InsertAnnotation ${args({ Text: 'So.' })}`,
  );
  expect(commentsOf(document)).toEqual(['B2 Why?\nSo.']);
  // Only the id is used from here on, so the later steps also show that it survives editing and
  // moving.
  const [{ comment }] = document.commentedCells as [(typeof document.commentedCells)[number]];
  sheet.send(`.vyn:EditAnnotation ${args({ Id: comment.id, Text: 'Oh' })}`, '.vyn:Delete');
  // A row and a column inserted before A1 push B2 to C3.
  sheet.select('A1').send('.vyn:InsertRowsBefore', '.vyn:InsertColumnsBefore');
  expect(commentsOf(document)).toEqual(['C3 Oh']);
  expect(commentsOf(new SheetDocument(document.json))).toEqual(['C3 Oh']);

  // Copies come without it, and what is cut takes it along once.
  sheet.select('C3').send('.vyn:Copy').select('D5').send('.vyn:Paste');
  // The second paste, into D7, must not bring the comment again.
  sheet.select('C3').send('.vyn:Cut').select('D6').send('.vyn:Paste').select('D7').send('.vyn:Paste');
  expect(commentsOf(document)).toEqual(['D6 Oh']);
  sheet.send(`.vyn:DeleteNote ${args({ Id: comment.id })}`);
  expect(commentsOf(document)).toEqual([]);
  sheet.send('.vyn:Undo');
  expect(commentsOf(document)).toEqual(['D6 Oh']);
});
