/*
 * Checks which address a link formula yields, first from the formula's text alone, then through
 * messages to a test sheet that open and close the popup.
 */
import { expect, test } from 'vitest';
import { openTestSheet } from '../test-sheet';
import { linkAddressIn } from './cell-link';

// Only a quoted first argument with a comma, semicolon or closing bracket after it counts, so a
// text that goes on with &A1 yields nothing. Spaces are trimmed before the scheme is tested, or
// the one before javascript would hide it.
test.each([
  ['=HYPERLINK("example.org","Go")', 'http://example.org'],
  ['=HYPERLINK("HTTPS://example.org")', 'HTTPS://example.org'],
  ['=HYPERLINK("example.org";"Go")', 'http://example.org'],
  ['=HYPERLINK( "https://example.org/?at=52,5;13,4" ; A1)', 'https://example.org/?at=52,5;13,4'],
  ['=HYPERLINK("https://example.org/"&A1,"Go")', undefined],
  ['=HYPERLINK(A1)', undefined],
  ['=HYPERLINK("mailto:ann@example.org","Ann")', 'mailto:ann@example.org'],
  ['=HYPERLINK("#Plans.A1","Plans")', '#Plans.A1'],
  ['=HYPERLINK(" javascript:alert(1)","Go")', undefined],
  ['=HYPERLINK("data:text/html,x","Go")', undefined],
  ['=SUM(A1)', undefined],
  [undefined, undefined],
])('%s leads to %s', (formula, address) => {
  expect(linkAddressIn(formula)).toBe(address);
});

test('the address goes with a link that is deleted under the cursor, and comes back with it', () => {
  const { map, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const link = 'cellformula: =HYPERLINK("example.org","Go")';
  const isShown = (): boolean => map.hyperlinkPopup?.isOpen() === true;
  receive(link, 'cellcursor: 0, 0, 1279, 255, 0, 0');
  expect(isShown()).toBe(true);
  receive('cellformula: ');
  expect(isShown()).toBe(false);
  // The cursor is not told again here, so the formula's message alone must open the popup.
  receive(link);
  expect(isShown()).toBe(true);
  // Nobody has finished this one yet.
  receive('statechanged: .vyn:InsertMode=true', 'cellformula: =HYPERLINK("example.com")');
  expect(isShown()).toBe(false);
});
