/*
 * Checks when the view scrolls along with text that another user changes above it, and when it
 * stays. The cases feed messages of the core to a document scrolled to 1000 and add up the
 * vertical distances passed to `scrollWithin`. Lengths are written in CSS pixels and sent as
 * twips.
 */
import { expect, test, vi } from 'vitest';
import { openTestDocument } from './test-document';

/**
 * At 15 twips a pixel, 100, 320, 0, 20 becomes "1500, 4800, 0, 300".
 */
const pixels = (...lengths: number[]): string => lengths.map((length) => length * 15).join(', ');
const caretOf = (viewId: number, y: number): string =>
  `invalidateviewcursor: {"viewId":"${viewId}","part":"0","rectangle":"${pixels(100, y, 0, 20)}"}`;
const selected = (viewId: number, y: number, height: number): string =>
  `textviewselection: {"viewId":"${viewId}","part":"0","selection":"${pixels(100, y, 50, height)}"}`;
const deselected = 'textviewselection: {"viewId":"1","part":"0","selection":"EMPTY"}';
const painted = (y: number, height = 2000): string => `invalidatetiles: ${pixels(0, y, 800, height)}`;
/** In a page whose view begins at 1000. */
const ownCaret = (y: number, viewId: number): string =>
  `invalidatecursor: {"viewId":"${viewId}","rectangle":"${pixels(100, y, 0, 20)}"}`;

/**
 * The others' carets start at 300 and 400, so one told at 320 has gone 20 down.
 */
function openInMiddle(ownY: number) {
  const document = openTestDocument();
  document.receive(
    'viewinfo: [{"id":0,"username":"Ann"},{"id":1,"username":"Ben"},{"id":2,"username":"Cem"}]',
    ownCaret(ownY, 0),
    caretOf(1, 300),
    caretOf(2, 400),
  );
  document.map.fire('scrollto', { x: 0, y: 1000 });
  // Spied on after the jump to 1000, so that nothing of the jump is counted.
  const scroll = vi.spyOn(app.sectionContainer!.getSectionWithName('scroll')!, 'scrollWithin');
  return { ...document, scroll };
}

// A repaint counts if it starts within one line of the upper caret place: with a caret from 300 to
// 320, that is 280 to 340, so 335 belongs to it and 100 does not.
test.each([
  ['breaks a line', [painted(320), caretOf(1, 320)], 20],
  ['breaks a line, and the core tells the caret first', [caretOf(1, 320), painted(320)], 20],
  ['deletes a line break', [painted(280), caretOf(1, 280)], -20],
  ['deletes three lines', [selected(1, 240, 60), painted(240), caretOf(1, 240)], -60],
  ['takes back what they have done further up', [painted(240), caretOf(1, 240)], 0],
  ['takes back what they have just done', [painted(300), caretOf(1, 380), painted(300), caretOf(1, 300)], 0],
  ['begins a paragraph some way below', [painted(335), caretOf(1, 335)], 35],
  ['takes back a paragraph that stood some way below', [painted(300), caretOf(1, 265)], -35],
  ['goes on at the next page', [painted(300), caretOf(1, 520)], 0],
  ['cuts what they have selected upwards', [selected(1, 300, 80), painted(300), deselected], -60],
  ['no longer has anything selected', [selected(1, 300, 80), deselected], 0],
  ['breaks a line, which takes another writer along', [painted(300), caretOf(1, 320), caretOf(2, 420)], 20],
  ['goes to another line', [caretOf(1, 600)], 0],
  ['goes to another line, which is painted anew', [painted(300, 320), caretOf(1, 600)], 0],
  ['goes to another line, while somebody writes further up', [painted(100), caretOf(1, 600)], 0],
  [
    'breaks a line above our caret, which is told, too',
    [painted(320), ownCaret(820, 1), caretOf(1, 320)],
    20,
  ],
  ['breaks a line in the text that one sees', [caretOf(1, 1100), painted(1120), caretOf(1, 1120)], 0],
])('what one reads stays where it is when somebody else %s', (_what, messages, expected) => {
  const isAboveUs = messages.some((message) => message.startsWith('invalidatecursor'));
  // At 800 our caret is below the writer's, and the view has to go along by 20 once, not twice.
  const { receive, scroll } = openInMiddle(isAboveUs ? 800 : 100);
  // Pages start at 0 and 500. From 300 to 520 a caret crosses that edge by 220, less than half of
  // 490, so nothing scrolls.
  app.file.prosel.pageRectangleList = [0, 500].map((y) => [0, y * 15, 800 * 15, 490 * 15]);
  receive(...messages);
  // Opposite steps cancel out: 300 to 380 and back gives 80 and -80.
  expect(scroll.mock.calls.reduce((sum, [, y]) => sum + y, 0)).toBe(expected);
});

test('what others have written and where they have gone while the page rested moves nothing', () => {
  const { layer, receive, scroll } = openInMiddle(100);
  // Not awaited: the flag is set before the first await inside, so the messages below arrive while
  // it holds.
  void layer.textAbove.catchUp();
  receive(painted(320), caretOf(1, 900));
  expect(scroll).not.toHaveBeenCalled();
});
