/*
 * Checks how TypedHistory tells from the text around the caret how many of the uncertain actions
 * have arrived. The cases write keys as signs, which type() turns into messages. Two helpers offer
 * possible outcomes to choose() and take the first it returns: countArrived when the caret's place
 * is known, countArrivedAround when it may belong somewhere near. Undefined is a result of its
 * own, for a text that does not decide, and must not be mixed up with 0. The last cases check how
 * showTyped and listTyped render such messages.
 */
import { expect, test } from 'vitest';
import type { Actions } from '../../channel/delivery';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { placesIn, unread } from './step-back';
import { TypedHistory } from './typed-history';
import { listTyped, showTyped, type TypedIn } from './typed-summary';

/**
 * Where a click leads, the text does not tell, so the cases use it to cut off what was typed
 * before.
 */
const click = 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0';
const enter = 'key type=input char=13 key=1280\n';

const cursorKeys = new Map([
  ['←', VYNKey.LEFT],
  ['→', VYNKey.RIGHT],
  ['↑', VYNKey.UP],
  ['↓', VYNKey.DOWN],
  ['⇤', VYNKey.HOME],
  ['⇥', VYNKey.END],
  ['⇲', VYNKey.END | VYNModifier.CTRL],
  ['⇠', VYNKey.LEFT | VYNModifier.SHIFT],
  ['⇢', VYNKey.RIGHT | VYNModifier.SHIFT],
  ['✎', VYNKey.F2],
  ['↹', VYNKey.TAB],
  ['Escape', VYNKey.ESCAPE],
  ['Alt', 18 | VYNModifier.CTRL | VYNModifier.ALT],
]);

/** "<" and ">" delete a character, and a word comes as a whole. */
function type(keys: Iterable<string>): string[] {
  // A string is taken apart by code points. An emoji of several, such as the one with a joiner
  // below, has to come in an array to stay one message, and so do words, "Escape" and "Alt".
  return Array.from(keys, (key) => {
    if (key === '<') return 'removetextcontext id=0 before=1 after=0';
    if (key === '>') return 'removetextcontext id=0 before=0 after=1';
    if (cursorKeys.has(key)) return `key type=input char=0 key=${cursorKeys.get(key)}\n`;
    return key === '\n' || key === '⌖'
      ? { '\n': enter, '⌖': click }[key]
      : `textinput id=0 text=${encodeURIComponent(key)}`;
  });
}

/** At the caret of a core that knows the user. `weightIfUnmoved` is what its place says for nothing having arrived. */
function countArrived(
  actions: Actions,
  before: string,
  behind = '',
  weightIfUnmoved = 1,
): number | undefined {
  const text = { before, behind };
  // One more than there are uncertain actions, since none may have arrived as well as all. The
  // text is the same throughout, so these outcomes differ in their count alone.
  const outcomes = Array.from({ length: actions.uncertain.length + 1 }, (_, count) => ({ count, text }));
  // What stands behind the caret is not compared: a place counts as unmoved when the text before
  // it is the same.
  const weigh = (origin: typeof text): number => (origin.before === before ? weightIfUnmoved : 1);
  return new TypedHistory(actions).choose(outcomes, { weigh, elsewhere: 0.001 })[0]?.count;
}

/** Near a place that only we remember. Also tells how far from there the caret belongs. */
function countArrivedAround(actions: Actions, before: string, behind: string) {
  const counts = Array.from({ length: actions.uncertain.length + 1 }, (_, count) => count);
  // Pairs each place with each count. For "The qu|ic\nThe end" and three uncertain letters, that
  // makes 17 places by 4 counts, or 68 outcomes.
  const outcomes = placesIn({ before, behind }).flatMap((text) => counts.map((count) => ({ count, text })));
  // The second number returned is positive when the caret belongs further to the right: with "The
  // qu|ic" and "ick" on its way, it is [2, 2], behind the two letters that arrived.
  const [found] = new TypedHistory(actions).choose(outcomes, { weigh: () => 0.1, elsewhere: 2 });
  return found && [found.count, found.text.before.length - before.length];
}

// For the deleted mistake, a count of 1 means that "So helo" has lost its "o". Going back from "So
// hel", the deletion first adds an unknown letter, which then passes for that "o", but without
// adding weight. The six characters before it are really there and make the guess likelier.
test.each<[what: string, arrived: string[], uncertain: string[], before: string, count: number | undefined]>([
  ['some letters arrived', ['The ', 'qu'], ['i', 'c', 'k'], 'Once. The qui', 1],
  ['none arrived', ['The ', 'qu'], ['i', 'c', 'k'], 'The qu', 0],
  ['all arrived, an emoji and a line break among them', ['a'], ['👩‍💻', '\n', 'b'], 'a👩‍💻\nb', 3],
  ['a key was held', ['once a'], ['a', 'a', 'a'], 'At once aaa', 2],
  ['a mistake was deleted', ['So helo'], ['<', 'l', 'o'], 'So hel', 1],
  ['a held Backspace stopped early', ['So hello'], ['<', '<', '<'], 'So hell', 1],
  ['a menu was closed in between', ['The qu', 'Escape'], ['i', 'c', 'k'], 'The qui', 1],
  ['a shortcut with Alt was used in between', ['The qu', 'Alt'], ['i', 'c', 'k'], 'The qui', 1],
  ['only what follows the last click counts', ['old', '⌖', 'new'], ['er'], 'old text, newer', 1],
  ['the caret is elsewhere', ['The ', 'qu'], ['i', 'c', 'k'], 'Another line', undefined],
  ['nothing tells one place from another', ['⌖'], ['<'], 'The qu', undefined],
  ['a letter or two also stand elsewhere', ['The end'], ['⌖', 't', 'h'], 'The end. Not', undefined],
])('the text before the caret tells how much arrived: %s', (_what, arrived, uncertain, before, count) => {
  expect(countArrived({ arrived: type(arrived), uncertain: type(uncertain) }, before)).toBe(count);
});

// While recording, Backspace steps over a letter that stays. So "<<<new" puts "new" in front of
// the last "old", and three steps back make "old old old |newold" after 6 + 3 = 9 actions. The
// fourth step passes the blank, and from there a round takes 10 actions, hence 19 and 29.
test.each([
  [9, 'old old old |newold'],
  [19, 'old old |newold newold'],
  [29, 'old |newold newold newold'],
])('while changes are recorded, deleted words stay between the new ones: %i arrived', (count, line) => {
  const uncertain = type('<<<new←←←←<<<new←←←←<<<new←←←←<<<new');
  const [before = '', behind = ''] = line.split('|');
  const outcomes = uncertain.map((_action, count) => ({ count, text: { before, behind } }));
  const history = new TypedHistory({ arrived: type('old old old old'), uncertain }, { isRecording: true });
  expect(history.choose(outcomes, { weigh: () => 1, elsewhere: 0.001 })[0]?.count).toBe(count);
});

// Cases without a pair expect undefined. The bar marks the caret as remembered, which may be too
// far on: after "rest ⇤Begin ", it belongs behind "Begin ", five characters before the bar, hence
// [0, -5].
test.each<[what: string, arrived: string, uncertain: string, text: string, found?: [number, number]]>([
  ['letters that arrived last stand behind it', 'The qu', 'ick', 'The qu|ic\nThe end', [2, 2]],
  ['all have arrived', 'The qu', 'ick', 'The quick|\n', [3, 0]],
  ['none has, in the middle of a line', 'The qu', 'ick', 'The qu| fox', [0, 0]],
  ['the last one may have stood there before', 'The qu', 'ick', 'The qu|ic. The end'],
  [
    'a letter is like the one that has long stood there',
    'T.←he quick brown fox is gone',
    '.',
    'The quick brown fox is gone|.',
    [0, 0],
  ],
  ['Enter has only ended a list', 'two\n\n', 'a', 'two\n|a\n', [1, 1]],
  ['Delete has found nothing at the end of the document', 'ab→c>', 'd', 'abc|d', [1, 1]],
  ['the text is elsewhere', 'The qu', 'ick', 'Nowhere|near'],
  ['a blank has arrived', 'The quick', ' fox', 'The quick |\n', [1, 0]],
  ['End leads further than to what was typed', 'rest ⇤Begin ', '⇥x', 'Begin rest |and more\n', [0, -5]],
  ['a break may be new when more was typed behind it', 'The quick', '\n⇥x', 'The quick|\nbrown fox'],
  ['an input method was about to replace letters', 'The ', 'ni<<你', 'The |ni\n', [2, 2]],
  ['a paragraph may always have ended there', 'The end', '\n', 'The end|\nafter'],
  ['the document ends there still', 'The end', '\nSo', 'The end|', [0, 0]],
  ['what is new may be beyond what was read', 'The end\nSo⇥.', 'long⇤a', `The end|\nSomewhere${unread}`],
  ['a new paragraph has letters', 'The end', '\nSo', 'The end|\nSo\nafter', [3, 3]],
  ['End has led to where a line ends, or the paragraph', 'The quick⇥s', '<', 'The quick| brown fox\n'],
  ['the last letter is one that was written before', 'tm↑dor', 'bm', 'tdor|bm'],
  [
    'a letter is no rarer behind a second Home',
    '⇲⇤⇤x',
    '',
    'longwordwithoutanyblankx|longwordwithoutanyblank',
  ],
  ['a blank may be gone, however often one has gone to the end of its line', '⇥a⇥b⇥c⇥d', '>', 'So abcd| it'],
])('near the place where the caret was last: %s', (_what, arrived, uncertain, text, found) => {
  const [before = '', behind = ''] = text.split('|');
  const actions = { arrived: type(arrived), uncertain: type(uncertain) };
  expect(countArrivedAround(actions, before, behind)).toEqual(found);
});

// In the case of replaced letters, "x" takes the place of the two selected ones. The step back
// from it puts two unknown letters behind the caret, the two selecting steps lead back over them,
// and "d" and "c" are then taken for them. That accounts for 6 actions, with "z" still due.
test.each<[what: string, arrived: string, uncertain: string, before: string, behind: string, count?: number]>(
  [
    ['back over a letter', 'The abc', '←xy', 'The abx', 'c', 2],
    ['to the beginning of the line and on', 'one\nabc', '⇤x→y', 'one\nxay', 'bc', 4],
    ['at the end of the document, where a step leads nowhere', 'The abc', '→x', 'The abcx', '', 2],
    ['over text that was there before', 'The abc', '→forward', 'The abcdforwar', '', 7],
    ['not yet to another line', 'abc', '↑x', 'abc', '', 0],
    ['to another line, and perhaps back', 'abc', '↑x↓', 'abc', ''],
    ['up from a beginning to one that may be alike', '⇥⇤', 'a↑b', 'old\na', 'nd so it goes on', undefined],
    ['over letters that one has then replaced', 'The ab', 'cd⇠⇠xyz', 'The abxy', '', 6],
    ['over letters that one has then deleted', 'The abc', '←⇢<xyz', 'The abxyz', '', 6],
    ['over a letter that may have been replaced by its like', 'The abc', 'd⇠c', 'The abcc', '', 3],
    ['over letters that are joined', 'नमस्ते', '←a', 'नमa', 'स्ते', 2],
    ['back over a line end that one has perhaps deleted', 'So begin⇥ it', '↓e←<x', 'So begin it', 'e\n'],
    [
      'up from where one has written, and on beyond what was read',
      'a',
      'quick brown fox↑so⇥too',
      `${unread}quick brown fox too`,
      ' is',
      22,
    ],
    ['down from the last line, where it leads nowhere', 'nk', '⇥⇥↓<i', 'The abnk', ''],
    ['up to where the document ends, which is not possible', '⇲', '↑', 'The end\n', '', 0],
    ['to the end of the document, from where a letter has been deleted', 'hg', 'os⇥l<h⇲<d', 'hgosdd', ''],
    ['down to the end of the last line', 'So it', ' is↓<x', 'So it is', ''],
    ['down to a shorter line, and not yet on', '⇤', 'held⇥k↓k\n', 'held and so on, and onk\n', '\nmore'],
    ['back from where one has clicked', '⌖<<←', '←', 'alnt', 'ug'],
    ['to the beginning of a line and back to the end', '⇲s', 'bs⇤ ⇲<h', ' So it was, sb', ''],
    ['from cell to cell of a table', 'one↹two↹', 'three', 'one\ntwo\n', '\n\n', 0],
    ['to the end of a line, but not behind its blank', '⇥d⇤', '⇥', 'It had ended and had ', 'gone on'],
    ['over a letter with an accent', 'The cafe\u0301', '←x', 'The cafx', 'e\u0301', 2],
  ],
)('cursor keys count, too: %s', (_what, arrived, uncertain, before, behind, count) => {
  const actions = { arrived: type(arrived), uncertain: type(uncertain) };
  expect(countArrived(actions, before, behind)).toBe(count);
});

test.each([
  ['of which none arrived', 'the hill', ' end', 0],
  ['of which all arrived', 'the hill\n', 'long end', 5],
  ['which may stand there anyway', 'the hil', 'l end', undefined],
])(
  'where the caret is as it was before, only letters behind it can be new ones: %s',
  (_what, before, behind, count) => {
    // The caret is behind "the hill\n" both before "long" and after Home, so only the letters
    // behind it can tell. Four of them weigh 15 to the power of 4, or 50625, but a single "l" only
    // 15, and it may have stood there before.
    const typed = count === undefined ? 'l←' : 'long⇤x';
    expect(countArrived({ arrived: [], uncertain: type(typed) }, before, behind, 5000)).toBe(count);
  },
);

test('text around the caret tells how much has arrived, also when one has gone back and forth in its lines', () => {
  // Enter puts the caret in front of "more", which was there already, and End leads behind it. The
  // 17th action is the "s" written in front of "three".
  const actions = { arrived: type('one\n'), uncertain: type('two\n⇥ and\nthree⇤so⇥<x←y') };
  expect(countArrived(actions, 'one\ntwo\nmore and\ns', 'three\n')).toBe(17);
  expect(countArrived(actions, 'another line', '\n')).toBeUndefined();
});

test('the end of a long line does not tell what was written at its beginning', () => {
  const line = 'In more than twenty letters';
  const actions = { arrived: type(line), uncertain: type('⇤x⇥y') };
  expect(countArrived(actions, line)).toBe(0);
  // The "x" may have stood there before. Only the low weight for an unmoved caret decides for 3:
  // Home, "x" and End, with "y" still due.
  expect(countArrived(actions, `x${line}`, '', 0.001)).toBe(3);
  expect(countArrived(actions, `x${line}`)).toBeUndefined();
});

// In a text, an arrow moves the caret, so "d←e" becomes "ed". Among cells it leaves the cell, and
// the offer starts a new line. After F2 it moves within the cell, until Enter ends that: "f←g" is
// again two cells.
test.each<[keys: string, where: TypedIn, shown: string, offered: string]>([
  ['d←e', 'text', 'ed', 'ed'],
  ['d←e', 'cells', 'd←e', 'd\ne'],
  ['✎d←e\nf←g', 'cells', '…ed\nf←g', 'ed\nf\ng'],
  ['ab\nc⇤d⇥e', 'text', 'ab\ndce', 'ab\ndce'],
  ['<<ab', 'text', '⌫⌫ab', 'ab'],
  ['ab↑↑c', 'text', 'ab↑↑c', 'ab\nc'],
])(
  'what waits is shown in its order, and offered without the keys: %j in %s',
  (keys, where, shown, offered) => {
    const actions = type(keys);
    expect([showTyped(actions, where), listTyped(actions, where)]).toEqual([shown, offered]);
  },
);
