/*
 * Checks trees, lists with columns, icon views and value sets in a real browser, by what they tell
 * the core and what they show as selected. Trees and lists mark a chosen entry themselves, while
 * an icon view waits for the core. Real keys come from `userEvent`; double clicks and drags are
 * sent as single events, so no click comes along with them.
 */
import { userEvent } from 'vitest/browser';
import { expect, test, vi } from 'vitest';
import type { WidgetNode } from '../nodes';
import { find, showWidgets } from './test-widgets';
import '../../../page/styles/widgets.css';

/**
 * `General` has a child in sight, `Language` gets its children only when opened, and `Ligatures`
 * has a check box because it has a `state`.
 */
const tree = (fields: WidgetNode = {}): WidgetNode => ({
  id: 'tree',
  type: 'treelistbox',
  entries: [
    { text: 'General', row: 0, children: [{ text: 'View', row: 1 }] },
    { text: 'Language', row: 2, ondemand: true, children: [{ text: '<dummy>' }] },
    { text: 'Ligatures', row: 3, state: 'false' },
  ],
  ...fields,
});
/**
 * Needs the exact text, and returns the first match in the page.
 */
const cell = (text: string): HTMLElement =>
  [...document.querySelectorAll<HTMLElement>('.ui-treeview-cell')].find(
    ({ textContent }) => textContent === text,
  )!;
/**
 * This element, not the cell, carries `collapsed`.
 */
const rowOf = (text: string): HTMLElement => cell(text).parentElement!;
const selected = (): string[] =>
  [...document.querySelectorAll('.selected')].map(({ textContent }) => textContent);

test('the mouse selects, activates, opens and ticks entries of a tree', () => {
  const { events } = showWidgets([tree()]);
  cell('View').click();
  cell('View').dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  const sign = rowOf('Language').querySelector<HTMLElement>('.ui-treeview-expander')!;
  // The sign opens, closes and opens again. Only opening is told, hence two `expand` events, and
  // the entry ends up open.
  for (let count = 0; count < 3; count += 1) sign.click();
  rowOf('Ligatures').querySelector('input')!.click();
  // A click on the text of an entry with a check box turns it back to false and selects nothing,
  // so `View` stays selected.
  cell('Ligatures').click();
  expect(selected()).toEqual(['View']);
  expect(rowOf('Language').classList).not.toContain('collapsed');
  expect(events).toEqual([
    'treeview select tree 1',
    'treeview activate tree 1',
    'treeview expand tree 2',
    'treeview expand tree 2',
    'treeview change tree {"row":3,"value":true}',
    'treeview change tree {"row":3,"value":false}',
  ]);
});

test('the keyboard does the same', async () => {
  const { events } = showWidgets([tree()]);
  // Down goes from `General` to `View`, where the first Enter selects and the second also
  // activates. Left goes to the parent, and once more closes it, so Down now skips `View` and
  // reaches `Language`. Right opens that, End goes to `Ligatures`, and the space ticks it.
  await userEvent.keyboard(
    '{Tab}{ArrowDown}{Enter}{Enter}{ArrowLeft}{ArrowLeft}{ArrowDown}{ArrowRight}{End} ',
  );
  expect(rowOf('General').classList).toContain('collapsed');
  expect(document.activeElement).toBe(cell('Ligatures'));
  expect(events).toEqual([
    'treeview select tree 1',
    'treeview select tree 1',
    'treeview activate tree 1',
    'treeview expand tree 2',
    'treeview change tree {"row":3,"value":true}',
  ]);
});

test('one click is enough where the core says so, and none does anything in a disabled tree', () => {
  const single = showWidgets([tree({ singleclickactivate: 'true' })]);
  cell('View').click();
  // The click has activated the entry already, so the double click must add nothing.
  cell('View').dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  expect(single.events).toEqual(['treeview select tree 1', 'treeview activate tree 1']);
  const disabled = showWidgets([tree({ enabled: false })]);
  cell('View').click();
  find('input').click();
  expect([selected(), disabled.events]).toEqual([[], []]);
});

test('a long list opens at what is selected', async () => {
  const entries = Array.from({ length: 100 }, (_, row) => ({
    row,
    text: `Entry ${row}`,
    selected: row === 70,
  }));
  showWidgets([tree({ entries })]);
  const { top, bottom } = find('#tree').getBoundingClientRect();
  // The list scrolls some time after it is built, so the test has to wait. The entry's upper edge
  // must then lie between the edges of the list.
  await expect.poll(() => rowOf('Entry 70').getBoundingClientRect().top).toBeLessThan(bottom);
  expect(rowOf('Entry 70').getBoundingClientRect().top).toBeGreaterThan(top);
});

test('entries can be dragged to another tree, and nothing else can', () => {
  const { events } = showWidgets([tree(), tree({ id: 'other' })]);
  // All events of a drag share one of these, as they do in a browser.
  const dataTransfer = new DataTransfer();
  const fire = (type: string, element: HTMLElement): void => {
    element.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }));
  };
  // Nothing of ours is being dragged yet, so this drop must leave no event.
  fire('drop', find('#other li'));
  fire('dragstart', cell('View').closest('li')!);
  // Both trees show that they take the entry, also the one it comes from.
  expect(document.querySelectorAll('.droptarget')).toHaveLength(2);
  fire('drop', find('#other li'));
  expect(document.querySelectorAll('.droptarget')).toHaveLength(0);
  // The drop carries the id of the tree it lands in but the row of the dragged entry: 1 for
  // `View`, though it falls on row 0.
  expect(events).toEqual(['treeview dragstart tree 1', 'treeview dragend other 1']);
  // An entry with a check box can't be dragged.
  expect(cell('Ligatures').closest('li')!.draggable).toBe(false);
});

test('a list with columns can be used with the mouse and the keyboard', async () => {
  const headers = [{ text: 'Type' }, { text: 'When?' }];
  const entries = ['1:00', '2:00'].map((time, row) => ({ row, columns: [{ text: 'Undo' }, { text: time }] }));
  const { events } = showWidgets([tree({ headers, entries })]);
  // The first `td` is in row 0, as the header has `th` cells.
  find('td').click();
  // Tab enters at the row selected before, Down moves on without telling anything, and Enter
  // selects row 1.
  await userEvent.keyboard('{Tab}{ArrowDown}{Enter}');
  expect(selected()).toEqual(['Undo2:00']);
  expect(events).toEqual(['treeview select tree 0', 'treeview select tree 1']);
  // Without entries, the header still stands.
  showWidgets([tree({ headers, entries: [] })]);
  expect([find('#tree').className, find('#tree').textContent]).toEqual([
    expect.stringContaining('empty'),
    'TypeWhen?',
  ]);
});

test('the core says which icon is selected, and the arrow keys go by rows', async () => {
  const entries = [0, 1, 2, 3].map((row) => ({ row, text: `Style ${row}`, selected: row === 1 }));
  const { events } = showWidgets([{ id: 'icons', type: 'iconview', entries }]);
  // Two columns fit, so the rows are 0 and 1, then 2 and 3. Down from entry 1 therefore leads to
  // 3, not to 2.
  find('#icons').style.cssText = 'display: grid; grid-template-columns: 60px 60px; width: 150px';
  find('#icons [tabindex="0"]').focus();
  // The core has yet to answer the first Enter when the second one comes.
  await userEvent.keyboard('{ArrowDown}{Enter}{Enter}');
  // Whoever comes back later only chooses it once more.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{Enter}');
  // Sent without clicks, so it only activates entry 0 and selects nothing.
  find('#icons').firstElementChild!.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  expect(events).toEqual([
    'iconview select icons 3',
    'iconview select icons 3',
    'iconview activate icons 3',
    'iconview select icons 3',
    'iconview activate icons 0',
  ]);
  // The core never answered here, so entry 1 is still the selected one.
  expect([...find('#icons').children].findIndex(({ classList }) => classList.contains('selected'))).toBe(1);
});

test('a gallery shows the current entry when one comes back to its tab', async () => {
  const entries = [0, 1, 2, 3].map((row) => ({ row, text: `Style ${row}`, selected: row === 0 }));
  const { builder } = showWidgets([{ id: 'icons', type: 'iconview', entries }]);
  const icons = find('#icons');
  // A hidden view has no width and can't scroll, as in a tab that is not open.
  icons.style.cssText = 'display: none; height: 40px; overflow: auto';
  for (const entry of icons.children) (entry as HTMLElement).style.height = '40px';
  // The core selects entry 3 while nobody sees the view.
  builder.executeAction(document.body, { control_id: 'icons', action_type: 'select', position: 3 });
  icons.style.display = 'block';
  // Three entries of 40 pixels stand before the last one, so it begins at 120. Scrolling follows
  // the change of size a little later, hence the wait.
  await vi.waitFor(() => expect(icons.scrollTop).toBeGreaterThan(80));
});

test('small pictures are ours when the core names a file, and its own when it sends one', () => {
  // The quote must be escaped, or it would end the address in the style too early.
  const image64 = 'data:image/png;base64,AA"==';
  const entries = [
    { id: 5, image: 'res/grid/none.png' },
    { id: 6, image: 'x.png', image64, selected: true },
    { id: 7, text: 'Plain' },
  ];
  const { events } = showWidgets([{ id: 'set', type: 'valueset', entries }]);
  const tiles = [...document.querySelectorAll<HTMLElement>('.layout')];
  // A file name leads to our own picture of that name, and `image64` goes before `image`. Without
  // either, there is no picture and the text shows.
  expect(tiles.map(({ style }) => style.backgroundImage)).toEqual([
    'url("images/none.svg")',
    'url("data:image/png;base64,AA\\"==")',
    '',
  ]);
  expect(tiles[2]!.textContent).toBe('Plain');
  expect(tiles.map(({ classList }) => classList.contains('mivo-context-down'))).toEqual([false, true, false]);
  tiles[0]!.click();
  // The core is told the entry's id, 5, not its position.
  expect(events).toEqual(['valueset selected set 5']);
});
