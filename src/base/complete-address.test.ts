import { expect, test } from 'vitest';
import { completeAddress } from './complete-address';

// "host:8080" lacks the slashes of a scheme; "javascript:" is completed even with them.
test.each([
  ['example.org', 'http://example.org'],
  ['host:8080', 'http://host:8080'],
  ['HTTPS://example.org', 'HTTPS://example.org'],
  ['mailto:ann@example.org', 'mailto:ann@example.org'],
  ['#Chapter', '#Chapter'],
  ['javascript:alert(1)', 'http://javascript:alert(1)'],
  ['javascript://%0aalert(1)', 'http://javascript://%0aalert(1)'],
])('the address %s is completed to %s', (typed, address) => {
  expect(completeAddress(typed)).toBe(address);
});
