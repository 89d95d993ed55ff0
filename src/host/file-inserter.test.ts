/*
 * Puts a FileInserter on a test map, with a faked clock and a scripted XMLHttpRequest, and checks
 * what the core, the server and the user get from it. A test fires a map event such as insertfile,
 * hands over the core's id with giveId, ends the upload with answer, and reads the sent messages
 * with socket.take. That order counts: the inserter posts nothing before the id has come, so the
 * uploads list stays empty until then. Text given to holdBack stands for other work of the user,
 * which has to wait for the pictures.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UserMessage } from '../map/events';
import { createTestMap } from '../map/test-map';
import { FileInserter } from './file-inserter';

const tooLarge = 'Uploading file to server failed, the file is too large.';
const notFound = 'Uploading file to server failed, file not found.';

beforeEach(() => {
  // The inserter names an upload after Date.now(), so the clock's start makes the first name 1000.
  vi.useFakeTimers({ now: 1000 });
  vi.stubGlobal('ThisIsAMobileApp', false);
  vi.stubGlobal('errorMessages', { uploadfile: { toolarge: tooLarge, notfound: notFound } });
  vi.stubGlobal('makeHttpUrlWopiSrc', (...parts: string[]) => parts.join('|'));
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Stands in for XMLHttpRequest as far as the inserter's post uses it. Progress is heard on the
 * inner upload target, the end on the request itself. The status stays 0 until answer sets
 * another, which is how an upload without an answer looks.
 */
class FakeUpload extends EventTarget {
  readonly upload = new EventTarget();
  fields: Record<string, FormDataEntryValue> = {};
  status = 0;
  open(): void {}

  send(body: FormData): void {
    this.fields = Object.fromEntries(body);
  }

  abort(): void {
    this.dispatchEvent(new Event('loadend'));
  }

  /**
   * The status must be set before the event, because post reads it in its loadend listener. The
   * millisecond lets the waiting promises go on, and gives the next upload another name: 1001
   * after 1000.
   */
  async answer(status: number): Promise<void> {
    this.status = status;
    this.dispatchEvent(new Event('loadend'));
    await vi.advanceTimersByTimeAsync(1);
  }
}

/** A map with its document, and a server that answers when it is told to. */
function setUp() {
  const { map, socket } = createTestMap({}, { handlers: [] });
  const errors: UserMessage[] = [];
  const uploads: FakeUpload[] = [];
  vi.stubGlobal(
    'XMLHttpRequest',
    class extends FakeUpload {
      /**
       * An upload is listed when it is sent, so its fields are already filled when a test finds
       * it.
       */
      override send(body: FormData): void {
        super.send(body);
        uploads.push(this);
      }
    },
  );
  map.on('error', (error) => errors.push(error));
  const hideBusy = vi.spyOn(map, 'hideBusy');
  const inserter = new FileInserter(map);
  inserter.enable();
  // Advancing by 0 ms moves no clock, but lets the promises that wait for the id run, so that the
  // upload has been sent when this resolves.
  const giveId = async (id: string): Promise<void> => {
    map.fire('childid', { id });
    await vi.advanceTimersByTimeAsync(0);
  };
  return { map, socket, inserter, errors, uploads, hideBusy, giveId };
}

const picture = (name: string, content = 'x'): File => new File([content], name, { type: 'image/png' });

test('files are uploaded one after the other, each under an id of its own, and what one types comes behind them', async () => {
  const { map, socket, uploads, hideBusy, giveId } = setUp();
  map.fire('insertfile', { file: picture('one.png') });
  map.fire('inserturl', { url: 'https://example.org/a b.png' });
  map.fire('selectbackground', { file: { filename: 'sky.png', url: 'https://example.org/sky' } });
  expect(socket.turns.holdBack('typed')).toBe(true);
  // Three insertions are waiting, but just the first has its turn, so the id is asked for once.
  expect(socket.take()).toEqual(['getchildid']);
  await giveId('first');
  expect(uploads[0]!.fields).toEqual({
    name: '1000',
    childid: 'first',
    file: expect.objectContaining({ name: 'one.png' }),
  });
  expect(socket.take()).toEqual([]);

  await uploads[0]!.answer(200);
  expect(hideBusy).toHaveBeenCalledOnce();
  // The first upload used up its id, so the next turn has to ask for another.
  expect(socket.take()).toEqual(['insertfile name=1000 type=graphic', 'getchildid']);
  await giveId('second');
  expect(socket.take()).toEqual(['insertfile name=https%3A%2F%2Fexample.org%2Fa%20b.png type=graphicurl']);
  // An address needs no upload, and leaves the id to the next.
  expect(uploads[1]!.fields).toEqual({
    name: '1001',
    childid: 'second',
    url: 'https://example.org/sky',
    filename: 'sky.png',
  });
  await uploads[1]!.answer(200);
  expect(socket.take()).toEqual(['insertfile name=1001 type=selectbackground', 'typed']);
});

test.each([
  [404, notFound],
  [413, tooLarge],
  [507, 'Uploading file to server failed with status: 507'],
  [0, 'Uploading file to server failed with status: 0'],
])('an upload that ends with %i is told and not inserted', async (status, msg) => {
  const { map, socket, errors, uploads, hideBusy, giveId } = setUp();
  map.fire('insertfile', { file: picture('one.png') });
  await giveId('1');
  await uploads[0]!.answer(status);
  expect(hideBusy).toHaveBeenCalledOnce();
  // After a status of 0 the inserter waits 1000 ms before it tells the failure, in case the whole
  // connection turns out to be lost. The other statuses are told without that wait.
  await vi.advanceTimersByTimeAsync(1000);
  expect(errors).toEqual([{ msg, cmd: 'insertfile' }]);
  expect(socket.take()).toEqual(['getchildid']);
});

// The size is looked at before the name, so the first file, which lacks both, is called empty.
// Neither file takes a turn, and hence no id is asked for.
test('files without content or a name are refused at once', () => {
  const { map, socket, errors } = setUp();
  map.fire('insertfile', { file: picture('', '') });
  map.fire('insertfile', { file: picture('') });
  const beginning = 'The file of type: image/png cannot be uploaded to server since the file';
  expect(errors.map(({ msg }) => msg)).toEqual([`${beginning} is empty`, `${beginning} has no name`]);
  expect(socket.take()).toEqual([]);
});

// The number picks the moment: undefined gives no id at all, 1 leaves the upload unanswered, and 0
// ends it, so that the line fails during the wait of 1000 ms that follows.
test.each([
  ['while the core is asked for an id', undefined],
  ['before the upload fails', 1],
  ['after the upload has failed', 0],
])('when the line fails %s, one is told once, and nothing comes of the pictures', async (_when, status) => {
  const { map, socket, errors, uploads, giveId } = setUp();
  map.fire('insertfile', { file: picture('one.png') });
  if (status !== undefined) await giveId('old');
  if (status === 0) await uploads[0]!.answer(0);
  map.fire('docloaded', { status: false });
  socket.turns.giveUp();
  // Long enough to pass both the 10 s limit for an id and the 1 s wait after a failed upload, so a
  // second message from either would show up here.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(map.uiManager.showSnackbar).toHaveBeenCalledExactlyOnceWith('The image was not inserted.');
  expect([socket.take(), errors]).toEqual([['getchildid'], []]);
  // Giving up ends the turns under way, not the queue: a new picture gets its turn and asks for a
  // new id.
  map.fire('insertfile', { file: picture('two.png') });
  expect(socket.take()).toEqual(['getchildid']);
});

test('a core that gives no id does not keep the user waiting', async () => {
  const { map, socket } = setUp();
  map.fire('insertfile', { file: picture('one.png') });
  socket.turns.holdBack('typed');
  // Exactly the time after which the inserter stops waiting for an id. The turn then fails, and
  // the text held back goes out.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(socket.take()).toEqual(['getchildid', 'typed']);
  expect(map.uiManager.showSnackbar).toHaveBeenCalledOnce();
});

test('a slow upload goes on, and one that stands still does not keep the user waiting', async () => {
  const { map, socket, errors, uploads, giveId } = setUp();
  map.fire('insertfile', { file: picture('one.png') });
  socket.turns.holdBack('save');
  await giveId('1');
  // Each progress event starts the 60 s limit anew, so five rounds of 59 s, nearly five minutes,
  // do not end the upload.
  for (let minutes = 0; minutes < 5; minutes += 1) {
    uploads[0]!.upload.dispatchEvent(new Event('progress'));
    await vi.advanceTimersByTimeAsync(59_000);
  }
  expect(socket.take()).toEqual(['getchildid']);
  // The last progress was 59 s ago. One more second reaches the limit and aborts the request with
  // status 0, and another passes in the wait before the failure is told.
  await vi.advanceTimersByTimeAsync(2000);
  expect(socket.take()).toEqual(['save']);
  expect(errors).toHaveLength(1);
});

// Reading for the native part does not use up the id, so the second picture finds it still there.
// The data is what follows the comma in the reader's data URL.
test('in the phone app, the bytes go to the native part, and one id does for all', async () => {
  // FileReader works outside the faked clock, so this test waits in real time.
  vi.useRealTimers();
  const { map, socket, uploads } = setUp();
  vi.stubGlobal('ThisIsAMobileApp', true);
  const toNativePart = vi.fn();
  vi.stubGlobal('postMobileMessage', toNativePart);
  vi.stubGlobal('postMobileDebug', vi.fn());
  map.fire('insertfile', { file: picture('my hills.png', 'hills') });
  map.fire('selectbackground', { file: picture('sky.png', 'sky') });
  map.fire('childid', { id: '1' });
  await vi.waitFor(() => expect(toNativePart).toHaveBeenCalledTimes(2));
  expect(toNativePart.mock.calls.flat()).toEqual([
    'insertfile name=my hills.png type=graphic data=aGlsbHM=',
    'insertfile name=sky.png type=selectbackground data=c2t5',
  ]);
  expect(socket.take()).toEqual(['getchildid']);
  expect(uploads).toEqual([]);
});
