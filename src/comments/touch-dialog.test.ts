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
  isPlaceless.mockReturnValue(false);
  socket.delivery.note('mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0');
  press('Insert Comment');
  expect(field()!.value).toBe('Why?');
  press('Save');
  expect(socket.take().filter((message) => message.includes('InsertAnnotation'))).toHaveLength(1);
});
