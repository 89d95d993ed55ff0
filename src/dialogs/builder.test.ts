import { beforeEach, expect, test, vi } from 'vitest';
import { WidgetBuilder, type BuildWidget } from './builder';
import { followCommandState } from './command-states';
import type { WidgetNode } from './nodes';
import { replaceControl } from './replace-control';
import { openTestMap } from './test-map';

/** Stands in for any widget. */
const field: BuildWidget = (parent, { id, text, type }, builder) => {
  const element = builder.append(parent, type === 'edit' ? 'input' : 'div');
  if (id) element.id = id;
  if (element instanceof HTMLInputElement) element.value = text ?? '';
  else element.textContent = text ?? '';
  return false;
};

let page: HTMLElement;
let builder: WidgetBuilder;
const callback = vi.fn();

beforeEach(() => {
  // The mock is shared by all tests here, and would otherwise still hold the calls of the one
  // before.
  callback.mockReset();
  const { map } = openTestMap();
  page = document.body.appendChild(document.createElement('div'));
  builder = new WidgetBuilder({ map, callback, cssClass: '' });
  // Set on this builder after it is made, so these win over the widgets it came with.
  Object.assign(builder.widgets, {
    edit: field,
    pushbutton: field,
    treelistbox: field,
    fixedtext: field,
  });
});

const child = (id: string, fields: WidgetNode = {}): WidgetNode => ({ id, type: 'edit', ...fields });
const get = (id: string): HTMLElement => document.getElementById(id)!;

/** Such as "row(cell(#a) cell(#b))". */
function outline(element: Element): string {
  // Inputs go by their id and everything else by its class, so a wrapper too many or too few
  // changes the text.
  const name = element instanceof HTMLInputElement ? `#${element.id}` : element.className;
  return element.children.length ? `${name}(${[...element.children].map(outline).join(' ')})` : name;
}

test.each<[string, WidgetNode, string]>([
  [
    'side by side',
    { children: [child('a'), child('b')] },
    'vertical(row(cell of-edit(#a) cell of-edit(#b)))',
  ],
  [
    'below one another',
    { vertical: true, children: [child('a'), child('b')] },
    'vertical(row has-rows(row(cell of-edit(#a)) row(cell of-edit(#b))))',
  ],
  ['alone, without a cell', { children: [child('a')] }, '#a'],
  ['without those whom nobody could name', { children: [{ type: 'checkbox' }] }, ''],
  ['also in what nobody knows', { type: 'constructor', children: [child('a')] }, '#a'],
])('puts children %s', (_name, node, expected) => {
  // The node's own type wins over `container`, which is how the last case becomes a `constructor`.
  // Plain objects inherit a member of that name, so a careless lookup among the widgets would find
  // a function that builds nothing.
  builder.buildTree(page, [{ type: 'container', ...node }]);
  const content = [...page.querySelector('.root-container > .vertical')!.children].map(outline).join(' ');
  expect(content).toBe(expected);
});

test('hides what is not to be seen, and lets the keyboard reach what does something', () => {
  const panel: WidgetNode = { type: 'container', id: 'panel', visible: false, children: [child('inside')] };
  const label = { type: 'fixedtext', id: 'label', text: 'Name' };
  const tree = { type: 'treelistbox', id: 'tree', children: [{}, {}] };
  builder.buildTree(page, [
    { type: 'container', children: [child('gone', { visible: false }), panel, label, tree] },
  ]);
  // The field inside the panel isn't listed: the mark is on the panel alone, and hides its content
  // with it.
  expect([...page.querySelectorAll('.hidden')].map(({ id }) => id)).toEqual(['gone', 'panel']);
  // A `div` without a tab index reports -1, so the label and the panel are out of reach and the
  // tree is a stop.
  expect([get('label').tabIndex, get('tree').tabIndex, get('panel').tabIndex]).toEqual([-1, 0, -1]);
});

test("a dialog's buttons answer it, and do nothing else", () => {
  const click = vi.fn();
  // Has a click listener of its own, to show whether a click still gets through to the widget.
  builder.widgets['pushbutton'] = (parent, node, widgets) => {
    const button = widgets.append(parent, 'button');
    button.id = node.id!;
    button.addEventListener('click', click);
    return false;
  };
  const children = ['ok', 'help'].map((id) => ({ id, type: 'pushbutton' }));
  builder.buildTree(page, [{ type: 'dialog', responses: [{ id: 'ok', response: 1 }], children }]);
  get('ok').click();
  get('help').click();
  // "ok" is among the responses, so its click becomes the answer 1 and doesn't reach the button.
  // "help" isn't, so its click arrives there, and is the single one counted.
  expect(callback.mock.calls).toEqual([['responsebutton', 'click', { id: 'ok' }, 1]]);
  expect(click).toHaveBeenCalledOnce();
});

test('gives each element an id of its own, also before it is in the page', () => {
  // Takes the plain name, so the first free one is "Bold1".
  page.id = 'Bold';
  const given: string[] = [];
  builder.widgets['edit'] = () => given.push(builder.makeIdUnique('Bold')) > 0;
  // The parent is detached, so a search of the document can't find ids given during this build.
  // The builder has to remember them, or both fields would get "Bold1". Once the build is over
  // they are forgotten, and "Bold1" is free again.
  builder.buildTree(document.createElement('div'), [child('a'), child('b')]);
  expect([...given, builder.makeIdUnique('Bold')]).toEqual(['Bold1', 'Bold2', 'Bold1']);
});

// The access key mark and the dots at the end are left out of the text. "2;5" selects from 2 to 5,
// whereas a lone "2" selects nothing, and the cursor stays at the end, 3 in "abc".
test.each([
  [{ action_type: 'setText', text: '~abcdef...', selection: '2;5' }, 'abcdef, 2 to 5'],
  [{ action_type: 'setText', text: 'abc', selection: '2' }, 'abc, 3 to 3'],
  [{ action_type: 'hide' }, 'hidden'],
  [{ action_type: 'unknown' }, 'old, 3 to 3'],
])('the action %j leaves the field with "%s"', (action, expected) => {
  builder.buildTree(page, [child('name', { text: 'old' })]);
  builder.executeAction(page, { control_id: 'name', ...action });
  const input = get('name') as HTMLInputElement;
  const { value, selectionStart, selectionEnd } = input;
  const state = input.checkVisibility() && !input.className.includes('hidden');
  expect(state ? `${value}, ${selectionStart} to ${selectionEnd}` : 'hidden').toBe(expected);
});

test('selects an entry by its position, and none when there is no such entry', () => {
  page.innerHTML = '<ul id="list"><li class="selected">a</li><li>b</li><li>c</li></ul>';
  // Positions count from 0, so 2 is "c". The second call finds no entry 7, and still has to take
  // the mark off "c".
  const selectAt = (position: number): string[] => {
    builder.executeAction(page, { control_id: 'list', action_type: 'select', position });
    return [...page.querySelectorAll('.selected')].map(({ textContent }) => textContent);
  };
  expect([selectAt(2), selectAt(7)]).toEqual([['c'], []]);
});

test('what takes the place of a widget is where that was, and has its focus', () => {
  // The colon in the id has a meaning of its own in a CSS selector, so the widget must be found
  // without reading it as one.
  const node = (text: string): WidgetNode => ({
    id: 'box:1',
    type: 'container',
    children: [child('name', { text }), child('other')],
  });
  builder.buildTree(page, [
    { type: 'container', children: [child('before'), node('old text'), child('after')] },
  ]);
  const input = get('name') as HTMLInputElement;
  input.focus();
  // Replacing makes a new input, so both the focus and this selection have to be carried over to
  // it.
  input.setSelectionRange(1, 3);
  expect(replaceControl(page, node('new text'), builder)).toBe(true);
  const { value, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement;
  expect([value, selectionStart, selectionEnd]).toEqual(['new text', 1, 3]);
  expect([...page.querySelectorAll('input')].map(({ id }) => id)).toEqual([
    'before',
    'name',
    'other',
    'after',
  ]);
  // False tells the caller that the page has no such control, and nothing was replaced.
  expect(replaceControl(page, child('unknown'), builder)).toBe(false);
});

test('rows with nothing to see leave no gap, until something is shown there', () => {
  const gone = { visible: false };
  const row = { type: 'container', children: [child('b', gone), child('c', gone)] };
  builder.buildTree(page, [
    { type: 'container', vertical: true, children: [child('a'), row, child('d', gone), child('e')] },
  ]);
  // The ids of the first visible field in each row that isn't marked blank. "b" and "c" share a
  // row, which counts as soon as one of them is shown.
  const shownRows = (): string[] =>
    [...page.querySelectorAll('.has-rows > .row:not(.is-blank)')].map(
      (element) => element.querySelector('input:not(.hidden)')?.id ?? '',
    );
  const seen = [shownRows()];
  builder.executeAction(page, { control_id: 'c', action_type: 'show' });
  seen.push(shownRows());
  builder.executeAction(page, { control_id: 'c', action_type: 'hide' });
  // This "d" comes without `visible: false`, so the replacement alone has to bring its row back,
  // while the row of "c" is blank again.
  replaceControl(page, child('d'), builder);
  expect([...seen, shownRows()]).toEqual([
    ['a', 'e'],
    ['a', 'c', 'e'],
    ['a', 'd', 'e'],
  ]);
});

test('a plain container can be replaced again and again', () => {
  const node = (text: string): WidgetNode => ({
    id: 'box',
    type: 'container',
    children: [child('name', { text })],
  });
  builder.buildTree(page, [{ type: 'container', children: [node('1'), child('after')] }]);
  const before = outline(page);
  // The first replacement is hidden and the second is not. The second must find the hidden one by
  // its id, and leave no wrapper or mark behind, as the outline has to be the same as at the
  // start.
  for (const text of ['2', '3']) replaceControl(page, { ...node(text), visible: text === '3' }, builder);
  expect([outline(page), (get('name') as HTMLInputElement).value]).toEqual([before, '3']);
});

test('shows the state of a command until its element leaves the page', () => {
  const { map } = openTestMap();
  const button = document.body.appendChild(document.createElement('button'));
  const seen: unknown[] = [];
  const change = (state: string): void =>
    map.fire('commandstatechanged', { commandName: '.vyn:Bold', state });
  // Fired before anybody follows the command, yet expected in `seen`: a follower is told the
  // current state at once, not just later changes.
  change('true');
  followCommandState(map, '.vyn:Bold', button, (state) => seen.push(state));
  change('false');
  button.remove();
  change('true');
  expect(seen).toEqual(['true', 'false']);
});

test('a widget that cannot be built leaves those around it as they are', () => {
  vi.spyOn(app.console, 'error').mockImplementation(() => {});
  builder.widgets['odd'] = (parent, node) => {
    // Something is already in the page when it fails, so the builder has to take the half-built
    // part out again, as well as go on with "b".
    builder.append(parent, 'p');
    throw new Error(node.id);
  };
  builder.buildTree(page, [child('a'), { id: 'odd', type: 'odd' }, child('b')]);
  expect([...page.querySelectorAll('input, p')].map(({ id }) => id)).toEqual(['a', 'b']);
  expect(app.console.error).toHaveBeenCalledOnce();
});
