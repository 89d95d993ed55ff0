import type { ServerResponse } from 'node:http';
import { findDownload, typeOfDownload } from '../shared/downloads';
import { sendStatus } from './http';

/** Pages fetch what they asked to download at "/mivo/<document>/download/<id>?...". */
export function sendDownload(response: ServerResponse, path: string, isShown: boolean): void {
  const id = /\/download\/([0-9a-f]+)/.exec(path)?.[1] ?? '';
  const download = findDownload(id);
  if (!download) {
    sendStatus(response, 404, 'There is no such download.');
    return;
  }
  const place = isShown ? 'inline' : 'attachment';
  response
    .writeHead(200, {
      'Content-Type': typeOfDownload(download),
      'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(download.name)}`,
      'Cache-Control': 'no-store',
      'X-Content-Type-Options': 'nosniff',
      // What a document holds must not run as a page of ours.
      'Content-Security-Policy': 'sandbox',
    })
    .end(download.content);
}
