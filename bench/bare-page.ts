import { once } from 'node:events';
import { createServer, request, type IncomingMessage } from 'node:http';
import { connect, type AddressInfo } from 'node:net';
import { promisify } from 'node:util';
import type { Page } from '@playwright/test';

/** What one of our pages has come to when one can work with its document. */
export interface FinishedPage {
  markup: string;
  /** The part of it that shows the document. */
  canvasMarkup: string;
  /** What it has asked the core for until then. */
  tileRequests: string[];
}

export function readMarkup(page: Page): Promise<Pick<FinishedPage, 'markup' | 'canvasMarkup'>> {
  return page.evaluate(() => {
    for (const element of bodyWhenReady.querySelectorAll('script, #early-picture')) element.remove();
    return {
      markup: bodyWhenReady.outerHTML.replace(/<\/body>$/, ''),
      canvasMarkup: bodyWhenReady.querySelector('#document-canvas')!.outerHTML,
    };
  });
}

export interface BarePage {
  /** Documents have the same path here as at the core. */
  origin: string;
  /** What it serves from now on. */
  finished: FinishedPage | undefined;
  /** Without any elements but the canvas. */
  isCanvasAlone: boolean;
  close(): Promise<void>;
}

/**
 * Serves a page that does what no page like ours can do without. It loads the same scripts and styles from the same core,
 * and compiles and runs them, but what they define builds nothing: all elements are in its markup. It asks for the same
 * tiles as soon as it knows the document, and paints them as soon as they are there. When its scripts have run, too, it is
 * ready.
 */
export async function serveBarePage(coreAddress: string): Promise<BarePage> {
  const { hostname, port } = new URL(coreAddress);
  const server = createServer((question, response) => {
    const { url: path, method, headers } = question;
    question.pipe(
      request({ hostname, port, path, method, headers }, (answer) => {
        if (!path?.includes('/app.html')) {
          response.writeHead(answer.statusCode!, answer.headers);
          answer.pipe(response);
        } else void readText(answer).then((page) => response.end(strip(page, bare)));
      }),
    );
  });
  server.on('upgrade', ({ url, rawHeaders }: IncomingMessage, stream, head) => {
    const fields = rawHeaders.map((text, index) => text + (index % 2 === 0 ? ': ' : '\r\n'));
    const core = connect(Number(port), hostname);
    core.write(`GET ${url} HTTP/1.1\r\n${fields.join('')}\r\n`);
    core.write(head);
    core.pipe(stream).pipe(core);
    for (const end of [core, stream]) end.on('error', () => core.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const bare: BarePage = {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    finished: undefined,
    isCanvasAlone: false,
    async close() {
      server.closeAllConnections();
      await promisify(server.close.bind(server))();
    },
  };
  return bare;
}

async function readText(answer: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of answer) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks).toString();
}

/** The last script of the page waits for translations before it begins to build anything. Here, they never come. */
function strip(page: string, { finished, isCanvasAlone }: BarePage): string {
  const { markup, canvasMarkup, tileRequests } = finished!;
  const firstScript = '<script src="bootstrap.js"></script>';
  const [head] = page.split('<body>');
  const [, scripts] = page.split(firstScript);
  return `${head}${isCanvasAlone ? `<body>${canvasMarkup}` : markup}${firstScript}
    <script>
      translationsLoading = new Promise(() => {});
      (${showTiles.toString()})(${JSON.stringify(tileRequests)});
    </script>${scripts}`;
}

/** Runs in the page. */
function showTiles(tileRequests: string[]): void {
  const hasLoaded = new Promise((resolve) => addEventListener('DOMContentLoaded', resolve));
  const transport = globalThis.socket as WebSocket;
  const decoder = new TextDecoder();
  const pictures: Promise<ImageBitmap>[] = [];
  let awaited = 0;
  // In place of the handler that keeps what comes for the last script.
  const onmessage = ({ data }: MessageEvent<string | ArrayBuffer>): void => {
    const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);
    const end = bytes.indexOf(10);
    const line = decoder.decode(end < 0 ? bytes : bytes.subarray(0, end));
    if (line.startsWith('status:'))
      for (const request of tileRequests) {
        awaited += request.match(/tileposx=(\S+)/)![1]!.split(',').length;
        transport.send(request);
      }
    if (!line.startsWith('tile:')) return;
    pictures.push(createImageBitmap(new Blob([bytes.subarray(end + 1)])));
    if (pictures.length === awaited) void paint();
  };
  Object.assign(transport, { onmessage });

  async function paint(): Promise<void> {
    const tiles = await Promise.all(pictures);
    requestAnimationFrame(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#document-canvas')!;
      const context = canvas.getContext('2d', { alpha: false })!;
      context.fillStyle = 'white';
      context.fillRect(0, 0, canvas.width, canvas.height);
      const columns = Math.ceil(canvas.width / 256);
      for (const [index, tile] of tiles.entries())
        context.drawImage(tile, (index % columns) * 256, Math.floor(index / columns) * 256);
      markWhenSeen();
      void hasLoaded.then(markWhenReady);
    });
  }
}
