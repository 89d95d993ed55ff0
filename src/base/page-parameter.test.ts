/*
 * Pins down that a parameter is read raw: the name is matched literally and by case, and the first
 * of several wins.
 */
import { expect, test } from 'vitest';
import { readParameter } from './page-parameter';

test.each([
  ['lang', '?lang=pt-BR&x=1', 'pt-BR'],
  ['x', '?lang=de&x=b+c%2Fd', 'b c%2Fd'],
  ['x', '?x=1&x=2', '1'],
  ['lang', '?slang=de&LANG=de', ''],
  ['a.b', '?aXb=1&a.b=2', '2'],
  ['path', '?path=a?b=c', 'a?b=c'],
])('the parameter "%s" of "%s" is "%s"', (name, query, value) => {
  expect(readParameter(name, query)).toBe(value);
});
