/*
 * Checks the widgets that hold others: grids, button boxes, expanders, panels, tabs and the
 * entries of functions. Each test describes nodes, has showWidgets build them, and then reads the
 * page and the events that went to the core. Tests with tabs or levels also pass a host, whose
 * mocks record what it was asked to do.
 */
import { userEvent } from 'vitest/browser';
import { expect, test, vi } from 'vitest';
import type { WidgetNode } from '../nodes';
import { find, showWidgets } from './test-widgets';

const text = (text: string, fields: WidgetNode = {}): WidgetNode => ({ type: 'fixedtext', text, ...fields });

test('a grid puts widgets where they belong, and those without a place below', () => {
  const children = [
    text('wide', { left: 0, top: 0, width: 2 }),
    text('right', { left: 1, top: 1 }),
    text('somewhere'),
  ];
  showWidgets([{ id: 'grid', type: 'grid', children }]);
  const rows = [...document.querySelectorAll('tr')].map(({ cells }) =>
    [...cells].filter(({ hidden }) => !hidden).map((cell) => `${cell.textContent}:${cell.colSpan}`),
  );
  // The empty cell before "right" stays visible, as it keeps that child in the second column.
  expect(rows).toEqual([['wide:2'], [':1', 'right:1'], ['somewhere:1']]);
});

test('a place that no grid has makes no cells', () => {
  // If the table grew to the place of the second child, the loops would have to make an enormous
  // number of cells. Instead it gets a row of its own, and there are exactly two cells.
  const children = [text('here', { left: 0, top: 0 }), text('far', { left: 999_999_999, top: 999_999_999 })];
  showWidgets([{ id: 'grid', type: 'grid', children }]);
  expect([...document.querySelectorAll('td')].map((cell) => cell.textContent)).toEqual(['here', 'far']);
});

test('help stands apart from the other buttons, and hidden ones are not shown', () => {
  // The children have no type, so this also shows that the box makes them push buttons.
  const children = ['help', 'ok', 'cancel'].map((id) => ({ id, visible: id !== 'cancel' }));
  showWidgets([{ id: 'box', type: 'buttonbox', layoutstyle: 'end', children }]);
  const idsIn = (part: string): string[] =>
    [...document.querySelectorAll(`.ui-button-box.end > .ui-button-box-${part} button`)].map(({ id }) => id);
  expect([idsIn('left'), idsIn('right')]).toEqual([['help'], ['ok', 'cancel']]);
  // Hidden means a class here. The button is still in the document, which is why its id is in the
  // list above.
  expect(find('#cancel').classList).toContain('hidden');
});

test('an expander starts as the core says, and tells when it opens or closes', async () => {
  const children = [text('~Details'), text('content')];
  const { events } = showWidgets([{ id: 'a', type: 'expander', expanded: false, children }]);
  const label = find('.ui-expander-label');
  const states = [label.ariaExpanded];
  label.focus();
  await userEvent.keyboard('{Enter}');
  states.push(label.ariaExpanded);
  expect([label.textContent, ...states]).toEqual(['Details', 'false', 'true']);
  // The first event comes from building: an expander that starts folded is folded by a click of
  // its own. The second comes from Enter.
  expect(events).toEqual(['expander toggle a null', 'expander toggle a null']);
});

test('a panel opens and closes by itself, and leads to the dialog behind it', () => {
  // The child says that it is invisible, yet the panel shows its first child, as checked further
  // down.
  const children = [text('content', { visible: false })];
  const panel = { id: 'p', type: 'panel', text: 'Character', command: '.vyn:FontDialog', children };
  const { events, builder } = showWidgets([panel]);
  find('#pPanelExpander .ui-expander-label').click();
  expect(find('.ui-expander-content').classList).not.toContain('expanded');
  // The same builder builds the panel a second time, as when the core sends it anew. It remembers
  // the fold, so neither copy is expanded.
  builder.buildTree(document.body, [panel]);
  const contents = [...document.querySelectorAll('.ui-expander-content.expanded')];
  expect(contents).toEqual([]);
  expect(find('.ui-text').classList).not.toContain('hidden');
  find('.ui-expander-icon-right button').click();
  // This is the only event, so folding the panel was not reported to the core.
  expect(events).toEqual(['toolbutton click FontDialogimg .vyn:FontDialog']);
});

const tabs = [
  { text: 'One', id: '1', name: 'one' },
  { text: 'Two', id: '2', name: 'two' },
  { text: 'Table', id: '3', name: 'table', context: 'Table' },
  { text: 'Drawing', id: '-10', name: 'drawing', context: 'default|DrawText' },
];
const host = () => ({
  // The strip of tabs goes outside the built widgets, so the host has to put it into the page
  // before tabs can be found.
  setTabs: (strip: HTMLElement) => document.body.prepend(strip),
  selectedTab: vi.fn(),
  goLevelDown: vi.fn(),
});
const shownPages = (): string[] =>
  [...document.querySelectorAll('.ui-content:not(.hidden)')].map(({ textContent }) => textContent);

test('tabs show their pages and tell the core, which knows them by number', async () => {
  const pages = ['first', 'second', 'third', 'fourth'].map((name) => ({
    type: 'tabpage',
    children: [text(name)],
  }));
  const { events } = showWidgets(
    [{ id: 'tabs', type: 'tabcontrol', tabs, selected: '2', children: pages }],
    host(),
  );
  const shown = [shownPages()];
  const labels = [...document.querySelectorAll('.ui-tab:not(.hidden)')].map(({ textContent }) => textContent);
  expect(labels).toEqual(['One', 'Two', 'Drawing']);
  // The arrow moves from the second tab to the first, and Enter selects it.
  find('#two-tab-label').focus();
  await userEvent.keyboard('{ArrowLeft}{Enter}');
  shown.push(shownPages());
  find('#drawing-tab-label').click();
  expect([...shown, shownPages()]).toEqual([['second'], ['first'], ['fourth']]);
  // The tab with the id 1 is reported as 0. Choosing the drawing tab, whose id is -10, shows its
  // page but adds no event.
  expect(events).toEqual(['tabcontrol selecttab tabs 0']);
});

test('the only page that the core sent belongs to the selected tab', () => {
  const children = [{ type: 'tabpage', children: [text('second')] }];
  // The selected tab is a number here and a string in the test above. Both forms have to work.
  showWidgets([{ type: 'tabcontrol', tabs, selected: 2, children }], host());
  expect(find('#two').textContent).toBe('second');
});

test('panels become tabs, of which the first one opens', () => {
  const owner = host();
  const panels = ['Text', 'Hidden', 'Area'].map((name) => ({
    type: 'panel',
    text: name,
    hidden: name === 'Hidden',
    children: [text(`${name} tools`)],
  }));
  showWidgets([{ type: 'paneltabs', children: panels }], owner);
  expect([...document.querySelectorAll('.ui-tab')].map(({ id }) => id)).toEqual(['Text', 'Area']);
  expect(shownPages()).toEqual(['Text tools']);
  expect(owner.selectedTab).toHaveBeenCalledWith('Text');
});

test('the name of a function inserts it, and the sign beside that tells about it', () => {
  const owner = host();
  const onshow = vi.fn();
  const children = [text('Adds numbers', { onshow })];
  const { sent, map } = showWidgets(
    [{ id: 'f', type: 'tabulofuncpanel', text: 'SUM', functionName: 'SUM', children }],
    owner,
  );
  const closed = vi.fn();
  map.on('closemobilewizard', closed);
  find('#f .ui-header-right').click();
  expect(owner.goLevelDown).toHaveBeenCalledWith(find('.ui-explorable-entry'));
  expect(onshow).toHaveBeenCalledOnce();
  // Checked before the name is clicked, since that click does close the wizard. Reading the
  // description must leave it open.
  expect(closed).not.toHaveBeenCalled();
  find('#f .ui-header-left').click();
  expect(sent).toEqual(['completefunction name=SUM']);
  expect(closed).toHaveBeenCalledOnce();
});
