/*
 * Checks how buttons, menus, pictures and menu entries look and what they report when used. Most
 * tests build nodes with showWidgets, act on the elements and compare two logs: "events" holds
 * what widgets tell the core about themselves, and "sent" holds the commands that go out. Where a
 * test fires "commandstatechanged", it plays the part of the core. Because whole logs are
 * compared, a click that should do nothing is proved by its missing entry.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import type { WidgetNode } from '../nodes';
import { lastColours } from './colour-commands';
import { hasIcon, iconAddress, menuIconName } from './icons';
import { find, showWidgets } from './test-widgets';

// Globals replaced through vi.stubGlobal would otherwise stay replaced in the tests that follow.
afterEach(() => vi.unstubAllGlobals());

/**
 * The fields come last, so a test can override the type and the label as well.
 */
const tool = (command: string, fields: WidgetNode = {}): WidgetNode => ({
  type: 'toolitem',
  text: '~Label...',
  command,
  ...fields,
});
const toolbox = (...children: WidgetNode[]): WidgetNode => ({ id: 'box', type: 'toolbox', children });

// In the last case, the signs that do not suit a file name turn into their hexadecimal codes: "?"
// is 3f, ":" is 3a, "=" is 3d and the space is 20.
test.each([
  ['.vyn:Bold', 'bold'],
  ['.vyn:AlignLeft', 'leftpara'],
  ['.vyn:InsertPageHeader?PageStyle:string=My Style', 'insertpageheader3fpagestyle3astring3dmy20style'],
])('the icon of %s is called "%s"', (command, name) => {
  showWidgets([]);
  expect(iconAddress(command)).toBe(`images/lc_${name}.svg`);
});

// Menu icons keep "?" and "=" in their names, unlike those of tool buttons. The same language
// command gets a name of its own in a spreadsheet but not in a text.
test.each([
  ['Bold', 'text', 'bold'],
  ['SpellCheckIgnoreAll?Type:string=Spelling', 'text', 'spellcheckignoreall'],
  ['LanguageStatus?Language:string=Paragraph_German', 'spreadsheet', 'paragraphlanugagesuggestion'],
  [
    'LanguageStatus?Language:string=Paragraph_German',
    'text',
    'languagestatus?language:string=paragraph_german',
  ],
])('the icon of the menu entry %s in a %s is called "%s"', (command, docType, name) => {
  expect(menuIconName(command, docType)).toBe(name);
});

test('tool buttons run commands, and show what the core says about them', async () => {
  const { events, map } = showWidgets([
    toolbox(
      tool('.vyn:Bold'),
      tool('.vyn:Bold'),
      tool('.vyn:Italic', { enabled: false }),
      tool('accept', { id: 'a' }),
    ),
  ]);
  const ids = [...document.querySelectorAll('.vyntoolbutton')].map(({ id }) => id);
  // A second button for the same command gets a number, since ids must be unique; a node's own id
  // wins over the command.
  expect(ids).toEqual(['Bold', 'Bold1', 'Italic', 'a']);
  // Lookaheads find the classes in whatever order they stand.
  expect(find('#Italic').className).toMatch(/(?=.*vynItalic)(?=.*selected)(?=.*disabled)(?=.*no-label)/);
  await userEvent.click(find('#Bold1'));
  // The button is still disabled, so this click must leave no entry; the one Italic entry below
  // comes from the click after the state has changed.
  find('#Italic').click();
  map.fire('commandstatechanged', { commandName: '.vyn:Italic', state: 'false' });
  expect(find('#Italic').className).not.toMatch(/selected|disabled/);
  find('#Italic').click();
  find('#a').click();
  expect(events).toEqual([
    'toolbutton click Bold1img .vyn:Bold',
    'toolbutton click Italicimg .vyn:Italic',
    'toolbox click box accept',
  ]);
});

test('a button that the core hides leaves no gap, and comes back each time', () => {
  const { builder } = showWidgets([
    { type: 'container', children: [{ type: 'pushbutton', id: 'more', text: 'More' }] },
  ]);
  // Going through it twice shows that hiding still works after the button has come back.
  const isGone = ['hide', 'show', 'hide', 'show'].map((type) => {
    builder.executeAction(document.body, { control_id: 'more', action_type: type });
    return find('#more').parentElement!.matches('.is-blank');
  });
  expect(isGone).toEqual([true, false, true, false]);
});

test("an arrow opens the core's menu and closes it, unless it is closed already", () => {
  const { events } = showWidgets([toolbox(tool('.vyn:Spacing', { dropdown: true }))]);
  const arrow = find('.arrowbackground');
  arrow.click();
  arrow.click();
  arrow.click();
  // As the core does it when one has chosen something.
  find('#Spacing').classList.remove('menu-opened');
  // The arrow goes by the class, not by counting its clicks: after open, close and open, a mere
  // toggle would now send "closemenu".
  arrow.click();
  find('#Spacing').click();
  expect(events).toEqual(
    ['openmenu', 'closemenu', 'openmenu', 'openmenu', 'click'].map(
      (event) => `toolbox ${event} box .vyn:Spacing`,
    ),
  );
});

test('a colour button has one arrow, for our own colours', () => {
  const { events } = showWidgets([toolbox(tool('.vyn:BackColor', { dropdown: true }))]);
  expect(document.querySelectorAll('.vynarrow')).toHaveLength(1);
  find('.arrowbackground').click();
  // The core is not asked for a menu, as the palette is our own.
  expect(events).toEqual([]);
  expect(find('.colour-palette [aria-selected=true]').ariaLabel).toBe('No color');
});

// States are decimal: 3107706 is 2f6b7a in hexadecimal, and goes back to the same number when the
// colour is applied. For the font, -1 means automatic and ends as black, 0; for a shape it means
// no colour, so there is nothing to apply and the palette opens.
test.each([
  ['a shape', 'FillColor', ['disabled', '3107706'], '3107706'],
  ['a black line', 'XLineColor', ['disabled', '0'], '0'],
  ['text in the automatic colour', 'FontColor', ['-1'], '0'],
  ['a shape without a colour', 'FillColor', ['disabled', '-1'], undefined],
])(
  'with %s, the first click on %s applies the colour of that, or lets one choose',
  (_, name, told, applied) => {
    const command = `.vyn:${name}`;
    // The colours are shared by all buttons of a command and outlive a test; one left over would
    // be applied in place of the one told here.
    delete lastColours[command];
    const { map, sent } = showWidgets([toolbox(tool(command))]);
    for (const state of told) map.fire('commandstatechanged', { commandName: command, state });
    find(`#${name}`).click();
    expect(sent).toHaveLength(applied ? 1 : 0);
    expect(map.stateChangeHandler.getItemValue(command)).toBe(applied ?? '-1');
    expect(document.querySelectorAll('.colour-palette')).toHaveLength(applied ? 0 : 1);
  },
);

test('the page around the editor is told of clicks on its buttons', () => {
  const { map, events } = showWidgets([{ id: 'mine', type: 'toolitem', text: 'Mine', postmessage: true }]);
  const told = vi.fn();
  map.on('postMessage', told);
  find('#mine').click();
  expect(told).toHaveBeenCalledWith({ msgId: 'Clicked_Button', args: { Id: 'mine' } });
  // The click goes to the surrounding page instead of the core, not to both.
  expect(events).toEqual([]);
});

test('a menu button opens one of our menus, or asks the core for its own', () => {
  const { events, sent } = showWidgets([
    { id: 'ranges:MenuPrintRanges', type: 'menubutton', text: 'Print Ranges' },
    { id: 'more', type: 'menubutton', text: 'More' },
    { id: 'nothing:Unknown', type: 'menubutton' },
  ]);
  // The part of the id behind the colon names the built-in menu, whose first entry is the command
  // expected below.
  find('.vyntoolbutton button').click();
  find('[role=menuitem]').click();
  find('#more').click();
  // Three nodes were given, but the last names a menu that does not exist.
  expect(document.querySelectorAll('.has-dropdown, .menubutton')).toHaveLength(2);
  expect(sent).toEqual(['vyn .vyn:DefinePrintArea']);
  expect(events).toEqual(['menubutton toggle more undefined']);
});

test('a click in a painted picture is told as a part of its size, and so is one with the keyboard', async () => {
  const image = `data:image/svg+xml,<svg xmlns="http:\\/\\/www.w3.org\\/2000\\/svg" width="100" height="50"\\/>`;
  const { events } = showWidgets([{ id: 'area', type: 'drawingarea', text: 'Preview', image }]);
  const picture = find<HTMLImageElement>('#area img');
  // The picture needs its real size of 100 by 50 before a click in it can be measured.
  await picture.decode();
  await userEvent.click(picture, { position: { x: 25, y: 25 } });
  const { left, top } = picture.getBoundingClientRect();
  // Touches are given in window coordinates, so the picture's own corner is added: 50 of 100
  // across and 0 down make "0.5;0".
  const touch = new Touch({ identifier: 0, target: picture, clientX: left + 50, clientY: top });
  picture.dispatchEvent(new TouchEvent('touchend', { changedTouches: [touch], cancelable: true }));
  find('#area').focus();
  // The keys start from the middle, not from the last click, and move by 0.05: left gives 0.45 and
  // down gives 0.55.
  await userEvent.keyboard('{ArrowLeft}{ArrowDown}{Enter}');
  expect(events).toEqual(
    ['0.25;0.5', '0.5;0', '0.45;0.55'].map((place) => `drawingarea click area ${place}`),
  );
});

test('menu entries of phones close the panel and do what they are for', () => {
  const { sent, map } = showWidgets(
    [
      { type: 'menuitem', text: '' },
      { type: 'menuitem', text: 'Bold', command: '.vyn:Bold' },
      { type: 'menuitem', text: 'Footer', command: '.vyn:InsertPageFooter?On:bool=true', checked: true },
      { type: 'menuitem', text: 'Own', executionType: 'callback', callback: () => sent.push('callback') },
    ],
    { isContextMenu: true },
  );
  // Writing to the same list as the commands shows the order, too: the panel closes before an
  // entry does its work.
  map.on('closemobilewizard', () => sent.push('close'));
  for (const entry of document.querySelectorAll<HTMLElement>('.ui-header')) entry.click();
  // Four nodes give only three closings, as the one without a text has nothing to click. The
  // checked entry closes the panel but sends no command here.
  expect(sent).toEqual(['close', 'vyn .vyn:Bold', 'close', 'close', 'callback']);
});

test('a table is inserted in the size that one enters', async () => {
  const { sent } = showWidgets([{ id: 'inserttable', type: 'menuitem', text: 'Table' }], {});
  // The first field is for the rows. The columns are left alone and keep the 2 that appears in the
  // command.
  const [rows] = document.querySelectorAll<HTMLInputElement>('.spinfield');
  rows!.value = '5';
  find('.ui-pushbutton').click();
  expect(sent).toEqual(['vyn .vyn:InsertTable?Columns=2&Rows=5']);
});

// Names must match as a whole, so one more "s" makes a difference, and arguments count: Bold has
// an icon, but Bold with "On" has none. Some language entries depend on the document kind as well.
test.each([
  ['.vyn:Bold', 'text', true],
  ['.vyn:InsertPageHeader', 'text', false],
  ['.vyn:InsertPageHeaders', 'text', true],
  ['InsertPage', 'text', false],
  ['', 'text', false],
  ['.vyn:Bold?On:bool=true', 'text', false],
  ['.vyn:SpellCheckIgnore?Type:string=Grammar', 'text', true],
  ['.vyn:LanguageStatus?Language:string=Default_LANGUAGE_NONE', 'spreadsheet', true],
  ['.vyn:LanguageStatus?Language:string=Default_LANGUAGE_NONE', 'text', false],
  ['.vyn:LanguageStatus?Language:string=Current_LANGUAGE_NONE', 'text', true],
])('whether "%s" has an icon in a %s document: %s', (command, docType, expected) => {
  expect(hasIcon(command, docType)).toBe(expected);
});
