/*
 * Sends status messages to a session and checks how the document layer is made and how a
 * reconnection brings it back in step. Without a layer, the first status creates one as soon as
 * the page is ready; with a layer, a status counts only while the socket is connected. The tests
 * steer this through the mocks isPageReady and connected and through the fields of map.connection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestSession } from './test-session';

/**
 * Keeps the options it was made with, so that a test can compare them. Its onMessage is a mock of
 * its own and does not show up in the session's log.
 */
class Layer {
  constructor(readonly options: object) {}
  onMessage = vi.fn();
}
class TextLayer extends Layer {}
class SheetLayer extends Layer {}
class SlideLayer extends Layer {}

/** A session whose map can make these layers. */
function openSession(options?: Parameters<typeof openTestSession>[0]) {
  const session = openTestSession(options);
  const layers = { text: TextLayer, spreadsheet: SheetLayer, presentation: SlideLayer, drawing: SlideLayer };
  // The handler looks up the class in map.parts.layers by the type in the status, and the plain
  // session has no parts.
  Object.assign(session.map, { parts: { layers } });
  return session;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test.each([
  ['text', TextLayer],
  ['spreadsheet', SheetLayer],
  ['presentation', SlideLayer],
  ['drawing', SlideLayer],
])('the first status of a document of type %s creates its layer', (docType, LayerClass) => {
  const { receive, map, takeLog } = openSession({ hasLayer: false });
  app.dpiScale = 2;
  // One step above the default zoom of 10 gives a scale of 1.2 to the power of -1. So 3840 twips
  // become 3200, and a dpiScale of 2 halves that to 1600.
  map.options.zoom = 11;
  receive(`status: type=${docType}\r\n parts=1`);
  const layer = map.docLayer;
  expect(layer).toBeInstanceOf(LayerClass);
  expect(layer).toMatchObject({
    options: { permission: 'edit', tileWidthTwips: 1600, tileHeightTwips: 1600, docType },
  });
  expect(takeLog('deliver')).toEqual([
    ['addLayer', layer],
    ['fire doclayerinit'],
    ['fire docloaded', { status: true }],
  ]);
  expect(layer!.onMessage).toHaveBeenCalledOnce();
});

test('a document of an unknown type gets no layer', () => {
  const { receive, map, takeLog } = openSession({ hasLayer: false });
  // Every plain object inherits a property of this name, so a lookup that did not ask for own keys
  // would find something to call.
  receive('status: type=constructor');
  expect(map.docLayer).toBeUndefined();
  expect(takeLog('deliver')).toEqual([]);
});

test('an early status waits for the page, but not beyond the end of the session', () => {
  const { receive, map, socket } = openSession({ hasLayer: false });
  vi.mocked(socket.isPageReady).mockReturnValue(false);
  receive('status: type=text');
  vi.advanceTimersByTime(250);
  expect(map.docLayer).toBeUndefined();
  vi.mocked(socket.isPageReady).mockReturnValue(true);
  // The end of the session is checked before the page is, so the waiting status is dropped
  // although the page is ready by now.
  map.connection.ended = true;
  vi.advanceTimersByTime(100);
  expect(map.docLayer).toBeUndefined();

  map.connection.ended = false;
  vi.mocked(socket.isPageReady).mockReturnValueOnce(false);
  receive('status: type=text');
  vi.advanceTimersByTime(100);
  expect(map.docLayer).toBeInstanceOf(TextLayer);
});

test('the document comes as soon as the page has loaded, and once', () => {
  const { receive, socket, takeLog } = openSession({ hasLayer: false });
  vi.mocked(socket.isPageReady).mockReturnValueOnce(false);
  receive('status: type=text');
  // The load event brings the waiting status forward; neither the timer nor a second load event
  // may then handle it again.
  window.dispatchEvent(new Event('load'));
  vi.advanceTimersByTime(100);
  window.dispatchEvent(new Event('load'));
  expect(takeLog().filter(([name]) => name === 'fire docloaded')).toHaveLength(1);
});

test('the first status after a reconnection brings layer and bars back in step', () => {
  const { receive, map, socket, takeLog } = openSession();
  // The page was slow to load, and took the first document for loaded when its connection had gone.
  map.docLoaded = true;
  // An attempt count above zero is what makes the next handled status complete the reconnection.
  map.connection.attempts = 1;
  // This one has waited in the inbox while its connection went again.
  receive('status: type=text');
  // The session's socket is not connected by default, so this status is dropped and the attempt
  // still counts as open.
  expect(takeLog('deliver')).toEqual([]);
  vi.mocked(socket.connected).mockReturnValue(true);
  receive('status: type=text');
  expect(takeLog('deliver')).toEqual([
    ['forget'],
    ['requestNewTiles'],
    ['fire statusindicator', { statusType: 'reconnected' }],
    ['fire changeuimode', { mode: 'classic', force: true }],
    ['renewPermission', 'edit'],
    ['fire docloaded', { status: true }],
    ['onMessage', 'status: type=text'],
  ]);
});
