/*
 * Plays introductions of servers to the identity handler under fake timers and checks whether and
 * when the mocked page reload is called. The first introduction is only remembered; a later one
 * with another Id or Version starts a wait of five seconds. When that ends, a closed document
 * drops the reload and unsent work puts it off by a second at a time. The last tests cover the
 * protocol check, which needs no earlier introduction.
 */
import { beforeEach, afterEach, expect, test, vi } from 'vitest';
import { openDialog } from '../../kit/dialog';
import { reloadPage } from './reload-page';
import { openTestSession } from './test-session';

// Vitest lifts this above the imports, so the handler gets the mock too and the test page stays
// loaded.
vi.mock('./reload-page', () => ({ reloadPage: vi.fn() }));

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  // The mock is shared by the whole file; without this, calls from an earlier test would count in
  // the next.
  vi.mocked(reloadPage).mockClear();
});

/**
 * What is given in `more` comes last and so replaces a default, as Protocol '9' does below.
 */
const server = (Version: string, more = {}) =>
  `mivoserver ${JSON.stringify({ Id: 'a1', Version, Hash: 'abc123', Protocol: '0.1', ...more })}`;

test('a reconnection that meets another server tells the user and reloads the page', () => {
  const { receive, takeLog } = openTestSession();
  receive(server('1.0'));
  receive(server('1.0'));
  // Reading the log also empties it, so the next look shows only what the changed version caused.
  expect(takeLog('deliver', 'fire serverversion')).toEqual([]);
  receive(server('1.1'));
  const notice = 'Server is now reachable. We have to refresh the page now.';
  expect(takeLog('deliver', 'fire serverversion')).toEqual([
    ['showSnackbar', notice, 'RELOAD', expect.any(Function)],
  ]);
  vi.advanceTimersByTime(4999);
  expect(reloadPage).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(reloadPage).toHaveBeenCalledOnce();
});

test('a host that shows its own notices hears of the reload instead', () => {
  const { receive, takeLog } = openTestSession({ isSilentHost: true });
  receive(server('1.0'));
  receive(server('1.1'));
  expect(takeLog('deliver', 'fire serverversion')).toEqual([
    ['fire postMessage', { msgId: 'Reloading', args: { Reason: 'Reconnected' } }],
  ]);
  vi.advanceTimersByTime(5000);
  expect(reloadPage).toHaveBeenCalledOnce();
});

test('the reload waits for typed text that the document does not have yet', () => {
  const { receive, map } = openTestSession();
  receive(server('1.0'));
  receive(server('1.1'));
  const hasUnsentWork = vi.spyOn(map, 'hasUnsentWork', 'get').mockReturnValue(true);
  // The checks run at 5000 ms and then every 1000 ms. The one at 60,000 still finds unsent text,
  // so the next is due at 61,000.
  vi.advanceTimersByTime(60_000);
  expect(reloadPage).not.toHaveBeenCalled();
  hasUnsentWork.mockReturnValue(false);
  vi.advanceTimersByTime(1000);
  expect(reloadPage).toHaveBeenCalledOnce();
});

test('a document that was closed meanwhile stays closed', () => {
  const { receive, map } = openTestSession();
  receive(server('1.0'));
  receive(server('1.1'));
  map.connection.ended = true;
  vi.advanceTimersByTime(60_000);
  expect(reloadPage).not.toHaveBeenCalled();
});

test('a move to another file explains one new server, not every later one', () => {
  const { receive, map } = openTestSession();
  receive(server('1.0'));
  // 'old' differs from the session's wopiSrc 'a', so version 1.1 counts as the server of another
  // file. The handler clears the value while comparing, which is why 1.2 reloads.
  map.options.previousWopiSrc = 'old';
  receive(server('1.1'));
  vi.advanceTimersByTime(5000);
  expect(reloadPage).not.toHaveBeenCalled();
  receive(server('1.2'));
  vi.advanceTimersByTime(5000);
  expect(reloadPage).toHaveBeenCalledOnce();
});

test.each([
  ['before', [server('1', { Protocol: '9' }), 'statusindicator: ready']],
  ['after', ['statusindicator: ready', server('1', { Protocol: '9' })]],
])(
  'a server that says %s it is ready that it speaks another protocol is reported, and that stays',
  (_when, messages) => {
    const { receive, map, dialogs } = openTestSession();
    // Readiness closes this dialog along with any earlier warning, so exactly one title may be
    // left in either order.
    openDialog({ title: 'Earlier' });
    map.on('error', ({ msg }) => void openDialog({ title: msg! }));
    for (const message of messages) receive(message);
    expect(dialogs.map(({ options }) => options.title)).toEqual(['Unsupported server version.']);
  },
);

test('a server that does not introduce itself is taken as it is', () => {
  const { receive, takeLog } = openTestSession();
  receive('statusindicator: ready');
  expect(takeLog('showBusy', 'deliver')).toEqual([]);
});
