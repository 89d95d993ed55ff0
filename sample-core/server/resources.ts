import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { decodeOrKeep } from '../protocol/request';
import { contentTypeOf } from './content-types';
import { sendStatus } from './http';

const builtFolder = fileURLToPath(new URL('../../dist/', import.meta.url));
const resourcesFolder = join(builtFolder, 'browser');

const compressedTypes = /^text\/|json|svg/;

/** Read anew each time, so that a build shows without a restart. */
export async function readPageTemplate(): Promise<{ template: string; version: string }> {
  const [template, version] = await Promise.all(
    ['app.html', 'version.txt'].map((name) => readFile(join(builtFolder, name), 'utf8')),
  );
  return { template: template ?? '', version: (version ?? '').trim() };
}

/** A file of the built page. `path` is what follows the version in the address. */
export async function sendResource(
  request: IncomingMessage,
  response: ServerResponse,
  version: string,
  path: string,
): Promise<void> {
  const file = resolve(resourcesFolder, decodeOrKeep(path));
  const type = contentTypeOf(file);
  const facts = file.startsWith(resourcesFolder + sep) ? await stat(file).catch(() => undefined) : undefined;
  if (!type || !facts?.isFile()) {
    sendStatus(response, 404, 'There is no such file.');
    return;
  }
  const isCurrent = version === (await readPageTemplate()).version;
  const encoding = compressedTypes.test(type) ? bestEncoding(request) : undefined;
  const body = await read(file, facts.mtimeMs, encoding);
  response.writeHead(200, {
    'Content-Type': type,
    'Content-Length': body.length,
    // Another build has another version in its address, so what the address names never changes.
    'Cache-Control': isCurrent ? 'public, max-age=31536000, immutable' : 'no-cache',
    'X-Content-Type-Options': 'nosniff',
    Vary: 'Accept-Encoding',
    ...(encoding && { 'Content-Encoding': encoding }),
    // It runs the scripts of slideshows, wherever it is opened.
    ...(path === 'slideshow.html' && {
      'Content-Security-Policy': 'sandbox allow-scripts allow-popups allow-popups-to-escape-sandbox',
    }),
  });
  response.end(body);
}

type Encoding = 'br' | 'gzip';

function bestEncoding({ headers }: IncomingMessage): Encoding | undefined {
  const accepted = String(headers['accept-encoding'] ?? '');
  return (['br', 'gzip'] as const).find((encoding) => accepted.includes(encoding));
}

/** Compressing takes much longer than sending, so we keep the result until the file changes. */
const kept = new Map<string, { modifiedAtMs: number; body: Promise<Buffer> }>();

function read(file: string, modifiedAtMs: number, encoding: Encoding | undefined): Promise<Buffer> {
  const key = `${encoding} ${file}`;
  const known = kept.get(key);
  if (known?.modifiedAtMs === modifiedAtMs) return known.body;
  const body = readFile(file).then((content) => compress(content, encoding));
  kept.set(key, { modifiedAtMs, body });
  body.catch(() => kept.delete(key));
  return body;
}

async function compress(content: Buffer, encoding: Encoding | undefined): Promise<Buffer> {
  if (encoding === 'gzip') return promisify(gzip)(content);
  if (encoding === 'br')
    return promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } });
  return content;
}
