/*
 * Checks how much the caret's place, or a click done once more, proves about which uncertain
 * actions have arrived. Each test pairs counts of arrived actions with a text, has a witness weigh
 * these outcomes, and lets a `TypedHistory` made of the same actions choose. An undefined count or
 * an empty list means that the evidence was not enough for any of them.
 */
import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import type { LastSeen } from './caret-search';
import { messageToPress } from './cell-text';
import { placesIn } from './step-back';
import { TypedHistory } from './typed-history';
import { witnessOfCaret, witnessOfClick, witnessOfLeap, withReturn } from './witnesses';

/**
 * `viewId` is 0 as in the maps below, so the core still knows the user. For a caret in the same
 * line that is not surely kept, `elsewhere` is then 0.001 and not 2.
 */
const lastSeen: LastSeen = {
  actions: { arrived: [], uncertain: [] },
  viewId: 0,
  isAlone: true,
  place: undefined,
  start: undefined,
  isStartCertain: true,
  mayShift: false,
  isInList: false,
  isRecording: false,
  wasSelected: false,
  mayBeClosed: false,
};

/** "<" deletes the last one, and "←" goes back over it. */
function typeLetter(letter: string): string {
  // This must come before the last return, which would send the arrow as a letter.
  if (letter === '←') return messageToPress(VYNKey.LEFT);
  return letter === '<'
    ? 'removetextcontext id=0 before=1 after=0'
    : `textinput id=0 text=${encodeURIComponent(letter)}`;
}

// After "so ", the caret may begin a wrapped line both before and after the typing. With nobody
// else there, count 0 weighs 5000, and an origin of "up the hill " still 5000 * 0.05 = 250, so
// neither is proven.
test.each<[where: string, before: string, typed: string, count: number | undefined]>([
  ['in the middle of a line, it has not moved', 'up the hill', 'l', 0],
  ['a word has moved up from the beginning of a line', 'up the hill so ', 'so ', undefined],
  ['a letter has, where a line may end anywhere', 'abcdefghijklmnopqrstuvwxyze', 'e', undefined],
  ['a letter may be as wide as the two that it has replaced', 'up them', '<<m', undefined],
  ['a new paragraph begins where another one has begun', 'up the hill \n', '← \n', undefined],
])(
  'a caret where it was before does not always tell that nothing has arrived: %s',
  (_where, before, typed, count) => {
    // Start and place are the same, so nothing is refuted for having moved. All outcomes share one
    // text, and only the origin and the count can tell them apart.
    const place = { part: 0, x: 1440, y: 1440 };
    const text = { before, behind: '\nand so on' };
    const uncertain = Array.from(typed, typeLetter);
    const actions = { arrived: [], uncertain };
    const last = { ...lastSeen, actions, place, start: place };
    for (const isAlone of [true, false]) {
      const map = { docLayer: { viewId: 0 }, isAlone } as unknown as Map;
      const outcomes = [...uncertain, ''].map((_, count) => ({ count, text }));
      const witness = witnessOfCaret(map, last, text, { place, isCaretKept: !isAlone });
      const [found] = new TypedHistory(actions).choose(outcomes, witness);
      expect(found?.count).toBe(count);
    }
  },
);

test.each([
  ['one that has come far along its line was not a letter or two from there', 'll', 'went up the hill', 4000],
  ['a blank may be narrower than the letter that it has replaced', '< ', 'went up the ', -60],
  ['Backspace may have taken its line out of a list', '<', 'went up the hill\n', -420],
  ['a letter may be as wide as the one that it has replaced', '<b', 'went up the hib', 0],
])('where the caret is now does not prove more than it can: %s', (_what, typed, before, movedBy) => {
  // The End key may move the caret and leave the text as it is, so from count 1 on, an unchanged
  // text weighs at least 1. Two letters explain at most 2 * 1000 twips, which is why 4000 refutes
  // an origin that is two letters shorter.
  const actions = { arrived: [], uncertain: [messageToPress(VYNKey.END), ...Array.from(typed, typeLetter)] };
  const start = { part: 0, x: 5440, y: 1440 };
  const place = { ...start, x: start.x + movedBy };
  const text = { before, behind: '' };
  const last = { ...lastSeen, actions, place: start, start };
  const map = { docLayer: { viewId: 0 }, isAlone: false } as unknown as Map;
  const outcomes = ['', ...actions.uncertain].map((_, count) => ({ count, text }));
  const witness = witnessOfCaret(map, last, text, { place, isCaretKept: true });
  expect(new TypedHistory(actions).choose(outcomes, witness)).toEqual([]);
});

// With " a", the click may have led behind "Jack" at first. A blank follows there, so that origin
// weighs 0.1 / 7² or about 0.002, still more than the 0.001 for elsewhere.
test.each([
  ['it leads there again', 'x', { mayShift: false }, undefined, 0],
  ['a command may have moved its line', 'x', { mayShift: true }, undefined, undefined],
  ['the caret came back elsewhere', 'x', { mayShift: false }, { before: 'Jack', behind: '' }, undefined],
  ['half of a parted word may have moved up', ' a', { mayShift: false }, undefined, undefined],
])('a click that is done again tells what stood there: %s', (_what, typed, shifting, returned, count) => {
  const click = 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0';
  const actions = { arrived: [click], uncertain: Array.from(typed, typeLetter) };
  const text = { before: 'Jack and Ji', behind: 'll went up' };
  const outcomes = placesIn(text).flatMap((text) => ['', ...typed].map((_, count) => ({ count, text })));
  const heard = witnessOfLeap({ isAlone: true } as Map, { ...lastSeen, ...shifting }, text, click);
  const witness = withReturn(heard, returned && { text: returned, elsewhere: 0.001 }, () => true);
  expect(new TypedHistory(actions).choose(outcomes, witness)[0]?.count).toBe(count);
});

test.each([
  ['where others may begin with the same letters', 'up the hi', undefined],
  ['in the middle of a word', 'up the whi', 0],
])(
  'a click that has led as far from the margin as before tells that this is the line: %s',
  (_where, before, count) => {
    // One map that is not alone is enough to make the place shared. The last three letters decide
    // then: " hi" holds a blank and is too near a line's start to tell, while "whi" is not.
    const text = { before, behind: 'n the end' };
    const actions = { arrived: ['textinput id=0 text=hi'], uncertain: [] };
    const map = { isAlone: false } as Map;
    const witness = witnessOfClick(map, lastSeen, text, { isHit: true, isStart: true });
    expect(new TypedHistory(actions).choose([{ count: 0, text }], witness)[0]?.count).toBe(count);
  },
);
