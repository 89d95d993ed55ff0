/*
 * Feeds `close:` messages to a test session and checks what each reason does to the dialogs, the
 * connection and the log of calls. `takeLog` hands over what was logged since it was last called,
 * leaving out entries whose names it is given, so where a test calls it matters. The clock is
 * faked, so a retry runs only when a test advances the time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openDialog } from '../../kit/dialog';
import { openTestSession } from './test-session';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const sessionClosed = (Reason: string) => ['fire postMessage', { msgId: 'Session_Closed', args: { Reason } }];

// The host page is told before the outage is fired, because `onClose` posts its message before it
// calls `react`. The last two rows match no pattern, `versionrestore:` being known only with
// `prerestore_ack`, so nothing is logged.
test.each([
  [
    'shuttingdown',
    [
      sessionClosed('ShuttingDown'),
      ['fire outage', { reason: 'Server is shutting down for maintenance (auto-saving)' }],
    ],
  ],
  [
    'docdisconnected',
    [
      sessionClosed('DocumentDisconnected'),
      ['fire outage', { reason: 'Oops, there is a problem connecting the document' }],
    ],
  ],
  ['versionrestore: other', []],
  ['unheard-of', []],
])('"close: %s" closes the dialogs and says why', (reason, expected) => {
  const { receive, dialogs, takeLog } = openTestSession();
  // Gives `closeAllDialogs` something to close; without it the empty list below would prove
  // nothing.
  openDialog({ title: 'Earlier' });
  receive(`close: ${reason}`);
  expect(dialogs).toEqual([]);
  expect(takeLog()).toEqual(expected);
});

test('a user whom the owner puts out is told so, also by a host that shows its own notices', () => {
  const { receive, takeLog } = openTestSession({ isSilentHost: true });
  receive('close: ownertermination');
  expect(takeLog()).toEqual([
    sessionClosed('OwnerTermination'),
    ['fire warn', { msg: 'Session terminated by document owner' }],
    ['remove'],
  ]);
});

test.each([
  ['idle', 'desktop', 'Idle document - please click to reload and resume editing'],
  ['oom', 'tablet', 'Idle document - please tap to reload and resume editing'],
])('"close: %s" on a %s waits for the user, who brings the document back', (reason, formFactor, text) => {
  const { receive, map, dialogs, takeLog } = openTestSession({ formFactor });
  Object.assign(map, { coreWindows: { formulaInputBar: { id: 7 } } });
  receive(`close: ${reason}`);
  // The repeated message must not stack a second overlay: the first one survives `closeAllDialogs`
  // through `staysOnCloseAll`, and `suspendDocument` returns early while `waitsFor` is "user".
  receive(`close: ${reason}`);
  expect(map.connection.waitsFor).toBe('user');
  expect(map.docLayer!.lastStatusMessage).toBe('');
  expect(dialogs.map(({ options }) => options.message)).toEqual([text]);
  takeLog();

  // The click closes the dialog, and its `onClose` resumes the document: it activates the map,
  // then clears the outage with an empty reason.
  dialogs[0]!.content.click();
  expect(takeLog()).toEqual([['activate'], ['fire outage', { reason: '' }]]);
  expect(map.connection.waitsFor).toBeUndefined();
  expect(map.coreWindows.formulaInputBar!.id).toBe('');
});

test('a host that shows its own notices leaves only the overlay of an idle document', () => {
  const { receive, dialogs, takeLog } = openTestSession({ isSilentHost: true });
  receive('close: idle');
  expect(dialogs[0]!.content.hidden).toBe(true);
  // Closing without a click on the content takes the same `onClose` path, so the document comes
  // back even though the text is hidden.
  dialogs[0]!.close(true);
  expect(takeLog()).toContainEqual(['activate']);
});

test('a restarting server is asked again until it answers', () => {
  const { receive, map, socket, dialogs, takeLog } = openTestSession();
  // A fixed random value keeps the number of tries within a given time the same on each run.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  receive('close: recycling');
  const reason = 'Server is down, restarting automatically. Please wait.';
  expect(takeLog()).toEqual([['hideCursor'], ['fire outage', { reason }]]);
  expect(map.connection).toMatchObject({ active: false, suspended: true });
  vi.advanceTimersByTime(15_000);
  expect(takeLog()).toEqual([['loadDocument'], ['loadDocument']]);

  // It never went away, so nothing else would wake the view.
  vi.mocked(socket.connected).mockReturnValue(true);
  openDialog({ title: 'Earlier' });
  // This try finds the socket connected, so it wakes the view and closes the dialog instead of
  // logging a third `loadDocument`.
  vi.advanceTimersByTime(7500);
  expect(dialogs).toEqual([]);
  expect(takeLog()).toEqual([['fire outage', { reason: '' }], ['activate']]);
  expect(map.connection).toMatchObject({ suspended: false, retryTimer: { purpose: '' } });
});

test.each(['documentconflict', 'versionrestore: prerestore_ack', 'reloadafterrename'])(
  '"close: %s" loads the document anew after a pause, and again when that fails',
  (reason) => {
    const { receive, map, takeLog } = openTestSession();
    receive(`close: ${reason}`);
    // Only the version restore posts a message to the host page, so leaving that entry out lets
    // the three reasons share one list.
    const names = takeLog('fire postMessage').map(([name]) => name);
    expect(names).toEqual(['removeAll', 'close', 'fire outage', 'showSnackbar']);
    expect(map.connection.active).toBe(false);
    // Only the first call throws; later ones reach the real `activate`.
    const activate = vi.spyOn(map, 'activate').mockImplementationOnce(() => {
      throw new Error('no transport');
    });
    // One millisecond short of the 3000 that `reloadDocument` passes to `retry`. The next step
    // ends at 12,999 ms, which covers the failed call and the one after it.
    vi.advanceTimersByTime(2999);
    expect(activate).not.toHaveBeenCalled();
    vi.advanceTimersByTime(10_000);
    expect(activate).toHaveBeenCalledTimes(2);
  },
);
