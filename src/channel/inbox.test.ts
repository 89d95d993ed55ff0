/*
 * Runs a real `Inbox` against a stub socket and checks what reaches the handler, and in which
 * order. `beforeEach` builds everything anew: `handled` collects the messages that got through,
 * `drawing` the pauses, resumes and map events. Batches run in a later turn, so the tests receive
 * first and then wait for the lists to fill; where they look at once, they check what `receive`
 * does before it returns. Through `map` and `hub`, a test plays the part of the page around the
 * inbox.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventHub } from '../base/event-hub';
import type { MapEvents } from '../map/events';
import type { DecodedBitmap } from './decode-png';
import { Inbox } from './inbox';
import type { IncomingMessage } from './incoming-message';
import type { Socket } from './socket';
import { TraceEvents } from './trace-events';

let handled: IncomingMessage[];
let drawing: string[];
let hub: EventHub<MapEvents>;
let inbox: Inbox;
let map: { docLayer?: object };
const texts = (): string[] => handled.map(({ textMsg }) => textMsg);

beforeEach(() => {
  handled = [];
  drawing = [];
  const sectionContainer = {
    pauseDrawing: () => drawing.push('pause'),
    resumeDrawing: () => drawing.push('resume'),
  };
  // Spreads the `app` that is there already, so that its console stays for the errors the inbox
  // reports.
  vi.stubGlobal('app', { ...app, sectionContainer });
  hub = new EventHub();
  map = { docLayer: {} };
  // `Object.assign` gives back `map` itself and no copy, so the inbox sees it when a test deletes
  // or sets `map.docLayer`.
  const socket = {
    traces: new TraceEvents(() => {}),
    map: Object.assign(map, { fire: (type: string) => drawing.push(type), on: hub.on.bind(hub) }),
    handle(message: IncomingMessage): void {
      // Throws before the message is recorded, so a failed one is missing from `handled`.
      if (message.textMsg === 'bad') throw new Error('bad');
      handled.push(message);
    },
  } as unknown as Socket;
  inbox = new Inbox(socket);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function frame(line: string, content: string | Uint8Array = ''): ArrayBuffer {
  const rest = typeof content === 'string' ? new TextEncoder().encode(content) : content;
  return new Uint8Array([...new TextEncoder().encode(`${line}\n`), ...rest]).buffer;
}

async function png(widthPixels: number): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(widthPixels, 1);
  // A canvas may refuse to become a blob before it has a context.
  canvas.getContext('2d');
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

test('handles a batch in one go, and a message that fails harms no other', async () => {
  for (const text of ['one', 'bad', 'three']) inbox.receive(text);
  expect(handled).toEqual([]);
  // Exactly one pause and one resume for three messages: the first schedules the batch, and the
  // others find it due already.
  await vi.waitFor(() => expect(drawing).toEqual(['pause', 'resume', 'messagesdone']));
  expect(texts()).toEqual(['one', 'three']);
});

test('keeps the order when pictures take time, and lets broken ones pass', async () => {
  const wide = await png(2000);
  inbox.receive('before');
  inbox.receive(frame('tile: part=0', wide));
  inbox.receive(frame('windowpaint: id=1', 'no picture'));
  inbox.receive(frame('tile: part=1 nopng'));
  inbox.receive(frame('renderfont: a', await png(3)));
  inbox.receive('after');
  // On a busy machine, the first picture waits long for its worker.
  await vi.waitFor(() => expect(handled).toHaveLength(6));
  // The widths tell the pictures apart. The 3 pixels of the last one may be decoded before the
  // 2000 of the first, and still have to wait behind it. A picture that fails to decode loses its
  // image, not its place.
  expect(handled.map(({ textMsg, image }) => [textMsg, image?.width])).toEqual([
    ['before', undefined],
    ['tile: part=0', 2000],
    ['windowpaint: id=1', undefined],
    ['tile: part=1 nopng', undefined],
    ['renderfont: a', 3],
    ['after', undefined],
  ]);
});

test('reads byte frames without a picture as UTF-8 to their end, and drops what is no text', async () => {
  inbox.receive(frame('wopi: {"BaseFileName":', '"Übung.odt"}'));
  // No UTF-8 text contains the byte 0xff. Reading this frame fails before it is queued, so it
  // cannot hold up `last`.
  inbox.receive(frame('wopi: ', new Uint8Array([0xff])));
  inbox.receive('last');
  await vi.waitFor(() => expect(texts()).toEqual(['wopi: {"BaseFileName":\n"Übung.odt"}', 'last']));
});

test('goes on in a hidden page, where timers sleep', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const timer = vi.spyOn(globalThis, 'setTimeout');
  inbox.receive('hidden');
  // Scheduling happens within `receive`, so this can be checked without waiting. The wait below
  // then shows that the message came through the port.
  expect(timer).not.toHaveBeenCalled();
  timer.mockRestore();
  await vi.waitFor(() => expect(texts()).toEqual(['hidden']));
});

test('takes pictures as text from the iOS app', async () => {
  vi.stubGlobal('ThisIsTheiOSApp', true);
  // `btoa` takes one character per byte, so the bytes must not be decoded as text here.
  const base64 = btoa(String.fromCharCode(...(await png(5))));
  inbox.receive(`tile: part=0\ndata:image/png;base64,${base64}`);
  // The flag matters only while `receive` reads the frame. This also takes back the stubbed `app`,
  // so `drawing` says nothing from here on.
  vi.unstubAllGlobals();
  await vi.waitFor(() => expect(handled[0]).toMatchObject({ textMsg: 'tile: part=0', image: { width: 5 } }));
});

test('whatever comes before the layer waits for it, in order, but not beyond its connection', async () => {
  delete map.docLayer;
  for (const text of ['cursorvisible: true', 'perm: edit']) inbox.receive(text);
  await vi.waitFor(() => expect(texts()).toEqual(['perm: edit']));
  // Drops `cursorvisible`, which was still waiting for a layer; the last expectation would show it
  // if it had stayed.
  inbox.clear();
  const early = ['rulerupdate: {}', 'window: 1', 'context: Text Table', 'setpart: 2'];
  for (const text of [...early, 'tile: 1', 'status:']) inbox.receive(text);
  await vi.waitFor(() => expect(texts()).toEqual(['perm: edit', 'status:']));
  // The layer has to be there before the waiting messages are handled again, or they would be put
  // aside once more.
  map.docLayer = {};
  inbox.showPicture(() => handled.push({ textMsg: 'next' }));
  inbox.receive('last');
  await vi.waitFor(() => expect(texts().slice(2)).toEqual(['tile: 1', 'next', ...early, 'last']));
});

const waiting = 'statechanged: .vyn:Bold=true';

// The table is built before any `beforeEach` has run, so `hub` and `inbox` may be used only inside
// the functions. The second case does nothing, and `next` must come all the same.
test.each([
  [
    'until one sees it',
    () => hub.fire('statusindicator', { statusType: 'alltilesloaded' }),
    ['next', waiting, 'last'],
  ],
  ['unless a slow core lets one wait', () => {}, ['next', waiting, 'last']],
  ['or until the connection is given up', () => inbox.clear(), ['next', 'last']],
])('what shows a new document overtakes the rest, %s', async (_case, end, rest) => {
  inbox.receive('status:');
  await vi.waitFor(() => expect(texts()).toEqual(['status:']));
  inbox.showPicture(() => handled.push({ textMsg: 'next' }));
  for (const text of [waiting, 'tile: 1', 'tile: 2']) inbox.receive(text);
  // There is no `await` since `showPicture`, so no batch can have run: `receive` itself has
  // handled the tiles, past the message that came before them.
  expect(texts()).toEqual(['status:', 'tile: 1', 'tile: 2']);
  end();
  inbox.receive('last');
  await vi.waitFor(() => expect(texts().slice(3)).toEqual(rest));
});

test('of two pictures of the same tile, the later one stays, whichever is decoded first', async () => {
  inbox.receive('status:');
  await vi.waitFor(() => expect(texts()).toEqual(['status:']));
  inbox.showPicture(() => {});
  const decoded: (() => void)[] = [];
  const frames = ['tile: older', 'tile: newer'].map((line) => frame(line, 'picture'));
  const pictures = frames.map((data) => {
    const picture = new Promise<DecodedBitmap>((resolve) => decoded.push(() => resolve({} as DecodedBitmap)));
    return [data, picture] as const;
  });
  // The inbox looks for early pictures by the buffer of the frame, which lets the test decide when
  // each one is decoded.
  vi.stubGlobal('earlyPictures', new WeakMap(pictures));
  for (const data of frames) inbox.receive(data);
  // Finishes `newer` first. It must be held back while `older` is undecoded, or the older picture
  // would be drawn over it. The timeout lets the inbox react before the next one finishes.
  for (const finish of decoded.reverse()) {
    finish();
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(texts()).toEqual(['status:', 'tile: older', 'tile: newer']);
});
