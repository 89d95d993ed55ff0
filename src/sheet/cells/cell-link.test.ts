import { expect, test } from 'vitest';
import { linkAddressIn } from './cell-link';

test.each([
  ['=HYPERLINK("example.org","Go")', 'http://example.org'],
  ['=HYPERLINK("HTTPS://example.org")', 'HTTPS://example.org'],
  ['=HYPERLINK("example.org";"Go")', 'http://example.org;Go'],
  ['=HYPERLINK("mailto:ann@example.org","Ann")', 'mailto:ann@example.org'],
  ['=HYPERLINK("#Plans.A1","Plans")', '#Plans.A1'],
  ['=HYPERLINK(" javascript:alert(1)","Go")', undefined],
  ['=HYPERLINK("data:text/html,x","Go")', undefined],
  ['=SUM(A1)', undefined],
  [undefined, undefined],
])('%s leads to %s', (formula, address) => {
  expect(linkAddressIn(formula)).toBe(address);
});
