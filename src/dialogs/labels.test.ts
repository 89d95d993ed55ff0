import { expect, test } from 'vitest';
import { cleanLabel, numberWithoutUnit, unitOf } from './labels';

test.each([
  ['12.5 cm', '12.5', 'cm'],
  ['-1,5 cm', '-1.5', 'cm'],
  ['1.234,5 mm', '1234.5', 'mm'],
  ['1,234,567', '1234567', ''],
  ['100 %', '100', '%'],
  ['2.5 in.', '2.5', 'in'],
  ['', '', ''],
])('reads "%s" as %s and "%s"', (text, value, unit) => {
  expect([numberWithoutUnit(text), unitOf(text)]).toEqual([value, unit]);
});

test.each([
  ['~Save As...', 'Save As'],
  ['a~b~c', 'ab~c'],
  ['開く(~O)...', '開く'],
  [undefined, ''],
])('shows the label %j as "%s"', (label, expected) => expect(cleanLabel(label)).toBe(expected));
