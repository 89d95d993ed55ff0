/*
 * Sends raw messages through `dispatch` to a layer of plain stubs and looks at what comes out:
 * events on a test map, calls on mocks, opened windows or kept values. Each test makes its own
 * layer with `createLayer`, which also sets the globals that downloads read. Members that a test
 * passes in win over the stubs.
 */
import { expect, test, vi } from 'vitest';
import type { MapEvents } from '../map/events';
import { createQuietLayer } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { CommandValues } from './command-values';
import { dispatch } from './message-table';

/** A layer that has only what the small messages need. */
function createLayer(members: object = {}) {
  const session = createTestMap({ doc: 'file:///a b.odt' });
  // Joins the parts of an address visibly, so that the tests can look for "/download/7" in it.
  vi.stubGlobal('makeHttpUrlWopiSrc', (...parts: string[]) => parts.filter(Boolean).join('|'));
  vi.stubGlobal('Browser', {});
  const { map } = session;
  const commandValues = new CommandValues(map);
  const layer = {
    ...createQuietLayer(),
    map,
    options: { tileWidthTwips: 3840 },
    viewId: 4,
    selectedPart: 2,
    docWidthTwips: 100,
    docHeightTwips: 200,
    onInvalidateTilesMessage: vi.fn(),
    // A real `CommandValues` stands behind this one, which lets a test read back what was kept.
    onCommandValuesMessage: (message: string) => commandValues.onCommandValuesMsg(message),
    isText: () => false,
    isSpreadsheet: () => false,
    ...members,
  } as unknown as CanvasTileLayer;
  // The map and the layer point to each other, as handlers get from one to the other.
  map.docLayer = layer;
  return { ...session, layer, commandValues, tell: (message: string) => dispatch(layer, message) };
}

// The second case has two equals signs: the name ends at the first, and "a=b" is the state. An
// error without a code gets the number -1, while a code that was sent stays a string, '3'. The
// success "false" comes as text and must become a real false, since the text would count as true.
test.each<[message: string, type: keyof MapEvents, record: unknown]>([
  ['statechanged: .vyn:Bold=true', 'commandstatechanged', { commandName: '.vyn:Bold', state: 'true' }],
  ['statechanged: .vyn:Size=a=b', 'commandstatechanged', { commandName: '.vyn:Size', state: 'a=b' }],
  [
    'statechanged: {"commandName":".vyn:Doc","state":"a=b"}',
    'commandstatechanged',
    { commandName: '.vyn:Doc', state: 'a=b' },
  ],
  [
    'vyncommandresult: {"commandName":".vyn:Save","success":"false"}',
    'commandresult',
    { commandName: '.vyn:Save', success: false, result: undefined },
  ],
  ['error: cmd=saveas kind=diskfull', 'error', { cmd: 'saveas', kind: 'diskfull', id: 5, code: -1 }],
  ['error: cmd=other kind=x code=3', 'error', { cmd: 'other', kind: 'x', id: 1, code: '3' }],
  ['context: Text Table', 'contextchange', { context: 'Table' }],
  [
    'commandvalues: {"commandName":".vyn:Other","commandValues":1}',
    'commandvalues',
    { commandName: '.vyn:Other', commandValues: 1 },
  ],
  [
    'downloadas: id=slideshow downloadid=7',
    'slidedownloadready',
    { url: expect.stringContaining('/download/7') },
  ],
  ['downloadas: id=print downloadid=7', 'filedownloadready', { url: expect.stringContaining('/download/7') }],
  ['contextmenu: {"type":"menu"}', 'qocontextmenu', { type: 'menu' }],
])('"%s" fires %s', (message, type, record) => {
  const { map, tell } = createLayer();
  const listener = vi.fn();
  map.on(type, listener);
  tell(message);
  expect(listener.mock.calls).toEqual([[record]]);
});

// A context of one word has no second word to tell, and an empty state is not worth an event.
test.each([
  'unknown: 1',
  'statechanged: {"commandName":".vyn:X","state":""}',
  'context: Text',
  'commandvalues: ',
])('"%s" says nothing', (message) => {
  const { map, tell } = createLayer();
  const fire = vi.spyOn(map, 'fire');
  tell(message);
  expect(fire).not.toHaveBeenCalled();
});

// The layer shows part 2. Plain "EMPTY" therefore means 2, "EMPTY, 3" names 3, and a text document
// has part 0 whatever is named.
test.each([
  ['EMPTY', false, 2],
  ['EMPTY, 3', false, 3],
  ['EMPTY 3', true, 0],
])('"%s" stands for a whole part', (payload, isText, part) => {
  const { layer, tell } = createLayer({ isText: () => isText });
  tell(`invalidatetiles: ${payload}`);
  expect(layer.onInvalidateTilesMessage).toHaveBeenCalledWith(
    `invalidatetiles: part=${part} x=0 y=0 width=100 height=200`,
  );
});

test('the values of toolbar commands are kept', () => {
  const { commandValues, tell } = createLayer();
  tell('commandvalues: {"commandName":".vyn:StyleApply","commandValues":{"a":["b"]}}');
  expect(commandValues.toolbar['.vyn:StyleApply']).toEqual({ a: ['b'] });
});

test('a host page that downloads by itself is only told the address', () => {
  const { map, tell } = createLayer();
  Object.assign(map.wopi, { DownloadAsPostMessage: true });
  const fire = vi.spyOn(map, 'fire');
  tell('downloadas: id=print downloadid=7');
  // Just the last event is compared, since other events may come before it.
  expect(fire.mock.calls.slice(-1)).toEqual([
    ['postMessage', { msgId: 'Download_As', args: { Type: 'print', URL: expect.stringContaining('7') } }],
  ]);
});

test('where pages are printed from a window, the user opens it when the browser has blocked it', () => {
  const { tell } = createLayer();
  vi.stubGlobal('Browser', { gecko: true });
  const opened = { opener: window };
  // Returning null is how a browser reports a blocked window. The click on the button in the
  // dialog then makes the second call, which succeeds.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  tell('downloadas: id=print downloadid=7');
  open.mockReturnValue(opened as Window);
  document.querySelector<HTMLButtonElement>('dialog .primary')!.click();
  expect(open).toHaveBeenCalledTimes(2);
  expect(open).toHaveBeenLastCalledWith(expect.stringContaining('/download/7'), '_blank');
  // The new window must lose its `opener`, and the dialog must be gone.
  expect([opened.opener, document.querySelector('dialog')]).toEqual([null, null]);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('only this view ends when it is removed, and not when the host page sees to that', () => {
  const { map, tell } = createLayer({ onRemove: vi.fn() });
  const remove = vi.spyOn(map, 'remove').mockReturnValue(map);
  // View 5 is somebody else, as the layer is view 4. The next one does name us, but then the host
  // page has taken over closing.
  tell('removesession 5');
  map.leftToHost.UI_Close = true;
  tell('removesession 4');
  expect(remove).not.toHaveBeenCalled();
  delete map.leftToHost.UI_Close;
  // The colon leaves a blank before the number, which must be read all the same.
  tell('removesession: 4');
  expect(remove).toHaveBeenCalledOnce();
});

test('the result of a script goes to the page that called it, and no other result does', () => {
  const { map, tell } = createLayer();
  const page = { postMessage: vi.fn() };
  map.CallPythonScriptSource = { window: page as unknown as Window, origin: 'https://host.example' };
  tell('vyncommandresult: {"commandName":".vyn:Save","success":true}');
  expect(page.postMessage).not.toHaveBeenCalled();
  tell('vyncommandresult: {"commandName":"script.py","success":true}');
  // The same result comes twice, but the page may hear of it once: the first answer uses up the
  // waiting caller.
  tell('vyncommandresult: {"commandName":"script.py","success":true}');
  expect(page.postMessage).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('script.py'),
    'https://host.example',
  );
});

// "LEN" belongs to category 0 and goes under "Text". "NOW" names category 8, which the list does
// not have, so it stands beside the categories. The name is the signature up to its bracket, and
// the angle brackets and the ampersand must come out escaped.
test('the functions of a sheet are listed by category, and their texts are no markup', () => {
  const show = vi.fn();
  const { map, tell } = createLayer();
  map.on('mobilewizard', ({ data }) => show(data));
  const list = {
    categories: [{ name: 'Text' }],
    functions: [
      { signature: 'LEN(<b>text)', description: 'a & b', index: 3, category: 0 },
      { signature: 'NOW', description: '', index: 4, category: 8 },
    ],
    wholeList: true,
  };
  tell(`tabulofunctionlist: ${JSON.stringify(list)}`);
  const tree = show.mock.calls[0]![0];
  expect(tree.children.map(({ text }: { text: string }) => text)).toEqual(['Text', 'NOW']);
  const [len] = tree.children[0].children;
  expect([len.functionName, len.index, len.children[0].content.innerHTML]).toEqual([
    'LEN',
    3,
    '<div class="func-info-sig">LEN(&lt;b&gt;text)</div><div class="func-info-desc">a &amp; b</div>',
  ]);
  // The very same tree is kept on the map, not a copy.
  expect(map.functionWizardData).toBe(tree);
});
