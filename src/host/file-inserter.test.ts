import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UserMessage } from '../map/events';
import { createTestMap } from '../map/test-map';
import { FileInserter } from './file-inserter';

const tooLarge = 'Uploading file to server failed, the file is too large.';
const notFound = 'Uploading file to server failed, file not found.';

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  vi.stubGlobal('ThisIsAMobileApp', false);
  vi.stubGlobal('errorMessages', { uploadfile: { toolarge: tooLarge, notfound: notFound } });
  vi.stubGlobal('makeHttpUrlWopiSrc', (...parts: string[]) => parts.join('|'));
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A map with its document, and a server that answers when it is told to. */
function setUp() {
  const { map } = createTestMap({}, { handlers: [] });
  const sent: string[] = [];
  const errors: UserMessage[] = [];
  const uploads: { fields: Record<string, FormDataEntryValue>; answer(status: number): Promise<void> }[] = [];
  vi.stubGlobal('app', { ...app, socket: { sendMessage: (message: string) => sent.push(message) } });
  vi.stubGlobal('fetch', (_url: string, { body, signal }: { body: FormData; signal: AbortSignal }) => {
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(new Error('aborted')));
      const answer = async (status: number): Promise<void> => {
        if (status) resolve({ status });
        else reject(new Error('no network'));
        await vi.advanceTimersByTimeAsync(0);
      };
      uploads.push({ fields: Object.fromEntries(body), answer });
    });
  });
  map.on('error', (error) => errors.push(error));
  const hideBusy = vi.spyOn(map, 'hideBusy');
  Object.assign(map, { wopi: {}, docLoaded: true });
  const inserter = new FileInserter(map);
  inserter.enable();
  return { map, inserter, sent, errors, uploads, hideBusy };
}

const picture = (name: string, content = 'x'): File => new File([content], name, { type: 'image/png' });

test('files wait for an id, go out with it in their order, and are inserted once they lie on the server', async () => {
  const { map, sent, uploads, hideBusy } = setUp();
  map.fire('selectbackground', { file: picture('sky.png') });
  map.fire('insertfile', { file: picture('one.png') });
  map.fire('inserturl', { url: 'https://example.org/a b.png' });
  map.fire('insertfile', { file: { filename: 'far.png', url: 'https://example.org/far' } });
  expect(sent).toEqual(Array(4).fill('getchildid'));
  expect(uploads).toEqual([]);

  map.fire('childid', { id: 'first' });
  map.fire('childid', { id: 'second' });
  expect(sent.slice(4)).toEqual(['insertfile name=https%3A%2F%2Fexample.org%2Fa%20b.png type=graphicurl']);
  expect(uploads.map(({ fields }) => fields)).toEqual([
    { name: '1001', childid: 'first', file: expect.objectContaining({ name: 'one.png' }) },
    { name: '1003', childid: 'first', url: 'https://example.org/far', filename: 'far.png' },
    { name: '1000', childid: 'first', file: expect.objectContaining({ name: 'sky.png' }) },
  ]);
  await uploads[2]!.answer(200);
  await uploads[0]!.answer(200);
  expect(sent.slice(5)).toEqual([
    'insertfile name=1000 type=selectbackground',
    'insertfile name=1001 type=graphic',
  ]);
  expect(hideBusy).toHaveBeenCalledTimes(2);

  // The later answer is good for one more upload.
  map.fire('insertfile', { file: picture('two.png') });
  map.fire('insertfile', { file: picture('three.png') });
  expect(uploads).toHaveLength(4);
  expect(sent.at(-1)).toBe('getchildid');
});

test.each([
  [404, notFound],
  [413, tooLarge],
  [507, 'Uploading file to server failed with status: 507'],
  [0, 'Uploading file to server failed with status: 0'],
])('an upload that ends with %i is told and not inserted', async (status, msg) => {
  const { map, sent, errors, uploads, hideBusy } = setUp();
  map.fire('childid', { id: '1' });
  map.fire('insertfile', { file: picture('one.png') });
  await uploads[0]!.answer(status);
  expect(hideBusy).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1000);
  expect(errors).toEqual([{ msg, cmd: 'insertfile' }]);
  expect(sent).toEqual([]);
});

test('nobody is told of an upload into a document that was closed meanwhile', async () => {
  const { map, inserter, errors, uploads } = setUp();
  map.fire('childid', { id: '1' });
  map.fire('insertfile', { file: picture('one.png') });
  inserter.disable();
  await uploads[0]!.answer(413);
  await vi.advanceTimersByTimeAsync(1000);
  expect(errors).toEqual([]);
});

test('files without content or a name are refused, and the id stays good', () => {
  const { map, errors, uploads } = setUp();
  map.fire('childid', { id: '1' });
  map.fire('insertfile', { file: picture('', '') });
  map.fire('insertfile', { file: picture('') });
  const beginning = 'The file of type: image/png cannot be uploaded to server since the file';
  expect(errors.map(({ msg }) => msg)).toEqual([`${beginning} is empty`, `${beginning} has no name`]);
  map.fire('insertfile', { file: picture('one.png') });
  expect(uploads).toHaveLength(1);
});

test.each(['before', 'after'])(
  'an upload whose network breaks %s the connection is lost does not start again',
  async (order) => {
    const { map, sent, errors, uploads } = setUp();
    map.fire('childid', { id: 'old' });
    map.fire('insertfile', { file: picture('one.png') });
    map.fire('insertfile', { file: picture('two.png') });
    if (order === 'before') await uploads[0]!.answer(0);
    map.fire('docloaded', { status: false });
    await vi.advanceTimersByTimeAsync(5000);
    sent.length = 0;
    map.fire('docloaded', { status: true });
    map.fire('childid', { id: 'new' });
    expect(uploads).toHaveLength(1);
    expect([sent.filter((message) => /child|insert/.test(message)), errors]).toEqual([[], []]);
  },
);

test('in the phone app, the bytes go to the native part, and one id does for all', async () => {
  vi.useRealTimers();
  const { map, sent, uploads } = setUp();
  vi.stubGlobal('ThisIsAMobileApp', true);
  const toNativePart = vi.fn();
  vi.stubGlobal('postMobileMessage', toNativePart);
  vi.stubGlobal('postMobileDebug', vi.fn());
  map.fire('insertfile', { file: picture('my hills.png', 'hills') });
  map.fire('childid', { id: '1' });
  map.fire('selectbackground', { file: picture('sky.png', 'sky') });
  await vi.waitFor(() => expect(toNativePart).toHaveBeenCalledTimes(2));
  expect(toNativePart.mock.calls.flat().toSorted()).toEqual([
    'insertfile name=my hills.png type=graphic data=aGlsbHM=',
    'insertfile name=sky.png type=selectbackground data=c2t5',
  ]);
  expect(sent).toEqual(['getchildid']);
  expect(uploads).toEqual([]);
});
