/*
 * Checks how a pop-up menu becomes the tree for phones, with one menu that holds a plain command,
 * separators, a submenu and an entry with a callback, and compares the whole tree at once.
 */
import { expect, test } from 'vitest';
import { getMenuStructureForMobileWizard } from './menu-tree';

test('turns a menu into a tree, level by level', () => {
  const callback = (): void => {};
  // The keys sep1 and sep2 leave no node, while the command with "separate" in it must stay. In
  // the submenu, the key .vyn:InsertRows wins over the entry's own command, as only entries at the
  // top let theirs replace the key.
  const tree = getMenuStructureForMobileWizard({
    '.vyn:Cut': { name: 'Cut', icon: '✓' },
    sep1: '---',
    '.vyn:SpellCheckApply?Word:string=separate': { name: 'separate' },
    submenu1: {
      name: 'Insert',
      command: '.vyn:TableInsertMenu',
      items: { sep2: '---', '.vyn:InsertRows': { name: 'Rows', command: '.vyn:Other' } },
    },
    '.vyn:HideRow': { name: 'Hide', callback, isHtmlName: true },
  });
  const item = { enabled: true, children: [], type: 'menuitem', executionType: 'command' };
  expect(tree).toEqual({
    type: 'mainmenu',
    enabled: true,
    text: '',
    executionType: 'menu',
    children: [
      { ...item, text: 'Cut', command: '.vyn:Cut', checked: true },
      { ...item, text: 'separate', command: '.vyn:SpellCheckApply?Word:string=separate' },
      {
        type: 'submenu',
        enabled: true,
        text: 'Insert',
        executionType: 'menu',
        command: '.vyn:TableInsertMenu',
        id: 'tableinsertmenu',
        children: [{ ...item, text: 'Rows', command: '.vyn:InsertRows' }],
      },
      {
        ...item,
        text: 'Hide',
        command: '.vyn:HideRow',
        executionType: 'callback',
        callback,
        hyperlink: true,
      },
    ],
  });
});
