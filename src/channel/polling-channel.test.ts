/*
 * Drives `PollingChannel` on fake timers against a stubbed `fetch`. Each request lands in
 * `requests` and hangs until a test answers it, fails it or the channel aborts it, so tests choose
 * the order in which answers arrive. What the channel reports lands in `events`. The module under
 * test keeps the time of the last opening and the sessions still to be closed across channels, so
 * the hooks around each test let the pause run out and clear what is left.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PollingChannel } from './polling-channel';

interface Request {
  address: string;
  body: Blob | undefined;
  signal: AbortSignal;
  keepalive: boolean;
  answer(status: number, body?: string): Promise<void>;
  fail(): Promise<void>;
}

let channel: PollingChannel;
let requests: Request[];
let events: unknown[];

// One clock for all, since the pause between two sessions counts for the whole page.
beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

beforeEach(async () => {
  // Cleaning up has just opened a channel. Without these 250 ms, the first one of the test would
  // wait instead of asking for its session at once.
  await pass(250);
  requests = [];
  events = [];
  vi.stubGlobal(
    'fetch',
    (address: string, options: Pick<Request, 'body' | 'signal' | 'keepalive'>) =>
      new Promise((resolve, reject) => {
        // Throwing here rejects the promise, so a request whose signal is already aborted is not
        // recorded.
        options.signal.throwIfAborted();
        options.signal.addEventListener('abort', () => reject(options.signal.reason));
        requests.push({
          address,
          ...options,
          // Answering also lets the channel's promise callbacks run, so a test that awaits it sees
          // their effects.
          answer: (status, content = '') => {
            const bytes = new TextEncoder().encode(content).buffer;
            resolve({ status, arrayBuffer: () => Promise.resolve(bytes) });
            return pass(0);
          },
          fail: () => {
            reject(new TypeError('Failed to fetch'));
            return pass(0);
          },
        });
      }),
  );
});

// The last channel here meets a server that answers everything with an empty 200. That settles the
// leftover closing requests, and an empty session id is refused, so this channel leaves no session
// behind.
afterEach(async () => {
  channel.close();
  // The next channel would begin with closing what this one has left behind.
  vi.stubGlobal('fetch', () => Promise.resolve(new Response()));
  await pass(250);
  createChannel();
  await pass(0);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The asynchronous variant lets promise callbacks run between timers. Even `pass(0)` is therefore
 * enough to carry an answer through the channel's awaits.
 */
async function pass(ms: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(ms);
}

function createChannel(): void {
  channel = new PollingChannel('http://server/ws');
  Object.assign(channel, {
    onopen: () => events.push('open'),
    onmessage: ({ data }: MessageEvent<string | ArrayBuffer>) =>
      events.push(typeof data === 'string' ? data : new Uint8Array(data)),
    onerror: () => events.push('error'),
    onclose: () => events.push('close'),
  });
}

/**
 * Needs the opening pause to be over, so that the newest request is the one for the session. It
 * ends with `events` empty and the first poll due in 25 ms.
 */
async function openChannel(): Promise<void> {
  createChannel();
  await requests.at(-1)!.answer(200, 'sid');
  events.length = 0;
}

test('opens a session and carries messages both ways', async () => {
  createChannel();
  channel.send('early');
  expect(requests.map(({ address }) => address)).toEqual(['http://server/ws/open/open/0']);
  await requests[0]!.answer(200, 'sid');
  // Lengths count UTF-8 bytes, so these two letters make 0x4. The address ends in 2, the serial of
  // the next message, after 0 and 1 have been queued.
  channel.send('üö');
  await pass(25);
  expect(requests[1]!.address).toBe('http://server/ws/sid/write/2');
  expect(await requests[1]!.body!.text()).toBe('B0x0\n0x5\nearly\nB0x1\n0x4\nüö\n');

  // The third record has "7" where "0x7" would be needed, which ends the reading. The two before
  // it still arrive.
  await requests[1]!.answer(200, 'T0x1\n0x4\nüö\nB0x3\n0x1\nA\nT0x4\n7\nlost');
  expect(events).toEqual(['open', 'üö', new Uint8Array([65])]);
});

test('what was typed last is on the server before the session is closed, also when the page goes', async () => {
  await openChannel();
  channel.send('typed');
  await pass(25);
  channel.send('typed last');
  channel.setUnloading();
  channel.close();
  const [typed, last] = requests.slice(-2);
  expect([await last!.body!.text(), last!.keepalive]).toEqual(['B0x1\n0xa\ntyped last\n', true]);
  // The later write is answered first, and closing must still wait for the earlier one.
  await last!.answer(200);
  expect(requests.at(-1)).toBe(last);
  await typed!.answer(200);
  expect(requests.at(-1)!.address).toBe('http://server/ws/sid/close/2');
});

// With nothing queued and the page going, closing does not wait for the write under way. It goes
// out at once, with `keepalive`.
test('who leaves right after doing something does not stay in the document for others', async () => {
  await openChannel();
  channel.send('typed');
  await pass(25);
  channel.setUnloading();
  channel.close();
  expect(requests.at(-1)).toMatchObject({ address: 'http://server/ws/sid/close/1', keepalive: true });
});

test.each<[how: string, end: () => unknown]>([
  ['given up', () => channel.abandon()],
  ['lost', () => requests.at(-1)!.fail()],
])(
  'nothing more is to arrive from a session that was %s: it is closed until the server knows',
  async (_how, end) => {
    await openChannel();
    channel.send('textinput id=0 text=a');
    await pass(25);
    const write = requests.at(-1)!;
    await end();
    expect(write.signal.aborted).toBe(true);
    const findNext = async () => {
      const count = requests.length;
      createChannel();
      await pass(250);
      return requests.slice(count);
    };
    // In the first round both requests fail, so the old session's address stays on the list and
    // comes again. In the second the server answers, which strikes it off: afterwards only the
    // session "new" is left to close.
    for (let attempt = 0; attempt < 2; attempt += 1) {
      const next = await findNext();
      expect(next.map(({ address }) => address)).toEqual([
        'http://server/ws/sid/close/1',
        'http://server/ws/open/open/0',
      ]);
      for (const request of next) await (attempt === 0 ? request.fail() : request.answer(200, 'new'));
    }
    channel.abandon();
    expect((await findNext()).map(({ address }) => address)).toEqual([
      'http://server/ws/new/close/0',
      'http://server/ws/open/open/0',
    ]);
  },
);

test('also when only that request is lost: the session would stay there with what was typed last, and enter it minutes later', async () => {
  await openChannel();
  channel.abandon();
  createChannel();
  await pass(250);
  const [closing, opening] = requests.slice(-2);
  await closing!.fail();
  await opening!.answer(200, 'new');
  const count = requests.length;
  // The closing request is repeated 5000 ms after its failure, while the new channel lives on. Its
  // polls are among the later requests, too.
  await pass(5000);
  const later = requests.slice(count).map(({ address }) => address);
  expect(later).toContain('http://server/ws/sid/close/0');
});

test('what the core says keeps its order when a small answer overtakes a large one', async () => {
  await openChannel();
  for (const key of ['a', 'b', 'c']) {
    channel.send(key);
    await pass(25);
  }
  // Serial 4 and then 3 are held back while the first request is under way. Its answer brings 1
  // and 2, which releases all four in order.
  const [first, second, third] = requests.slice(-3);
  await third!.answer(200, 'T0x4\n0x4\nlast\n');
  await second!.answer(200, 'T0x3\n0x5\nthird\n');
  expect(events).toEqual([]);
  await first!.answer(200, 'T0x1\n0x5\nfirst\nT0x2\n0x6\nsecond\n');
  expect(events).toEqual(['first', 'second', 'third', 'last']);
});

test('closes when an answer never came, since nobody knows what the core has said in it', async () => {
  await openChannel();
  await pass(25);
  // A gap within one answer is passed over, so 3 follows 1. Serial 6 then leaves a gap between
  // answers with no request under way, so it is delivered and the channel fails.
  await requests.at(-1)!.answer(200, 'T0x1\n0x5\nfirst\nT0x3\n0x5\nthird\n');
  await pass(25);
  await requests.at(-1)!.answer(200, 'T0x6\n0x4\nlast\n');
  expect(events).toEqual(['first', 'third', 'last', 'error', 'close']);
});

test.each<[problem: string, strike: (request: Request) => Promise<void>]>([
  ['is refused', (request) => request.answer(500)],
  ['gets no answer, so what it carried may be lost', (request) => request.fail()],
])('closes when a request %s', async (_problem, strike) => {
  await openChannel();
  await pass(25);
  await strike(requests.at(-1)!);
  expect(events).toEqual(['error', 'close']);
  expect(channel.readyState).toBe(3);
  const count = requests.length;
  await pass(1000);
  channel.close();
  expect(requests).toHaveLength(count);
});

test('asks less often while the server has no news, and at once when there is something to say', async () => {
  await openChannel();
  // Empty answers stretch the pause by 15 percent, rounded down: 25, 28, 32 and so on up to 500
  // ms. After the last one, 480 ms bring no poll, until sending sets the pause back to 25.
  for (let poll = 0; poll < 40; poll += 1) {
    await pass(500);
    await requests.at(-1)!.answer(200);
  }
  const count = requests.length;
  await pass(480);
  expect(requests).toHaveLength(count);
  channel.send('typed');
  await pass(25);
  expect(requests).toHaveLength(count + 1);
});

test('has at most four requests under way, and gives up after half a minute of silence', async () => {
  await openChannel();
  const count = requests.length;
  // Unanswered polls start at 25, 525, 1025 and 1525 ms, which makes four. Silence counts from the
  // channel's creation, so 25 seconds are still tolerated and 35 are not.
  for (let second = 0; second < 25; second += 1) await pass(1000);
  expect(requests).toHaveLength(count + 4);
  expect(events).toEqual([]);
  for (let second = 0; second < 10; second += 1) await pass(1000);
  expect(events).toEqual(['error', 'close']);
});

test.each([
  [2000, 4000, false],
  [2000, 5000, true],
  [10_000, 0, true],
])(
  'after %i ms without an answer and %i more, a closed channel has let go of its requests: %s',
  async (ms, closedMs, isFree) => {
    await openChannel();
    await pass(ms);
    // Taken before closing, so that the closing request is not among them. After 2000 ms they get
    // 5000 more to finish; after 10 000 without an answer the network counts as dead and they are
    // aborted at once.
    const hanging = requests.slice(1);
    channel.close();
    await pass(closedMs);
    expect(hanging.map(({ signal }) => signal.aborted)).toEqual(Array(4).fill(isFree));
  },
);

test('asks for a session again when the request hangs on what a dead network has left', async () => {
  createChannel();
  // The first attempt is given up after 2000 ms and the second may take 4000, so an answer 3000 ms
  // later is still in time.
  await pass(2000);
  expect(requests.map(({ signal }) => signal.aborted)).toEqual([true, false]);
  await pass(3000);
  await requests[1]!.answer(200, 'sid');
  expect([requests.length, events]).toEqual([2, ['open']]);
});

// Both later channels wait for the same moment. Closing the third clears its timer, and the
// second, closed while its request is under way, ignores the session that arrives.
test('opens at most one session in a quarter of a second, and none after closing', async () => {
  createChannel();
  const second = new PollingChannel('http://second');
  const third = new PollingChannel('http://third');
  third.close();
  await pass(300);
  expect(requests.map(({ address }) => address)).toEqual([
    'http://server/ws/open/open/0',
    'http://second/open/open/0',
  ]);
  second.close();
  await requests[1]!.answer(200, 'late');
  expect(second.readyState).toBe(3);
});
