import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import type { Editor } from './editor';

/** One connection between a page and the core. */
interface Line {
  /** To the page and to the core. */
  ends: [Socket, Socket];
  /** Since when nothing has come through. */
  silentSinceMs?: number;
  /** Goes on after the silence. */
  resuming?: NodeJS.Timeout;
}

/** Falls silent, and tells neither side; or breaks down, which both notice; or keeps the page waiting. */
export class FailingNetwork {
  private readonly lines = new Set<Line>();
  private isDown = false;
  private isSilentForAll = false;

  private constructor(private readonly corePort: number) {}

  /** Call it before the editor opens a document. */
  static async under(editor: Editor): Promise<FailingNetwork> {
    const address = new URL(editor.address);
    const network = new FailingNetwork(Number(address.port));
    const server = createServer((page) => network.lead(page));
    await new Promise<void>((resolve) => void server.listen(0, address.hostname, resolve));
    // It is there as long as the tests are.
    server.unref();
    address.port = String((server.address() as AddressInfo).port);
    editor.address = address.href;
    return network;
  }

  /** From now on, for all that is connected. With `isForAll`, who connects meanwhile gets no answer either. */
  fallSilent({ isForAll = false } = {}): void {
    this.isSilentForAll = isForAll;
    for (const line of this.lines) silence(line);
  }

  /** What the core says from now on arrives only after `letAnswersGo`. */
  holdAnswers(): void {
    for (const { ends } of this.lines) ends[1].pause();
  }

  letAnswersGo(): void {
    for (const { ends } of this.lines) ends[1].resume();
  }

  /** Cuts what is connected, and lets nobody connect until the end. */
  breakDown(): void {
    this.isDown = true;
    for (const line of this.lines) this.cut(line);
  }

  /** The browser notices at last, and the page connects anew. What was said meanwhile is lost. */
  end(): void {
    this.isDown = false;
    this.isSilentForAll = false;
    for (const line of this.lines) if (line.silentSinceMs !== undefined) this.cut(line);
  }

  /** Nobody notices. Both sides have said everything again, at longer and longer intervals, until it comes through. */
  endUnnoticed(): void {
    this.isSilentForAll = false;
    for (const line of this.lines)
      if (line.silentSinceMs !== undefined)
        line.resuming = setTimeout(() => this.resume(line), findNextTryMs(Date.now() - line.silentSinceMs));
  }

  private resume(line: Line): void {
    delete line.silentSinceMs;
    // Who has given up meanwhile has nothing more to say.
    if (line.ends.some(({ destroyed }) => destroyed)) this.cut(line);
    else for (const end of line.ends) end.uncork();
  }

  private cut(line: Line): void {
    this.lines.delete(line);
    for (const end of line.ends) end.destroy();
  }

  private lead(page: Socket): void {
    if (this.isDown) {
      page.destroy();
      return;
    }
    const core = connect({ port: this.corePort, host: '127.0.0.1', noDelay: true });
    const line: Line = { ends: [page.setNoDelay(), core] };
    if (this.isSilentForAll) silence(line);
    this.lines.add(line);
    for (const [from, to] of [
      [page, core],
      [core, page],
    ] as const) {
      from.on('data', (bytes) => to.write(bytes));
      // Whoever breaks off says so by closing, too.
      from.on('error', () => {});
      from.on('close', () => {
        if (line.silentSinceMs !== undefined) return;
        this.lines.delete(line);
        to.end();
      });
    }
  }
}

function silence(line: Line): void {
  clearTimeout(line.resuming);
  if (line.silentSinceMs !== undefined) return;
  line.silentSinceMs = Date.now();
  for (const end of line.ends) end.cork();
}

/** After 1 second, 3, 7, 15 and so on. */
function findNextTryMs(silentMs: number): number {
  let tryMs = 1000;
  while (tryMs < silentMs) tryMs = 2 * tryMs + 1000;
  return tryMs - silentMs;
}
