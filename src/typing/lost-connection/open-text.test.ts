/*
 * Gives findOpenText short histories of clicks and typing, split into what has arrived and what is
 * uncertain, and checks which double click opens a text and where it can be opened again.
 */
import { expect, test } from 'vitest';
import { opensText } from './caret-place';
import { findOpenText } from './open-text';

const [first, second] = [1, 2].map(
  (count) => `mouse type=buttondown x=10 y=20 count=${count} buttons=1 modifier=0`,
);

const seen = {
  ...{ part: 0, openedPart: undefined, place: undefined, start: undefined },
  ...{ isCertain: false, isRedone: false },
};

test.each([
  ['opens a text, even if the core has told its caret by then', [first!], true],
  ['selects a word where one was writing', ['textinput id=0 text=a', first!], false],
])('a double click that may not have arrived %s', (_what, arrived, opens) => {
  // A known place doesn't prove an open text while the double click is uncertain, but typing that
  // has arrived does.
  const place = { part: 0, x: 10, y: 20 };
  const { actions } = findOpenText({ arrived, uncertain: [second!] }, { ...seen, place });
  expect(actions.uncertain.map(opensText)).toEqual([opens]);
});

test('a text is opened again on its slide, although an Undo has led to another one', () => {
  const { place } = findOpenText({ arrived: [], uncertain: [second!] }, { ...seen, part: 2, openedPart: 1 });
  expect(place).toEqual({ part: 1, x: 10, y: 20 });
});

test('a text is not opened again when an Undo that was taken back has closed it', () => {
  // Without `isRedone`, both would be looked at as uncertain again, and the click would give the
  // place 10, 20 on slide 0.
  const arrived = [second!, 'textinput id=0 text=a'];
  const { place, actions } = findOpenText({ arrived, uncertain: [] }, { ...seen, isRedone: true });
  expect({ place, uncertain: actions.uncertain }).toEqual({ place: undefined, uncertain: [] });
});
