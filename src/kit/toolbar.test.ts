/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test } from 'vitest';
import '../../page/styles/bars.css';
import '../../page/styles/icons.css';
import '../../page/styles/menus.css';
import '../../page/styles/tokens.css';
import { openOverlay } from './overlay';
import { bars, createBar, type Bar, type BarItem } from './toolbar';

let clicks: string[] = [];
let bar: Bar;

const entries = [{ id: 'a', text: 'Average' }, { type: 'break' as const }, { id: 'b', text: 'Sum' }];

/** Says who has the keyboard: an item, or the document. */
const focused = (): string => document.activeElement?.id.replace('tb_test_item_', '') ?? '';
const buttonOf = (id: string): HTMLElement => bar.elementOf(id)!;

beforeEach(() => {
  document.body.innerHTML = '<div id="place"></div><textarea id="document"></textarea>';
  clicks = [];
  const items: BarItem[] = [
    { type: 'button', id: 'save', img: 'save', hint: 'Save' },
    { type: 'break', id: 'line' },
    { type: 'button', id: 'bold', img: 'bold', hint: 'Bold', disabled: true },
    { type: 'button', id: 'secret', img: 'secret', hint: 'Secret', hidden: true },
    { type: 'menu-check', id: 'sums', text: 'Sums', items: entries, selected: ['a'] },
    { type: 'drop', id: 'drop', img: 'drop', hint: 'Drop' },
  ];
  bar = createBar('test', document.getElementById('place')!, items, {
    label: 'Tools',
    // Joins the target, the marked entries and the colour, without what is undefined: "sums:b a b"
    // says that b was clicked and that a and b are marked now.
    onClick: ({ target, item, color }) => {
      clicks.push([target, item.selected, color].flat().filter(Boolean).join(' '));
      // Moves the focus away in the middle of a click, so the bar has to take it back for keyboard
      // users before it opens something.
      document.getElementById('document')?.focus();
    },
  });
  document.getElementById('document')?.focus();
});

afterEach(() => bar.destroy());

test('a click tells what was meant, and a disabled item does nothing', async () => {
  await userEvent.click(buttonOf('save'));
  buttonOf('bold').click();
  bar.click('bold');
  bar.click('nothing');
  expect(clicks).toEqual(['save']);
});

test('the keyboard stops at the bar once, and moves in it with the arrow keys', async () => {
  buttonOf('save').focus();
  const places: string[] = [];
  // The stops are save, bold, sums and drop: the disabled bold stays reachable, the hidden secret
  // does not. From drop, index 3, ArrowRight gives 4 % 4 = 0, which is save. ArrowLeft from there
  // gives -1, which `at` reads as the last.
  for (const key of ['ArrowRight', 'ArrowRight', 'End', 'ArrowRight', 'ArrowLeft', 'Home', 'Tab']) {
    await userEvent.keyboard(`{${key}}`);
    places.push(focused());
  }
  expect(places).toEqual(['bold', 'sums', 'drop', 'save', 'drop', 'save', 'document']);
});

test('the arrow keys pass a field once its caret is at the end, and the Tab key leaves the bar there, too', async () => {
  const field = document.createElement('input');
  field.value = 'ab';
  bar.insert('drop', [{ type: 'html', html: field }]);
  buttonOf('drop').focus();
  await userEvent.keyboard('{ArrowLeft}');
  // Arriving by arrow key selects the whole text, which counts as being at the edge. With the
  // caret between "a" and "b", the next ArrowRight stays in the field and moves it to the end; the
  // one after that leads on.
  field.setSelectionRange(1, 1);
  await userEvent.keyboard('{ArrowRight}');
  expect(document.activeElement).toBe(field);
  await userEvent.keyboard('{ArrowRight}');
  expect(focused()).toBe('drop');
  await userEvent.keyboard('{ArrowLeft}{Tab}');
  expect(focused()).toBe('document');
  // It is where the Tab key would go back to.
  field.disabled = true;
  // Disabling the field makes the bar's observer look for a new tab stop. It takes the first
  // usable one in the row, so save gets the focus and not the neighbouring drop.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toBe('save');
});

test('Enter clicks, and the document that gets the keyboard then does not get the key', async () => {
  buttonOf('save').focus();
  await userEvent.keyboard('{Enter}');
  // The click moves the focus while Enter is still being handled; the empty value shows that no
  // line break went into the textarea.
  expect([clicks, document.querySelector('textarea')?.value]).toEqual([['save'], '']);
});

test('an entry of a checked menu is marked before its click is told', async () => {
  buttonOf('sums').focus();
  // The first Enter tells of the item, with a marked, and opens its menu. The second toggles b,
  // and the click by path below takes a away again.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  bar.click('sums:a');
  expect(clicks).toEqual(['sums a', 'sums:b a b', 'sums:a b']);
  expect([bar.find('sums:b')?.text, focused()]).toEqual(['Sum', 'document']);
});

test('what an item opens is made once, closes with the second click, and gives the keyboard back', async () => {
  // In the page, a press leaves the keyboard where it is.
  document.getElementById('place')!.addEventListener('mousedown', (event) => event.preventDefault());
  let made = 0;
  let shown = 0;
  const html = (): HTMLElement => {
    made += 1;
    return document.createElement('button');
  };
  // `openDrop` puts the element in place of the function on first use, so `made` stays at 1, while
  // `onShow` runs at both openings.
  bar.set('drop', { html, overlay: { onShow: () => (shown += 1) } });
  const isOpen = (): boolean => buttonOf('drop').ariaExpanded === 'true';
  await userEvent.click(buttonOf('drop'));
  expect(isOpen()).toBe(true);
  await userEvent.click(buttonOf('drop'));
  expect([isOpen(), focused()]).toEqual([false, 'document']);

  buttonOf('drop').focus();
  await userEvent.keyboard('{Enter}');
  // The button that `html` made has no id, so the empty string means that the focus is on it.
  expect([isOpen(), focused()]).toEqual([true, '']);
  await userEvent.keyboard('{Escape}');
  expect([isOpen(), focused(), made, shown]).toEqual([false, 'drop', 1, 2]);
});

test('a picked colour is kept and told, whoever opened the palette', () => {
  bar.set('drop', {
    overlay: { onShow: () => openOverlay(buttonOf('drop'), document.createElement('div')) },
  });
  bar.click('drop');
  // With a colour, `click` goes around `activate`, which would close the open palette and tell
  // nothing.
  bar.click('drop', 'FF0000');
  expect([clicks, bar.get('drop')?.color]).toEqual([['drop', 'drop FF0000'], 'FF0000']);
});

test('a state changes the item that it is about, and nothing when it says nothing new', async () => {
  const before = [...document.querySelectorAll('.bar *')];
  let changes = 0;
  const observer = new MutationObserver((records) => (changes += records.length));
  observer.observe(document.body, { subtree: true, childList: true, attributes: true });
  bar.enable('bold', 'nothing');
  bar.check('bold');
  bar.enable('bold');
  bar.check('bold');
  bar.hide('secret');
  // Records arrive in a microtask, and `disconnect` would drop those still waiting. Two are
  // expected: one for enabling bold and one for checking it.
  await Promise.resolve();
  observer.disconnect();
  expect([changes, [...document.querySelectorAll('.bar *')]]).toEqual([2, before]);
  expect([buttonOf('bold').ariaPressed, buttonOf('bold').ariaDisabled]).toEqual(['true', null]);
});

test('items come and go where they are told to', () => {
  bar.insert('bold', [{ type: 'button', id: 'host', text: 'Host' }]);
  bar.insert('nothing', [{ type: 'spacer' }]);
  bar.remove('save', 'line', 'nothing');
  expect(bar.items.map(({ id }) => id)).toEqual(['host', 'bold', 'secret', 'sums', 'drop', undefined]);
  const order = [...document.querySelectorAll('.bar-row > *')].map(({ id }) =>
    id.replace('tb_test_item_', ''),
  );
  expect(order).toEqual(['host', 'bold', 'secret', 'sums', 'drop', '']);
  // Save was the tab stop, so its removal obliges the bar to choose another.
  expect(document.querySelectorAll('.bar [tabindex="0"]')).toHaveLength(1);
});

test('a bar takes the place of the one with its name', () => {
  const next = createBar('test', document.getElementById('place')!, [], { label: 'New' });
  // `createBar` has destroyed the old bar already. Doing it again must leave the registry alone,
  // where the name now belongs to `next`.
  bar.destroy();
  expect([bars.get('test'), document.querySelectorAll('.bar').length]).toEqual([next, 1]);
  next.destroy();
  expect(bars.has('test')).toBe(false);
});
