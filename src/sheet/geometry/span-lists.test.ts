/*
 * Exercises the span lists, the outline groups and the search on small texts whose results can be
 * worked out by hand. In a SpanList text an entry gives a size and the last index it covers, so a
 * span begins one past the end before it. The tests compare such lists through spansOf, which
 * keeps just ends and sizes.
 */
import { expect, test } from 'vitest';
import { BoolSpanList } from './bool-span-list';
import { DimensionOutlines } from './dimension-outlines';
import { firstIndexWhere } from '../../base/first-index';
import { SpanList } from './span-list';

function spansOf(list: SpanList | undefined): [end: number, size: number][] {
  const spans: [number, number][] = [];
  list?.forEachSpan(({ end, size }) => spans.push([end, size]));
  return spans;
}

test('what is hidden or filtered measures 0, and neighbours of one size become one span', () => {
  const sizes = new SpanList('256:4 512:9 256:99 ');
  const invisible = new BoolSpanList('0:2 4 99 ').union(new BoolSpanList('0:6 7 99 '));
  // Ends are inclusive and the flag flips after each: 3 to 4 come from the first list, 7 from the
  // second.
  expect(invisible).toMatchObject({ startBit: false, ends: [2, 4, 6, 7, 99] });
  const visible = sizes.applyZeroValues(invisible!);
  expect(spansOf(visible)).toEqual([
    [2, 256],
    [4, 0],
    [6, 512],
    [7, 0],
    [9, 512],
    [99, 256],
  ]);
  expect(spansOf(new SpanList('5:3 5:9 ').applyZeroValues(new BoolSpanList('7:9 ')))).toEqual([[9, 0]]);
});

test('lists of different lengths do not fit together', () => {
  expect(new SpanList('256:9 ').applyZeroValues(new BoolSpanList('0:8 '))).toBeUndefined();
  expect(new BoolSpanList('0:9 ').union(new BoolSpanList('0:8 '))).toBeUndefined();
  expect(new BoolSpanList().union(new BoolSpanList())).toBeUndefined();
});

// Ends must rise, so 5 after 9 and a repeated 5 are refused. A lone size entry needs its closing
// space, a group its comma.
test.each([
  [SpanList, '256:99', false],
  [SpanList, '256:50 300:99', true],
  [SpanList, '256 ', false],
  [SpanList, 'a:9 ', false],
  [SpanList, '256:9 256:5 ', false],
  [SpanList, undefined, false],
  [BoolSpanList, '7:99 ', true],
  [BoolSpanList, '5 ', false],
  [BoolSpanList, '0:5 x ', false],
  [BoolSpanList, '0:5 5 ', false],
  [DimensionOutlines, '', true],
  [DimensionOutlines, '0:5:0:1, ', true],
  [DimensionOutlines, '0:5:0:1:9, ', true],
  [DimensionOutlines, '0:5:0:1 ', false],
  [DimensionOutlines, '0:5:0, ', false],
])('%o takes "%s": %s', (List, text, isTaken) => {
  expect(new List().load(text)).toBe(isTaken);
});

test('an unreadable text leaves the list as it was', () => {
  const sizes = new SpanList('256:99 ');
  sizes.load('rubbish');
  expect(spansOf(sizes)).toEqual([[99, 256]]);
});

test('a search finds where something begins to be true', () => {
  const numbers = [1, 3, 3, 3, 5];
  const find = (least: number): number =>
    firstIndexWhere(numbers.length, (index) => numbers[index]! >= least);
  // The condition has to stay true once it is. For 6 it never is, which gives the length, 5.
  expect([0, 1, 2, 3, 4, 5, 6].map(find)).toEqual([0, 0, 1, 1, 4, 4, 5]);
});

test('groups that meet a range come level by level, the last level first', () => {
  const outlines = new DimensionOutlines('0:5:0:1,10:3:1:1,20:2:0:1, 1:2:0:1, ');
  const found: number[][] = [];
  // A group's text holds start and count, so 10:3 ends at 12; 20:2 lies past the range, while 1:2
  // still meets it at 2.
  outlines.forEachGroupInRange(2, 12, (...told) => found.push(told));
  expect(found).toEqual([
    [1, 0, 1, 2, 0],
    [0, 0, 0, 4, 0],
    [0, 1, 10, 12, 1],
  ]);
});
