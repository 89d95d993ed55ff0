/*
 * Builds small trees of widget nodes with the phone builder and checks what the user then sees and
 * what the core is told. `show` puts a tree into a page of the document and hands back that page,
 * the messages sent to the core, and the widgets' callbacks as plain strings. `outline` turns a
 * page into a short list of what is visible, so that a whole layout can be compared at once.
 * States of the core have to be passed to `show` together with the nodes, as they are stored
 * before building starts. Some tests call the helpers for colours, line widths and the sidebar
 * directly.
 */
import { expect, test, vi } from 'vitest';
import type { BuilderHost } from '../builder';
import { currentColour, sendColour } from '../widgets/colour-commands';
import type { WidgetNode } from '../nodes';
import { openTestMap } from '../test-map';
import { applyAction } from '../widget-action';
import { nextWidth } from './line-tools';
import { PhoneBuilder } from './phone-builder';
import { adaptSidebar } from './sidebar-layout';

/** Builds the nodes for a phone into an empty page. */
function show(nodes: WidgetNode[], states: Record<string, unknown> = {}) {
  const { map, sent, states: known } = openTestMap();
  Object.assign(known, states);
  const events: string[] = [];
  const host: BuilderHost = {
    goLevelDown: vi.fn(),
    goLevelUp: vi.fn(),
    selectedTab: vi.fn(),
    // The tabs go in front of the page and not into it, so `outline` never lists them. Tests that
    // want them have to search the whole document.
    setTabs: (strip) => document.body.prepend(strip),
  };
  const builder = new PhoneBuilder({
    map,
    host,
    // One string holds the kind of widget, the event, the id and the data, for example
    // "responsebutton click ok 1". Comparing the whole array thus also checks the order and that
    // nothing else was told.
    callback: (objectType, eventType, object, data) =>
      events.push(`${objectType} ${eventType} ${object?.id} ${data}`),
  });
  // The page has to be in the document: `checkVisibility` is false for detached elements, and
  // `find` searches from the document.
  const page = document.body.appendChild(document.createElement('div'));
  builder.buildTree(page, nodes);
  return { page, sent, events, host };
}

/**
 * The "!" only quiets the type checker. When nothing matches, this still returns null, and the
 * test fails where it uses the result.
 */
const find = <Type extends HTMLElement = HTMLElement>(selector: string): Type =>
  document.querySelector<Type>(selector)!;
const text = (text: string): WidgetNode => ({ type: 'fixedtext', text });
const field = (id: string): WidgetNode => ({ type: 'edit', id, text: id });
/** What stands there from top to bottom: texts, fields by their ids, and rows that open the next level by "title >". */
const outline = (page: HTMLElement): string[] =>
  [...page.querySelectorAll<HTMLElement>('p, input, .ui-header')]
    .filter((element) => element.checkVisibility() && !element.parentElement?.closest('.hidden'))
    .map((element) => element.id || element.textContent);

/**
 * The content is marked as not visible, yet a single panel and an open tab are expected to show
 * it. `fields` is spread last, so it can override what stands above it, such as with `hidden`.
 */
const panel = (name: string, fields: WidgetNode = {}): WidgetNode => ({
  type: 'panel',
  id: `${name}Panel`,
  text: name,
  children: [{ type: 'container', id: `${name}Content`, visible: false, children: [text(`${name} tools`)] }],
  ...fields,
});

// The number of visible panels picks the widget for a deck: with A hidden, `countVisiblePanels`
// gives 1, and B's content stands there without a row. Three panels give 3, which has no special
// widget, so each becomes a row. For groups the limit lies between one field, which stays in
// place, and two, which go behind a row if there is a label to name it.
test.each<[string, WidgetNode, string[]]>([
  [
    'each label of a grid before its field',
    { type: 'grid', children: [text('A'), text('B'), text('C'), field('a'), field('b'), field('c')] },
    ['A', 'a', 'B', 'b', 'C', 'c'],
  ],
  [
    'a small group in its place',
    { type: 'frame', children: [text('Group'), { type: 'container', children: [field('a')] }] },
    ['Group', 'a'],
  ],
  [
    'a large group behind a row',
    { type: 'frame', children: [text('~Group...'), field('a'), field('b')] },
    ['Group>'],
  ],
  [
    'a large group without a label in its place',
    { type: 'frame', children: [field('a'), field('b'), field('c')] },
    ['a', 'b', 'c'],
  ],
  [
    'three panels as rows',
    { type: 'deck', children: ['A', 'B', 'C'].map((name) => panel(name)) },
    ['A>', 'B>', 'C>'],
  ],
  [
    'the one panel in sight without a row',
    { type: 'deck', children: [panel('A', { hidden: true }), panel('B')] },
    ['B tools'],
  ],
  ['nothing of a hidden deck', { type: 'deck', visible: false, children: [panel('A')] }, []],
  [
    'what a box scrolls on desktops',
    { type: 'scrollwindow', children: [field('a'), field('b')] },
    ['a', 'b'],
  ],
])('shows %s', (_name, node, expected) => {
  expect(outline(show([node]).page)).toEqual(expected);
});

// The id, by which the core shows the widget again, ends up in different places. Containers, decks
// and scrolled boxes get a box from `createBox` that carries it, while grids and frames are no
// holders and keep it on their own node.
test.each<[string, WidgetNode]>([
  ['grid', { type: 'grid', children: [text('A'), field('a')] }],
  [
    'container with rows and columns',
    { type: 'container', cols: 2, rows: 1, children: [text('A'), field('a')] },
  ],
  ['grid of texts', { type: 'grid', children: [text('A'), text('B'), text('C')] }],
  [
    'container with rows and columns of texts',
    { type: 'container', cols: 3, rows: 1, children: [text('A'), text('B'), text('C')] },
  ],
  ['deck', { type: 'deck', children: ['A', 'B', 'C'].map((name) => panel(name)) }],
  ['small group', { type: 'frame', children: [text('A'), field('a')] }],
  ['large group', { type: 'frame', children: [text('A'), field('a'), field('b')] }],
  ['scrolled box', { type: 'scrollwindow', children: [text('A'), field('a')] }],
])('a %s that is hidden appears once the core shows it', (_name, node) => {
  // The string matters for the deck: `isUnwanted` skips it only for the boolean false, and then
  // nothing would be there to show later. With "false" it is built and merely hidden.
  const { page } = show([{ ...node, id: 'group', visible: 'false' }]);
  expect(outline(page)).toEqual([]);
  applyAction(page, { control_id: 'group', action_type: 'show' });
  expect(outline(page)).not.toEqual([]);
});

test('two panels are tabs, of which the first one is open', () => {
  // `hidden: false` counts as visible just like a missing `hidden`, so this makes two panels and
  // therefore tabs.
  const { page } = show([{ type: 'deck', children: [panel('A'), panel('B', { hidden: false })] }]);
  expect([...document.querySelectorAll('.ui-tab')].map(({ id }) => id)).toEqual(['A', 'B']);
  expect(outline(page)).toEqual(['A tools']);
});

test('of the buttons that answer a dialog, those that only close it are hidden', () => {
  const answers: [string, number][] = [
    ['ok', 1],
    ['cancel', 0],
    ['close', 7],
    ['help', -11],
  ];
  // `buildNodes` sets up the responses after it has built the children, so the buttons are already
  // there. 0, 7 and -11 are ways back and get hidden, which leaves only "ok" with its 1.
  const { events } = show([
    {
      type: 'dialog',
      responses: answers.map(([id, response]) => ({ id, response })),
      children: answers.map(([id]) => ({ id, type: 'pushbutton', text: id })),
    },
  ]);
  expect([...document.querySelectorAll('button:not(.hidden)')].map(({ id }) => id)).toEqual(['ok']);
  find('#ok').click();
  expect(events).toEqual(['responsebutton click ok 1']);
});

const list = { type: 'listbox', id: 'list', entries: ['Small', 'Normal', 'Large'] };

// The title is the label, if there is one, followed by the value. A position may come as a string
// or a number. "~Size" is no entry and serves as the label, whereas 9.5 under the font height
// command is shown as the value though no entry can be ticked for it. Of two equal entries only
// the one at the selected position is ticked.
test.each<[WidgetNode, string, string | undefined]>([
  [{ ...list, selectedEntries: ['1'] }, 'Normal>', 'Normal'],
  [{ ...list, text: '~Size', selectedEntries: [2] }, 'SizeLarge>', 'Large'],
  [{ ...list, text: 'Large' }, 'Large>', 'Large'],
  [{ ...list, command: '.vyn:FontHeight', text: 'Small' }, 'Font SizeSmall>', 'Small'],
  [{ ...list, command: '.vyn:FontHeight', text: '9.5' }, 'Font Size9.5>', undefined],
  [{ ...list, entries: ['Large', 'Normal', 'Large'], selectedEntries: [0] }, 'Large>', 'Large'],
])('the list %j is the row "%s"', (node, title, selected) => {
  const { events, host } = show([node]);
  expect(find('.ui-header').textContent).toBe(title);
  const ticked = [...document.querySelectorAll('.ui-combobox-text.selected')];
  expect(ticked.map(({ textContent }) => textContent)).toEqual(selected ? [selected] : []);
  // The third entry is "Large" in each case, and sometimes it is selected already. Choosing it is
  // told all the same, with its position counted from 0, and leads back a level.
  [...document.querySelectorAll<HTMLElement>('.ui-combobox-text')][2]!.click();
  expect(host.goLevelUp).toHaveBeenCalledOnce();
  expect(events).toEqual(['combobox selected list 2;Large']);
});

test('direct formatting is cleared by a row of its own', () => {
  const command = '.vyn:ResetAttributes';
  const { events } = show([{ type: 'toolitem', command }]);
  find('#clearFormatting').click();
  expect(events).toEqual([`toolbutton click clearFormatting ${command}`]);
  // The command is disabled before the row is built, so this checks how the row starts out, not
  // how it reacts to a later change.
  show([{ type: 'toolitem', command }], { [command]: 'disabled' });
  expect(find<HTMLButtonElement>('#clearFormatting').disabled).toBe(true);
});

test('the buttons of a number tell what the user wants, and count on before the core has answered', () => {
  const number = { type: 'spinfield', id: 'size', text: '11.9 pt', unit: 'pt', min: 1, max: 12, step: 0.1 };
  const { events } = show([number, { ...number, id: 'off', enabled: false }]);
  for (const name of ['minus', 'plus', 'plus', 'plus'])
    for (const button of document.querySelectorAll<HTMLElement>(`.${name}`)) button.click();
  // Each event carries the value from before the press: minus tells 11.9 and leaves 11.8, then
  // plus tells 11.8, 11.9 and 12. The last press would lead beyond `max`, so the field stays at
  // 12. The disabled field, whose buttons are pressed as well, tells nothing.
  expect(events).toEqual([
    'spinfield minus size 11.9',
    'spinfield plus size 11.8',
    'spinfield plus size 11.9',
    'spinfield plus size 12',
  ]);
  expect(find<HTMLInputElement>('#size input').value).toBe('12');
});

test('fields for numbers take no letters', () => {
  show([
    { type: 'spinfield', id: 'size', min: 0 },
    { type: 'spinfield', id: 'indent', min: -5 },
  ]);
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which works only on
  // a cancelable event. Nothing is really typed here; the answer alone counts.
  const takes = (id: string, data: string): boolean =>
    find(`#${id} input`).dispatchEvent(new InputEvent('beforeinput', { data, cancelable: true }));
  expect(['7', ',', '.', 'e', '-'].map((data) => takes('size', data))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
  // Only a field whose `min` lies below zero takes a minus sign.
  expect(takes('indent', '-')).toBe(true);
});

test('a text is told once it is complete', () => {
  const { events } = show([field('name')]);
  const input = find<HTMLInputElement>('#name');
  // Setting the value from a script fires no events, so the test has to send both the key and the
  // change itself.
  input.value = 'new';
  input.dispatchEvent(new KeyboardEvent('keyup', { key: 'w' }));
  expect(events).toEqual([]);
  input.dispatchEvent(new Event('change'));
  expect(events).toEqual(['edit change name new']);
});

test('a line between widgets leaves those around it as they are', () => {
  show([{ type: 'fixedtext', text: 'Above' }, { type: 'separator' }, { type: 'fixedtext', text: 'Below' }]);
  // Having no children proves that neither text was built into the line.
  expect(find('.ui-separator').childElementCount).toBe(0);
});

test('a tap on its text changes a check box', () => {
  const { events } = show([{ type: 'checkbox', id: 'wrap', text: 'Wrap', checked: true }]);
  expect(find<HTMLInputElement>('#wrap input').checked).toBe(true);
  find('label').click();
  expect(events).toEqual(['checkbox change wrap false']);
});

// The widths form a fixed ladder, not equal steps: 1 goes down to 0.8 but up to 1.5. Its ends
// hold, so 0.5 and 6 stay, and minus does not lift a width of 0 to the lowest step.
test.each([
  [0.5, 'minus', 0.5],
  [1, 'minus', 0.8],
  [1, 'plus', 1.5],
  [4.5, 'plus', 6],
  [6, 'plus', 6],
  [0, 'minus', 0],
])('from a line of %d points, "%s" leads to %d', (width, button, expected) => {
  expect(nextWidth(width, button)).toBe(expected);
});

test('a new width of lines goes to the core in hundredths', () => {
  // A state of "100" is read as a width of 1, from which plus leads to 1.5, as in the table above.
  const { sent } = show([{ type: 'toolitem', command: 'SelectWidth' }], { '.vyn:LineWidth': '100' });
  find('.plus').click();
  expect(find<HTMLInputElement>('#linewidth input').value).toBe('1.5');
  expect(sent).toEqual(['vyn .vyn:LineWidth']);
});

test('the menu of line styles is asked for when its row opens', () => {
  const tools = {
    type: 'toolbox',
    id: 'lines',
    children: [{ type: 'toolitem', command: '.vyn:XLineStyle' }],
  };
  const { events } = show([tools]);
  // The place for the menu exists before the row is opened, named after the command without its
  // prefix. The event on opening carries the id of the toolbox, not of the tool.
  expect(find('#popup-XLineStyle')).not.toBeNull();
  find('.ui-header').click();
  expect(events).toEqual(['toolbox togglemenu lines .vyn:XLineStyle']);
});

test('a chosen colour goes to the core and is shown in its row', () => {
  const node = { type: 'colorlistbox', id: 'fillattr', command: '.vyn:FillPageColor' };
  const { sent } = show([node], { '.vyn:FillPageColor': 'cfe2f3' });
  // This is a function because the ticks are read again after each tap.
  const ticked = (): string[] =>
    [...document.querySelectorAll<HTMLElement>('.color-sample-big')]
      .filter((tint) => !tint.querySelector<HTMLElement>('span')!.hidden)
      .map(({ dataset }) => dataset['color']!);
  expect([find('.ui-header').textContent, ...ticked()]).toEqual(['Background Color>', 'cfe2f3']);
  find('.color-sample-small:nth-child(3)').click();
  expect(ticked()).toEqual(['ff0000']);
  find('.colors-container-no-color-row').click();
  expect(ticked()).toEqual([]);
  const command = 'vyn .vyn:FillPageColor?Color:string=';
  expect(sent).toEqual([`${command}ff0000`, `${command}transparent`]);
});

// The shadow colour has no command of its own in the node, so its id decides which one is sent.
// "transparent" reads back as a bare "#", without digits.
test.each([
  [{ id: 'Color', command: '.vyn:Color' }, 'ff0000', '.vyn:Color', '#ff0000'],
  [
    { id: 'BackColor', command: '.vyn:BackColor' },
    'transparent',
    '.vyn:BackColor?Color:string=transparent',
    '#',
  ],
  [{ id: 'LB_SHADOW_COLOR' }, '00ff00', '.vyn:FillShadowColor?Color:string=00ff00', '#00ff00'],
  [{ id: 'LB_SHADOW_COLOR' }, 'transparent', '.vyn:FillShadowColor?Color:string=transparent', '#'],
])(
  'the colour of %j is told as the core wants it, and shown from then on',
  (node, colour, command, shown) => {
    const { map, sent, states } = openTestMap();
    // No core answers here. What is set as the new value goes straight into the states, where
    // `currentColour` then finds it.
    map.stateChangeHandler.setItemValue = (name, value) => (states[name] = value);
    const builder = new PhoneBuilder({ map });
    sendColour(builder, node, colour);
    expect(sent).toEqual([`vyn ${command}`]);
    expect(currentColour(node, builder)).toBe(shown);
  },
);

test('one end of a gradient changes, and the rest of it stays', () => {
  const { map, sent, states } = openTestMap();
  const builder = new PhoneBuilder({ map });
  sendColour(builder, { id: 'fillgrad2' }, '0000ff');
  // While the present gradient is unknown, its other parts could not be kept, so nothing is sent.
  expect(sent).toEqual([]);
  // The colour lacks its leading zeros on purpose: "ff00" has to be filled up to six digits and
  // read as "#00ff00".
  states['.vyn:FillGradient'] = { style: 'LINEAR', endcolor: 'ff00' };
  expect(currentColour({ id: 'fillgrad2' }, builder)).toBe('#00ff00');
  sendColour(builder, { id: 'fillgrad2' }, '0000ff');
  const gradient = '{"style":"LINEAR","endcolor":"0000ff"}';
  expect(sent).toEqual([`vyn .vyn:FillGradient?FillGradientJSON:string=${gradient}`]);
});

// In a text, the style list moves to the front of the text panel, and its old panel goes. A
// spreadsheet gets no styles, but keeps its panel for cells.
test.each([
  ['text', ['TextPropertyPanel'], ['style', 'font']],
  ['spreadsheet', ['TextPropertyPanel', 'CellPanel'], ['font']],
])("the core's sidebar loses what is not for phones: %s", (docType, panels, tools) => {
  const content = (id: string, ...ids: string[]): WidgetNode => ({
    type: 'panel',
    id,
    children: [{ type: 'container', children: ids.map((child) => ({ id: child })) }],
  });
  const deck = {
    type: 'deck',
    children: [
      content('StylesPropertyPanel', 'style', 'stylenew'),
      content('TextPropertyPanel', 'spacingbar', 'linespacing', 'font'),
      ...(docType === 'spreadsheet' ? [content('CellPanel', 'cellbordertype')] : []),
    ],
  };
  const tree: WidgetNode = { children: [{ type: 'tabbar' }, deck] };
  // The tree is changed in place. The tab bar goes too, which is why the deck is the first child
  // afterwards.
  adaptSidebar(tree, docType);
  const shown = tree.children![0]!.children!;
  expect(shown.map(({ id }) => id)).toEqual(panels);
  expect(shown[0]!.children![0]!.children!.map(({ id }) => id)).toEqual(tools);
  if (docType === 'spreadsheet') expect(shown[1]!.children![0]!.children![0]!.type).toBe('borderstyle');
});

test('each choice of cell borders tells which lines it has, and the present one is pressed', () => {
  // The flags arrive as strings, so "false" must not be taken for true. Four outer lines and no
  // inner ones match exactly one choice.
  const { page, sent } = show([{ type: 'borderstyle', id: 'borderstyle' }], {
    '.vyn:BorderOuter': { left: 'true', right: 'true', bottom: 'true', top: 'true' },
    '.vyn:BorderInner': { horizontal: 'false', vertical: 'false' },
  });
  const pressed = [...page.querySelectorAll('[aria-pressed=true]')];
  expect(pressed.map(({ ariaLabel }) => ariaLabel)).toEqual(['Outer borders']);
  page.querySelector<HTMLElement>('[aria-label="No borders"]')!.click();
  expect(sent).toEqual([expect.stringContaining('.vyn:SetBorderStyle')]);
});
