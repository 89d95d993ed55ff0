import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { sendStatus } from './http';

const types = new Map([
  ['.css', 'text/css'],
  ['.html', 'text/html'],
  ['.js', 'text/javascript'],
]);

/** A file of `pages/`. */
export async function sendPageFile(response: ServerResponse, name: string): Promise<void> {
  const type = types.get(extname(name));
  if (!type || !/^[\w-]+\.\w+$/.test(name)) {
    sendStatus(response, 404, 'There is no such file.');
    return;
  }
  const content = await readFile(new URL(`../pages/${name}`, import.meta.url));
  response
    .writeHead(200, { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-store' })
    .end(content);
}
