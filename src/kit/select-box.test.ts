/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { beforeEach, expect, test } from 'vitest';
import '../../page/styles/bars.css';
import '../../page/styles/menus.css';
import { attachSelectBox, type SelectBox, type SelectBoxOptions } from './select-box';

let select: HTMLSelectElement;
let log: string[] = [];

beforeEach(() => {
  log = [];
  document.body.innerHTML = '<textarea id="document"></textarea><select id="fonts"></select>';
  select = document.querySelector('select')!;
  // `choose` fires the event before it calls `onSelect`, which gives the order "change 3", "chose
  // 3".
  select.addEventListener('change', () => log.push(`change ${select.value}`));
  // A click into the field then has somewhere to return the focus to: the box remembers the
  // `relatedTarget` of its focus event.
  document.getElementById('document')?.focus();
});

/**
 * Filling leaves nothing selected. The options are spread last, so even `entries: undefined`
 * overrides the default, and the select then keeps the options it has.
 */
function attach(options: Partial<SelectBoxOptions> = {}): SelectBox {
  return attachSelectBox(select, {
    placeholder: 'Font',
    entries: [
      { value: '1', text: 'Carlito' },
      { type: 'separator' },
      { value: '2', text: 'Open Sans' },
      { value: '3', text: 'Noto Sans' },
    ],
    onSelect: (value) => log.push(`chose ${value}`),
    ...options,
  });
}

const field = (): HTMLInputElement => document.querySelector('[role=combobox]')!;
const listed = (): string[] =>
  [...document.querySelectorAll('[role=option]')].map(({ textContent }) => textContent);

// Each row starts at "2". "sans" finds Open Sans and Noto Sans and marks the first, so ArrowDown
// reaches value 3. ArrowUp goes from index 1 to 0. With free entries typing marks nothing, so
// Enter takes "13" itself and appends an option for it.
test.each<[string, Partial<SelectBoxOptions>, string[], string]>([
  ['sans{ArrowDown}{Enter}', {}, ['change 3', 'chose 3'], 'Noto Sans'],
  ['CARL{Enter}', {}, ['change 1', 'chose 1'], 'Carlito'],
  ['{ArrowUp}{Enter}', {}, ['change 1', 'chose 1'], 'Carlito'],
  ['nothing like it{Enter}', {}, [], 'Open Sans'],
  ['13{Enter}', { freeEntries: true }, ['change 13', 'chose 13'], '13'],
  ['carl{Escape}', {}, [], 'Open Sans'],
])('%s typed into a box with %o', async (keys, options, expected, shown) => {
  attach(options).setValue('2');
  await userEvent.click(field());
  expect(listed()).toHaveLength(3);
  await userEvent.keyboard(keys);
  expect(log).toEqual(expected);
  // Enter without a match leaves the list open, so that row needs Escape to close it.
  if (expected.length === 0) await userEvent.keyboard('{Escape}');
  expect([field().value, listed(), document.activeElement?.id]).toEqual([shown, [], 'document']);
});

test('follows the native element, whoever changes it, and tells nobody', async () => {
  const box = attach();
  box.setValue('3');
  expect([select.value, field().value]).toEqual(['3', 'Noto Sans']);
  select.value = '1';
  select.dispatchEvent(new Event('change'));
  expect(field().value).toBe('Carlito');
  box.setValue('unknown');
  expect([select.value, field().value]).toEqual(['', '']);
  select.disabled = true;
  // The box learns of `disabled` from a MutationObserver, whose callback runs as a microtask.
  await Promise.resolve();
  expect(field().disabled).toBe(true);
  expect(log).toEqual(['change 1']);
});

test('a list that one has just opened shows what the core tells then, and Enter alone changes nothing', async () => {
  const box = attach();
  box.setValue('2');
  await userEvent.click(field());
  box.setValue('3');
  const marked = document.querySelector('[aria-selected=true].is-active')?.textContent;
  expect([field().value, getSelection()!.toString(), marked]).toEqual(Array(3).fill('Noto Sans'));
  // As long as the user has neither typed nor marked anything, Enter gives up instead of
  // committing, so no event fires.
  await userEvent.keyboard('{Enter}');
  expect([log, listed(), document.activeElement?.id]).toEqual([[], [], 'document']);
});

test('what one has begun to type stays when other entries come', async () => {
  const box = attach();
  await userEvent.click(field());
  await userEvent.keyboard('car');
  box.setEntries([
    { value: '4', text: 'Gelasio' },
    { value: '1', text: 'Carlito' },
  ]);
  // Typing has ended the untouched state, so the select goes to "4" while the field keeps "car".
  // The next letter filters the new entries by "carl".
  box.setValue('4');
  await userEvent.keyboard('l{Enter}');
  expect([log, select.value]).toEqual([['change 1', 'chose 1'], '1']);
});

test('new entries keep the value that is still there, and attached again it is one box', () => {
  attach().setValue('2');
  const box = attach({ entries: undefined });
  box.setEntries([{ value: '2', text: 'Opened Sans' }]);
  expect([field().value, document.querySelectorAll('[role=combobox]').length]).toEqual(['Opened Sans', 1]);
  box.detach();
  expect([select.hidden, document.querySelector('[role=combobox]')]).toEqual([false, null]);
});

test('who comes along a bar with the keyboard leaves the list with Escape, and then the bar', async () => {
  const bar = document.createElement('div');
  bar.role = 'toolbar';
  bar.innerHTML = '<button>Before</button>';
  bar.addEventListener('keydown', ({ key }) => log.push(`bar ${key}`));
  select.replaceWith(bar);
  bar.append(select);
  attach();
  // The focus has to come from within the toolbar: then the box records its own field as the place
  // to return to.
  bar.querySelector('button')?.focus();
  field().focus();
  await userEvent.keyboard('{ArrowDown}{Escape}');
  expect([listed(), document.activeElement, log]).toEqual([[], field(), []]);
  // With the list closed the box lets Escape through; before, it stopped both keys from reaching
  // the bar.
  await userEvent.keyboard('{Escape}');
  expect(log).toEqual(['bar Escape']);
});
