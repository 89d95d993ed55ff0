import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { createCanvas } from '@napi-rs/canvas';
import { WebSocketServer } from 'ws';

/** What every page like ours has to do: load files as large as ours, connect, and paint one tile. */
const page = `<!doctype html>
<link rel="stylesheet" href="bundle.css">
<canvas width="256" height="256"></canvas>
<script>
  const socket = new WebSocket('ws://' + location.host);
  const hasLoaded = new Promise((resolve) => addEventListener('load', resolve));
  socket.onopen = () => socket.send('tile');
  socket.onmessage = async ({ data }) => {
    const tile = await createImageBitmap(data);
    await hasLoaded;
    document.querySelector('canvas').getContext('2d').drawImage(tile, 0, 0);
    requestAnimationFrame(() => performance.mark('document'));
  };
</script>
<script defer src="bundle.js"></script>`;

const types: Record<string, string> = { '/bundle.css': 'text/css', '/bundle.js': 'text/javascript' };

export interface BarePage {
  address: string;
  close(): Promise<void>;
}

/** Serves it, with the files of the last build. */
export async function serveBarePage(): Promise<BarePage> {
  const files = new Map<string, Buffer>();
  for (const path of Object.keys(types)) {
    const content = await readFile(`dist/browser${path}`, 'utf8');
    // The browser reads them and has nothing to do.
    const comment = `/*${content.replaceAll('*/', '* /')}*/`;
    const params = { [constants.BROTLI_PARAM_QUALITY]: 5 };
    files.set(path, await promisify(brotliCompress)(comment, { params }));
  }
  const server = createServer(({ url = '' }, response) => {
    const file = files.get(url);
    if (!file)
      response.writeHead(200, { 'Content-Type': 'text/html', 'Cache-Control': 'no-store' }).end(page);
    else
      response
        .writeHead(200, {
          'Content-Type': types[url],
          'Content-Encoding': 'br',
          'Cache-Control': 'public, max-age=31536000, immutable',
        })
        .end(file);
  });
  const tile = createCanvas(256, 256).toBuffer('image/png');
  const sockets = new WebSocketServer({ server });
  sockets.on('connection', (socket) => socket.on('message', () => socket.send(tile)));
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      server.closeAllConnections();
      await promisify(server.close.bind(server))();
    },
  };
}
