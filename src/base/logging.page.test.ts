/*
 * Checks that logging is switched in place and that an error report takes the first open road. It
 * starts from a silent `app.console` before each test, and stubs the globals that the logging code
 * reads, such as `socket`, with small objects that collect what is sent. Mocks, stubbed globals
 * and the error handler are undone afterwards, so that no test sees those of another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSilentConsole, logServer, reportUncaughtError, setLogging } from './logging';

beforeEach(() => {
  app.console = createSilentConsole();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // `setLogging(true)` sets this handler and `setLogging(false)` leaves it in place; the two calls
  // above do not remove it either.
  onerror = null;
});

test('the one console record speaks only while logging is on', () => {
  // The spy has to come before the switch, which binds the console's methods as they are at that
  // moment.
  const page = vi.spyOn(console, 'warn').mockReturnValue();
  // Taken before the switch, so the test fails if `setLogging` puts a new record in place of this
  // one.
  const shared = app.console;
  shared.warn('off');
  setLogging(true);
  shared.warn('on', 2);
  setLogging(false);
  shared.warn('off again');
  expect(page.mock.calls).toEqual([['on', 2]]);
});

test('an uncaught error is reported with what is known about it, without secrets', () => {
  const reports: string[] = [];
  vi.stubGlobal('ThisIsAMobileApp', true);
  vi.stubGlobal('postMobileError', (report: string) => reports.push(report));
  setLogging(true);
  const error = Object.assign(new Error('no ws://x?access_token=s3cret'), { stack: 'at work' });
  expect(onerror?.('Uncaught', 'page.js', 3, 14, error)).toBe(false);
  reportUncaughtError('Script error.', undefined, 0, 0, Object.assign(new Error(''), { stack: '' }));
  reportUncaughtError('Script error.');

  // The JSON is indented, so the first brace at the start of a line ends the details; message and
  // stack follow.
  const [full, silent, bare] = reports.map((report) => /^jserror (\{.*?\n\})\n(.*)$/s.exec(report)!);
  expect(JSON.parse(full![1]!)).toEqual({
    userAgent: navigator.userAgent.toLowerCase(),
    vendor: navigator.vendor.toLowerCase(),
    message: 'Uncaught',
    source: 'page.js',
    line: 3,
    column: 14,
  });
  expect(full![1]).toContain('{\n  "userAgent": "');
  expect(full![2]).toBe('no ws://x?access_token=***\nat work\n');
  expect(silent![2]).toBe('(no message)\n(no stack)\n');
  expect(bare![2]).toBe('(no err)\n(no err)\n');
  // JSON leaves out undefined members, here source, line and column.
  expect(Object.keys(JSON.parse(bare![1]!))).toEqual(['userAgent', 'vendor', 'message']);
});

test('a report takes the open connection, or else a request beside the page', () => {
  const sent: unknown[] = [];
  // `logServer` must swallow this rejection, or it would surface as an unhandled one.
  const request = vi.spyOn(window, 'fetch').mockRejectedValue(new Error('offline'));

  // This passes `instanceof WebSocket` without connecting. Its own `readyState`, 1 for open, hides
  // the prototype's getter, which would throw on such an object.
  const early = Object.create(WebSocket.prototype, { readyState: { value: 1 } });
  vi.stubGlobal('socket', Object.assign(early, { send: (text: string) => sent.push(['early', text]) }));
  logServer('1');

  let isConnected = true;
  vi.stubGlobal('socket', {
    connected: () => isConnected,
    sendMessage: (text: string) => sent.push(['socket', text]),
  });
  logServer('2');
  expect(request).not.toHaveBeenCalled();

  isConnected = false;
  logServer('3');
  // The polling channel is open as well, but it is no socket of the page.
  vi.stubGlobal('socket', { readyState: 1, send: (text: string) => sent.push(['polling', text]) });
  logServer('4');
  expect(sent).toEqual([
    ['early', '1'],
    ['socket', '2'],
  ]);
  expect(request.mock.calls.map(([, options]) => options?.body)).toEqual(['3', '4']);
  expect(String(request.mock.calls[0]![0])).toBe(new URL('logging.html', location.href.split('?')[0]).href);
});
