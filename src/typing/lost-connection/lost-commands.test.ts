/*
 * Checks which commands are done again, and which are given up as lost, when only the first
 * `arrivedCount` of the typed actions have arrived. Each case lists everything in the order it was
 * sent; the test splits that into actions and commands, and the result must merge them again in
 * the same order.
 */
import { expect, test } from 'vitest';
import { repeatCommands } from './lost-commands';

const center = 'vyn .vyn:CenterPara';
const bullet = 'vyn .vyn:DefaultBullet';
const pageBreak = 'vyn .vyn:InsertPagebreak';
const [a, b] = ['textinput id=0 text=a', 'textinput id=0 text=b'];
const backspace = 'removetextcontext id=0 before=1 after=0';
const click = 'mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0';

test.each([
  ['a letter behind it has arrived', [a, bullet, b], 2, [], []],
  ['a letter before it has not', [a, bullet, b], 0, [a, bullet, b], []],
  ['nobody knows, and it would be taken back', [a, bullet, b], 1, [b], [bullet]],
  ['nobody knows, and twice is the same', [a, center, b], 1, [center, b], []],
  ['the letters are gone again', [a, backspace, bullet], 0, [a, backspace], [bullet]],
  ['it may have come into what another one has made', [pageBreak, center, b], 0, [b], [pageBreak, center]],
  ['the caret is elsewhere by then', [center, click], 0, [click], [center]],
])('repeats a command only in its place, and never harms: %s', (_when, sent, arrivedCount, again, lost) => {
  const actions = sent.filter((message) => !message.startsWith('vyn '));
  // A command's index is the number of actions sent before it, so the one in `[a, bullet, b]` gets
  // 1, and two commands in a row share an index.
  const commands = sent.flatMap((message, index) =>
    actions.includes(message)
      ? []
      : [{ message, index: sent.slice(0, index).filter((earlier) => actions.includes(earlier)).length }],
  );
  expect(repeatCommands(commands, actions, arrivedCount)).toEqual({ messages: again, lost });
});
