/*
 * Drives a real Delivery and WidgetNews by hand and records in an array what is shown, and in
 * which order. In the first test, calls to onPong stand for the core's answers; in the second none
 * comes, and a fake clock ends the waiting. Each test is one running sequence, so an expectation
 * counts on all that earlier steps have pushed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Delivery } from './delivery';
import { WidgetNews } from './widget-news';

afterEach(() => vi.useRealTimers());

test('a number does not jump back while the core has yet to hear of the last step', () => {
  const delivery = new Delivery(() => {});
  const news = new WidgetNews(delivery);
  const shown: string[] = [];
  const enter = (value: string): void =>
    news.note(`dialogevent 7 {"id":"width", "cmd": "value", "data": "${value}", "type": "spinfield"}`);
  const tell = (id: string, value: string): void => news.tell('7', id, () => shown.push(value));
  const answer = (): boolean => delivery.onPong();

  enter('1');
  tell('width', '1');
  expect(shown).toEqual([]);
  answer();
  expect(shown).toEqual(['1']);

  enter('2');
  enter('3');
  tell('width', '2');
  tell('height', 'as wide');
  // Hears of '2' only: the entry of '3' still holds the width back, while the height never had to
  // wait.
  answer();
  expect(shown).toEqual(['1', 'as wide']);
  tell('width', '3');
  answer();
  expect(shown).toEqual(['1', 'as wide', '2', '3']);

  // All of the window is as old as its number, and what comes after that stays behind it.
  enter('4');
  news.tell('7', undefined, () => shown.push('window'));
  tell('height', '4');
  expect(shown).toHaveLength(4);
  answer();
  expect(shown.slice(4)).toEqual(['window', '4']);

  // Nothing opens a window again that has closed meanwhile.
  enter('5');
  news.tell('7', undefined, () => shown.push('window'));
  news.close('7', () => shown.push('closed'));
  answer();
  expect(shown.slice(6)).toEqual(['closed']);

  enter('6');
  news.startAnew();
  // With the entry of '6' forgotten, this shows at once, as the eighth.
  tell('width', '5');
  expect(shown).toHaveLength(8);
});

test('what a core that answers nothing sends back late takes no letters away', () => {
  vi.useFakeTimers();
  const news = new WidgetNews(new Delivery(() => {}));
  const shown: string[] = [];
  const tell = (id: string, text: string): void => news.tell('7', id, () => shown.push(text));
  for (const text of ['a', 'ab', 'abc']) {
    news.note(`dialogevent 7 {"id":"name", "cmd": "change", "data": "${text}", "type": "edit"}`);
    // Entries made at 0, 1500 and 3000 ms lapse at 2000, 3500 and 5000, each after the next has
    // begun, so at 4500 all three texts still wait.
    vi.advanceTimersByTime(1500);
    tell('name', text);
  }
  expect(shown).toEqual([]);
  // The core itself writes the text of this one.
  news.note('dialogevent 7 {"id":"raw", "cmd": "keypress", "data": "97", "type": "edit"}');
  // A keypress does not match typedEvent, so without any answer so far it was not noted.
  tell('raw', 'raw a');
  expect(shown).toEqual(['raw a']);
  vi.advanceTimersByTime(500);
  expect(shown).toEqual(['raw a', 'a', 'ab', 'abc']);
});
