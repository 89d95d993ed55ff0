/*
 * Plays both sides of the clipboard: `dispatchClipboardEvent` stands for the user's keys, and
 * `delivery.onPong` with `tell` for the core. What comes out is read from the event's transfer,
 * the messages in `socket.sent`, the writes to `navigator.clipboard` and the open dialogs. The
 * order of the answers matters, because `askForSelection` drops what it heard up to the first one
 * and stops listening at the second: a selection counts when it is told between the two. Where
 * something must not happen, the tests wait for a short fixed time before they look.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { giveLayer } from '../../channel/test-layer';
import { getOpenDialogs } from '../../kit/dialog';
import { stripHTML } from './plain-text';
import { createTestClipboard, dispatchClipboardEvent } from './test-clipboard';

type Session = ReturnType<typeof createTestClipboard>;

afterEach(() => {
  // These undo `stubGlobal` and the spies. A plain assignment, such as that of `processMivoUrl`,
  // they leave alone, so a test that makes one resets it at its end.
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The core tells what is selected; in a sheet, first what was entered there. */
function tell({ map, clip }: Session, html: string): void {
  // The event reaches a question that is under way in `askForSelection`; the call after it changes
  // what the next copy event finds on the page.
  map.fire('selectioncontent', { content: html });
  clip.setTextSelectionHTML(html);
}

/** What the page puts on the system's clipboard by itself. */
function watchClipboard(): string[] {
  const copied: string[] = [];
  let isBusy = false;
  // The text is fetched before the check, so writes may wait for their content side by side, but
  // only one at a time may be at work. A text is noted when its write is over; a write whose
  // content fails leaves nothing in the list.
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    const text = await (await item!.getType('text/plain')).text();
    expect(isBusy).toBe(false);
    isBusy = true;
    await new Promise((resolve) => setTimeout(resolve));
    isBusy = false;
    copied.push(text);
  });
  return copied;
}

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
  [
    'a hint while only the formula of a cell is known',
    ({ clip }) => clip.setTextSelectionText('=B1*B2'),
    /^Stub HTML Message/,
  ],
])('the copied selection is %s', async (_what, prepare, text) => {
  const session = createTestClipboard();
  prepare(session);
  const { isHandled, transfer } = dispatchClipboardEvent('copy');
  expect(isHandled).toBe(true);
  expect(transfer.getData('text/plain')).toEqual(
    typeof text === 'string' ? text : expect.stringMatching(text),
  );
  expect(stripHTML(transfer.getData('text/html'))).toBe(transfer.getData('text/plain'));
  // The core is asked to copy in each case, even where the event carried only a hint or the reason
  // why not.
  await vi.waitUntil(() => session.socket.sent.includes('vyn .vyn:Copy'));
});

// A caret counts as nothing selected only in the document itself and after an action that selects
// nothing. In the third row the page still shows no selection, but the last key may have made one
// that the core has yet to tell.
test.each([
  ['who has a caret in the document and nothing selected copies nothing', 0, '', false],
  ['nor does who has just moved it', 0, 'key type=input char=0 key=1027', false],
  ['who has just selected something does', 0, 'key type=input char=0 key=5123', true],
  ['of what is selected in a window of the core, only the core knows', 7, '', true],
])('%s', async (_what, winId, lastAction, isAsked) => {
  const { map, socket } = createTestClipboard();
  if (lastAction) socket.delivery.note(lastAction);
  const nothing = { empty: () => true };
  const place = new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 });
  giveLayer(map, { ownCaret: { bounds: place }, textSelections: { text: nothing, ole: nothing } as never });
  map.isCursorVisible = true;
  map.setWinId(winId);
  dispatchClipboardEvent('copy');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(socket.sent.includes('vyn .vyn:Copy')).toBe(isAsked);
});

test('when the browser waits for nothing, the page says so once, and copying again brings what the core has told', async () => {
  const session = createTestClipboard();
  vi.spyOn(navigator.clipboard, 'write').mockRejectedValue(new Error('refused'));
  // Every round brings another figure, so each time there would be something new to write; the
  // notice must still come only once. `take` is polled because `sent` would still hold the copy of
  // the round before.
  for (const figure of ['5', '6', '7']) {
    dispatchClipboardEvent('copy');
    session.socket.delivery.onPong();
    tell(session, `<p>${figure}</p>`);
    session.socket.delivery.onPong();
    await vi.waitUntil(() => session.socket.take().includes('vyn .vyn:Copy'));
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect(session.map.uiManager.showSnackbar).toHaveBeenCalledOnce();
  expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('7');
});

test('menus paste once, though some browsers count what the page does itself as refused', () => {
  const { clip, socket } = createTestClipboard();
  // The event comes while `execCommand` runs, and the result is still `false`. `ask` goes by
  // `eventCount` instead, say from 0 to 1, and `attempt` ends there; by the result it would try
  // again on the copy element and paste twice.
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
  // Not handled also means that the core hears nothing, or a cut in the field would cut in the
  // document as well.
  expect(socket.take()).toEqual([]);
});

test('who reads copies also with the key that cuts', async () => {
  const { map, socket } = createTestClipboard();
  map.options.permission = 'view';
  dispatchClipboardEvent('cut');
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Copy'));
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
  // With this entry the dialog would stay closed anyway, and the test would show nothing.
  localStorage.removeItem('warnedAboutLargeCopy');
  clip.onComplexSelection();
  Object.assign(map.textInput, { isAway: true });
  dispatchClipboardEvent('copy');
  expect(getOpenDialogs()).toEqual([]);
});

test.each<[what: string, tellOfCopy: (session: Session) => void, copied: string[]]>([
  ['what the core tells, which others may have changed', (session) => tell(session, '<p>6</p>'), ['6']],
  ['nothing else when that is the same', (session) => tell(session, '<p>5</p>'), []],
  ['nothing else when the core tells nothing', () => {}, []],
])('after a copy, other programs get %s', async (_what, tellOfCopy, expected) => {
  const session = createTestClipboard();
  const { delivery } = session.socket;
  const copied = watchClipboard();
  tell(session, '<p>5</p>');
  dispatchClipboardEvent('copy');
  // What was selected before that was told late.
  tell(session, '<p>4</p>');
  // The first answer clears what was heard, so `4` is dropped; the second ends the question, so
  // `7` comes too late. Between them `6` differs from the `5` that the event carried and is
  // written, while another `5` or nothing at all leaves the clipboard as it is.
  delivery.onPong();
  tellOfCopy(session);
  delivery.onPong();
  // What one selects next.
  tell(session, '<p>7</p>');
  await vi.waitUntil(() => session.socket.sent.includes('vyn .vyn:Copy'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(copied).toEqual(expected);
});

test.each([
  ['is not replaced by a late answer', 10_000, []],
  ['cannot be there yet when the answer comes at once', 500, ['6']],
])('what one copies in another window %s', async (_what, awayMs, expected) => {
  const session = createTestClipboard();
  const copied = watchClipboard();
  dispatchClipboardEvent('copy');
  await vi.waitUntil(() => session.socket.sent.includes('vyn .vyn:Copy'));
  // Faked before the window is left, so that a timer which the handler starts can be run through
  // at once. The limit has to lie between 500 and 10,000 milliseconds for both rows to pass.
  // `setTimeout` must be real again before the awaits below, which would otherwise never end.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  window.dispatchEvent(new Event('blur'));
  vi.advanceTimersByTime(awayMs);
  vi.useRealTimers();
  session.socket.delivery.onPong();
  tell(session, '<p>6</p>');
  session.socket.delivery.onPong();
  // An empty list matches at once, so an unwanted write is given time to show first.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await vi.waitFor(() => expect(copied).toEqual(expected));
});

test('of two copies whose answers come at once, the last one stays', async () => {
  const session = createTestClipboard();
  const { delivery } = session.socket;
  const copied = watchClipboard();
  for (const type of ['copy', 'copy'] as const) {
    session.clip.clearSelection();
    dispatchClipboardEvent(type);
    await vi.waitUntil(() => session.socket.take().includes('vyn .vyn:Copy'));
  }
  // Both copies have asked by now, and their four answers come in one go, without an `await`
  // between them. The first text is out of date before it can be written, so only `two` may
  // arrive.
  for (const html of ['<p>one</p>', '<p>two</p>']) {
    delivery.onPong();
    tell(session, html);
    delivery.onPong();
  }
  await vi.waitUntil(() => copied.length > 0);
  expect(copied).toEqual(['two']);
});

test('what was selected on a line that is lost is not copied, and the page says so', async () => {
  const { map, clip, socket } = createTestClipboard();
  const copied = watchClipboard();
  // The core has yet to tell where that leads.
  socket.delivery.note('mouse type=buttondown x=1 y=1');
  clip.setTextSelectionHTML('<p>selected before</p>');
  const { transfer } = dispatchClipboardEvent('copy');
  expect(transfer.getData('text/plain')).toMatch(/^Stub/);
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Copy'));
  // The lost connection wins the race in `askForSelection`, which then gives `undefined`. An empty
  // text would mean that the core had answered without telling anything.
  map.fire('docloaded', { status: false });
  clip.copying.markOnlyHere();
  await vi.waitUntil(() => vi.mocked(map.uiManager.showSnackbar).mock.calls.length > 0);
  expect(map.uiManager.showSnackbar).toHaveBeenCalledWith('Nothing was copied.');
  // The page pastes its own stub back. Its content was never copied anywhere, so the user has to
  // read that, and not get something older.
  dispatchClipboardEvent('paste', { 'text/html': transfer.getData('text/html') });
  expect(getOpenDialogs()[0]!.element.textContent).toContain('please re-copy');
  expect(copied).toEqual([]);
});

test.each(['copy', 'cut'] as const)(
  'who does so where others have moved what was selected gets nothing, and reads so: %s',
  async (type) => {
    const session = createTestClipboard();
    const { map, socket } = session;
    tell(session, '<p>what is there now</p>');
    Object.assign(map.textInput, { isPlaceless: true });
    expect(dispatchClipboardEvent(type).transfer.getData('text/plain')).toMatch(/^Stub/);
    // Two answers without a `tell` between them end the question with nothing, so neither the copy
    // nor the cut may go to the core. The filter leaves out the question itself.
    for (let answer = 0; answer < 2; answer += 1) socket.delivery.onPong();
    await vi.waitUntil(() => vi.mocked(map.uiManager.showSnackbar).mock.calls.length > 0);
    expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([]);
  },
);

test('nothing is cut before it is known', async () => {
  const session = createTestClipboard();
  const { clip, socket } = session;
  const copied = watchClipboard();
  clip.clearSelection();
  dispatchClipboardEvent('cut');
  // After one answer the question is still open: a cut now would take away what nobody has yet
  // received. Only the second answer, with a text told before it, lets the cut go out.
  socket.delivery.onPong();
  await new Promise((resolve) => setTimeout(resolve));
  expect(socket.take()).not.toContain('vyn .vyn:Cut');
  tell(session, '<p>one</p>');
  socket.delivery.onPong();
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Cut'));
  await vi.waitUntil(() => copied.length > 0);
  expect(copied).toEqual(['one']);
});

test('who copies during a paste copies what is selected after it', async () => {
  const { clip, socket } = createTestClipboard();
  let endPaste = (): void => {};
  // Holds a turn open as a paste would. The turn's function gives `endPaste` its real body, so the
  // test decides when the copy may go on.
  void socket.turns.take(() => new Promise((resolve) => (endPaste = () => resolve())));
  clip.setTextSelectionHTML('<p>one</p>');
  dispatchClipboardEvent('copy');
  await new Promise((resolve) => setTimeout(resolve));
  expect(socket.take()).toEqual([]);
  endPaste();
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Copy'));
  expect(socket.take()[1]).toBe('gettextselection mimetype=text/html');
});

test.each(['lets us copy', 'refuses at first'])(
  'what the core copies by itself stays on the clipboard, whatever is selected: the browser %s',
  async (browser) => {
    const session = createTestClipboard();
    const { clip, socket } = session;
    const copied = watchClipboard();
    tell(session, '<p>selected</p>');
    // Without an event, `false` sends the page on to `navigator.clipboard.write`, which
    // `watchClipboard` notes; the other row copies within `execCommand` and notes the text itself.
    // Both fill the same list, so a second copy by either way would show.
    const execCommand = vi.spyOn(document, 'execCommand').mockReturnValue(false);
    if (browser === 'lets us copy')
      execCommand.mockImplementation(() => {
        const { transfer } = dispatchClipboardEvent('copy');
        copied.push(transfer.getData('text/plain'));
        expect(transfer.getData('text/html')).toBe('a&lt;b&gt;c');
        return true;
      });
    clip.takeFromCore('a<b>c');
    socket.delivery.onPong();
    tell(session, '<p>selected</p>');
    socket.delivery.onPong();
    await vi.waitUntil(() => copied.length > 0);
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(copied).toEqual(['a<b>c']);
    expect(socket.take()).not.toContain('vyn .vyn:Copy');
    expect(dispatchClipboardEvent('copy').transfer.getData('text/plain')).toBe('selected');
  },
);

test('a copied link is its address, whichever way the browser lets us copy', async () => {
  const session = createTestClipboard();
  const { clip, socket } = session;
  // `filterExecCopyPaste` passes the link command to the core unless both are set.
  vi.stubGlobal('Browser', { mobile: true, safari: true });
  const link = '<p><a href="https://a.example/">text</a></p>\n</body>\n</html>';
  clip.setTextSelectionHTML(link);
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    copied.push(await (await item!.getType('text/plain')).text());
  });
  const execCommand = vi.spyOn(document, 'execCommand').mockReturnValue(false);
  clip.filterExecCopyPaste('.vyn:CopyHyperlinkLocation');
  await vi.waitUntil(() => socket.sent.includes('gettextselection mimetype=text/html'));
  socket.delivery.onPong();
  tell(session, link);
  socket.delivery.onPong();
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Copy'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(copied).toEqual(['https://a.example/']);

  let transfer: DataTransfer | undefined;
  // The event has to come within the call, since `underWay` names the link command only until
  // `attempt` has returned its promise. An event after that would count as a usual copy of the
  // selection.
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
  // Stands in for the server: the request goes to a blob in the page, which `XMLHttpRequest`
  // answers with the status 200, and the address asked for is noted. The lines before the HTML
  // have to be gone when it is copied.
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
  // The same selection gave a stub above; once the download is over, the event carries the HTML
  // itself.
  expect(dispatchClipboardEvent('copy').transfer.getData('text/html')).toBe('<!DOCTYPE HTML><p>large</p>');
  globalThis.processMivoUrl = undefined;
});

test('copying one shape after the other asks for no answer, also with storage blocked and a download that was never copied', async () => {
  const { clip } = createTestClipboard();
  vi.stubGlobal('isLocalStorageAllowed', false);
  globalThis.processMivoUrl = () => URL.createObjectURL(new Blob(['<!DOCTYPE HTML><p>large</p>']));
  const panel = (): HTMLElement => document.querySelector<HTMLElement>('.download-progress')!;
  const copyShape = (): void => {
    clip.onComplexSelection();
    dispatchClipboardEvent('copy');
  };
  copyShape();
  // Closing is an answer too. With storage blocked it cannot be kept there, and still the next
  // copy may not ask again.
  getOpenDialogs()[0]!.close();
  copyShape();
  expect(getOpenDialogs()).toEqual([]);
  panel().querySelector<HTMLElement>('.button')!.click();
  await vi.waitUntil(() => panel().textContent.includes('Confirm'));
  copyShape();
  expect(getOpenDialogs()).toEqual([]);
  // The download that was ready belonged to the selection before, so the offer starts from the
  // beginning.
  expect(panel().textContent).toContain('Start download');
  globalThis.processMivoUrl = undefined;
});

test.each<[does: string, status: string, prepare?: (session: Session) => void, isPasted?: boolean]>([
  ['is not offered where copying is off', 'closed', ({ map }) => (map.wopi.DisableCopy = true)],
  [
    'is also on offer when the core has told of it only then',
    'downloadButton',
    ({ socket }) => vi.spyOn(socket.delivery, 'isCellKnown', 'get').mockReturnValue(false),
  ],
  ['is not on offer any more when one has pasted it', 'closed', undefined, true],
])('a large selection %s', async (_does, status, prepare, isPasted) => {
  const session = createTestClipboard();
  const { clip, socket } = session;
  localStorage.setItem('warnedAboutLargeCopy', '1');
  prepare?.(session);
  clip.onComplexSelection();
  const { transfer } = dispatchClipboardEvent('copy');
  // This pastes the stub with its origin; within our own documents the server has the content, so
  // no download is needed any more.
  if (isPasted) dispatchClipboardEvent('paste', { 'text/html': transfer.getData('text/html') });
  for (let answer = 0; answer < 2; answer += 1) socket.delivery.onPong();
  await vi.waitUntil(() => socket.sent.includes('vyn .vyn:Copy'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(clip.largeCopy.status).toBe(status);
});

test('what is downloaded does not replace what has been selected since', async () => {
  const { clip } = createTestClipboard();
  globalThis.processMivoUrl = () => URL.createObjectURL(new Blob(['<!DOCTYPE HTML><p>large</p>']));
  clip.onComplexSelection();
  dispatchClipboardEvent('copy');
  document.querySelector<HTMLElement>('.download-progress .button')!.click();
  // Changes the selection while the download is under way. It may end and show its button, but
  // what it brings no longer goes with what is selected.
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
  // This address cannot be loaded. Its failure may come when the second download is already under
  // way, and must neither open a dialog nor close the new panel.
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

// Cells become fields between tabs and rows become lines, so nothing in a cell may look like a new
// row: `a<br>b` turns into `a b`. A table of one cell has no such grid and keeps its lines.
// Covered places stay as empty fields: `colspan=2` leaves one after `b`, and `rowspan=2` one
// before `c`, so that `c` and `d` stand in the second and third column.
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
  [
    'blanks at its ends, but not those of the source',
    '<head>\n\t<title></title>\n</head>\n  <body>\n  <p> one<b>\u0020</b></p>\n </body>\n',
    ' one ',
  ],
  ['an empty paragraph', '<p>one</p>\n<p><br/></p>\n<p>two<br/>three</p>', 'one\n\ntwo\nthree'],
])('the plain text keeps %s', (_what, html, text) => {
  expect(stripHTML(html)).toBe(text);
});
