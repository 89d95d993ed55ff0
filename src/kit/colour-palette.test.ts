/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { beforeEach, expect, test, vi } from 'vitest';
import '../../page/styles/cell-grids.css';

let colorPalettePopup: typeof import('./colour-palette').colorPalettePopup;
let pageCount = 0;
const picked = vi.fn();

beforeEach(async () => {
  localStorage.clear();
  picked.mockClear();
  document.body.innerHTML = '<button id="anchor">Color</button>';
  // A page reads the stored colours once, and each test is a page of its own.
  const address = `./colour-palette.ts?page=${(pageCount += 1)}`;
  // The module is evaluated anew for each new address, so its custom and recent lists start
  // undefined. It reads storage only when a palette opens, so a test can still store colours
  // first.
  ({ colorPalettePopup } = await import(/* @vite-ignore */ address));
});

const anchor = (): HTMLElement => document.getElementById('anchor')!;
const cells = (row: string): string[] =>
  [...document.querySelectorAll(`${row} [role=gridcell]`)].map(({ ariaLabel }) => ariaLabel ?? '');
const recentRow = '.colour-palette > :last-child';

/**
 * Takes the first cell of that name, and the main grid comes before the custom and recent ones.
 */
async function pick(name: string): Promise<void> {
  await userEvent.click(document.querySelector(`[aria-label="${name}"]`)!);
}

test('tells what was picked once, and remembers it', async () => {
  // The digits are put in capitals before they are compared. 6AA84F is in row 5 of the hues,
  // counted from 0, hence dark 5 - 4 = 1.
  colorPalettePopup(anchor(), '6aa84f', picked);
  expect(document.querySelector('[aria-selected=true]')?.ariaLabel).toBe('Green, dark 1');
  await pick('Red');
  colorPalettePopup(anchor(), { color: '#FF011B' }, picked);
  expect(document.querySelector('[aria-selected=true]')).toBeNull();
  // Red has moved ahead of the F2F2F2 fillers, which are named by their digits because the palette
  // lacks them.
  expect(cells(recentRow).slice(0, 2)).toEqual(['Red', '#F2F2F2']);
  await userEvent.keyboard('{Escape}');
  expect(picked.mock.calls).toEqual([['FF011B'], [undefined]]);
});

test('offers no colour in the place of a gray', async () => {
  colorPalettePopup(anchor(), { transparent: true }, picked);
  // 555555 gives way to the empty entry at the end, and the other grays keep their numbers from
  // the full list, so they start at 2. The selector also finds the first rows of the other grids,
  // hence the slice.
  expect(cells('.row:first-child').slice(0, 8)).toEqual([
    'Black',
    'Gray 2',
    'Gray 3',
    'Gray 4',
    'Gray 5',
    'Gray 6',
    'White',
    'No color',
  ]);
  await pick('No color');
  colorPalettePopup(anchor(), {}, picked);
  expect(cells('.row:first-child').slice(0, 2)).toEqual(['Black', 'Gray 1']);
  await userEvent.keyboard('{Escape}');
  expect(picked.mock.calls[0]).toEqual(['']);
});

test('a typed colour becomes the first of the custom ones, and only once', async () => {
  localStorage.setItem('customColor', '["00FF00", "ABCDEF"]');
  colorPalettePopup(anchor(), {}, picked);
  const type = async (text: string): Promise<void> => {
    await userEvent.fill(document.querySelector('.colour-typed input')!, text);
    await userEvent.keyboard('{Enter}');
  };
  await type('abc');
  expect(document.querySelector('.note')?.textContent).toBe('Invalid color.');
  await type('abcdef');
  expect(cells('.colour-typed')).toEqual(['#ABCDEF', '#00FF00']);
  expect(JSON.parse(localStorage.getItem('customColor') ?? '')).toEqual(['ABCDEF', '00FF00']);
  await pick('#ABCDEF');
  // Typing only adds a cell; the callback hears of the colour once it is picked.
  expect(picked.mock.calls).toEqual([['ABCDEF']]);
});

test.each(['{', '{"a": 1}', '["red; x"]'])('does without stored colours that read %s', async (stored) => {
  localStorage.setItem('recentColor', stored);
  colorPalettePopup(anchor(), {}, picked);
  // The fallback has eight cells, whereas accepting the list with one entry would give a single
  // cell.
  expect(cells(recentRow)).toHaveLength(8);
  await userEvent.keyboard('{Escape}');
});
