/*
 * Drives the three notices through a test map: fired events stand in for the server, dispatched
 * window messages for the framed pages, and fake timers for the waiting. The tests enable a
 * handler, fire events, then check the frames in the document, localStorage, the snackbar mock or
 * the messages sent. Map, clock and globals are set up anew before each test, and the handlers on
 * the map are disabled after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestMap } from '../../frame/test-map';
import type { DocumentMap } from '../../map/map';
import { Feedback } from './feedback';
import { UpdateNotice } from './update-notice';
import { Welcome } from './welcome';

let map: DocumentMap;
let sent: string[];
const showSnackbar = vi.fn();

beforeEach(() => {
  // Built from local parts, as toDateString reads local time too, so the day expected below holds
  // in every time zone.
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 12) });
  ({ map, sent } = openTestMap());
  Object.assign(app.socket!, { serverIdentity: { Version: '21.11.1.4', Hash: 'abc' } });
  map.options.feedbackTimeout = 30_000;
  // viewId 0 picks the first entry of viewInfo, which makes the user an administrator and no
  // guest.
  Object.assign(map, {
    viewInfo: [{ userextrainfo: { is_admin: true, is_guest: false } }],
    docLayer: { viewId: 0 },
    uiManager: { showSnackbar },
  });
  vi.stubGlobal('autoShowWelcome', true);
  vi.stubGlobal('autoShowFeedback', true);
  // Gives the welcome page a relative address, so its origin is the window's own, which the
  // postMessage check expects.
  vi.stubGlobal('socketProxy', true);
  vi.stubGlobal('mivowsdVersion', '21.11');
  vi.stubGlobal('feedbackUrl', 'about:blank');
  showSnackbar.mockClear();
});

afterEach(() => {
  map.fire('unload');
  map.welcome?.disable();
  map.feedback?.disable();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const frames = (): number => document.querySelectorAll('.frame-dialog').length;

/** As the framed page does it, or our own window, or anybody else. */
function hear(MessageId: string, source: MessageEventSource | null = window, more = {}): void {
  const data = JSON.stringify({ MessageId, ...more });
  window.dispatchEvent(new MessageEvent('message', { source, data }));
}

function welcome(): Welcome {
  map.welcome = new Welcome(map);
  map.welcome.enable();
  return map.welcome;
}

test('the welcome page shows once for each version, and only its own messages count', () => {
  welcome();
  map.fire('updateviewslist');
  const page = document.querySelector('iframe')!;
  const post = vi.spyOn(page.contentWindow!, 'postMessage');
  const stranger = document.body.appendChild(document.createElement('iframe')).contentWindow;
  hear('welcome-close', stranger);
  // The user is writing, and nobody has seen the page.
  window.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
  // A second list must not open another frame while the first still waits, hidden.
  map.fire('updateviewslist');
  expect([frames(), localStorage.getItem('VUDWelcomeVersion')]).toEqual([1, null]);

  hear('welcome-translate', page.contentWindow, { strings: { 'Version %mivoVersion': '' } });
  expect(post).toHaveBeenCalledExactlyOnceWith(
    JSON.stringify({ MessageId: 'welcome-translate', strings: { 'Version %mivoVersion': 'Version 21.11' } }),
    window.location.origin,
  );
  hear('welcome-show', page.contentWindow);
  expect(map.welcome!.isVisible()).toBe(true);
  hear('welcome-close', page.contentWindow);
  map.fire('updateviewslist');
  expect([frames(), localStorage.getItem('VUDWelcomeVersion')]).toEqual([0, '21.11.1.4']);
});

test('guests and people who are not to be bothered get no welcome page', () => {
  welcome();
  vi.stubGlobal('autoShowWelcome', false);
  map.fire('updateviewslist');
  vi.stubGlobal('autoShowWelcome', true);
  Object.assign(map, { viewInfo: [{ userextrainfo: { is_guest: true } }] });
  map.fire('updateviewslist');
  expect(frames()).toBe(0);
});

test('a welcome page that never answers is given up after four attempts, until the next day', () => {
  const handler = welcome();
  map.fire('updateviewslist');
  // The first attempt and three retries each end in a load message; the fourth finds retries at 3
  // and stores the day instead of starting the timer.
  for (let attempt = 1; attempt <= 4; attempt += 1) {
    expect(frames()).toBe(1);
    hear('iframe-welcome-load');
    vi.advanceTimersByTime(200);
  }
  expect(frames()).toBe(0);
  expect(localStorage.getItem('VUDWelcomeDisabledDate')).toBe('Tue Mar 05 2024');
  expect(handler.shouldWelcome()).toBe(false);
  // On another day the stored date no longer matches, so shouldWelcome removes both keys.
  vi.setSystemTime(new Date(2024, 2, 6, 12));
  expect([handler.shouldWelcome(), localStorage.getItem('VUDWelcomeDisabled')]).toEqual([true, null]);
});

test('who has opened sixteen documents is asked for feedback, and who wants it later is left alone', () => {
  const open = (): void => {
    // A new handler stands for each document, since one handler counts only once.
    map.feedback?.disable();
    map.feedback = new Feedback(map);
    map.feedback.enable();
    // A connection that goes and comes back is no other document.
    for (const status of [false, true, true]) map.fire('docloaded', { status });
    // Stops one millisecond short of feedbackTimeout, so the question is due but not yet asked.
    vi.advanceTimersByTime(29_999);
  };
  for (let count = 1; count <= 16; count += 1) open();
  expect(showSnackbar).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(showSnackbar).toHaveBeenCalledOnce();

  const [, , onAction] = showSnackbar.mock.calls[0] as [string, string, () => void];
  onAction();
  const fields = [...document.querySelectorAll<HTMLInputElement>('.iframe-dialog-wrap input')];
  expect(fields.map(({ name }) => name)).toEqual(['mobile', 'cssvar', 'wsdhash', 'qokit_hash']);
  hear('feedback-later', document.querySelector<HTMLIFrameElement>('#iframe-feedback')!.contentWindow);
  expect([frames(), localStorage.getItem('VUDFeedbackCount')]).toEqual([0, null]);
  // Seventeen documents are enough by count, but the answer is only minutes old.
  for (let count = 1; count <= 17; count += 1) open();
  vi.advanceTimersByTime(1);
  expect(showSnackbar).toHaveBeenCalledOnce();
  // Later was chosen on 5 March shortly after noon, so its five days ended on the 10th.
  vi.setSystemTime(new Date(2024, 2, 11));
  open();
  vi.advanceTimersByTime(1);
  expect(showSnackbar).toHaveBeenCalledTimes(2);
});

test.each([
  ['21.11.2', 'Your Quorvel server needs updating. Version 21.11.2 is available.'],
  ['21.11.1.4.0', undefined],
  ['21.9.9', undefined],
])('an administrator whose server could be %s reads: %s', (version, text) => {
  const notice = new UpdateNotice(map);
  notice.enable();
  map.fire('updateviewslist');
  map.fire('infobar', { mivowsd_version: version });
  map.fire('updateviewslist');
  // Once told, it is not asked for again.
  expect(sent).toEqual(text ? ['infobar'] : ['infobar', 'infobar']);
  expect(showSnackbar.mock.calls).toEqual(text ? [[text]] : []);
  notice.disable();
  map.fire('updateviewslist');
  // In the cases without a notice, this list would have sent a third message if the hook were
  // still there.
  expect(sent.length).toBe(text ? 1 : 2);
});
