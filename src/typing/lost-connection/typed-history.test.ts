import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import { countArrived, countArrivedAround, leastArrived } from './typed-history';
import { listTyped, showTyped } from './typed-summary';

const click = 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0';
const enter = 'key type=input char=13 key=1280\n';

const cursorKeys = new Map([
  ['←', VYNKey.LEFT],
  ['→', VYNKey.RIGHT],
  ['↑', VYNKey.UP],
  ['⇤', VYNKey.HOME],
  ['⇥', VYNKey.END],
  ['Escape', VYNKey.ESCAPE],
]);

/** "<" deletes a character, and a word comes as a whole. */
function type(keys: Iterable<string>): string[] {
  return Array.from(keys, (key) => {
    if (key === '<') return 'removetextcontext id=0 before=1 after=0';
    if (cursorKeys.has(key)) return `key type=input char=0 key=${cursorKeys.get(key)}\n`;
    return key === '\n' || key === 'click'
      ? { '\n': enter, click }[key]
      : `textinput id=0 text=${encodeURIComponent(key)}`;
  });
}

test.each<[what: string, arrived: string[], uncertain: string[], before: string, count: number | undefined]>([
  ['some letters arrived', ['The ', 'qu'], ['i', 'c', 'k'], 'Once. The qui', 1],
  ['none arrived', ['The ', 'qu'], ['i', 'c', 'k'], 'The qu', 0],
  ['all arrived, an emoji and a line break among them', ['a'], ['👩‍💻', '\n', 'b'], 'a👩‍💻\nb', 3],
  ['a key was held', ['once a'], ['a', 'a', 'a'], 'At once aaa', 2],
  ['a mistake was deleted', ['So helo'], ['<', 'l', 'o'], 'So hel', 1],
  ['a held Backspace stopped early', ['So hello'], ['<', '<', '<'], 'So hell', 1],
  ['a menu was closed in between', ['The qu', 'Escape'], ['i', 'c', 'k'], 'The qui', 1],
  ['only what follows the last click counts', ['old', 'click', 'new'], ['er'], 'old text, newer', 1],
  ['the caret is elsewhere', ['The ', 'qu'], ['i', 'c', 'k'], 'Another line', undefined],
  ['nothing tells one place from another', ['click'], ['<'], 'The qu', undefined],
  ['a letter or two also stand elsewhere', ['The end'], ['click', 't', 'h'], 'The end. Not', undefined],
])('the text before the caret tells how much arrived: %s', (_what, arrived, uncertain, before, count) => {
  expect(countArrived({ arrived: type(arrived), uncertain: type(uncertain) }, before)).toBe(count);
});

test.each([
  ['The qu', 'ic. The end', { count: 2, letters: 2 }],
  ['The quick', ' fox', { count: 3, letters: 0 }],
  ['Nowhere', 'near', undefined],
])('letters that arrived last may stand behind the caret: "%s|%s"', (before, behind, found) => {
  const actions = { arrived: type(['The ', 'qu']), uncertain: type(['i', 'c', 'k']) };
  expect(countArrivedAround(actions, before, behind)).toEqual(found);
});

test('End leads further than to what was typed when the line goes on there', () => {
  const actions = { arrived: type(['rest ', '⇤', 'Begin ']), uncertain: type(['⇥', 'x']) };
  expect(countArrivedAround(actions, 'Begin rest ', 'and more\n')).toBeUndefined();
});

test('what was not typed before a leap was not typed after it, either', () => {
  const actions = { arrived: type(['The quick']), uncertain: type([' ', 'fox', '↑', 'x']) };
  expect(countArrivedAround(actions, 'The quick ', '\n')).toEqual({ count: 1, letters: 0 });
  expect(countArrivedAround(actions, 'The quick fox', '\n')).toBeUndefined();
});

test('a break behind the caret may be a new one when more was typed at the end of the line after it', () => {
  const actions = { arrived: type(['The quick']), uncertain: type(['\n', '⇥', 'x']) };
  expect(countArrivedAround(actions, 'The quick', '\nbrown fox')).toBeUndefined();
});

test('letters behind the caret that an input method was about to replace are not left there', () => {
  const actions = { arrived: type(['The ']), uncertain: type(['n', 'i', '<', '<', '你']) };
  expect(countArrivedAround(actions, 'The ', 'ni end')).toEqual({ count: 2, letters: 2 });
});

test.each([
  ['\nafter', { count: 0, letters: 0 }],
  ['\n\nafter', { count: 1, letters: 1 }],
])('a paragraph that has always ended at the caret was not ended by the last key: %j', (behind, found) => {
  const actions = { arrived: type(['The end']), uncertain: type(['\n']) };
  expect(countArrivedAround(actions, 'The end', behind)).toEqual(found);
});

test.each<[what: string, arrived: string, uncertain: string, before: string, behind: string, count?: number]>(
  [
    ['back over a letter', 'The abc', '←xy', 'The abx', 'c', 2],
    ['to the beginning of the line and on', 'one\nabc', '⇤x→y', 'one\nxay', 'bc', 4],
    ['at the end of the document, where a step leads nowhere', 'The abc', '→x', 'The abcx', '', 2],
    ['over text that was there before', 'The abc', '→forward', 'The abcdforwar', '', 7],
    ['to another line, and perhaps on', 'abc', '↑x', 'abc', ''],
  ],
)('cursor keys count, too: %s', (_what, arrived, uncertain, before, behind, count) => {
  const actions = { arrived: type(arrived), uncertain: type(uncertain) };
  expect(countArrived(actions, before, behind)).toBe(count);
});

test.each([
  ['of which none arrived', 'the hill', ' end', 0],
  ['of which all arrived', 'the hil', 'long end', 5],
  ['which may stand there anyway', 'the hil', 'l end', undefined],
])(
  'where the caret is as it was before, only letters behind it can be new ones: %s',
  (_what, before, behind, count) => {
    const typed = count === undefined ? 'l←' : 'long⇤x';
    expect(countArrived({ arrived: [], uncertain: type(typed) }, before, behind, 'unmoved')).toBe(count);
  },
);

test('text around the caret tells how much has arrived at least, also when one has gone on to other places', () => {
  const actions = { arrived: type('one\n'), uncertain: type('two\n⇥ and\nthree⇤so⇥<x←y') };
  expect(countArrived(actions, 'two\nmore and\ns', 'three\n')).toBeUndefined();
  expect(leastArrived(actions, 'two\nmore and\ns', 'three\n')).toBe(17);
  expect(leastArrived(actions, 'another line', '\n')).toBe(0);
});

test('the end of a long line does not tell what was written at its beginning', () => {
  const line = 'In more than twenty letters';
  const actions = { arrived: type(line), uncertain: type('⇤x⇥y') };
  expect(countArrived(actions, line)).toBe(0);
  expect(countArrived(actions, `x${line}`)).toBe(3);
});

test.each([
  ['d←e', 'ed', 'ed'],
  ['ab\nc⇤d⇥e', 'ab\ndce', 'ab\ndce'],
  ['<<ab', '⌫⌫ab', 'ab'],
  ['ab↑↑c', 'ab↑↑c', 'ab\nc'],
])('what waits is shown in its order, and offered without the keys: %j', (keys, shown, offered) => {
  expect([showTyped(type(keys)), listTyped(type(keys))]).toEqual([shown, offered]);
});
