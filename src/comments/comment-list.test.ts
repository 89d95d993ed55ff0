/*
 * Checks how the list merges what the core tells with entries that are being written, and how it
 * finds the nearest slide with comments, using bare entries that only hold data.
 */
import { expect, test } from 'vitest';
import { CommentList, type ListedComment } from './comment-list';
import { readComment, unsavedId, type CommentRecord } from './records';

class Entry implements ListedComment {
  readonly yAddition = 0;
  isGone = false;

  constructor(
    public data: CommentRecord,
    public isEdit = false,
    readonly partIndex = 0,
  ) {}

  setData(data: CommentRecord): void {
    this.data = data;
  }
}

const record = (id: string, text = ''): CommentRecord => readComment({ id, text });
const create = (records: CommentRecord[]): Entry[] => records.map((data) => new Entry(data));

test('who writes in a comment keeps it when the core tells all anew, and learns that it is gone', () => {
  const list = new CommentList<Entry>(true);
  const [read, written, unsaved] = [
    new Entry(record('1')),
    new Entry(record('2'), true),
    new Entry(record(unsavedId), true),
  ];
  for (const entry of [read, written, unsaved]) list.add(entry);

  expect(list.replace(() => true, [], create)).toEqual([read]);
  // Neither kept entry has a record here, so both sort at place 2, behind '3' at 0 and '1' at 1,
  // in their old order.
  list.replace(() => true, [record('3'), record('1', 'Other')], create);
  expect(list.all.map(({ data }) => data.id)).toEqual(['3', '1', '2', unsavedId]);
  // An id that the list does not hold, such as '9', counts as gone.
  expect([list.isGone('2'), list.isGone(unsavedId), list.isGone('9')]).toEqual([true, false, true]);

  list.replace(() => true, [record('2', 'Back')], create);
  expect(list.get('2')).toBe(written);
  expect(written.data.text).toBe('Back');
});

test.each([
  [2, 1, 4],
  [2, -1, 1],
  [5, 1, undefined],
  [0, -1, undefined],
] as const)(
  'from slide %i, the next one with comments in the direction %i is %s',
  (part, direction, next) => {
    const list = new CommentList<Entry>(false);
    // From slide 2 forwards, the distances above zero are 2 and 3, so 4 is next. The entry at -1
    // must not turn up from slide 0 backwards.
    for (const [id, partIndex] of [4, 1, -1, 2, 5].entries())
      list.add(new Entry(record(String(id)), false, partIndex));
    expect(list.findPartBeside(part, direction)).toBe(next);
  },
);
