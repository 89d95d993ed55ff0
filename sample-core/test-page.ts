import { WebSocket } from 'ws';
import type { SampleCore } from './main';

interface Frame {
  text: string;
  /** Bytes behind the first line of a byte frame. */
  image?: Buffer;
}

/** Speaks like a page, for tests that need no browser. */
export class TestPage {
  private frames: Frame[] = [];
  private onFrame: () => void = () => {};
  private readonly socket: WebSocket;

  private constructor(address: string, headers: Record<string, string> = {}) {
    this.socket = new WebSocket(address, { headers });
    this.socket.on('message', (data: Buffer, isBinary) => {
      const end = isBinary ? data.indexOf('\n') : data.length;
      this.frames.push({
        text: data.toString('utf8', 0, end),
        image: isBinary ? data.subarray(end + 1) : undefined,
      });
      this.onFrame();
    });
  }

  /** Connects, and loads the document. A page that comes back has the same `startMs` as before. */
  static async open(
    { address }: SampleCore,
    documentName: string,
    { startMs = Math.random() * 1e9, parameters = '', load = '', headers = {} } = {},
  ): Promise<TestPage> {
    const document = `${address}documents/${encodeURIComponent(documentName)}`;
    const body = encodeURIComponent(`${document}?${parameters}`);
    const page = new TestPage(
      `${address.replace('http', 'ws')}mivo/${body}/ws?WOPISrc=${encodeURIComponent(document)}&compat=/ws`,
      headers,
    );
    await new Promise((resolve, reject) => page.socket.once('open', resolve).once('error', reject));
    page.send(`mivoclient 0.1 ${startMs + 1000} 1000`, `load url=${encodeURIComponent(document)}${load}`);
    return page;
  }

  get texts(): string[] {
    return this.frames.map((frame) => frame.text);
  }

  send(...messages: string[]): void {
    for (const message of messages) this.socket.send(message);
  }

  /** The first frame that begins so, as soon as it is there. It and all before it are then forgotten. */
  async next(beginning: string): Promise<Frame> {
    for (;;) {
      const index = this.frames.findIndex((frame) => frame.text.startsWith(beginning));
      const [frame] = index < 0 ? [] : this.frames.splice(0, index + 1).slice(-1);
      if (frame) return frame;
      await new Promise<void>((resolve) => (this.onFrame = resolve));
    }
  }

  /** What the core says does not get here any more, and the core is not told. */
  goDeaf(): void {
    this.socket.pause();
  }

  async close(): Promise<void> {
    const closed = new Promise((resolve) => this.socket.once('close', resolve));
    this.socket.close();
    await closed;
  }
}
