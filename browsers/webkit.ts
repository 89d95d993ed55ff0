/*
 * Starts WebKit's driver under a virtual screen, opens one session with its small browser, and
 * returns a page whose methods are HTTP requests to that session. Port and session path are shared
 * through the closure. The steps depend on each other: a free port, a driver that answers on it,
 * the session, then the window's size.
 */
import { spawn } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';
import { once } from 'node:events';
import { end } from './processes';
import type { RemotePage } from './remote-page';

/** The small browser that comes with the WebKit library, driven over WebDriver. */
export async function startWebKit(): Promise<RemotePage> {
  const port = await findFreePort();
  const server = '-screen 0 1400x1000x24';
  const parameters = ['-a', '-s', server, 'WebKitWebDriver', `--port=${port}`];
  // Being detached makes it the leader of a process group, which end() needs to stop the browser
  // and the virtual screen as well.
  const driver = spawn('xvfb-run', parameters, { stdio: 'ignore', detached: true });
  const ask = async (method: string, path: string, body?: object): Promise<unknown> => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      body: body && JSON.stringify(body),
    });
    // Failures have a JSON body too, so it is read before the status is judged.
    const { value } = (await response.json()) as { value: unknown };
    if (!response.ok) throw new Error((value as { message: string }).message);
    return value;
  };
  await until(() => ask('GET', '/status'));
  const options = { binary: findMiniBrowser(), args: ['--automation'] };
  const session = (await ask('POST', '/session', {
    capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': options } },
  })) as { sessionId: string };
  const path = `/session/${session.sessionId}`;
  await ask('POST', `${path}/window/rect`, { x: 0, y: 0, width: 1280, height: 880 });

  const evaluate: RemotePage['evaluate'] = async (expression) => {
    // With no args, the driver's callback is the first argument. A rejection comes back as {
    // thrown }, so no expression may return an object with a field of that name.
    const script = `const done = arguments[0];
      Promise.resolve(${expression}).then(done, (error) => done({ thrown: String(error) }));`;
    const value = await ask('POST', `${path}/execute/async`, { script, args: [] });
    const { thrown } = (value ?? {}) as { thrown?: string };
    if (thrown) throw new Error(thrown);
    return value;
  };

  return {
    evaluate,
    async goTo(url) {
      await ask('POST', `${path}/url`, { url });
    },
    async act(actions) {
      await ask('POST', `${path}/actions`, { actions });
    },
    async turnWheel({ x, y }, deltaY, ctrlKey) {
      // The driver's own wheel doesn't know which keys are held.
      const event = JSON.stringify({
        clientX: x,
        clientY: y,
        deltaY,
        ctrlKey,
        bubbles: true,
        cancelable: true,
      });
      await evaluate(
        `document.elementFromPoint(${x}, ${y}).dispatchEvent(new WheelEvent('wheel', ${event}))`,
      );
    },
    async takePicture() {
      return (await ask('GET', `${path}/screenshot`)) as string;
    },
    async close() {
      // With a crashed browser this may fail, and the driver must still be ended.
      await ask('DELETE', path).catch(() => {});
      await end(driver);
    },
  };
}

/** It lies beside the library, in a folder that carries both their versions. */
function findMiniBrowser(): string {
  const folders = readdirSync('/usr/lib').filter((name) => name.endsWith('-linux-gnu'));
  for (const folder of folders)
    for (const name of readdirSync(`/usr/lib/${folder}`)) {
      const path = `/usr/lib/${folder}/${name}/MiniBrowser`;
      // Fits webkit2gtk-4.1 as well as webkitgtk-6.0, for instance.
      if (/^webkit2?gtk-/.test(name) && existsSync(path)) return path;
    }
  throw new Error('There is no MiniBrowser. Install "webkit2gtk-driver".');
}

async function findFreePort(): Promise<number> {
  // Port 0 lets the system choose; the server must be closed before the driver can have the port.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, 'close');
  return port;
}

async function until(attempt: () => Promise<unknown>): Promise<void> {
  for (let index = 0; index < 200; index += 1) {
    try {
      await attempt();
      return;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }
  // After 200 failures, at least 10 seconds, the last attempt is made without a catch, so its
  // error reaches the caller.
  await attempt();
}
