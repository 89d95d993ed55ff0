/*
 * Checks how a TextDocument edits, undoes and redoes for two authors at once, and how carets
 * follow its changes. The first tests trace a few steps with known outcomes. A longer one makes
 * 500 rounds of pseudo-random edits and replays each returned change on a copy of the text and on
 * its layout, so that a change told wrongly shows up.
 */
import { expect, test } from 'vitest';
import { StyledText } from '../shared/styled-text';
import { TextLayout } from './layout/text-layout';
import { shiftOffset, TextDocument } from './text-document';

/**
 * Histories are kept by the identity of the author, so empty objects will do, as long as each step
 * passes the same one.
 */
const ann = {};
const ben = {};

function documentOf(text: string): TextDocument {
  return new TextDocument(StyledText.of(`\n${text}`));
}

test('undo takes back a word at a time, redo brings it back, and a new edit ends the redo', () => {
  const document = documentOf('');
  // The letters join into two edits, "one " and "two", because a letter behind a blank begins a
  // new one. The replacement below is a third, so the last two undos find nothing left.
  for (const letter of 'one two')
    document.replace(ann, document.text.length, document.text.length, StyledText.of(letter));
  document.replace(ann, 0, 3, StyledText.of('ONE'));
  const seen = [document.text];
  for (const step of ['undo', 'undo', 'redo', 'undo', 'undo', 'undo', 'undo'] as const) {
    document[step](ann);
    seen.push(document.text);
  }
  expect(seen).toEqual(['ONE two', 'one two', 'one ', 'one two', 'one ', '', '', '']);

  document.replace(ann, 0, 0, StyledText.of('new'));
  expect(document.redo(ann)).toEqual([]);
});

// Ann writes "two " into "one three", then Ben edits, then Ann undoes.
test.each([
  ['before it', 0, 0, 'zero ', 'zero one three'],
  ['inside of it', 5, 6, 'W', 'one Wthree'],
  ['around it', 2, 10, '', 'onree'],
  ['all', 0, 13, 'new', 'new'],
])('undo leaves alone what others did since %s', (_where, start, end, text, expected) => {
  const document = documentOf('one three');
  document.replace(ann, 4, 4, StyledText.of('two '));
  document.replace(ben, start, end, StyledText.of(text));
  document.undo(ann);
  expect(document.text).toBe(expected);
  // This shows again what Ben removed, but "two " stays hidden even there, since Ann's edit is
  // still undone.
  document.undo(ben);
  expect(document.text).toBe('one three');
});

test('whatever several users edit and undo, all changes are told, and all of it can be undone', () => {
  const original = 'one two three\nfour\n\nfive six seven eight nine ten';
  const document = documentOf(original);
  let told = document.whole;
  let layout = TextLayout.of(told);
  let seed = 1;
  // The seed begins the same each time, so a failing run can be repeated. The products stay below
  // 2 ** 53 and are therefore exact.
  const random = (end: number): number => (seed = (seed * 48271) % 2147483647) % end;

  for (let round = 0; round < 500; round++) {
    const author = random(2) ? ann : ben;
    const start = random(document.text.length + 1);
    const end = Math.min(start + random(8), document.text.length);
    const edits = [
      () => [
        document.replace(author, start, start, StyledText.of(['a', ' ', '\n', 'word '][random(4)] ?? '')),
      ],
      () => [
        document.replace(
          author,
          start,
          end,
          StyledText.of(['', 'new', 'n\new'][random(3)] ?? '', { bold: true }),
        ),
      ],
      () => [document.formatLetters(author, start, end, () => ({ bold: random(2) === 0 }))],
      () => [document.formatParagraphs(author, start, end, ({ indent = 0 }) => ({ indent: indent + 100 }))],
      () => document.undo(author),
      () => document.redo(author),
    ];
    // An undo can give several changes. Each one's offset counts in the text that those before it
    // have left, so the order matters.
    for (const change of edits[random(edits.length)]?.() ?? []) {
      const start = change.start + 1;
      const end = start + change.removed.length;
      expect(told.slice(start, end).text).toBe(change.removed);
      told = told.replace(start, end, change.inserted);
      layout = layout.after(change);
    }
    expect(told).toEqual(document.whole);
  }
  expect(layout).toEqual(TextLayout.of(document.whole));

  // Each undo takes at least one edit off the list, so this ends. Ann's go first, whatever the
  // order in which the edits were made.
  while (document.canUndo(ann)) document.undo(ann);
  while (document.canUndo(ben)) document.undo(ben);
  expect(document.content).toEqual(StyledText.of(original));
});

test.each([
  ['before the change', 2, 2],
  ['where the other one types', 4, 4],
  ['inside what was replaced', 6, 4],
  ['behind what was replaced', 8, 5],
  ['further on', 10, 7],
])('a caret %s stays with its text', (_place, offset, expected) => {
  expect(shiftOffset(offset, { start: 4, removed: 'abcd', inserted: StyledText.of('x') })).toBe(expected);
});
