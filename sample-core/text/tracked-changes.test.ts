/*
 * Commands and typed letters are sent to a whole text session, and the tests read the outcome from
 * the runs of its document. `changesOf` shows a run that came with a plus, one that is to go with
 * a minus, and any other as it is.
 */
import { expect, test } from 'vitest';
import { TestText } from './test-text';

/**
 * One message for each letter, so that the tests also show whether typing on continues the same
 * change.
 */
const type = (text: string): string[] =>
  [...text].map((letter) => `textinput id=0 text=${encodeURIComponent(letter)}`);

function changesOf(text: TestText): string[] {
  return text.session.document.content.runs.map(
    ({ text: run, format }) =>
      ({ insert: `+${run}`, delete: `-${run}`, none: run })[format.change?.kind ?? 'none'],
  );
}

test('the number of a change that was decided on means no other one later', () => {
  const text = new TestText({ text: 'one' }).select('one|').send('.vyn:TrackChanges');
  const indexOf = (letter: string): number => {
    text.send(...type(letter));
    return text.session.document.content.runs.at(-1)!.format.change!.index;
  };
  const first = indexOf('a');
  const rejectFirst = `.vyn:RejectTrackedChange {"RejectTrackedChange":{"type":"unsigned short","value":"${first}"}}`;
  text.send(rejectFirst);
  expect(indexOf('b')).not.toBe(first);
  // The number now belongs to no change, so this has to leave "b" alone.
  text.send(rejectFirst);
  expect(changesOf(text)).toEqual(['one', '+b']);
});

test('while changes are tracked, what goes stays to be seen, and what comes is marked', () => {
  const text = new TestText({ text: 'one two three' }).select('two|').send('.vyn:TrackChanges');
  text.send(...type(' and a half'));
  expect(changesOf(text)).toEqual(['one two', '+ and a half', ' three']);
  text.send(
    'key type=input char=0 key=1028\n',
    ...Array<string>(3).fill('removetextcontext id=0 before=0 after=1'),
  );
  // The removed letters are still there, so the caret has to step over each of them for the next
  // removal to reach a new one.
  expect(changesOf(text)).toEqual(['-one', ' two', '+ and a half', ' three']);
  // What one has written oneself just goes.
  text.select('half|').send(...Array<string>(4).fill('removetextcontext id=0 before=1 after=0'));
  expect(changesOf(text)).toEqual(['-one', ' two', '+ and a ', ' three']);
  // Letter by letter, it is a single change.
  text.select('three|').send(...Array<string>(5).fill('removetextcontext id=0 before=1 after=0'));
  expect(changesOf(text)).toEqual(['-one', ' two', '+ and a ', ' ', '-three']);
});
