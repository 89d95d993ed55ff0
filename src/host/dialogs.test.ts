/*
 * Opens the host's dialogs in a browser, works them with keys, clicks and events, and checks what
 * they show and what goes out to the core. Before each test a map is opened and its sendVynCommand
 * replaced by a recorder, so commands end up in `commands`, while the messages of the test map are
 * read from `sent`. Dialogs still open after a test are closed, because several checks count the
 * open ones or search the whole page for a field. The tests for document repair look at no page:
 * they catch the event that carries the dialog and call its callback.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LanguageDialog } from '../dialogs/language-dialog';
import type { WidgetCallback } from '../channel/incoming-message';
import { openTestMap } from '../frame/test-map';
import { getOpenDialogs } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { showAbout } from './about-dialog';
import { showDocumentRepair } from './document-repair';
import { showHelp } from './help-dialog';
import { showLinkDialog } from './hyperlink-dialog';
import { widthOf } from './reading-dialog';

let map: DocumentMap;
let sent: string[];
const commands: unknown[][] = [];

beforeEach(() => {
  ({ map, sent } = openTestMap());
  // The recorder and the checks share this one array, so it is emptied, not replaced.
  commands.length = 0;
  // push returns the new length, here at least 1, so the recorder answers true to each command.
  map.sendVynCommand = (...command) => commands.push(command) > 0;
  vi.stubGlobal('socketProxy', false);
});

afterEach(() => {
  // Copied first, so that closing a dialog can not upset the loop over the open ones.
  for (const dialog of [...getOpenDialogs()]) dialog.close();
  vi.unstubAllGlobals();
});

test.each([
  [500, 470],
  [1000, 790],
  [2000, 960],
])('in a window of %i pixels, the help is %i wide', (windowWidth, width) => {
  expect(widthOf(windowWidth)).toBe(width);
});

test('the help shows what fits the document, once, in the language and with the keys of the reader', async () => {
  const page = `<div id="keyboard-shortcuts"><div id="drawing-shortcuts" hidden>D</div><div id="text-shortcuts" hidden>T</div>
    <table><tr><td><kbd>Home</kbd></td></tr></table></div>
    <div id="online-help"><p>Name <span class="productname">%productName</span></p>
    <p class="presentation" hidden>Slides</p><p class="text" hidden>Text</p>
    <div class="screenshot"><img src="images/help/en/a.svg"></div></div>`;
  vi.stubGlobal(
    'fetch',
    vi.fn(() => Promise.resolve(new Response(page))),
  );
  // The name is awkward on purpose. Read as HTML, "<b>" would vanish from the visible text, and as
  // a plain replacement string, "$&" would bring back the placeholder that it replaces.
  vi.stubGlobal('brandProductName', '<b>$& Office');
  vi.stubGlobal('_', (text: string) => ({ Home: 'Pos1', Slides: 'Folien' })[text] ?? text);
  vi.stubGlobal('getParameterByName', () => 'pt-BR');
  map.docLayer = { docType: 'drawing' } as DocumentMap['docLayer'];
  // innerText leaves out what is hidden, so this tells shown parts from those that are merely in
  // the page.
  const visible = (): string => getOpenDialogs()[0]!.content.innerText.replaceAll(/\s+/g, ' ');

  // In the test, there is no such picture, and the English one takes its place.
  const pictures = vi.spyOn(HTMLImageElement.prototype, 'src', 'set');
  // Neither call is awaited, so the second comes while the first still waits for its page.
  // Together they must make one request and one dialog.
  void showHelp(map, 'online-help');
  void showHelp(map, 'online-help');
  await expect.poll(() => getOpenDialogs()).toHaveLength(1);
  expect(fetch).toHaveBeenCalledOnce();
  expect(visible()).toContain('Name <b>$& Office Folien');
  expect(visible()).not.toContain('Text');
  // The first address tried is in the reader's language; later calls may come from the fallback to
  // English.
  expect(pictures.mock.calls[0]).toEqual(['images/help/pt-BR/a.svg']);
  pictures.mockRestore();

  // The earlier help is still open here, so a length of 1 afterwards means that the new one has
  // taken its place.
  await showHelp(map, 'keyboard-shortcuts');
  expect(getOpenDialogs()).toHaveLength(1);
  expect(visible()).toMatch(/D.*Pos1/);
  expect(visible()).not.toContain('T ');
});

test('developers switch the log level in the about box, and nobody does so in the document', async () => {
  vi.stubGlobal('brandProductName', 'Alpha Beta (Test)');
  vi.stubGlobal('brandProductURL', 'javascript:alert(1)');
  const lines = 'product-name product-string log-level-state'.split(' ').map((id) => `<p id="${id}"></p>`);
  document.body.insertAdjacentHTML(
    'beforeend',
    `<textarea id="document"></textarea><div id="about-dialog" style="display: none">${lines.join('')}</div>`,
  );
  showAbout(map);
  const box = getOpenDialogs()[0]!.element;
  // Small letters, with each run of other characters as one hyphen: " (" gives one, and the
  // closing bracket leaves one at the end.
  expect(box.querySelector('#product-name')!.className).toBe('product-alpha-beta-test-');
  // An address that would run a script does not get into the link.
  expect(box.querySelector('a')!.href).toBe('about:blank');
  // Keys go to whatever has the focus, so typing waits until the box has it.
  await expect.poll(() => box.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('ll');
  document.getElementById('document')!.focus();
  // "hello" has two more l's. With the focus outside the box they must add nothing to the two
  // messages from "ll".
  await userEvent.keyboard('hello');
  expect(sent).toEqual(['loggingleveloverride verbose', 'loggingleveloverride default']);
});

// Each row has the state put on the map, then the text and the address that the fields must start
// with. Markup in a selection becomes plain text: "<p> b &amp; c</p>" gives "b & c", without the
// space in front.
test.each<[string, object, string, string]>([
  ['the link at the caret', { hyperlinkUnderCursor: { text: 'a', link: '"<b>' } }, 'a', '"<b>'],
  [
    'selected text',
    { clipboard: { selectionType: 'text', selectionContent: '<p> b &amp; c</p>' } },
    'b & c',
    '',
  ],
  [
    'what a phone app has selected',
    { docLayer: { textSelections: { content: '<p>d</p>', text: { empty: () => false } } } },
    'd',
    '',
  ],
  ['nothing', {}, '', ''],
])('a link starts with %s', async (_what, state, text, link) => {
  map.fire('commandstatechanged', { commandName: '.vyn:Copy', state: 'enabled' });
  Object.assign(map, state);
  showLinkDialog(map);
  const [textField, linkField] = ['text', 'link'].map((name) =>
    document.querySelector<HTMLInputElement>(`[name=${name}]`),
  );
  expect([textField!.value, linkField!.value]).toEqual([text, link]);
  // The focus goes to the first field that is still to be filled in: the address if there is a
  // text, otherwise the text.
  expect(document.activeElement).toBe(text ? linkField : textField);
  await userEvent.fill(linkField!, 'x.org');
  await userEvent.keyboard('{Enter}');
  expect(commands).toEqual([
    [
      '.vyn:SetHyperlink',
      {
        'Hyperlink.Text': { type: 'string', value: text },
        'Hyperlink.URL': { type: 'string', value: 'http://x.org' },
      },
    ],
  ]);
});

test('where the host forbids copying, the text of a link stays in its field', () => {
  map.wopi.DisableCopy = true;
  showLinkDialog(map);
  // Unless the event is cancelable, preventDefault has no effect and defaultPrevented would stay
  // false.
  const copy = new ClipboardEvent('copy', { cancelable: true });
  document.querySelector('[name=text]')!.dispatchEvent(copy);
  expect(copy.defaultPrevented).toBe(true);
});

test('nobody is asked for a link where the document takes none', () => {
  map.fire('commandstatechanged', { commandName: '.vyn:HyperlinkDialog', state: 'disabled' });
  showLinkDialog(map);
  expect(getOpenDialogs()).toEqual([]);
});

test.each([
  ['address in a cell that one has just clicked', true, 'link'],
  ['text where one has just clicked in a text', false, 'text'],
])('a link begins with the %s', (_what, isSheet, field) => {
  const textSelections = { content: '', text: { empty: () => true } };
  Object.assign(map, { docLayer: { textSelections, isSpreadsheet: () => isSheet } });
  const click = 'mouse type=buttondown x=9 y=9 count=1 buttons=1 modifier=0';
  // Makes the click look unanswered: hasToldAll stays false, whenTold drops what it is given, and
  // findLast returns the press whatever it is asked for.
  Object.assign(app.socket!.delivery, { hasToldAll: false, whenTold: () => {}, findLast: () => click });
  showLinkDialog(map);
  expect(document.activeElement).toHaveProperty('name', field);
});

test('the selected text comes into the dialog for a link when the connection has brought it', async () => {
  // Kept in a variable because the map holds this same object, so its content can change after the
  // dialog has opened.
  const layer = { textSelections: { content: '', text: { empty: () => true } } };
  Object.assign(map, { docLayer: layer });
  showLinkDialog(map);
  layer.textSelections.content = 'manual';
  map.fire('selectioncontent', { content: 'manual' });
  await expect.poll(() => document.activeElement).toHaveProperty('name', 'link');
  expect(document.querySelector<HTMLTextAreaElement>('[name=text]')!.value).toBe('manual');
});

describe('"Repair Document"', () => {
  let callback: WidgetCallback = () => {};
  let tree = '';
  const press = (id: string): void => callback('responsebutton', 'click', { id }, 1);
  // The first entry gets viewId 0 and the others 3, which is the view of this user below. So "v"
  // is by "You" and "u" by nobody named. Without times, entries with the same comment look alike.
  const listOf = (...comments: string[]) => ({
    actions: comments.map((comment, index) => ({ index, comment, viewId: index && 3 })),
  });
  // Redo is listed first, so row 0 is "r", row 1 is "u", and rows 2 and 3 are the two "v".
  const answer = { Redo: listOf('r'), Undo: listOf('u', 'v', 'v') };

  beforeEach(() => {
    map.on('wiredialog', (event) => {
      // Closing fires the same event without a callback; the one from the opened dialog has to
      // stay.
      if (!event.callback) return;
      ({ callback } = event);
      tree = JSON.stringify(event.data);
    });
    map.docLayer = { viewId: 3 } as DocumentMap['docLayer'];
  });

  test('lists both, and repairs nothing when one has chosen nothing or cancels', () => {
    showDocumentRepair(map, answer);
    expect(tree).toContain('[{"text":"Redo"},{"text":"r"},{"text":""}');
    expect(tree).toContain('[{"text":"Undo"},{"text":"v"},{"text":"You"}');
    press('ok');
    showDocumentRepair(map, answer);
    callback('treeview', 'select', { id: 'versions' }, 0);
    press('cancel');
    expect(commands).toEqual([]);
  });

  // Each row has the number of the chosen row, the core's second answer, and the command expected.
  // Look-alikes are matched by their place from the oldest: row 3 is the last of three, place 1,
  // and in a list of four that is index 3, sent as "Undo 4".
  test.each<[string, number, object, string[]]>([
    ['as it was', 1, answer, ['Undo 1']],
    ['as it was, though the core counts both from 0', 0, answer, ['Redo 1']],
    ['behind newer ones', 1, { Undo: listOf('new', 'newer', 'u', 'v', 'v') }, ['Undo 3']],
    ['behind a newer one that looks like it', 1, { Undo: listOf('u', 'u', 'v', 'v') }, ['Undo 2']],
    ['like another one', 3, { Undo: listOf('v', 'u', 'v', 'v') }, ['Undo 4']],
    ['gone', 1, { Redo: listOf('u', 'r'), Undo: listOf('v', 'v') }, []],
    ['gone, and like another one', 2, { Undo: listOf('v') }, []],
  ])('finds the entry again that is %s', (_how, row, now, expected) => {
    const tell = vi.spyOn(map.uiManager, 'showSnackbar');
    showDocumentRepair(map, answer);
    callback('treeview', 'select', { id: 'versions' }, row);
    press('ok');
    // The core may tell its state at any time.
    map.fire('docloaded', { status: true });
    // "ok" has only asked for the list again, and a loaded document does not end the wait.
    expect(commands).toEqual([]);
    // While a repair waits, this call is taken as the core's answer and opens no dialog. It also
    // ends the wait, so the next case starts afresh.
    showDocumentRepair(map, now);
    const sent = commands.map(([, args]) => args as Record<string, { value: unknown }>);
    // Without Repair, what remains is the one argument named Undo or Redo, whose value counts from
    // 1.
    expect(
      sent.flatMap(({ Repair: _repair, ...args }) =>
        Object.entries(args).map(([type, { value }]) => `${type} ${value}`),
      ),
    ).toEqual(expected);
    expect(tell).toHaveBeenCalledTimes(expected.length > 0 ? 0 : 1);
  });
});

test('languages are offered by their codes, in the order of their names', () => {
  new LanguageDialog().onAdd(map);
  const open = (state: string): string[] => {
    map.fire('commandstatechanged', { commandName: '.vyn:LanguageStatus', state });
    map.fire('languagedialog');
    const rows = [...document.querySelectorAll<HTMLElement>('.qo-menu tr')];
    return rows.map((row) => (row.matches('.highlighted') ? `[${row.innerText}]` : row.innerText));
  };
  const none = 'None (Do not check spelling)';
  expect(open('')).toEqual([`[${none}]`]);
  // Otherwise the next call could read the rows of two dialogs.
  getOpenDialogs()[0]!.close();
  // A name, then its code if it has one. By name, English comes before Esperanto and German; by
  // code, de-AT would be first.
  const languages = ['German (Austria);de-AT', 'Esperanto', 'English;en-GB'];
  map.docLayer = { commandValues: { languages } } as unknown as DocumentMap['docLayer'];
  expect(open('German (Austria);de-AT')).toEqual([none, 'en-GB', 'Esperanto', '[de-AT]']);
  document.querySelector<HTMLElement>('.highlighted button')!.click();
  // The command carries the name, not the code that the row shows.
  expect(commands).toEqual([['.vyn:LanguageStatus?Language:string=Default_German%20(Austria)']]);
  expect(getOpenDialogs()).toEqual([]);
});
