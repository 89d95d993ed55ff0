/*
 * Clicks on small slides, with and without keys held, and compares the messages that the core
 * gets. In what is expected, how=1 adds a slide, how=2 toggles it and how=0 takes it out. The last
 * test takes away the slide where a range would begin.
 */
import { expect, test } from 'vitest';
import { openTestSlides, statusOf } from '../test-slides';

interface Click {
  slide: number;
  key?: 'ctrlKey' | 'shiftKey' | 'altKey';
}

/** Clicks on small slides of eight, with the second one shown, and gives what the core hears of the last click. */
function hearsOf(...clicks: Click[]): string[] {
  const { socket } = openTestSlides(false, statusOf(1, 'abcdefgh'));
  const images = document.querySelectorAll('.preview-img');
  for (const { slide, key } of clicks) {
    // Emptied before each click, so that only the messages of the last one are left.
    socket.take();
    const init = { bubbles: true, cancelable: true, ...(key && { [key]: true }) };
    images[slide]!.dispatchEvent(new MouseEvent('click', init));
  }
  return socket.take().filter((message) => /^(set|select)clientpart/.test(message));
}

const show = (slide: number): string => `setclientpart part=${slide}`;
const select = (slide: number, how: number): string => `selectclientpart part=${slide} how=${how}`;

// In the first Shift case, the click on 2 sets where a range begins, and Ctrl on 7 leaves that as
// it is. Shift on 5 then clears 2 and 7, shows 2 and goes on from 3 to 5.
test.each<[string, Click[], string[]]>([
  ['a click shows a slide', [{ slide: 3 }], [show(3), select(3, 1)]],
  ['Ctrl adds one, and the shown one stays', [{ slide: 4, key: 'ctrlKey' }], [select(4, 2)]],
  ['Ctrl takes no slide out that is the only one', [{ slide: 1, key: 'ctrlKey' }], []],
  [
    'with the shown slide taken out, another selected one is shown',
    [
      { slide: 4, key: 'ctrlKey' },
      { slide: 6, key: 'ctrlKey' },
      { slide: 1, key: 'ctrlKey' },
    ],
    [show(4), select(4, 1), select(6, 1)],
  ],
  ['Alt does nothing', [{ slide: 4, key: 'altKey' }], []],
  [
    'Shift selects from the slide that was clicked before, and no others',
    [{ slide: 2 }, { slide: 7, key: 'ctrlKey' }, { slide: 5, key: 'shiftKey' }],
    [select(2, 0), select(7, 0), show(2), select(2, 1), select(3, 2), select(4, 2), select(5, 2)],
  ],
  [
    'Shift selects backwards, too',
    [{ slide: 2 }, { slide: 0, key: 'shiftKey' }],
    [select(2, 0), show(2), select(2, 1), select(1, 2), select(0, 2)],
  ],
])('%s', (_case, clicks, expected) => {
  expect(hearsOf(...clicks)).toEqual(expected);
});

test('a range begins at the shown slide when the one before is gone', () => {
  const { layer, socket } = openTestSlides(false, statusOf(1, 'abcd'));
  const click = (slide: number, shiftKey = false): void => {
    const image = document.querySelectorAll('.preview-img')[slide]!;
    image.dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey }));
  };
  click(3);
  // Slide d, clicked before, is gone and slide 0 is shown, so the range goes from 0 to 1.
  layer.onMessage(statusOf(0, 'abc'));
  socket.take();
  click(1, true);
  expect(socket.take().filter((message) => message.startsWith('selectclientpart'))).toEqual([
    select(0, 0),
    select(0, 1),
    select(1, 2),
  ]);
});
