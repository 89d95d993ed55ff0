/// <reference types="vite/client" />
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test } from 'vitest';
import '../../page/styles/menus.css';
import { openMenu, type MenuEntry } from './menu';
import { MenuBar } from './menu-bar';
import { closeAllPopups } from './popup';

/**
 * The callbacks of the menus write here in the order they run, so one comparison checks both what
 * was called and in which sequence.
 */
let log: string[] = [];

// The textarea takes the focus first, because the tests later check that closing a menu gives it
// back there. The direction is reset since the bar tests may leave the page at `rtl`.
beforeEach(() => {
  log = [];
  document.documentElement.dir = 'ltr';
  document.body.innerHTML = '<button id="opener">Open</button><textarea id="document"></textarea>';
  document.getElementById('document')?.focus();
});

// Some tests end with a menu still open, such as the row that presses Enter on the disabled entry.
afterEach(() => closeAllPopups());

const opener = (): HTMLElement => document.getElementById('opener')!;
/**
 * A submenu is a popover of its own, so a menu with one submenu open counts as 2.
 */
const openMenus = (): number => document.querySelectorAll(':popover-open').length;

/**
 * The keyboard passes over the separator, so its stops are Cut, Copy, Wrap and Paste. Copy also
 * has a callback of its own, which is expected to run before the shared one and with the focus
 * already back in the textarea.
 */
const entries: MenuEntry[] = [
  { id: 'cut', text: 'Cut', disabled: true },
  { type: 'separator' },
  { id: 'copy', text: 'Copy', onSelect: () => log.push(`own copy in ${document.activeElement?.id}`) },
  {
    text: 'Wrap',
    items: [
      { id: 'off', text: 'Off' },
      { id: 'on', text: 'On' },
    ],
  },
  { id: 'paste', text: 'Paste' },
];

function open(): void {
  openMenu(opener(), entries, ({ id }) => log.push(`${id}`), { onClose: () => log.push('closed') });
}

// With no entry focused yet, the index is -1: ArrowDown goes to 0, Cut, then to 1, Copy, while
// ArrowUp goes to the last, Paste. In the submenu of Wrap the focus starts on Off, and a single
// letter searches from the entry after it, so "o" finds On.
test.each([
  ['{ArrowDown}{ArrowDown}{Enter}', ['closed', 'own copy in document', 'copy']],
  ['{ArrowUp}{Enter}', ['closed', 'paste']],
  // A disabled entry can be read, but not chosen.
  ['{Home}{Enter}', []],
  ['w{ArrowRight}o{Enter}', ['closed', 'on']],
  ['w{ArrowRight}{ArrowLeft}p{Enter}', ['closed', 'paste']],
  ['c{Tab}', ['closed']],
])('keys in a menu: %s', async (keys, expected) => {
  open();
  await userEvent.keyboard(keys);
  expect(log).toEqual(expected);
  // The row that expects an empty log leaves its menu open, so the end state is checked only for
  // the others.
  if (expected.length > 0) expect([openMenus(), document.activeElement?.id]).toEqual([0, 'document']);
});

test('Escape closes one menu after the other, and hides from the page', async () => {
  // Any key that bubbled up to the document would show up in the log.
  document.addEventListener('keydown', ({ key }) => log.push(key), { once: true });
  open();
  await userEvent.keyboard('w{ArrowRight}{Escape}');
  expect([openMenus(), log]).toEqual([1, []]);
  await userEvent.keyboard('{Escape}');
  expect([openMenus(), log]).toEqual([0, ['closed']]);
});

test('a press elsewhere closes the menu, and so does its opener', async () => {
  opener().addEventListener('click', open);
  await userEvent.click(opener());
  expect(openMenus()).toBe(1);
  await userEvent.click(opener());
  expect([openMenus(), log]).toEqual([0, ['closed']]);
  open();
  await userEvent.click(document.getElementById('document')!);
  expect([openMenus(), document.activeElement?.id]).toEqual([0, 'document']);
});

test('a menu that opens in the corner stays in the window, and so does its submenu, however long', async () => {
  const languages = Array.from({ length: 99 }, (_entry, index) => ({ text: `Language ${index}` }));
  // The menu starts 3 pixels from the bottom right corner, and the 99 entries are there to make
  // the submenu long.
  openMenu({ x: innerWidth - 3, y: innerHeight - 3 }, [...entries, { text: 'Language', items: languages }]);
  await userEvent.keyboard('{End}{ArrowRight}');
  const outside = [...document.querySelectorAll(':popover-open')].filter((element) => {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    return left < 0 || top < 0 || right > innerWidth || bottom > innerHeight;
  });
  expect([openMenus(), outside]).toEqual([2, []]);
});

test('a menu opens above a dialog that asked for it', async () => {
  const dialog = document.createElement('dialog');
  dialog.append(opener());
  document.body.append(dialog);
  // A modal dialog makes the rest of the document inert, so a menu placed outside it could not be
  // clicked.
  dialog.showModal();
  open();
  await userEvent.click(document.querySelector('[data-id=paste]')!);
  expect(log).toEqual(['closed', 'paste']);
});

// ---- The menu bar --------------------------------------------------------------------------------------------

function createTestBar(): MenuBar {
  document.body.insertAdjacentHTML(
    'afterbegin',
    `<ul id="bar" class="menu-bar">
      <li><a id="file">File</a><ul><li><a id="save">Save</a></li><li><a id="quit">Quit</a></li></ul></li>
      <li><a id="news">News</a></li>
      <li><a id="view">View</a><ul>
        <li><a id="ruler" class="qo-menu-item-checked">Ruler</a></li><li><a class="separator"></a></li>
        <li><a id="zoom">Zoom</a><ul><li><a id="more">More</a></li></ul></li></ul></li>
    </ul>`,
  );
  return new MenuBar(document.getElementById('bar') as HTMLUListElement, {
    // The bar calls this before it derives roles and states from the classes, so `quit` is
    // announced as disabled in the same opening.
    onBeforeShow: (list) => {
      log.push(`before ${list.querySelector('a')?.id}`);
      // What its owner decides now counts.
      document.getElementById('quit')?.classList.add('disabled');
    },
    onSelect: ({ id }) => log.push(id),
  });
}

test('the menus of a bar open with a click, close with the next one, and follow the mouse between', async () => {
  const bar = createTestBar();
  await userEvent.click(document.getElementById('file')!);
  await userEvent.hover(document.getElementById('view')!);
  expect(document.querySelector('.highlighted')?.id).toBe('view');
  // Who clicks from title to title would else close what the mouse has just opened.
  await userEvent.click(document.getElementById('view')!);
  expect(openMenus()).toBe(1);
  await userEvent.click(document.getElementById('view')!);
  expect([openMenus(), log]).toEqual([0, ['before save', 'before ruler']]);
  await userEvent.click(document.getElementById('file')!);
  // A click on a disabled entry neither logs nor closes anything, so Save can still be chosen from
  // the same menu.
  document.getElementById('quit')?.click();
  expect(document.getElementById('quit')?.ariaDisabled).toBe('true');
  await userEvent.click(document.getElementById('save')!);
  expect([log.slice(2), document.activeElement?.id]).toEqual([['before save', 'save'], 'document']);
  bar.destroy();
});

// Sideways moves skip News, which has no menu: from Save, ArrowRight opens View at Ruler. In the
// fourth row, ArrowRight on More leaves the last menu and wraps round to File. In the last row,
// "v" fits one title only and so opens it at once, and "z" then finds Zoom.
test.each([
  ['ltr', '{ArrowRight}{ArrowRight}{ArrowDown}{ArrowDown}{ArrowRight}{Enter}', 'more'],
  ['rtl', '{ArrowLeft}{ArrowLeft}{ArrowDown}{ArrowDown}{ArrowLeft}{Enter}', 'more'],
  ['ltr', '{ArrowDown}{ArrowRight}{Enter}', 'ruler'],
  ['ltr', '{End}{ArrowUp}{ArrowRight}{ArrowRight}{Enter}', 'save'],
  ['ltr', '{ArrowRight}{Enter}', 'news'],
  ['ltr', 'vz{ArrowRight}{Enter}', 'more'],
])('keys in a %s menu bar: %s choose "%s"', async (direction, keys, expected) => {
  const bar = createTestBar();
  // The bar reads the direction at each key press, so it may change after the bar was made.
  document.documentElement.dir = direction;
  document.getElementById('file')?.focus();
  await userEvent.keyboard(keys);
  // Opening menus logs "before" lines too, so only the last entry tells what was chosen.
  expect(log.at(-1)).toBe(expected);
  bar.destroy();
});
