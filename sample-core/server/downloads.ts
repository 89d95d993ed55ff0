import type { ServerResponse } from 'node:http';
import { findDownload } from '../shared/downloads';
import { slideshowPolicy } from '../slides/slideshow-player';
import { contentTypeOf } from './content-types';
import { sendStatus } from './http';

/** Pages fetch what they asked to download at "/mivo/<document>/download/<id>?...". */
export function sendDownload(response: ServerResponse, path: string, isShown: boolean): void {
  const id = /\/download\/([0-9a-f]+)/.exec(path)?.[1] ?? '';
  const download = findDownload(id);
  if (!download) {
    sendStatus(response, 404, 'There is no such download.');
    return;
  }
  const type = contentTypeOf(download.name) ?? 'application/octet-stream';
  // Pages play it in a frame.
  const isSlideshow = type === 'image/svg+xml';
  const place = isShown || isSlideshow ? 'inline' : 'attachment';
  response
    .writeHead(200, {
      'Content-Type': type,
      'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(download.name)}`,
      'Cache-Control': 'no-store',
      'X-Content-Type-Options': 'nosniff',
      // What a document holds must not run as a page of ours. A PDF can't, and WebKit would show nothing of it.
      ...(type !== 'application/pdf' && {
        'Content-Security-Policy': isSlideshow ? slideshowPolicy : 'sandbox',
      }),
    })
    .end(download.content);
}
