import type { IncomingMessage, ServerResponse } from 'node:http';
import { readAll } from '../shared/read-all';

const localNames = ['127.0.0.1', 'localhost', '[::1]'];

/**
 * A foreign page can make its own name point to this computer, and would then count as ours. It cannot make the
 * browser send one of these names, though.
 */
export function isLocalRequest({ headers }: IncomingMessage): boolean {
  return isLocalAddress(`http://${headers.host}`);
}

export function isLocalAddress(address: string): boolean {
  return URL.canParse(address) && localNames.includes(new URL(address).hostname);
}

/** Browsers name the page that sends a request. Programs other than browsers name none. */
export function isFromOwnPage({ headers }: IncomingMessage): boolean {
  return headers.origin === undefined || headers.origin === `http://${headers.host}`;
}

const longestBody = 64 * 1024 * 1024;

export function readBody(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  return readAll(request, longestBody);
}

/** Nothing when the body is no form. */
export async function readForm(request: IncomingMessage): Promise<FormData | undefined> {
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' };
  return new Response(await readBody(request), { headers }).formData().catch(() => undefined);
}

export function sendStatus(response: ServerResponse, status: number, text = ''): void {
  response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
}

export function sendHtml(response: ServerResponse, html: string): void {
  response
    .writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' })
    .end(html);
}
