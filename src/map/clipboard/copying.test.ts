import { afterEach, expect, test, vi } from 'vitest';
import { getOpenDialogs } from '../../kit/dialog';
import { stripHTML } from './plain-text';
import { createTestClipboard, dispatchClipboardEvent } from './test-clipboard';

type Session = ReturnType<typeof createTestClipboard>;

afterEach(() => void vi.unstubAllGlobals());

test.each<[what: string, prepare: (session: Session) => void, text: string | RegExp]>([
  ['what the core told of it', ({ clip }) => clip.setTextSelectionHTML('<p>one</p>'), 'one'],
  ['a text, which is no markup', ({ clip }) => clip.setTextSelectionText('a<b>c'), 'a<b>c'],
  [
    'a hint when it is not known',
    ({ clip }) => clip.clearSelection(),
    /^Stub HTML Message\s+To paste outside/,
  ],
  [
    'a hint when it holds nothing, so that the core can still be asked',
    ({ clip }) => clip.setTextSelectionHTML(''),
    /^Stub HTML Message/,
  ],
  [
    'the reason why not when copying is off',
    ({ clip, map }) => {
      clip.setTextSelectionHTML('<p>secret</p>');
      map.wopi.DisableCopy = true;
    },
    /^Stub HTML Message\s+Copying from the document disabled$/,
  ],
])('the copied selection is %s', (_what, prepare, text) => {
  const session = createTestClipboard();
  prepare(session);
  const { isHandled, transfer } = dispatchClipboardEvent('copy');
  expect(isHandled).toBe(true);
  expect(transfer.getData('text/plain')).toEqual(
    typeof text === 'string' ? text : expect.stringMatching(text),
  );
  expect(stripHTML(transfer.getData('text/html'))).toBe(transfer.getData('text/plain'));
  expect(session.socket.take().at(-1)).toBe('vyn .vyn:Copy');
});

test('Safari gets what the core has yet to tell, and what is pasted until then comes from the core', async () => {
  vi.stubGlobal('Browser', { safari: true });
  const { clip, socket } = createTestClipboard();
  let copied = '';
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    copied = await (await item!.getType('text/plain')).text();
  });
  clip.setTextSelectionHTML('<p>old</p>');
  document.activeElement!.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true }),
  );
  expect(dispatchClipboardEvent('copy').transfer.types).toEqual([]);
  expect(socket.take()).toEqual(['gettextselection mimetype=text/html', 'ping', 'vyn .vyn:Copy']);
  dispatchClipboardEvent('paste', { 'text/plain': 'copied before' });
  expect(socket.take()).toEqual(['vyn .vyn:Paste']);
  clip.clearSelection();
  clip.setTextSelectionHTML('<p>new</p>');
  // The user has gone on, and nothing is selected any more.
  clip.setTextSelectionHTML('');
  await vi.waitUntil(() => copied);
  await new Promise((resolve) => setTimeout(resolve));
  expect(copied).toBe('new');
  clip.setTextSelectionHTML('<p>new</p>');
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('new');
  vi.restoreAllMocks();
});

test('menus paste once, though some browsers count what the page does itself as refused', () => {
  const { clip, socket } = createTestClipboard();
  vi.spyOn(document, 'execCommand').mockImplementation(() => {
    dispatchClipboardEvent('paste', { 'text/plain': 'one' });
    return false;
  });
  const paste = vi.spyOn(clip.pasting, 'paste');
  clip.filterExecCopyPaste('.vyn:Paste');
  expect(paste).toHaveBeenCalledOnce();
  socket.take();
  vi.restoreAllMocks();
});

test('fields and dialogs keep their own clipboard keys', () => {
  const { socket } = createTestClipboard();
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  for (const type of ['copy', 'cut', 'paste'] as const)
    expect(dispatchClipboardEvent(type, { 'text/plain': 'x' }).isHandled).toBe(false);
  expect(socket.take()).toEqual([]);
});

test('who reads copies also with the key that cuts', () => {
  const { map, socket } = createTestClipboard();
  map.options.permission = 'view';
  dispatchClipboardEvent('cut');
  expect(socket.take().at(-1)).toBe('vyn .vyn:Copy');
});

test('while the document is away, one copies what the page has, and nothing is cut', () => {
  const { map, clip, socket } = createTestClipboard();
  clip.setTextSelectionHTML('<p>one</p>');
  Object.assign(map.textInput, { isAway: true });
  const remind = vi.fn();
  map.on('outagereminder', remind);
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('one');
  expect(remind).not.toHaveBeenCalled();
  dispatchClipboardEvent('cut');
  expect(remind).toHaveBeenCalledOnce();
  expect(socket.take()).toEqual([]);
});

test('no download is offered after an outage until the user is back in the text', () => {
  const { map, clip } = createTestClipboard();
  localStorage.removeItem('warnedAboutLargeCopy');
  clip.onComplexSelection();
  Object.assign(map.textInput, { isAway: true });
  dispatchClipboardEvent('copy');
  expect(getOpenDialogs()).toEqual([]);
});

test.each([
  ['a text that the core tells of after the copy is what was copied', false, 1],
  ['a text selected after the copy of a slide, of which the core tells nothing, is not', true, 0],
])('%s', async (_what, hasAnswered, writeCount) => {
  vi.useFakeTimers();
  const { clip, socket } = createTestClipboard();
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  dispatchClipboardEvent('copy');
  document.dispatchEvent(new PointerEvent('pointerdown'));
  if (hasAnswered) socket.delivery.onPong();
  vi.advanceTimersByTime(500);
  if (hasAnswered) socket.delivery.onPong();
  clip.setTextSelectionHTML('<p>one</p>');
  await vi.advanceTimersByTimeAsync(0);
  expect(write).toHaveBeenCalledTimes(writeCount);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a copied cell is what it shows, and not its formula, however often the core tells of it', async () => {
  const { clip, socket } = createTestClipboard();
  const copied: string[] = [];
  let isBusy = false;
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    expect(isBusy).toBe(false);
    isBusy = true;
    copied.push(await (await item!.getType('text/plain')).text());
    isBusy = false;
  });
  clip.setTextSelectionText('=B1*B2');
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('=B1*B2');
  expect(socket.take()[0]).toBe('gettextselection mimetype=text/html');
  clip.setTextSelectionHTML('<p>€6.00</p>');
  clip.setTextSelectionHTML('<p>€7.00</p>');
  await vi.waitUntil(() => copied.length === 2);
  expect(copied).toEqual(['€6.00', '€7.00']);
  vi.restoreAllMocks();
});

test('over a slow line, a range that was just selected is copied whole, and not only its first cell', async () => {
  const { clip } = createTestClipboard();
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    copied.push(await (await item!.getType('text/plain')).text());
  });
  dispatchClipboardEvent('copy');
  document.dispatchEvent(new PointerEvent('pointerdown'));
  clip.setTextSelectionText('12');
  clip.setTextSelectionHTML('<p>12 30</p>');
  // The next selection.
  clip.setTextSelectionHTML('<p>other</p>');
  await vi.waitUntil(() => copied.length === 2);
  expect(copied).toEqual(['12', '12 30']);
  vi.restoreAllMocks();
});

test('a copied link is its address, whichever way the browser lets us copy', async () => {
  const { clip } = createTestClipboard();
  vi.stubGlobal('Browser', { mobile: true, safari: true });
  clip.setTextSelectionHTML('<p><a href="https://a.example/">text</a></p>\n</body>\n</html>');
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    copied.push(await (await item!.getType('text/plain')).text());
  });
  const execCommand = vi.spyOn(document, 'execCommand').mockReturnValue(false);
  clip.filterExecCopyPaste('.vyn:CopyHyperlinkLocation');
  await vi.waitUntil(() => copied.length > 0);
  expect(copied).toEqual(['https://a.example/']);

  let transfer: DataTransfer | undefined;
  execCommand.mockImplementation(() => {
    transfer = dispatchClipboardEvent('copy').transfer;
    return true;
  });
  clip.filterExecCopyPaste('.vyn:CopyHyperlinkLocation');
  expect(transfer?.getData('text/plain')).toBe('https://a.example/');
  vi.restoreAllMocks();
});

test('a large selection can be downloaded, and then the browser copies it', async () => {
  const { map, clip, socket } = createTestClipboard();
  const addresses: string[] = [];
  globalThis.processMivoUrl = ({ url }) => {
    addresses.push(url);
    return URL.createObjectURL(new Blob(['text/html\n12\n<!DOCTYPE HTML><p>large</p>']));
  };
  localStorage.removeItem('warnedAboutLargeCopy');
  const press = (name: string) =>
    [...document.querySelectorAll('button')].find((button) => button.textContent === name)!.click();

  clip.onComplexSelection();
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toMatch(/^Stub/);
  expect(getOpenDialogs()[0]!.element.textContent).toContain('it is necessary to first download them');
  press('OK');
  dispatchClipboardEvent('copy');
  expect(getOpenDialogs()).toEqual([]);

  press('Start download');
  await vi.waitUntil(() => document.querySelector('.download-progress')?.textContent?.includes('Confirm'));
  expect(addresses).toEqual([
    'https://one.example/mivo/clipboard?WOPISrc=&ServerId=server&ViewId=7&Tag=new&MimeType=text/html',
  ]);
  socket.take();
  map.focus();
  expect(dispatchClipboardEvent('copy').transfer.getData('text/html')).toBe('<!DOCTYPE HTML><p>large</p>');
  globalThis.processMivoUrl = undefined;
});

test('what is downloaded does not replace what has been selected since', async () => {
  const { clip } = createTestClipboard();
  globalThis.processMivoUrl = () => URL.createObjectURL(new Blob(['<!DOCTYPE HTML><p>large</p>']));
  clip.onComplexSelection();
  dispatchClipboardEvent('copy');
  document.querySelector<HTMLElement>('.download-progress .button')!.click();
  clip.setTextSelectionHTML('<p>small</p>');
  await vi.waitUntil(() => document.querySelector('.download-progress')?.textContent?.includes('Confirm'));
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('small');
  globalThis.processMivoUrl = undefined;
});

test('a download that its user has given up does not end the next one', async () => {
  const { clip } = createTestClipboard();
  const panel = (): HTMLElement => document.querySelector<HTMLElement>('.download-progress')!;
  const download = (address: string): void => {
    globalThis.processMivoUrl = () => address;
    dispatchClipboardEvent('copy');
    panel().querySelector<HTMLElement>('.button')!.click();
  };
  clip.onComplexSelection();
  download('blob:nothing');
  panel().querySelector<HTMLElement>('.close-button')!.click();
  download(URL.createObjectURL(new Blob(['<!DOCTYPE HTML><p>large</p>'])));
  await vi.waitUntil(() => panel().textContent.includes('Confirm'));
  expect(getOpenDialogs()).toEqual([]);
  globalThis.processMivoUrl = undefined;
});

test('a failed download says so instead of offering to copy', async () => {
  const { clip } = createTestClipboard();
  globalThis.processMivoUrl = () => 'blob:nothing';
  clip.onComplexSelection();
  dispatchClipboardEvent('copy');
  document.querySelector<HTMLElement>('.download-progress .button')!.click();
  await vi.waitUntil(() => getOpenDialogs().length > 0);
  expect(getOpenDialogs()[0]!.element.textContent).toContain('please re-copy');
  expect(document.querySelector('.download-progress')).toBeNull();
  globalThis.processMivoUrl = undefined;
});

test.each([
  [
    'cells, also empty ones at its ends',
    '<table>\n<colgroup></colgroup>\n\t<tr>\n\t\t<td><br></td>\n\t\t<td>€850.00</td>\n\t</tr>\n<tr><td>a<br>b</td><td></td></tr></table>',
    '\t€850.00\na b\t',
  ],
  [
    'paragraphs beside a table',
    '<p>Plan</p>\n<table>\n<tr>\n<td>\n<p>one</p>\n</td>\n<td>\n<p>two</p>\n</td>\n</tr>\n</table>\n<p>End</p>',
    'Plan\none\ttwo\nEnd',
  ],
  [
    'cells that cover others',
    '<table><tr><td rowspan=2>a</td><td colspan=2>b</td></tr><tr><td>c</td><td>d</td></tr></table>',
    'a\tb\t\n\tc\td',
  ],
  ['lines in a single cell', '<table><tr><td>one<br>two</td></tr></table>', 'one\ntwo'],
  [
    'lists without empty lines around them',
    '<p>a</p>\n<ol>\n<li>b</li>\n<ol>\n<li>c</li>\n</ol>\n<li>d</li>\n</ol>\n<p>e</p>',
    'a\nb\nc\nd\ne',
  ],
  ['an empty paragraph', '<p>one</p>\n<p><br/></p>\n<p>two<br/>three</p>', 'one\n\ntwo\nthree'],
])('the plain text keeps %s', (_what, html, text) => {
  expect(stripHTML(html)).toBe(text);
});
