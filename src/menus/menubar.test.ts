/*
 * Drives a whole menubar through the helpers of `openTestMenubar`: `allow` changes the permission,
 * `tell` reports a command's state as the core does, `choose` walks a path of entries, and
 * `socket.take` returns what was sent. The tests look at the resulting elements, and several make
 * the menus anew to see what outlasts that.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTestMenubar } from './test-menubar';

// Stubs of globals would otherwise leak into the next test.
afterEach(() => vi.unstubAllGlobals());

test('readers keep the menus that are of use to them, with what they may do', () => {
  const { titles, has, find, choose, allow } = openTestMenubar({ showHelp: vi.fn() });
  expect(titles()).toEqual([
    ...['File', 'Edit', 'View', 'Insert', 'Format', 'Table', 'Tools', 'Help'],
    'Last modification',
  ]);
  allow('readonly');
  expect(titles()).toEqual(['File', 'View', 'Insert', 'Help']);
  expect(has('Save (Ctrl + S)')).toBe(false);
  // Submenus that can't be told from others go with those.
  expect(has('Field')).toBe(false);
  // A path that ends at a submenu just opens it, so that its entries can be looked at.
  choose('File', 'Download as');
  expect(find('PDF Document (.pdf)').className).not.toContain('disabled');
  choose('Insert');
  expect(find('Page Break').className).toContain('disabled');

  // Unlike "readonly" above, this permission keeps the entry for saving, but disabled.
  allow('view');
  choose('File');
  expect(find('Save (Ctrl + S)').className).toContain('disabled');
});

test('entries show what the core reports, also while their menu is open', async () => {
  const { find, choose, tell } = openTestMenubar();
  tell('Bold', 'true');
  tell('Italic', 'disabled');
  tell('Paste', 'disabled');
  choose('Format', 'Text');
  expect(find('Bold (Ctrl + B)').ariaChecked).toBe('true');
  expect(find('Italic (Ctrl + I)').ariaDisabled).toBe('true');
  tell('Italic', 'false');
  // An open menu follows the core's report with a delay, so the test has to wait; menus that are
  // opened afterwards show it at once.
  await vi.waitUntil(() => find('Italic (Ctrl + I)').ariaDisabled === null);
  choose('Edit');
  // The core can't know what the user's clipboard holds.
  expect(find('Paste (Ctrl + V)').ariaDisabled).toBeNull();
  // Reported while another menu is open, so this one has to catch up when it opens.
  tell('Bold', 'false');
  choose('Format', 'Text');
  expect(find('Bold (Ctrl + B)').ariaChecked).toBeNull();
});

test('chosen commands go to the core, and the document has the keyboard again', () => {
  const { map, socket, choose } = openTestMenubar();
  // Drops what was sent while opening, so that the check below sees the chosen command alone.
  socket.take();
  choose('Format', 'Text', 'Overline');
  expect(socket.take()).toEqual(['vyn .vyn:Overline']);
  expect(map.hasFocus()).toBe(true);
});

test('languages are offered in the order of their names, and survive a new build', () => {
  const { map, layer, socket, find, choose, allow, tell } = openTestMenubar();
  layer.commandValues.languages = ['Welsh;cy', 'English (USA);en-US'];
  // Two changes of permission make the menus anew, and the list must be filled again without the
  // core sending it again.
  allow('readonly');
  allow('edit');
  // The submenu is the list right after the entry's anchor. In the texts below, the empty one is
  // the separator.
  const languages = find('For Selection').nextElementSibling!;
  expect([...languages.querySelectorAll('a')].map(({ textContent }) => textContent)).toEqual([
    'None (Do not check spelling)',
    'English (USA)',
    'Welsh',
    '',
    'Reset to Default Language',
  ]);
  tell('LanguageStatus', 'English (USA);en-US');
  choose('Tools', 'Language', 'For Selection');
  // What the core lists meanwhile, also after an outage, changes nothing in an open menu.
  find('Welsh').focus();
  for (const commandName of ['.vyn:ViewAnnotations', '.vyn:LanguageStatus'])
    map.fire('commandvalues', { commandName, commandValues: [] });
  expect(find('English (USA)').ariaChecked).toBe('true');
  expect(document.activeElement).toBe(find('Welsh'));
  socket.take();
  choose('English (USA)');
  // The name is percent-encoded, so its space becomes %20, while the brackets stay.
  expect(socket.take()).toEqual(['vyn .vyn:LanguageStatus?Language:string=Current_English%20(USA)']);
  tell('LanguageStatus', 'disabled');
  choose('Tools', 'Language', 'For Selection');
  // The languages share one command, so its state disables them together.
  expect(find('Welsh').ariaDisabled).toBe('true');
});

test('each page style has its header, which the same entry adds and takes away', () => {
  const { map, layer, socket, find, choose, tell } = openTestMenubar();
  layer.commandValues.toolbar['.vyn:StyleApply'] = { HeaderFooter: ['Left & right'] };
  map.fire('updatetoolbarcommandvalues', { commandName: '.vyn:StyleApply' });
  // The same update again must not add the style twice: there are still two entries, "All" and
  // "Left & right".
  map.fire('updatetoolbarcommandvalues', { commandName: '.vyn:StyleApply' });
  expect(find('Header').nextElementSibling!.children).toHaveLength(2);
  const open = (): void => choose('Insert', 'Header and Footer', 'Header');
  socket.take();
  open();
  choose('Left & right');
  tell('InsertPageHeader', '{"Left & right":true,"_ALL_":false}');
  open();
  expect(find('All').ariaChecked).toBeNull();
  // The same entry now sends the opposite: without a known state it asked for `true`, and after
  // the core reported `true` for this style, it asks for `false`.
  choose('Left & right');
  const command = 'vyn .vyn:InsertPageHeader?PageStyle:string=Left%20%26%20right&On:bool=';
  expect(socket.take()).toEqual([`${command}true`, `${command}false`]);
});

test('the host page hides entries and shows them again, and adds its own, whatever is built anew', () => {
  const { map, menubar, find, has, choose, allow } = openTestMenubar();
  const told = vi.fn();
  map.on('postMessage', told);
  menubar.hideItem('print');
  menubar.hideItem('downloadas-pdf');
  menubar.hideItem('last-mod');
  map.lastSavedTime = '2024-05-01T10:00:00,000000Z';
  map.fire('addmenu', { id: 'stamp', label: '<b>Stamp</b>' });
  // An id that is taken already is ignored, so the first label stays and one click is told once.
  map.fire('addmenu', { id: 'stamp', label: 'Again' });
  allow('readonly');
  const print = find('Print... (Ctrl + P)');
  expect(print.checkVisibility()).toBe(false);
  choose('File');
  // This is the check that counts: with its menu closed, the entry would not be visible anyway.
  expect(print.checkVisibility()).toBe(false);
  expect(menubar.hasItem('downloadas-pdf')).toBe(false);
  menubar.showItem('print');
  expect(print.checkVisibility()).toBe(true);
  // Found by its literal text, which shows that markup in a label from the host is not
  // interpreted.
  choose('<b>Stamp</b>');
  expect(told).toHaveBeenCalledExactlyOnceWith({ msgId: 'Clicked_Button', args: { Id: 'stamp' } });
  allow('edit');
  // The toolbar has the button again.
  expect(has('<b>Stamp</b>')).toBe(false);
  expect(document.getElementById('menu-last-mod')!.checkVisibility()).toBe(false);
});

test('what the host forbids has no entry, and neither has a ruler where there is none', () => {
  const { map, layer, has, find, choose } = openTestMenubar();
  expect(has('Show Ruler')).toBe(true);
  layer.docType = 'spreadsheet';
  map.fire('doclayerinit');
  expect(has('Show Ruler')).toBe(false);
  layer.docType = 'text';
  map.fire('doclayerinit');
  map.fire('wopiprops', { HideSaveOption: true, EnableShare: true, HideChangeTrackingControls: true });
  expect([has('Save (Ctrl + S)'), has('Share...'), has('Track Changes')]).toEqual([false, true, false]);
  // Forgets the calls of earlier builds, so that the check below proves that this build registers
  // the format, though the submenu is gone.
  vi.mocked(layer.registerExportFormat).mockClear();
  map.fire('wopiprops', { HideExportOption: true });
  expect(has('Download as')).toBe(false);
  // The host page may offer the same itself.
  expect(layer.registerExportFormat).toHaveBeenCalledWith('PDF Document (.pdf)', 'pdf');
  const forbidden = ['.vyn:ParaLeftToRight', '.vyn:ParaRightToLeft'];
  // With both of its commands forbidden, the submenu has nothing left to show, and `createMenu`
  // leaves it out when the next event builds the menus again.
  map.setRestrictions({ IsRestrictedUser: true, RestrictedCommandList: forbidden });
  // The first group is gone, and so is the line below it.
  map.fire('wopiprops', { EnableShare: false });
  expect(has('Text orientation')).toBe(false);
  choose('File');
  // Separators that were tidied away are still in the list, but hidden, so the selector skips
  // them.
  const [first] = find('File').nextElementSibling!.querySelectorAll<HTMLElement>('li:not([hidden])');
  expect(first!.textContent).toBe('Print... (Ctrl + P)');
});

test('F10 and Alt lead to the menus and back, and new menus keep the keyboard', () => {
  const { map, find, allow } = openTestMenubar();
  // Events go to whatever has the focus and pass the window first, where the listeners for these
  // keys capture them.
  const press = (type: string, key: string): unknown =>
    document.activeElement!.dispatchEvent(
      new KeyboardEvent(type, { key, bubbles: true, cancelable: true, altKey: key === 'Alt' }),
    );
  map.focus();
  press('keydown', 'F10');
  expect(document.activeElement).toBe(find('File'));
  press('keydown', 'F10');
  expect(map.hasFocus()).toBe(true);
  press('keydown', 'Alt');
  press('keyup', 'Alt');
  expect(document.activeElement).toBe(find('File'));
  press('keydown', 'F10');
  expect(map.hasFocus()).toBe(true);
  press('keydown', 'F10');
  // Replaces the entry that has the focus; the new one of the same name must take it over.
  allow('view');
  expect(document.activeElement).toBe(find('File'));
  press('keydown', 'F10');
  expect(map.hasFocus()).toBe(true);
  // Alt is part of a combination here.
  press('keydown', 'Alt');
  // Any other key ends the tap on Alt, so letting go of Alt leaves the focus in the document.
  press('keydown', 'x');
  press('keyup', 'Alt');
  expect(map.hasFocus()).toBe(true);
});
