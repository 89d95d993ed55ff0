/*
 * Checks how texts with numbers and units are split, and how labels lose their markers.
 */
import { expect, test } from 'vitest';
import { _cleanText, _cleanValueFromUnits, _extractUnits } from './texts';

// The last separator can be the decimal one: "1.234,5" gives 1234.5, but repeated commas only
// group.
test.each([
  ['12.5 cm', '12.5', 'cm'],
  ['-1,5 cm', '-1.5', 'cm'],
  ['1.234,5 mm', '1234.5', 'mm'],
  ['1,234,567', '1234567', ''],
  ['100 %', '100', '%'],
  ['2.5 in.', '2.5', 'in'],
  ['', '', ''],
])('reads "%s" as %s and "%s"', (text, value, unit) => {
  expect([_cleanValueFromUnits(text), _extractUnits(text)]).toEqual([value, unit]);
});

test.each([
  ['~Save As...', 'Save As'],
  ['a~b~c', 'ab~c'],
  [undefined, ''],
])('shows the label %j as "%s"', (label, expected) => expect(_cleanText(label)).toBe(expected));
