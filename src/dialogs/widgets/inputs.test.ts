/*
 * Checks the input widgets in a real browser: `showWidgets` builds nodes, `userEvent` types and
 * clicks, and `events` gathers what the widgets tell the core, as words for kind, event, id and
 * value. Lists of events are mostly compared whole, so a message too many fails a test as surely
 * as a missing one. Other tests play the core's part, with `replaceControl` and `executeAction`,
 * while somebody is typing or afterwards.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import { tellEntry } from '../../channel/untold-entry';
import type { WidgetNode } from '../nodes';
import { replaceControl } from '../replace-control';
import { find, showWidgets } from './test-widgets';
import '../../../page/styles/tokens.css';
import '../../../page/styles/widgets.css';

// Some tests replace `getParameterByName` or `mode`. Without this, later tests would run with
// German numbers or as on a phone.
afterEach(() => vi.unstubAllGlobals());

/**
 * Lists tell index and text, so choosing the second entry gives `1;Courier`.
 */
const entries = ['Arial', 'Courier'];
/**
 * Returns a function, as the table below is made before any widget is in the page. With `force`,
 * the click doesn't wait for the element to be enabled.
 */
const click = (selector: string) => async () => userEvent.click(find(selector), { force: true });
/**
 * The caret stays where focus puts it. The rows that add `b` to `a` expect `ab`, so it has to
 * stand behind the text.
 */
const type = (selector: string, text: string) => async () => {
  find(selector).focus();
  await userEvent.keyboard(text);
};
const choose = (selector: string, text: string) => async () => userEvent.selectOptions(find(selector), text);

// Each row has its name, the node, what the user does, and all events that must follow, in order.
// An empty list means that the core hears nothing.
test.each<[string, WidgetNode, () => Promise<void>, string[]]>([
  ['its label ticks a check box', { type: 'checkbox' }, click('label'), ['checkbox change a true']],
  ['or clears it', { type: 'checkbox', checked: true }, click('label'), ['checkbox change a false']],
  ['but not a disabled one', { type: 'checkbox', enabled: false }, click('label'), []],
  ['a radio button is set', { type: 'radiobutton' }, click('input'), ['radiobutton change a true']],
  [
    'its label tells again',
    { type: 'radiobutton', checked: true },
    click('label'),
    ['radiobutton change a true'],
  ],
  [
    'a number is told twice',
    { type: 'spinfield', text: '2.5 cm' },
    type('input', '{Control>}a{/Control}3{Enter}'),
    ['spinfield change a 3', 'spinfield set a 3'],
  ],
  [
    'also one with a value',
    { type: 'metricfield', value: 7 },
    type('input', '{ArrowUp}{Enter}'),
    ['spinfield change a 8', 'spinfield value a 8'],
  ],
  [
    'text is told letter by letter',
    { type: 'edit', text: '' },
    type('input', 'ab'),
    ['edit change a a', 'edit change a ab'],
  ],
  [
    'the search field belongs to a list',
    { type: 'combobox', id: 'searchterm', text: '' },
    type('input', 'a'),
    ['combobox change searchterm a'],
  ],
  [
    'several lines wait',
    { type: 'multilineedit', text: 'a' },
    type('textarea', 'b{Tab}'),
    ['edit change a ab'],
  ],
  [
    'and are told once',
    { type: 'multilineedit', text: 'a' },
    async () => {
      // `type` only prepares the typing; the second pair of brackets does it.
      await type('textarea', 'b')();
      // This tells the waiting text early. Leaving the field by Tab must then not tell `ab` a
      // second time.
      tellEntry();
      await userEvent.keyboard('{Tab}');
    },
    ['edit change a ab'],
  ],
  [
    'a button tells its command',
    { type: 'pushbutton', command: 'go' },
    click('button'),
    ['pushbutton click a go'],
  ],
  [
    'an entry is chosen',
    { type: 'combobox', entries },
    choose('select', 'Courier'),
    ['combobox selected a 1;Courier'],
  ],
])('%s', async (_name, node, act, expected) => {
  // The node comes last, so a row can set its own id or text, as the search field does with
  // `searchterm`.
  const { events } = showWidgets([{ id: 'a', text: 'Text', ...node }]);
  await act();
  expect(events).toEqual(expected);
});

// Each row has the type, its element, the keys before and after the replacement, the final text
// and the events. In the first, `57` and an arrow leave the caret between the digits, so the `8`
// typed into the new field gives `587`: text and caret both have to move over. An emptied field
// counts as typed in and stays empty. Where nothing was typed, the core's `new` wins.
test.each([
  ['spinfield', 'input', '57{ArrowLeft}', '8{Tab}', '587', ['spinfield change a 587', 'spinfield set a 587']],
  ['multilineedit', 'textarea', '5{Enter}7', '{Tab}', '5\n7', ['edit change a 5\n7']],
  ['multilineedit', 'textarea', '{Backspace}', '{Tab}', '', ['edit change a ']],
  ['multilineedit', 'textarea', '', '{Tab}', 'new', []],
])('a %s that comes anew while one types keeps that', async (type, selector, start, end, value, expected) => {
  // The field is replaced along with the container around it, so nothing of the old element is
  // left to hold the text.
  const box = (text: string): WidgetNode => ({
    id: 'box',
    type: 'container',
    children: [{ id: 'a', type, text }],
  });
  const { events, builder } = showWidgets([box('1')]);
  // The first key then replaces the `1` instead of adding to it.
  find<HTMLInputElement>(selector).select();
  if (start) await userEvent.keyboard(start);
  replaceControl(document.body, box('new'), builder);
  // These keys go to whatever has the focus, so the new field must have taken it over.
  await userEvent.keyboard(end);
  // The events name `587` but not `57`: the replacement itself tells nothing.
  expect([find<HTMLInputElement>(selector).value, events]).toEqual([value, expected]);
});

test('text that no key has brought is told, too', async () => {
  const { events } = showWidgets([{ id: 'a', type: 'edit', text: '~1...' }]);
  const input = find<HTMLInputElement>('input');
  // A tilde and dots stay in a text to edit, while the labels tested below lose their tilde.
  expect(input.value).toBe('~1...');
  // Setting the value from a script fires no event, so the test sends `change` itself.
  input.value = 'pasted';
  input.dispatchEvent(new Event('change'));
  // The second one brings the same text and must not be told again.
  input.dispatchEvent(new Event('change'));
  expect(events).toEqual(['edit change a pasted']);
});

// `1,5 cm` becomes `1.5`, as a number field takes a point here, and the unit is dropped. The text
// may also come from a child, and the value as a string. Only some types show a unit; `degree` is
// shown as its sign, even without a value.
test.each([
  [{ type: 'spinfield', text: '1,5 cm' }, '1.5', ''],
  [{ type: 'spinfield', children: [{ text: '10%' }] }, '10', ''],
  [{ type: 'formattedfield', value: 12, text: '12 pt' }, '12', 'pt'],
  [{ type: 'formattedfield', value: '42', text: '42' }, '42', ''],
  [{ type: 'metricfield', unit: 'degree' }, '', '°'],
])('%j shows the number "%s" and the unit "%s"', (node, number, unit) => {
  showWidgets([{ id: 'a', ...node }]);
  expect(find<HTMLInputElement>('input').value).toBe(number);
  // A field without an element for the unit counts as one with an empty unit.
  expect(find('.spinfieldunit')?.textContent ?? '').toBe(unit);
});

test("numbers are written as in the page's language, and reach the core with a point", async () => {
  // The page's language comes from the `lang` parameter; German writes a comma.
  vi.stubGlobal('getParameterByName', (name: string) => (name === 'lang' ? 'de' : ''));
  // The last entry steps down from 9 and still ends at 3, the greatest value, not at 2.9.
  const limits = { min: 0, max: 3, step: 0.1 };
  const { events, builder } = showWidgets([{ id: 'a', type: 'metricfield', value: 0.11, ...limits }]);
  const field = find<HTMLInputElement>('input');
  const shown = [field.value];
  for (const text of [
    '0,5',
    '.75',
    '2 cm',
    'x',
    '2.0',
    '9{Escape}',
    '{ArrowUp}',
    '{Backspace}9{ArrowDown}',
  ]) {
    // Each text replaces the one before, but the arrow keys start from the number that the last
    // round left, such as 2 to 2,1.
    field.select();
    await userEvent.keyboard(`${text}{Enter}`);
    shown.push(field.value);
  }
  // The core sends its text in the page's language and with a unit, too.
  builder.executeAction(document.body, { control_id: 'a', action_type: 'setText', text: '2,95 cm' });
  // The first arrow goes up: 2,95 and 0,1 would be 3,05, so the field stops at 3.
  await userEvent.click(find('.spinfieldarrows').firstElementChild!);
  shown.push(field.value);
  expect(shown).toEqual(['0,11', '0,5', '0,75', '2', '2', '2', '2', '2,1', '3', '3']);
  // `x`, `2.0` and the `9` taken back by Escape leave the 2 as it was and tell nothing, so eight
  // entries and one click make only six events. The last 3 is told again because the core had set
  // 2.95 in between.
  expect(events.filter((event) => event.startsWith('spinfield value'))).toEqual(
    ['0.5', '0.75', '2', '2.1', '3', '3'].map((value) => `spinfield value a ${value}`),
  );
});

// A selection is an index or a text. `Sans` is not among the two entries, so it is added as a
// third. With `-1` or no selection at all, nothing is shown as selected, not even the first entry,
// which a browser would choose by itself.
test.each([
  [{ selectedEntries: ['1'] }, 'Courier', 2],
  [{ selectedEntries: ['Courier'] }, 'Courier', 2],
  [{ selectedEntries: ['Sans'] }, 'Sans', 3],
  [{ text: 'Sans', selectedEntries: [] }, 'Sans', 3],
  [{ selectedEntries: ['-1'] }, undefined, 2],
  [{}, undefined, 2],
])('a list with %j shows "%s", and has %d entries', (fields, shown, count) => {
  showWidgets([{ id: 'a', type: 'listbox', entries, ...fields }]);
  const select = find<HTMLSelectElement>('select');
  expect(select.selectedOptions[0]?.text).toBe(shown);
  expect(select.options).toHaveLength(count);
});

// With `rawKeyEvents`, typed characters go to the core as codes and don't change the field.
test('the core edits a text itself and hears of keys and selections', async () => {
  const { events } = showWidgets([{ id: 'a', type: 'multilineedit', text: 'text', rawKeyEvents: true }]);
  const field = find<HTMLTextAreaElement>('textarea');
  field.focus();
  field.setSelectionRange(1, 3);
  await userEvent.keyboard('a {Enter}{Control>}a{/Control}{ArrowUp}');
  field.dispatchEvent(new CompositionEvent('compositionend', { data: 'é' }));
  // Text that arrives in one piece is told character by character, here as 98 and 99. The `false`
  // below shows that the field kept the browser from inserting it.
  const pasted = new InputEvent('beforeinput', { data: 'bc', cancelable: true });
  expect(field.dispatchEvent(pasted)).toBe(false);
  // Releasing the mouse tells the selection. The test reads it from the field, as the keys before
  // may have moved it from 1 to 3.
  field.dispatchEvent(new MouseEvent('mouseup'));
  expect(field.value).toBe('text');
  expect(events).toEqual([
    ...[97, 1284, 1280, 8704, 233, 98, 99].map((code) => `edit keypress a ${code}`),
    `edit textselection a ${field.selectionStart};${field.selectionEnd}`,
  ]);
  // These keys do work in the field itself: Delete takes the first letter of `text`, and Tab tells
  // the rest.
  await userEvent.keyboard('{Home}{Delete}{Tab}');
  expect(events.at(-1)).toBe('edit change a ext');
});

// `cursor: 'false'` makes the first one a text to read only.
test('text that can only be read keeps its lines, is no markup, and changes when the core says so', () => {
  const text = 'one\n<b>two</b>';
  const { builder } = showWidgets([
    { id: 'lines', type: 'multilineedit', cursor: 'false', text },
    { id: 'label', type: 'fixedtext', text: 'Old' },
  ]);
  // Had the tags been taken as markup, they would be missing here.
  expect(find('#lines').textContent).toBe(text);
  for (const id of ['lines', 'label'])
    builder.executeAction(document.body, { control_id: id, action_type: 'setText', text: '~New' });
  expect([find('#lines').textContent, find('#label').textContent]).toEqual(['New', 'New']);
});

test('on phones, most lists open a level of their own', async () => {
  // Everything else in `mode` stays as it is.
  vi.stubGlobal('mode', { ...mode, isMobile: () => true });
  const host = { goLevelDown: vi.fn(), goLevelUp: vi.fn() };
  const nodes = ['fontsize', 'other'].map((id) => ({ id, type: 'combobox', entries, selectedEntries: [0] }));
  const { events } = showWidgets(nodes, host);
  // Only the font size keeps its `select`; the other list gets a header that opens its level.
  expect(document.querySelectorAll('select')).toHaveLength(1);
  find('#other .ui-header-right').click();
  expect(host.goLevelDown).toHaveBeenCalledWith(find('#other'));
  const rows = [...document.querySelectorAll<HTMLElement>('.ui-combobox-text')];
  expect(rows.map(({ classList }) => classList.contains('selected'))).toEqual([true, false]);
  // Choosing goes back up once and tells the same event as a `select` does on a desktop.
  rows[1]!.click();
  expect(host.goLevelUp).toHaveBeenCalledOnce();
  expect(events).toEqual(['combobox selected other 1;Courier']);
});
