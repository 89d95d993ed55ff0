/*
 * Runs the top toolbar on a real page, first for which tools it offers, then for its boxes of
 * styles, fonts and sizes. `openTestBars` builds the page; the tests speak as the core through
 * `tell` and `receiveValues`, act as the user through real clicks and keys, and read the items of
 * "editbar", the select elements or the commands that were sent. Stubs are cleared after each
 * test, so each one opens its own bars.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../../document/document-layer';
import { bars } from '../../kit/toolbar';
import { openTestBars, type TestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

/**
 * Goes by the `hidden` flag of the items, not by the page. Breaks and items without an id, such as
 * the spacer, are left out, so a break has to be checked by itself.
 */
const shown = (): string[] =>
  bars.get('editbar')!.items.flatMap(({ id, hidden, type }) => (!id || hidden || type === 'break' ? [] : id));

test.each<[DocumentType, 'desktop' | 'tablet', string[], string[]]>([
  [
    'text',
    'desktop',
    ['styles', 'leftpara', 'inserttable', 'fold'],
    ['closemobile', 'sortascending', 'languagecode'],
  ],
  [
    'text',
    'tablet',
    ['closemobile', 'hamburger-tablet', 'fonts'],
    ['print', 'styles', 'fold', 'languagecode'],
  ],
  [
    ...(['spreadsheet', 'desktop'] as const),
    ['textalign', 'numberformatpercent', 'backgroundcolor', 'sidebar'],
    ['styles', 'leftpara', 'linespacing', 'backcolor', 'inserttable'],
  ],
  ['presentation', 'desktop', ['styles', 'resetslidra', 'masterslidespanel'], ['reset', 'textalign']],
  ['drawing', 'desktop', ['insertconnectors', 'modifypage'], ['insertannotation', 'slidechangewindow']],
])('a %s on a %s shows %s, but not %s', (docType, device, expected, others) => {
  openTestBars(docType, device);
  expect(shown()).toEqual(expect.arrayContaining(expected));
  // Comparing the filtered list with an empty one makes a failure name the ids that should not be
  // there.
  expect(shown().filter((id) => others.includes(id))).toEqual([]);
});

test('the host decides about saving, printing and its own pictures', () => {
  const { map } = openTestBars();
  // The event below carries nothing, so the properties must be on `map.wopi` before it fires.
  Object.assign(map.wopi, { HideSaveOption: true, HidePrintOption: true, EnableInsertRemoteImage: true });
  map.fire('wopiprops', {});
  expect(shown()).not.toContain('save');
  expect(shown()).not.toContain('print');
  expect(shown().filter((id) => id.includes('graphic'))).toEqual(['menugraphic']);
  // `shown` skips breaks, hence the direct look: with both save and print gone, the break after
  // them would stand alone.
  expect(bars.get('editbar')?.get('savebreak')?.hidden).toBe(true);
});

test('what the host forbids this user is not offered', () => {
  const { map, toolbar } = openTestBars();
  map.setRestrictions({ IsRestrictedUser: true, RestrictedCommandList: ['.vyn:Italic'] });
  // The restriction comes after the bar was built, so the bar is initialised again to apply it. It
  // shows as a class on the element, which `shown` would not notice.
  toolbar.onDocLayerInit();
  const hidden = [...document.querySelectorAll('.restricted-item')].map(({ id }) => id);
  expect(hidden).toEqual(['tb_editbar_item_italic']);
});

// ---- Boxes ----------------------------------------------------------------------------------------------------

const box = (id: string): HTMLSelectElement => document.querySelector<HTMLSelectElement>(`select.${id}`)!;
/**
 * `box` is the select element, which knows just listed values; `field` is the input that the user
 * types in, which can also show a value that is on no list.
 */
const field = (id: string): HTMLInputElement => document.querySelector<HTMLInputElement>(`.${id} input`)!;

function receiveValues({ receive }: TestBars, commandName: string, commandValues: object): void {
  receive(`commandvalues: ${JSON.stringify({ commandName, commandValues })}`);
}

/**
 * Nine paragraph styles, two more than the seven that come first, so that the list has a second
 * group. "outline3" and "My own" stand there for a numbered name and a user's own.
 */
const styleValues = {
  Commands: [{ id: '.vyn:StyleApply?Style:string=Standard', text: 'Clear formatting' }],
  ParagraphStyles: [
    'Standard',
    'Text body',
    'Title',
    'Heading 1',
    'Heading 2',
    'Heading 3',
    'List',
    'outline3',
    'My own',
  ],
  CellStyles: ['Default'],
};

test('the style box lists the most common styles first, by their names', () => {
  const opened = openTestBars();
  // The style is told before the list exists and in capitals; it must still be selected as "Title"
  // once the list comes.
  opened.tell('.vyn:StyleApply', 'TITLE');
  // The list comes twice to show that it replaces the old one instead of adding to it.
  for (let time = 0; time < 2; time += 1) receiveValues(opened, '.vyn:StyleApply', styleValues);
  expect(box('styles-select').value).toBe('Title');
  // The empty texts are the separators, which is why all children are read. The entry "Standard"
  // appears under its shown name, "Default Style".
  expect([...box('styles-select').children].map((entry) => entry.textContent)).toEqual([
    ...[
      'Clear formatting',
      '',
      'Default Style',
      'Text Body',
      'Title',
      'Heading 1',
      'Heading 2',
      'Heading 3',
      'List',
    ],
    ...['', 'Outline 3', 'My own'],
  ]);
  opened.tell('.vyn:StyleApply', 'TEXT BODY');
  expect(box('styles-select').value).toBe('Text body');
  // A style that is not listed can't be selected, but its name still appears in the field.
  opened.tell('.vyn:StyleApply', 'Unheard of');
  expect(field('styles-select').value).toBe('Unheard of');
  // Several are selected.
  opened.tell('.vyn:StyleApply', '');
  expect(field('styles-select').value).toBe('');
});

test.each<[DocumentType, string, string, string]>([
  [
    'text',
    'styles-select',
    'My own',
    'vyn .vyn:StyleApply {"Style":"My own","FamilyName":"ParagraphStyles"}',
  ],
  ['text', 'styles-select', 'Clear formatting', 'vyn .vyn:StyleApply?Style:string=Standard'],
  ['drawing', 'styles-select', 'Clear formatting', 'vyn .vyn:StyleApply?Style:string=Standard'],
  [
    'text',
    'fonts-select',
    'Say "A"',
    String.raw`vyn .vyn:CharFontName {"CharFontName.FamilyName":"Say \"A\""}`,
  ],
  ['text', 'fontsizes-select', '10,5', 'vyn .vyn:FontHeight {"FontHeight.Height":"10.5"}'],
])('in a %s, the %s with "%s" sends %s', async (docType, id, text, expected) => {
  const opened = openTestBars(docType);
  for (let time = 0; time < 2; time += 1) {
    receiveValues(opened, '.vyn:StyleApply', styleValues);
    receiveValues(opened, '.vyn:CharFontName', { Carlito: ['12'], 'Say "A"': ['12'] });
  }
  // Drops what was sent while the page was set up, so the comparison below sees the user's choice
  // alone.
  opened.takeCommands();
  await userEvent.click(field(id));
  await userEvent.keyboard(`${text}{Enter}`);
  // Shortens typed values to make the expected texts readable: `{"type":"string","value":"My
  // own"}` becomes `"My own"`.
  const sent = opened
    .takeCommands()
    .map((command) => command.replaceAll(/\{"type":"[\w ]+","value":("[^}]*")\}/g, '$1'));
  expect(sent).toEqual([expected]);
});

test('the boxes show what the core tells, and are for those who edit', () => {
  const { tell, permit } = openTestBars();
  // A size of 0 leaves the field empty, and the next size fills it again.
  const sizes = ['11.5', '0', '12'].map((size) => {
    tell('.vyn:FontHeight', size);
    return field('fontsizes-select').value;
  });
  expect(sizes).toEqual(['11.5', '', '12']);
  // `filter(Boolean)` drops options that are no number or zero. The sort below needs its own
  // comparison, as the default one orders numbers as text and puts 10 before 9.
  const listed = [...box('fontsizes-select').options].map(({ value }) => Number(value)).filter(Boolean);
  expect(listed).toEqual([...listed].sort((one, other) => one - other));

  tell('.vyn:CharFontName', 'disabled');
  expect([field('fonts-select').value, box('fonts-select').disabled]).toEqual(['', true]);
  permit('readonly');
  expect(box('fontsizes-select').disabled).toBe(true);
  permit('edit');
  // Two reasons can disable a box. Getting the permission back enables the sizes, but the fonts
  // stay disabled because the core said so.
  expect([box('fontsizes-select').disabled, box('fonts-select').disabled]).toEqual([false, true]);
});

test('slides get another layout also where nothing has a style', () => {
  const { tell, permit } = openTestBars('presentation');
  // In presentations this box holds layouts, so the core's word that no style applies must not
  // disable it.
  tell('.vyn:StyleApply', 'disabled');
  permit('edit');
  expect(box('styles-select').disabled).toBe(false);
});

test('a bar that comes later shows how things are, and leaves nothing behind when it goes', () => {
  const { map, toolbar, tell } = openTestBars();
  tell('.vyn:Bold', 'true');
  tell('.vyn:StyleApply', 'Title');
  toolbar.onRemove();
  expect(document.querySelector('.styles-select')).toBeNull();
  // Told while no bar is there: this must not fail on the boxes that were removed.
  tell('.vyn:Italic', 'true');
  toolbar.onAdd(map);
  toolbar.onDocLayerInit();
  toolbar.updateControlsState();
  // Both states were told before the old bar went, so the new one must have fetched them from the
  // map.
  expect([bars.get('editbar')?.get('bold')?.checked, field('styles-select').value]).toEqual([true, 'Title']);
});
