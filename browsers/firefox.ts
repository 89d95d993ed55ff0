/*
 * Starts Firefox without a window and offers it as a `RemotePage`, whose methods each become one
 * or more protocol commands for a single tab. Starting has a fixed order: write the profile,
 * launch, read the address from the error stream, connect, begin the session, and only then ask
 * for the tab. `BidiSession` matches each answer to its command by number.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { end } from './processes';
import type { RemotePage } from './remote-page';

const preferences = {
  // Pages may use the clipboard as if the user had allowed it.
  'dom.events.testing.asyncClipboard': true,
  'browser.shell.checkDefaultBrowser': false,
  'datareporting.policy.dataSubmissionEnabled': false,
};

/** Firefox with a fresh profile, driven over WebDriver BiDi. */
export async function startFirefox(): Promise<RemotePage> {
  const profile = await mkdtemp(join(tmpdir(), 'firefox-'));
  const lines = Object.entries(preferences).map(
    ([name, value]) => `user_pref(${JSON.stringify(name)}, ${JSON.stringify(value)});`,
  );
  // Firefox reads this file when it starts, so it must be there before the launch.
  await writeFile(join(profile, 'user.js'), lines.join('\n'));
  // Port 0 lets the system choose a free one, so several browsers can run side by side. This is
  // why the address has to be read from the output.
  const parameters = [
    '--headless',
    '--remote-debugging-port=0',
    '--profile',
    profile,
    '--width=1280',
    '--height=900',
    // Without a page at first, the keyboard would stay in the address bar.
    'about:license',
  ];
  // Only the error stream is piped, for `findAddress`. Detached, the browser leads a process group
  // of its own on Unix systems.
  const browser = spawn('firefox-esr', parameters, { stdio: ['ignore', 'ignore', 'pipe'], detached: true });
  const session = new BidiSession(await findAddress(browser));
  // Sending on a socket that is still connecting throws, so nothing may go out before this.
  await session.opened;
  await session.send('session.new', { capabilities: {} });
  const { contexts } = (await session.send('browsingContext.getTree', {})) as {
    contexts: { context: string }[];
  };
  const context = contexts[0]!.context;
  // The window's size includes the browser's own bars, so the page's area is set separately.
  await session.send('browsingContext.setViewport', { context, viewport: { width: 1280, height: 800 } });

  return {
    async goTo(url) {
      await session.send('browsingContext.navigate', { context, url, wait: 'complete' });
    },
    async evaluate(expression) {
      // Plain data travels as JSON: the protocol has a form of its own for each type.
      const answer = (await session.send('script.evaluate', {
        expression: `Promise.resolve(${expression}).then((value) => JSON.stringify(value))`,
        target: { context },
        awaitPromise: true,
        userActivation: true,
      })) as { type: string; result: { value?: string }; exceptionDetails?: { text: string } };
      if (answer.type === 'exception') throw new Error(answer.exceptionDetails?.text);
      // `JSON.stringify` gives no text for undefined, so the answer then has no value to parse.
      return answer.result.value === undefined ? undefined : JSON.parse(answer.result.value);
    },
    async act(actions) {
      await session.send('input.performActions', { context, actions });
    },
    async turnWheel(place, deltaY) {
      const turn = { type: 'scroll', ...place, deltaX: 0, deltaY };
      const actions = [{ type: 'wheel', id: 'wheel', actions: [turn] }];
      await session.send('input.performActions', { context, actions });
    },
    async takePicture() {
      return ((await session.send('browsingContext.captureScreenshot', { context })) as { data: string })
        .data;
    },
    async close() {
      session.close();
      // The browser ends before its profile is deleted, as it may write there while it runs.
      await end(browser);
      await rm(profile, { recursive: true, force: true });
    },
  };
}

/** Firefox tells on its error stream where it listens. */
function findAddress(browser: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let told = '';
    browser.stderr!.on('data', (data: Buffer) => {
      // Output arrives in pieces, so they are gathered. The whole text also goes into the error if
      // the browser exits first.
      told += data.toString();
      const address = /WebDriver BiDi listening on (ws:\S+)/.exec(told)?.[1];
      if (address) resolve(`${address}/session`);
    });
    browser.once('error', reject);
    // An exit after the address was found changes nothing, as a promise settles only once.
    browser.once('exit', () => reject(new Error(`Firefox did not start:\n${told}`)));
  });
}

/** Commands and their answers, which may come in any order. */
class BidiSession {
  readonly opened: Promise<void>;
  private readonly socket: WebSocket;
  private readonly waiting = new Map<
    number,
    { resolve(result: unknown): void; reject(error: Error): void }
  >();
  private lastId = 0;

  constructor(address: string) {
    this.socket = new WebSocket(address);
    this.opened = new Promise((resolve, reject) => {
      this.socket.once('open', resolve);
      this.socket.once('error', reject);
    });
    this.socket.on('message', (data: Buffer) => this.receive(data.toString()));
  }

  send(method: string, params: object): Promise<unknown> {
    this.lastId += 1;
    // Kept in a constant, because `lastId` moves on with the next command while this one still
    // waits.
    const id = this.lastId;
    this.socket.send(JSON.stringify({ id, method, params }));
    // Registered after sending, yet in time: no message is handled before the running code has
    // ended.
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  close(): void {
    this.socket.close();
  }

  private receive(text: string): void {
    const answer = JSON.parse(text) as { id?: number; type: string; result?: unknown; message?: string };
    // Events carry no number and are looked up as 0. Numbers start at 1, so they find no waiter
    // and are ignored.
    const waiter = this.waiting.get(answer.id ?? 0);
    this.waiting.delete(answer.id ?? 0);
    if (answer.type === 'success') waiter?.resolve(answer.result);
    else if (answer.type === 'error') waiter?.reject(new Error(answer.message));
  }
}
