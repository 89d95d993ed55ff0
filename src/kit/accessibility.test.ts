/// <reference types="vite/client" />
import axe from 'axe-core';
import { beforeEach, expect, test } from 'vitest';
import '../../page/styles/bars.css';
import '../../page/styles/cell-grids.css';
import '../../page/styles/dialog.css';
import '../../page/styles/menus.css';
import '../../page/styles/tokens.css';
import { showAlert } from './alert';
import { colorPalettePopup } from './colour-palette';
import { closeAllDialogs, openDialog } from './dialog';
import { FramedWindow } from './framed-window';
import { openMenu } from './menu';
import { MenuBar } from './menu-bar';
import { closeAllPopups } from './popup';
import { attachSelectBox } from './select-box';
import { createBar } from './toolbar';

/**
 * Looked up at each call, because the button is created anew before every test.
 */
const anchor = (): HTMLElement => document.getElementById('anchor')!;

// All cases share one page, so what the last one left open is closed before the markup goes.
beforeEach(() => {
  closeAllPopups();
  closeAllDialogs();
  // Axe also judges the page as a whole, such as whether it has a main landmark and a top heading,
  // so this frame brings both.
  document.body.innerHTML =
    '<main><h1>Page</h1><button id="anchor" aria-haspopup="true">Open</button></main>';
});

test.each<[string, () => void]>([
  [
    'a bar with an open menu',
    () => {
      // Of the two plain buttons only the first has a checked field, so it alone gets
      // aria-pressed.
      const bar = createBar(
        'axe',
        anchor().parentElement!,
        [
          { type: 'button', id: 'bold', img: 'bold', hint: 'Bold', checked: true },
          { type: 'button', id: 'undo', img: 'undo', hint: 'Undo', disabled: true },
          { type: 'break' },
          { type: 'menu-radio', id: 'zoom', text: '100', items: [{ id: '1', text: '100' }], selected: '1' },
        ],
        { label: 'Tools' },
      );
      bar.click('zoom');
    },
  ],
  [
    'a menu',
    () =>
      void openMenu(anchor(), [
        { text: 'Plain', icon: 'cut' },
        { type: 'separator' },
        { type: 'check', text: 'Checked', checked: true },
        { text: 'More', items: [{ text: 'Inside' }] },
      ]),
  ],
  [
    'a menu bar',
    () => {
      anchor().insertAdjacentHTML(
        'afterend',
        `<ul class="menu-bar"><li><a id="title">File</a><ul><li><a>Save</a></li>
          <li><a class="disabled">Print</a></li></ul></li></ul>`,
      );
      // The first list in document order is the outer one, not the submenu inside it.
      void new MenuBar(document.querySelector('ul')!, {});
      document.getElementById('title')?.click();
    },
  ],
  [
    'a select box with its list',
    () => {
      const select = document.createElement('select');
      anchor().after(select);
      const entries = [{ value: 'a', text: 'A' }, { type: 'separator' as const }, { value: 'b', text: 'B' }];
      // The list is opened by a mousedown made by hand, since calling click() would send none.
      attachSelectBox(select, { placeholder: 'Font', entries }).setValue('a');
      document
        .querySelector('[role=combobox]')
        ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    },
  ],
  ['the palette', () => colorPalettePopup(anchor(), '000000', () => {})],
  ['an alert', () => void showAlert('Careful')],
  [
    'a question in the corner',
    () => void openDialog({ message: 'New', inCorner: true, hasCloseButton: true }),
  ],
  ['a window', () => new FramedWindow({ title: 'Character', onClose: () => {} }).show()],
])('%s has names and roles that fit together', async (_what, open) => {
  open();
  // During a fade axe would measure blended colours and could report poor contrast, so the
  // animations run out first. One that repeats for ever would keep the test waiting here.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  // The region rule wants all content inside landmarks, and it is the only one switched off here.
  const { violations } = await axe.run(document, { rules: { region: { enabled: false } } });
  // Each violation is reduced to its rule, markup and summary, so a failing run prints which
  // element broke what.
  expect(
    violations.map(({ id, nodes }) => [id, nodes.map(({ html, failureSummary }) => html + failureSummary)]),
  ).toEqual([]);
});
