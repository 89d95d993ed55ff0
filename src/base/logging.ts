import { redact } from './redact';

const operations = [
  'error',
  'warn',
  'info',
  'debug',
  'trace',
  'log',
  'assert',
  'time',
  'timeEnd',
  'group',
  'groupEnd',
] as const;

type Operation = (typeof operations)[number];

/** What every module logs through. */
export type ConsoleWrapper = Pick<Console, Operation> & {
  /** Spares you the work of building a long text that nobody would see. */
  isOn: boolean;
};

const silent = (): void => {};

function forEachOperation(make: (name: Operation) => (...values: never[]) => void): Pick<Console, Operation> {
  return Object.fromEntries(operations.map((name) => [name, make(name)])) as Pick<Console, Operation>;
}

export function createSilentConsole(): ConsoleWrapper {
  return Object.assign(
    { isOn: false },
    forEachOperation(() => silent),
  );
}

/** Switches `app.console` on or off in place, since the record is shared by several scripts of the page. */
export function setLogging(isOn: boolean): void {
  const page: Partial<Console> = console;
  // Bound, not wrapped: the browser's console then shows the line that logged.
  const forward = (name: Operation) => page[name]?.bind(page) ?? silent;
  Object.assign(app.console, { isOn }, forEachOperation(isOn ? forward : () => silent));
  // A listener would come on top of the one that another script of the page has set.
  // oxlint-disable-next-line unicorn/prefer-add-event-listener
  if (isOn) globalThis.onerror = reportUncaughtError;
}

/** Sends a "jserror" report. Answers that the error is not handled, so that the browser shows it as well. */
export function reportUncaughtError(
  message: string | Event,
  source?: string,
  line?: number,
  column?: number,
  error?: Error,
): boolean {
  const details = {
    userAgent: navigator.userAgent.toLowerCase(),
    vendor: navigator.vendor?.toLowerCase(),
    message: typeof message === 'string' ? redact(message) : undefined,
    source: source && redact(source),
    line,
    column,
  };
  const description = error ? error.message || '(no message)' : '(no err)';
  const stack = error ? error.stack || '(no stack)' : '(no err)';
  logServer(`jserror ${JSON.stringify(details, null, 2)}\n${redact(`${description}\n${stack}`)}\n`);
  return false;
}

/** Sends a report by the first road that is open. Nobody learns whether it arrived. */
export function logServer(report: string): void {
  const { socket } = globalThis;
  if (ThisIsAMobileApp) {
    postMobileError(report);
  } else if (socket instanceof WebSocket && socket.readyState === WebSocket.OPEN) {
    socket.send(report);
  } else if (socket && 'sendMessage' in socket && socket.connected()) {
    socket.sendMessage(report);
  } else {
    const headers = { 'Content-type': 'application/json; charset=utf-8' };
    fetch(new URL('logging.html', location.origin + location.pathname), {
      method: 'POST',
      headers,
      body: report,
    }).catch(silent);
  }
}
