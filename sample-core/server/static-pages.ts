import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { contentTypeOf } from './content-types';
import { sendStatus } from './http';

export async function sendPageFile(
  response: ServerResponse,
  folder: 'pages' | 'services',
  name: string,
): Promise<void> {
  const type = contentTypeOf(name);
  const isPlainName = /^[\w-]+\.\w+$/.test(name);
  const content =
    type &&
    isPlainName &&
    (await readFile(new URL(`../${folder}/${name}`, import.meta.url)).catch(() => undefined));
  if (content) response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(content);
  else sendStatus(response, 404, 'There is no such file.');
}
