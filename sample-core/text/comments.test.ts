/*
 * Checks comments from the outside: commands go in as messages, and the threads are read back from
 * what the page is told. Covered are the order and parents of answers, undoing, and commands on
 * formats, which must not touch comments although these are a part of the format.
 */
import { expect, test } from 'vitest';
import { TestText } from './test-text';

const args = (values: Record<string, string>): string =>
  JSON.stringify(
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name, { type: 'string', value }])),
  );

/**
 * Gives id, parent, text and resolved for each comment, in the order of the thread.
 */
function commentsOf(text: TestText): string[][] {
  text.send('commandvalues command=.vyn:ViewAnnotations');
  const { comments } = JSON.parse(text.told.at(-1)!.slice('commandvalues: '.length));
  return comments.map((one: Record<string, string>) => [one.id, one.parent, one.text, one.resolved]);
}

test('a comment is about the selected text, is answered, resolved and undone, and is kept in the file', () => {
  const text = new TestText({ text: 'one two three' }).select('two');
  text.send(`.vyn:InsertAnnotation ${args({ Text: 'Why?', Author: 'Ann' })}`);
  text.send(
    `.vyn:ReplyComment ${args({ Id: '1', Text: 'So.' })}`,
    `.vyn:ReplyComment ${args({ Id: '1', Text: 'Oh.' })}`,
  );
  // The later answer 3 goes right behind 1, and 2 now answers 3.
  expect(commentsOf(text)).toEqual([
    ['1', '0', 'Why?', 'false'],
    ['3', '1', 'Oh.', 'false'],
    ['2', '3', 'So.', 'false'],
  ]);
  expect(new TestText(...text.paragraphs).session.text).toBe('one two three');
  text.send(`.vyn:ResolveCommentThread ${args({ Id: '2' })}`, `.vyn:DeleteComment ${args({ Id: '1' })}`);
  // With 1 gone, 3 moves up to parent 0.
  expect(commentsOf(text)).toEqual([
    ['3', '0', 'Oh.', 'true'],
    ['2', '3', 'So.', 'true'],
  ]);
  // Takes back the deletion, the resolving and both answers, so just the first comment is left.
  text.send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect(commentsOf(text)).toEqual([['1', '0', 'Why?', 'false']]);
});

test.each([
  ['clearing formats', ['.vyn:ResetAttributes']],
  ['cloning a format', ['.vyn:FormatPaintbrush', 'mouse type=buttonup buttons=1 count=1 modifier=0']],
])('%s leaves the comments', (_what, messages) => {
  const text = new TestText({ text: 'one two three' }).select('two');
  text.send(`.vyn:InsertAnnotation ${args({ Text: 'Why?' })}`, '.vyn:Bold', ...messages);
  expect(commentsOf(text).map(([, , said]) => said)).toEqual(['Why?']);
});
