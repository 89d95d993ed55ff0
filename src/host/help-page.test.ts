/*
 * Checks the real help page and its German catalogue against what the help dialog expects of them:
 * blocks, ids, product names and translatable texts. The page is read anew before each test,
 * because tests may change it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { commands } from 'vitest/browser';
import german from '../../l10n/de/help-localizations.json';
import { leadToSections } from './help-dialog';

beforeEach(async () => {
  document.body.innerHTML = await commands.readFile('page/mivo-help.html');
});

test.each([
  ['general-shortcuts', [13]],
  ['text-shortcuts', [8, 10, 35, 11, 13]],
  ['spreadsheet-shortcuts', [21, 20]],
  ['presentation-shortcuts', [7, 6, 25, 5]],
  ['drawing-shortcuts', [7, 6, 25, 5]],
])('%s has a heading and a table for each of its sections', (id, rowCounts) => {
  // Counts rows of tables that directly follow a second-level heading, so a table without one
  // makes the list too short. Blocks for one kind of document start hidden, and the dialog
  // uncovers the fitting one.
  const block = document.getElementById(id)!;
  const tables = [...block.querySelectorAll<HTMLTableElement>('h2 + table.help')];
  expect(tables.map((table) => table.rows.length)).toEqual(rowCounts);
  expect(block.hidden).toBe(id !== 'general-shortcuts');
});

test('every entry of the contents scrolls to the section that it names', () => {
  const scrollIntoView = vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(() => {});
  leadToSections(document.body);
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('#online-help button')];
  for (const button of buttons) button.click();
  // The contexts are the elements on which scrollIntoView was called, in the order of the clicks.
  const targets = scrollIntoView.mock.contexts as Element[];
  scrollIntoView.mockRestore();

  expect(targets.map((target) => target.nextElementSibling!.textContent)).toEqual(
    buttons.map((button) => button.textContent),
  );
  // The contents leave out how to format text.
  const sections = [...document.querySelectorAll('#online-help a[id]:not([id="1381"])')];
  expect(targets).toEqual(sections);
});

test('the product name stands only where the help dialog fills it in', () => {
  const names = [...document.querySelectorAll('#online-help .productname')];
  expect(names.map((name) => name.textContent)).toEqual(Array(42).fill('%productName'));
  // With the marked places gone, a mark found in the rest would be one that the dialog never
  // replaces.
  for (const name of names) name.remove();
  expect(document.body.innerHTML).not.toContain('%productName');
});

test('the German catalogue has every text, keeps its product names, and has nothing left over', () => {
  // The same selector as in translateHelp. The two must change together, or the catalogue is
  // checked against other texts than the dialog looks up.
  const texts = [...document.querySelectorAll('h1, h2, h3, h4, td, p:not(:has(button)), button')].map(
    (element) => element.innerHTML,
  );
  expect(Object.keys(german).sort()).toEqual([...new Set(texts)].sort());

  // The number of parts is one more than the number of names, which does not matter when both
  // sides are counted alike.
  const nameCount = (text: string): number =>
    text.split('<span class="productname">%productName</span>').length;
  const damaged = Object.entries(german).filter(([english, text]) => nameCount(english) !== nameCount(text));
  expect(damaged).toEqual([]);
});
