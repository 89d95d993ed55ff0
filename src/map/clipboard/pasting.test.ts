/*
 * Sends paste events and dropped transfers into a test clipboard and looks at what comes out: the
 * requests to servers, noted in `requests`, and the messages that the socket got. The requests are
 * faked, and `contents` decides which fetches succeed. Both are reset before a test, while the
 * clipboard, map and socket are created anew inside it. Uploads and turns run asynchronously, so
 * tests wait for a message, a request, a dialog or a snackbar before they check, except where the
 * code has to react at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getOpenDialogs } from '../../kit/dialog';
import { contentStub, wrapText } from './clipboard-html';
import { requestClipboard, type ClipboardRequest } from './clipboard-request';
import { createTestClipboard, dispatchClipboardEvent } from './test-clipboard';

// With `spy` the module keeps its real functions, so `formWith` still builds real forms, and only
// `requestClipboard` gets another implementation below.
vi.mock('./clipboard-request', { spy: true });
/**
 * Tests append a key to it. `readOrigin` accepts such an address only if its path ends in
 * /clipboard and all four parameters are present.
 */
const clipboard = 'https://one.example/mivo/clipboard?WOPISrc=&ServerId=server&ViewId=7&Tag=';
/**
 * In the order of the calls: a fetch is noted as its bare address, an upload as "field: content to
 * address".
 */
const requests: string[] = [];
/** What the servers hold, by address; `undefined` for those that don't answer. */
let contents: Record<string, string> = {};

beforeEach(() => {
  requests.length = 0;
  contents = {};
  vi.mocked(requestClipboard).mockImplementation(async ({ address, form }: ClipboardRequest) => {
    // `upload` in the pasting code fills one field, "data" or "file", so the first entry is the
    // whole form.
    const upload = form && [...form.entries()][0];
    // Noted before the answer is chosen, so that a fetch that fails shows up, too.
    requests.push(`${upload ? `${upload[0]}: ${await (upload[1] as File).text()} to ` : ''}${address}`);
    if (upload || address in contents) return new Blob([contents[address] ?? '']);
    throw new Error('nothing there');
  });
});

// The first two keys count as the view's own, and the core pastes without a request. The other two
// are fetched. That fails as `contents` is empty, and since the HTML is no stub, it is uploaded
// itself as "data".
test.each([
  ['new', []],
  ['old', []],
  ['older', [`${clipboard}older`, `data: <html> to ${clipboard}new`]],
  ['', [clipboard, `data: <html> to ${clipboard}new`]],
])('content copied here under the key "%s" takes its own way', async (key, expected) => {
  const { socket } = createTestClipboard();
  const html = wrapText(clipboard + key, 'text');
  dispatchClipboardEvent('paste', { 'text/html': html });
  await vi.waitUntil(() => socket.sent.length > 0);
  expect(socket.take()).toEqual(['vyn .vyn:Paste']);
  // The replacement is a function because `$` in a plain replacement string would have a special
  // meaning.
  expect(requests).toEqual(expected.map((request) => request.replace('<html>', () => html)));
});

test('what the core never got to copy comes from the page, as far as that has it', async () => {
  const { clip, map, socket } = createTestClipboard();
  Object.assign(map.textInput, { isAway: true });
  const html = wrapText(`${clipboard}new`, 'text');
  clip.setTextSelectionHTML(html);
  dispatchClipboardEvent('copy');
  // A paste while the document is away would end in the reminder before anything is uploaded.
  Object.assign(map.textInput, { isAway: false });
  // The core takes the page for a new one.
  Object.assign(map.docLayer!, { viewId: 8 });
  dispatchClipboardEvent('paste', { 'text/html': html });
  await vi.waitUntil(() => socket.sent.length > 0);
  // A single request, with no fetch before it: the page's HTML goes up as "file", like foreign
  // content, and to the address with the new view id.
  expect(requests).toEqual([expect.stringMatching(/^file: text\/html\n[^]*ViewId=8&Tag=new$/)]);
  // A stub has no text that could be uploaded in its place. The dialog is there without waiting,
  // as no fetch is tried for content that is only here.
  dispatchClipboardEvent('paste', { 'text/html': contentStub(`${clipboard}new`) });
  expect(getOpenDialogs()[0]!.element.textContent).toContain('please re-copy');
  expect(socket.take()).toEqual(['vyn .vyn:Paste']);
});

test('content of another server is fetched there, with all that it has besides the HTML', async () => {
  const { socket } = createTestClipboard();
  const source = 'https://two.example/mivo/clipboard?WOPISrc=a&ServerId=b&ViewId=0&Tag=c';
  contents[source] = 'all of it';
  dispatchClipboardEvent('paste', { 'text/html': contentStub(source) });
  await vi.waitUntil(() => socket.sent.length > 0);
  // What the server answered is passed on as "data", not the HTML of the event.
  expect(requests).toEqual([source, `data: all of it to ${clipboard}new`]);

  // Now the same source fails, and the stub leaves nothing to fall back on.
  contents = {};
  dispatchClipboardEvent('paste', { 'text/html': contentStub(source) });
  await vi.waitUntil(() => getOpenDialogs().length > 0);
  expect(getOpenDialogs()[0]!.element.textContent).toContain('please re-copy');
  // Nothing was taken from the socket before, so the one command belongs to the first paste.
  expect(socket.take()).toEqual(['vyn .vyn:Paste']);
});

test('foreign content is uploaded in all its forms', async () => {
  const { socket, map } = createTestClipboard();
  dispatchClipboardEvent('paste', { 'text/plain': 'ä\r\nb', 'text/html': '<p>ä</p><script>1</script>' });
  await vi.waitUntil(() => socket.sent.length > 0);
  // Each form comes as its type, its length in bytes as a hexadecimal number, and its content. In
  // UTF-8 "ä" has 2 bytes, so the text has 2 + 2 + 1 = 5, and the HTML 9 + 18 = 27, which is 1b.
  expect(requests).toEqual([
    `file: text/plain\n5\nä\r\nb\ntext/html\n1b\n<p>ä</p><script>1</script>\n to ${clipboard}new`,
  ]);
  // Empties the record, or the next wait would end at once with the old message.
  socket.take();

  // A window that the core paints takes the key.
  const getWinId = vi.spyOn(map, 'getWinId').mockReturnValue(3);
  dispatchClipboardEvent('paste', { 'text/plain': 'x' });
  // The user may have left it by then.
  getWinId.mockReturnValue(0);
  // The window id was read while the event was handled and travels in the options, so the change
  // to 0 has no effect on this paste.
  await vi.waitUntil(() => socket.sent.length > 0);
  expect(socket.take()).toEqual(['windowkey id=3 type=input char=0 key=1299\n']);
});

test('what was copied in another document is pasted into the window that has the keyboard', async () => {
  const { socket, map } = createTestClipboard();
  vi.spyOn(map, 'getWinId').mockReturnValue(3);
  const source = 'https://two.example/mivo/clipboard?WOPISrc=a&ServerId=b&ViewId=0&Tag=c';
  // The id also has to survive the failed fetch and the upload of the HTML that follows it.
  dispatchClipboardEvent('paste', { 'text/html': wrapText(source, 'text') });
  await vi.waitUntil(() => socket.sent.length > 0);
  expect(socket.take()).toEqual(['windowkey id=3 type=input char=0 key=1299\n']);
});

test('whoever pastes while the document is away hears that it is', () => {
  const { map, socket } = createTestClipboard();
  Object.assign(map.textInput, { isAway: true });
  const remind = vi.fn();
  map.on('outagereminder', remind);
  dispatchClipboardEvent('paste', { 'text/plain': 'x' });
  expect(remind).toHaveBeenCalledOnce();
  expect(socket.take()).toEqual([]);
});

const png = new File(['PNG'], 'a.png', { type: 'image/png' });
const pdf = new File(['PDF'], 'a.pdf', { type: 'application/pdf' });

// Text that is merely the name or path of the file does not count as content. Any other text wins
// over the picture.
test.each([
  ['a picture with its name', [png], 'a.png', 'a picture'],
  ['a picture with its path', [png], '/home/ann/a.png\n', 'a picture'],
  ['a text with a picture of it', [png], 'one two', 'text'],
  ['a file of another kind', [pdf], '', 'nothing'],
  ['a file of another kind with its name', [pdf], 'a.pdf', 'nothing'],
])(
  'of %s, the document gets what one expects, or one reads that it does not',
  async (_what, files, text, expected) => {
    const { clip, socket, map } = createTestClipboard();
    const transfer = new DataTransfer();
    if (text) transfer.setData('text/plain', text);
    for (const file of files) transfer.items.add(file);
    clip.drop(transfer);
    const { showSnackbar } = map.uiManager;
    // Either outcome ends the wait, as a refused paste sends no message.
    await vi.waitUntil(() => socket.sent.length > 0 || vi.mocked(showSnackbar).mock.calls.length > 0);
    const [message] = socket.take();
    if (expected === 'nothing') expect(showSnackbar).toHaveBeenCalledWith('Nothing was pasted.');
    else if (expected === 'text') expect(requests).toEqual([expect.stringContaining(text)]);
    else
      expect(new TextDecoder().decode(message as unknown as ArrayBuffer)).toBe(
        'paste mimetype=image/png\nPNG',
      );
  },
);

const picture = '<img src="https://two.example/a.png">';

test.each([
  picture,
  `<meta charset='utf-8'>${picture}`,
  `<html>\r\n<body>\r\n<!--StartFragment-->${picture}<!--EndFragment-->\r\n</body>\r\n</html>`,
])('a copied picture comes as its file, not as HTML that only names it: %s', async (html) => {
  const { clip, socket } = createTestClipboard();
  const transfer = new DataTransfer();
  transfer.setData('text/html', html);
  transfer.items.add(new File(['PNG'], 'a.png', { type: 'image/png' }));
  // A second file that is no picture must be left out of the messages.
  transfer.items.add(new File(['?'], 'a.txt', { type: 'text/plain' }));
  clip.drop(transfer);
  await vi.waitUntil(() => socket.sent.length > 0);
  const messages = socket
    .take()
    .map((message) => new TextDecoder().decode(message as unknown as ArrayBuffer));
  expect(messages).toEqual(['paste mimetype=image/png\nPNG']);
  expect(requests).toEqual([]);
});

// The counterpart to the test above: HTML that says more than the picture, or has no file beside
// it, is still uploaded.
test.each([
  ['with a text', `${picture}and its text`, ['a.png']],
  ['without a file', picture, []],
])('a picture %s comes as HTML', async (_name, html, files) => {
  const { clip } = createTestClipboard();
  const transfer = new DataTransfer();
  transfer.setData('text/html', html);
  for (const name of files) transfer.items.add(new File(['PNG'], name, { type: 'image/png' }));
  clip.drop(transfer);
  await vi.waitUntil(() => requests.length > 0);
  expect(requests).toEqual([expect.stringContaining(html)]);
});

test('what is copied here stays what is pasted, also after something else was dropped', async () => {
  const { clip, socket } = createTestClipboard();
  const dropped = new DataTransfer();
  dropped.setData('text/plain', 'dropped');
  clip.drop(dropped);
  // By now the dropped text has replaced the copy on the view's clipboard. The view's own address
  // alone no longer proves that the core has the content, so the paste below must upload its HTML.
  await vi.waitUntil(() => socket.sent.length > 0);
  dispatchClipboardEvent('paste', { 'text/html': wrapText(`${clipboard}new`, 'copied') });
  await vi.waitUntil(() => requests.length === 2);
  expect(requests[1]).toContain('copied');
});

test('menus paste also while the clipboard changes', async () => {
  const { clip, socket } = createTestClipboard();
  // With this refused, the menu has to read through `navigator.clipboard`.
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  const holding = (content: Promise<Blob>) => [{ types: ['text/plain'], getType: () => content }];
  // The first read yields an item whose content fails, the second one a usable item. Only the
  // latter may reach the server.
  vi.spyOn(navigator.clipboard, 'read')
    .mockResolvedValueOnce(holding(Promise.reject(new Error('Clipboard data has changed'))) as never)
    .mockResolvedValueOnce(holding(Promise.resolve(new Blob(['new']))) as never);
  clip.filterExecCopyPaste('.vyn:Paste');
  await vi.waitUntil(() => socket.sent.length > 0);
  expect(requests).toEqual([expect.stringContaining('new')]);
  // These spies sit on objects that the tests share.
  vi.restoreAllMocks();
});

test.each<[string, 'placeleft' | KeyboardEvent, string[]]>([
  ['clicks elsewhere', 'placeleft', []],
  ['goes elsewhere by key', new KeyboardEvent('keydown', { key: 'ArrowDown' }), []],
  ['writes on', new KeyboardEvent('keydown', { key: 'a' }), ['vyn .vyn:Paste']],
])(
  'who %s while the browser asks whether a menu may paste finds nothing pasted where it was not meant',
  async (_what, event, expected) => {
    const { clip, socket, map } = createTestClipboard();
    vi.spyOn(document, 'execCommand').mockReturnValue(false);
    // Stands for the user's consent. The promise below replaces it as soon as it is created, and
    // the read stays pending until it is called.
    let allow = (): void => {};
    const item = { types: ['text/plain'], getType: async () => new Blob(['copied']) };
    vi.spyOn(navigator.clipboard, 'read').mockReturnValue(
      new Promise((resolve) => (allow = () => resolve([item] as never))),
    );
    clip.filterExecCopyPaste('.vyn:Paste');
    // This has to happen between the start of the read and the consent.
    if (event === 'placeleft') map.fire(event);
    else window.dispatchEvent(event);
    allow();
    const { showSnackbar } = map.uiManager;
    // A paste that was given up shows in the snackbar only.
    await vi.waitUntil(() => socket.sent.length > 0 || vi.mocked(showSnackbar).mock.calls.length > 0);
    expect(socket.take()).toEqual(expected);
    vi.restoreAllMocks();
  },
);

test.each(['view', 'readonly'] as const)('with the permission "%s" one pastes nothing', (permission) => {
  const { map, socket } = createTestClipboard();
  map.options.permission = permission;
  // The handler returns before it prevents the default, so the event is left to the browser.
  expect(dispatchClipboardEvent('paste', { 'text/plain': 'x' }).isHandled).toBe(false);
  expect(socket.take()).toEqual([]);
});
