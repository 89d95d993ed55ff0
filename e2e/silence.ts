import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import type { Editor } from './editor';

/** One connection between a page and the core. */
interface Line {
  /** To the page and to the core. */
  ends: [Socket, Socket];
  isSilent: boolean;
}

/**
 * A network that loses all that is sent over it, and tells neither side; or one that breaks down, which both notice; or one
 * that keeps the page waiting.
 */
export class SilentNetwork {
  private readonly lines = new Set<Line>();
  private isDown = false;

  private constructor(private readonly corePort: number) {}

  /** Call it before the editor opens a document. */
  static async under(editor: Editor): Promise<SilentNetwork> {
    const address = new URL(editor.address);
    const network = new SilentNetwork(Number(address.port));
    const server = createServer((page) => network.lead(page));
    await new Promise<void>((resolve) => void server.listen(0, address.hostname, resolve));
    // It is there as long as the tests are.
    server.unref();
    address.port = String((server.address() as AddressInfo).port);
    editor.address = address.href;
    return network;
  }

  /** From now on, for all that is connected. */
  fallSilent(): void {
    for (const line of this.lines) line.isSilent = true;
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

  /** The browser notices at last, and the page connects anew. */
  end(): void {
    this.isDown = false;
    for (const line of this.lines) if (line.isSilent) this.cut(line);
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
    const line: Line = { ends: [page.setNoDelay(), core], isSilent: false };
    this.lines.add(line);
    for (const [from, to] of [
      [page, core],
      [core, page],
    ] as const) {
      from.on('data', (bytes) => line.isSilent || to.write(bytes));
      // Whoever breaks off says so by closing, too.
      from.on('error', () => {});
      from.on('close', () => {
        if (line.isSilent) return;
        this.lines.delete(line);
        to.end();
      });
    }
  }
}
