/*
 * Checks what becomes of a text from the writing dialog when it cannot simply be inserted: it has
 * no place yet, or its cell already has a comment. The tests turn desktop mode off so that the
 * dialog appears, press its buttons by name, and read the messages taken from the socket.
 */
import { expect, test, vi } from 'vitest';
import { openTestComments, press } from './test-comments';

test('a text without a place waits until one has selected something, and goes on from there', () => {
  const { map, socket } = openTestComments([]);
  vi.spyOn(mode, 'isDesktop').mockReturnValue(false);
  const field = (): HTMLTextAreaElement | null => document.querySelector('dialog textarea');
  const isPlaceless = vi.spyOn(map.textInput, 'isPlaceless', 'get').mockReturnValue(true);
  map.insertComment();
  field()!.value = 'Why?';
  press('Save');
  expect([field(), document.querySelector('.snackbar span')!.textContent]).toEqual([
    null,
    'Select what your comment is about, and then save it.',
  ]);
  // Now there is a place, and the noted mouse press stands for the user's selecting it.
  isPlaceless.mockReturnValue(false);
  socket.delivery.note('mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0');
  press('Insert Comment');
  expect(field()!.value).toBe('Why?');
  press('Save');
  // Nothing was taken from the socket since the start, so this also proves that the first Save
  // sent no command.
  expect(socket.take().filter((message) => message.includes('InsertAnnotation'))).toHaveLength(1);
});

test.each([
  ['has waited for its place', true],
  ['was begun before the core told of theirs', false],
])('in a cell with a comment, a text that %s comes below that', (_what, hasWaited) => {
  const { map, comments, socket, tell } = openTestComments([], 'spreadsheet');
  vi.spyOn(mode, 'isDesktop').mockReturnValue(false);
  // The same rectangle as the `cellPos` of their comment, which puts both in one cell.
  app.file.tabulo.cellCursor.rectangle.twips = [0, 0, 1200, 300];
  const tellTheirs = (): void => tell('Add', '1', { text: 'Theirs', cellPos: '0, 0, 1200, 300' });
  if (hasWaited) {
    comments.commands.draft = 'Mine';
    tellTheirs();
  }
  // Their comment is either known before the dialog opens or arrives while it is open, and both
  // must end in the same command.
  map.insertComment();
  if (!hasWaited) {
    document.querySelector<HTMLTextAreaElement>('dialog textarea')!.value = 'Mine';
    tellTheirs();
  }
  press('Save');
  expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([
    expect.stringMatching(/EditAnnotation .*"Theirs\\nMine"/),
  ]);
  // The text went into comment 1, so no second one may remain in the list.
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(['1']);
});
