/*
 * Checks comments on slides by what users send: where they land, who can undo what, and what other
 * users hear. Two users share one session, so that each one's undo can be seen to leave the
 * other's comments alone.
 */
import { expect, test } from 'vitest';
import { PresentationDocument } from './presentation-document';
import { TestSlides } from './test-slides';

/**
 * Wraps each value as commands expect it: Text: 'No' becomes {"Text":{"value":"No"}}.
 */
const args = (values: Record<string, unknown>): string =>
  JSON.stringify(Object.fromEntries(Object.entries(values).map(([name, value]) => [name, { value }])));

const commentsOf = ({ session }: TestSlides): string[] =>
  session.slides.flatMap(({ comments = [] }, part) =>
    comments.map(({ text, x, y }) => `${part} ${text} ${x} ${y}`),
  );

test('comments stand beside each other on their slide, move, and are undone by those who wrote them', () => {
  const slides = new TestSlides('one', 'two');
  const ben = slides.join();
  slides.send('setclientpart part=1', `.vyn:InsertAnnotation ${args({ Text: 'Why?' })}`);
  const [{ id } = { id: '' }] = slides.session.slides[1]!.comments ?? [];
  slides.sendFrom(ben, `.vyn:ReplyToAnnotation ${args({ Id: id, Text: 'So.' })}`);
  slides.send(`.vyn:EditAnnotation ${args({ Id: id, PositionX: 3000, PositionY: 99_000 })}`);
  // The answer stands one marker of 566 to the right of the question, which was still at 0, 0. The
  // 99,000 is held back to 7534, which is the height of 8100 less one marker.
  expect(commentsOf(slides)).toEqual(['1 Why? 3000 7534', '1 So. 566 0']);
  // Writes the slides as JSON and reads them again, to see that both comments survive this.
  const { slides: read } = new PresentationDocument(JSON.stringify({ slides: slides.session.slides }));
  expect(read[1]!.comments).toHaveLength(2);

  slides.send('.vyn:Undo');
  expect(commentsOf(slides)).toEqual(['1 Why? 0 0', '1 So. 566 0']);
  slides.send('.vyn:Undo');
  expect(commentsOf(slides)).toEqual(['1 So. 566 0']);
  // Ben's undo takes back his answer, although the other user's redo came later.
  slides.send('.vyn:Redo').sendFrom(ben, '.vyn:Undo');
  expect(commentsOf(slides)).toEqual(['1 Why? 0 0']);
  slides.send('.vyn:DuplicatePage', `.vyn:DeleteAnnotation ${args({ Id: id })}`);
  // The list covers all slides, so the duplicate has no copy of the comment either.
  expect(commentsOf(slides)).toEqual([]);
});

test('everybody hears of a comment, and who only reads the slides can write none', async () => {
  const slides = new TestSlides('one');
  slides.send('commandvalues command=.vyn:ViewAnnotations');
  const ben = slides.join();
  ben.permission = 'readonly';
  slides.sendFrom(ben, `.vyn:InsertAnnotation ${args({ Text: 'No' })}`);
  expect(commentsOf(slides)).toEqual([]);
  ben.permission = 'edit';
  slides.sendFrom(ben, `.vyn:InsertAnnotation ${args({ Text: 'Nice' })}`);
  expect(JSON.parse((await slides.hear('comment: ')).slice('comment: '.length)).comment).toMatchObject({
    action: 'Add',
    author: 'Ben',
    text: 'Nice',
    rectangle: '0, 0, 566, 566',
  });
});
