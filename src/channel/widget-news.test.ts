import { expect, test } from 'vitest';
import { Delivery } from './delivery';
import { WidgetNews } from './widget-news';

test('a number does not jump back while the core has yet to hear of the last step', () => {
  const delivery = new Delivery(() => {});
  const news = new WidgetNews(delivery);
  const shown: string[] = [];
  const enter = (value: string): void =>
    news.note(`dialogevent 7 {"id":"width", "cmd": "value", "data": "${value}", "type": "spinfield"}`);
  const tell = (id: string, value: string): void => news.tell('7', id, () => shown.push(value));
  const answer = (): boolean => delivery.onPong();

  // Nobody knows whether this core will ever answer.
  enter('1');
  tell('width', '1');
  expect(shown).toEqual(['1']);
  delivery.ask();
  answer();

  enter('2');
  enter('3');
  tell('width', '2');
  tell('height', 'as wide');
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
  tell('width', '5');
  expect(shown).toHaveLength(8);
});
