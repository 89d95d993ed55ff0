import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { messageToPress } from './cell-text';
import { TypedHistory } from './typed-history';
import { witnessOfCaret, witnessOfClick } from './witnesses';

test.each<[where: string, origin: string, typed: string, count: number | undefined]>([
  ['in the middle of a line, it has not moved', 'up the hil', 'l', 0],
  ['a word has moved up from the beginning of a line', 'up the hill ', 'so ', undefined],
  ['a letter has, where a line may end anywhere', 'abcdefghijklmnopqrstuvwxyz', 'e', undefined],
])(
  'a caret where it was before does not always tell that nothing has arrived: %s',
  (_where, origin, typed, count) => {
    const place = { part: 0, x: 1440, y: 1440 };
    const text = { before: origin + typed, behind: 'and so on' };
    const uncertain = [...typed].map((letter) => `textinput id=0 text=${encodeURIComponent(letter)}`);
    const actions = { arrived: [], uncertain };
    const last = {
      actions,
      viewId: 0,
      place,
      start: place,
      isStartCertain: true,
      mayShift: false,
      wasSelected: false,
    };
    for (const isAlone of [true, false]) {
      const map = {
        docLayer: { viewId: 0 },
        isAlone,
        isPresentationOrDrawing: () => false,
      } as unknown as Map;
      const outcomes = [...uncertain, ''].map((_, count) => ({ count, text }));
      const [found] = new TypedHistory(actions).choose(outcomes, witnessOfCaret(map, last, place, text));
      expect(found?.count).toBe(count);
    }
  },
);

test('a caret that has come far along its line was not a letter or two from there', () => {
  const actions = { arrived: [], uncertain: [messageToPress(VYNKey.END), 'textinput id=0 text=ll'] };
  const start = { part: 0, x: 1440, y: 1440 };
  const place = { ...start, x: 5440 };
  const text = { before: 'Jack and Jill went up the hill', behind: '' };
  const last = {
    actions,
    viewId: 0,
    place: start,
    start,
    isStartCertain: true,
    mayShift: false,
    wasSelected: false,
  };
  const map = { docLayer: { viewId: 0 }, isAlone: false } as unknown as Map;
  const outcomes = [0, 1, 2].map((count) => ({ count, text }));
  // These letters are there anyway.
  expect(new TypedHistory(actions).choose(outcomes, witnessOfCaret(map, last, place, text))).toEqual([]);
});

test.each([
  ['where others may begin with the same letters', 'up the hi', undefined],
  ['in the middle of a word', 'up the whi', 0],
])(
  'a click that has led as far from the margin as before tells that this is the line: %s',
  (_where, before, count) => {
    const text = { before, behind: 'n the end' };
    const actions = { arrived: ['textinput id=0 text=hi'], uncertain: [] };
    const map = { isAlone: false } as Map;
    const witness = witnessOfClick(map, text, { isHit: true, isStart: true });
    expect(new TypedHistory(actions).choose([{ count: 0, text }], witness)[0]?.count).toBe(count);
  },
);
