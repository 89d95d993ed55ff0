/*
 * Tests the search field from the keystroke to the command sent, and back from the core's answer
 * to the look of field and buttons. Most tests type with real keys, feed in answers through
 * receive and compare the searches in the short form made by `searches`. While an answer is
 * pending, further searches wait, so the order of typing and receiving matters in each test.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import { bars } from '../../kit/toolbar';
import { openTestBars, type TestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

const field = (): HTMLInputElement => document.querySelector<HTMLInputElement>('#search-input')!;
const isUsable = (id: string): boolean => !bars.get('actionbar')?.get(id)?.disabled;

/** What was searched for, with "<" where it goes backwards and the place in twips where it starts. */
function searches({ takeCommands }: TestBars): string[] {
  // The arguments are read by their order: text, one that is skipped, direction, x and y. A
  // backward search for "ab" from the origin becomes "<ab 0,0".
  return takeCommands().map((command) => {
    const values = Object.values(
      JSON.parse(command.slice(command.indexOf('{'))) as Record<string, { value: unknown }>,
    );
    const [text, , isBackward, x, y] = values.map(({ value }) => value);
    return `${isBackward ? '<' : ''}${String(text)} ${String(x)},${String(y)}`;
  });
}

test('a text is searched while one types, and the match grows in its place', async () => {
  const opened = openTestBars();
  await userEvent.click(field());
  await userEvent.keyboard('a');
  opened.receive(
    'searchresultselection: {"searchString":"a","highlightAll":false,' +
      '"searchResultSelection":[{"part":"0","rectangles":"1200, 3400, 500, 280"}]}',
  );
  await userEvent.keyboard('b{Enter}{Shift>}{F3}{/Shift}');
  // "a" starts at the origin. Its match lies at 1200,3400, so the longer "ab" is tried from there.
  // Enter and Shift+F3 move on from the match and send no place, the latter backwards.
  expect(searches(opened)).toEqual(['a 0,0', 'ab 1200,3400', 'ab 0,0', '<ab 0,0']);
  expect(document.activeElement).toBe(field());
});

test('a sheet is searched when one asks for it', async () => {
  const opened = openTestBars('spreadsheet');
  await userEvent.click(field());
  await userEvent.keyboard('ab');
  // Typing searches in text documents alone; elsewhere it takes Enter, a shortcut or a button.
  expect(searches(opened)).toEqual([]);
  opened.click('searchprev');
  expect(searches(opened)).toEqual(['<ab 0,0']);
});

test('the buttons are there while there is something to search for', async () => {
  const { map, socket, receive } = openTestBars();
  map.fire('focussearch');
  await userEvent.keyboard('a');
  expect([isUsable('searchnext'), bars.get('actionbar')?.get('cancelsearch')?.hidden]).toEqual([true, false]);
  await userEvent.keyboard('{Backspace}');
  expect(isUsable('searchnext')).toBe(false);
  await userEvent.keyboard('a');
  // Clears what was sent so far, so that the waits below see new messages only.
  socket.take();
  await userEvent.keyboard('{Escape}');
  expect([field().value, isUsable('searchprev')]).toEqual(['', false]);
  expect(document.activeElement).not.toBe(field());
  // What comes of the search has to be known first.
  receive('searchnotfound: a');
  // The second "a" was still waiting for the answer to the first, and goes out now. Its own answer
  // then lets the reset from Escape through.
  await vi.waitFor(() => expect(socket.take().join()).toContain('ExecuteSearch'));
  receive('searchnotfound: a');
  await vi.waitFor(() => expect(socket.take()).toContain('resetselection'));
});

test('shortcuts work with Russian letters, too', () => {
  const opened = openTestBars();
  field().value = 'ab';
  // The key codes 70 and 71 stand for F and G whatever letter the layout gives. dispatchEvent
  // returns false when the default was prevented.
  const press = (key: string, keyCode: number): boolean =>
    field().dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, ctrlKey: true, cancelable: true }));
  // The browser would open a search of its own.
  expect([press('а', 70), press('п', 71)]).toEqual([false, false]);
  expect(field().selectionEnd).toBe(2);
  expect(searches(opened)).toEqual(['ab 0,0']);
});

test('a search in vain marks the field for a moment, and tells until another text is searched', async () => {
  const { receive } = openTestBars();
  await userEvent.click(field());
  await userEvent.keyboard('a');
  // Set after the typing and taken back before the next, so that the false clock covers just the
  // mark.
  vi.useFakeTimers();
  receive('searchnotfound: a');
  expect([field().className, isUsable('searchnext')]).toEqual(['search-not-found', false]);
  vi.advanceTimersByTime(500);
  receive('searchnotfound: a');
  vi.advanceTimersByTime(500);
  // The mark lasts 800 ms and the second failure, at 500 ms, starts it anew. At 1000 ms it is
  // still there; at 1300 ms it is gone, while ariaInvalid stays.
  expect(field().className).toBe('search-not-found');
  vi.advanceTimersByTime(300);
  expect([field().className, field().ariaInvalid]).toEqual(['', 'true']);
  expect(bars.get('actionbar')?.get('cancelsearch')?.hidden).toBe(false);
  vi.useRealTimers();
  await userEvent.keyboard('b');
  expect([field().ariaInvalid, isUsable('searchnext')]).toEqual([null, true]);
});

test('while its last answer is on its way, a text that grows is searched once, and the rest waits', async () => {
  const opened = openTestBars();
  const found = (text: string): void =>
    opened.receive(
      `searchresultselection: {"searchString":"${text}","searchResultSelection":[{"part":"0","rectangles":"1200, 3400, 500, 280"}]}`,
    );
  await userEvent.click(field());
  await userEvent.keyboard('abc');
  // "a" goes out at once, and "ab" and "abc" have to wait for its answer.
  expect(searches(opened)).toEqual(['a 0,0']);
  found('a');
  // "ab" is never sent: the newest text replaces it and starts at the match of "a".
  await vi.waitFor(() => expect(searches(opened)).toEqual(['abc 1200,3400']));
  // Who leaves the search hears no more of it, and starts anew the next time.
  await userEvent.keyboard('{Escape}');
  found('abc');
  expect(opened.layer.searchResults.last).toBeUndefined();
});

test('an answer to an older text says nothing of the one in the field', async () => {
  const { receive } = openTestBars('spreadsheet');
  await userEvent.click(field());
  // Enter searches for "oaks", then Backspace leaves "oak" in the field. The answer no longer fits
  // the text, so nothing is marked or disabled.
  await userEvent.keyboard('oaks{Enter}{Backspace}');
  receive('searchnotfound: oaks');
  expect([field().ariaInvalid, isUsable('searchnext')]).toEqual([null, true]);
});
