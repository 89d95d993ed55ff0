/*
 * Checks PanelPage in a real browser against a test map: whether updates keep widgets hidden, how
 * an empty list gets its row, where a level's title comes from, and what Enter sends. The first
 * three tests share show, which puts a page with a single control into the document and builds it.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { WidgetNode } from '../nodes';
import { openTestMap } from '../test-map';
import { PanelPage, type PageOwner } from './panel-page';

function show(control: WidgetNode): PanelPage {
  // Entering a level calls onLevels, so the stub needs it besides the map.
  const owner = { map: openTestMap().map, onLevels: vi.fn() } as unknown as PageOwner;
  const page = new PanelPage(owner, { id: '5', type: 'dialog', children: [control] });
  document.body.append(page.element);
  page.build();
  return page;
}

// The fields are merged into the update. With none, the page itself marks the control as not
// visible, since its old element was hidden.
test.each<[name: string, fields: WidgetNode, isShown: boolean]>([
  ['stays hidden', {}, false],
  ['appears when that is to be seen', { visible: true }, true],
  ['appears when that is no longer hidden', { hidden: false }, true],
])('what the core has hidden %s when it comes anew', (_name, fields, isShown) => {
  const control = { id: 'name', type: 'edit', text: 'old' };
  const page = show(control);
  page.act({ control_id: 'name', action_type: 'hide' });
  page.update({ ...control, text: 'new', ...fields });
  const field = page.element.querySelector('input')!;
  expect([field.value, !field.hidden && !field.classList.contains('hidden')]).toEqual(['new', isShown]);
});

test('an empty list takes no room, and has its row once the core fills it', () => {
  const list = { id: 'list', type: 'listbox', entries: [] };
  const page = show(list);
  // Heights are only real because show has attached the page to the document.
  expect(page.element.offsetHeight).toBe(0);
  page.update({ ...list, entries: ['Small'], selectedEntries: ['0'] });
  expect(page.element.querySelector('.ui-header')!.textContent).toBe('Small>');
});

// A list without a text of its own takes its title from the label just above it; its own text wins
// over that label.
test.each<[fields: WidgetNode & { selectedEntries?: string[] }, title: string]>([
  [{ selectedEntries: ['0'] }, 'Choose a size'],
  [{ text: 'Size', selectedEntries: ['0'] }, 'Size'],
])('the level of the list %j below a text is called "%s"', (fields, title) => {
  const list = { id: 'list', type: 'listbox', entries: ['Small', 'Large'], ...fields };
  const page = show({ type: 'container', children: [{ type: 'fixedtext', text: 'Choose a size' }, list] });
  page.levels.enter(page.element.querySelector('.ui-explorable-entry')!);
  expect(page.title).toBe(title);
});

test('Enter in a field presses the default button', async () => {
  const { map, sent } = openTestMap();
  const children = [
    { id: 'searchterm', type: 'combobox', text: '' },
    { id: 'search', type: 'pushbutton', text: 'Find Next', has_default: true },
  ];
  // No level is entered here, so an owner with just the map will do.
  const page = new PanelPage({ map } as PageOwner, { id: '5', type: 'dialog', children });
  document.body.append(page.element);
  page.build();
  page.element.querySelector('input')!.focus();
  await userEvent.keyboard('tree{Enter}');
  // Cuts each message down to its id and data. The typed text must go out once, as a whole, and
  // before the button's press, which carries "undefined" as data.
  expect(sent.map((text) => text.replace(/.*"id":"(\w+)".*"data": "(\w+)".*/, '$1 $2'))).toEqual([
    'searchterm tree',
    'search undefined',
  ]);
});
