import { expect, test } from 'vitest';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import { messageToPress } from './cell-text';
import { lineAfter } from './line-of-cells';

const tab = messageToPress(VYNKey.TAB);
const back = messageToPress(VYNKey.TAB | VYNModifier.SHIFT);
const enter = 'key type=input char=13 key=1280\n';
const newLine = messageToPress(VYNKey.RETURN | VYNModifier.CTRL);
const remove = messageToPress(VYNKey.DELETE);
const left = messageToPress(VYNKey.LEFT);
const letter = 'textinput id=0 text=a';
const click = 'mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0';

test.each([
  ['only steps are taken again', [letter, newLine, letter, tab, remove, tab, back, letter], [tab, tab, back]],
  ['the line may have begun on the way', [letter, enter, letter, tab], [enter, tab]],
  ['Enter ends it', [tab, letter, enter], undefined],
  ['so does an arrow key', [tab, left], undefined],
  ['nobody knows where a click led', [click, tab], undefined],
])('the line of cells that one is in: %s', (_case, actions, keys) => {
  expect(lineAfter({ start: { address: 'B2' }, actions })).toEqual(keys && { address: 'B2', keys });
});

test('a line goes on from where it began', () => {
  const line = { address: 'B2', keys: [tab] };
  expect(lineAfter({ start: { address: 'C2', line }, actions: [letter, tab] })).toEqual({
    address: 'B2',
    keys: [tab, tab],
  });
});
