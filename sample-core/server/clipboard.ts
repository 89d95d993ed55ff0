import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Core } from '../core';
import { readClipboardContent, writeClipboardContent } from '../protocol/clipboard-content';
import type { DocumentSession } from '../shared/document-session';
import type { View } from '../shared/view';
import { troubles } from '../troubles';
import { isLocalAddress, readForm, sendStatus } from './http';

/** Pages fetch the content of a view's clipboard here, those of other servers on this computer included, and put theirs in. */
export async function answerClipboard(
  request: IncomingMessage,
  response: ServerResponse,
  parameters: URLSearchParams,
  core: Core,
): Promise<void> {
  const { origin } = request.headers;
  if (origin && isLocalAddress(origin)) response.setHeader('Access-Control-Allow-Origin', origin);

  // Whoever knows the key has been given the address by the view itself.
  const session = await core.library.openedAt(parameters.get('WOPISrc') ?? '');
  const view = session && findView(session, parameters, core);
  if (!view) sendStatus(response, 404, 'There is no such clipboard.');
  else if (request.method === 'POST') await fill(view, request, response);
  else if (troubles.get(session.file.name)?.forbidsCopying)
    sendStatus(response, 403, 'This document may not be copied.');
  else sendContent(view, response, parameters.get('MimeType'));
}

function findView(session: DocumentSession, parameters: URLSearchParams, core: Core): View | undefined {
  if (parameters.get('ServerId') !== core.identity.Id) return undefined;
  return session.viewWithClipboardKey(Number(parameters.get('ViewId')), parameters.get('Tag') ?? '');
}

function sendContent(view: View, response: ServerResponse, type: string | null): void {
  const content = type ? view.clipboard.get(type) : writeClipboardContent(view.clipboard);
  if (!content) {
    sendStatus(response, 404, `The clipboard holds nothing of the type ${type}.`);
    return;
  }
  // Always bytes: content from outside must not run as a page of ours.
  response
    .writeHead(200, { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' })
    .end(content);
}

async function fill(view: View, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const form = await readForm(request);
  const field = form?.get('data') ?? form?.get('file');
  if (!field) {
    sendStatus(response, 400, 'There is no content.');
    return;
  }
  const content = typeof field === 'string' ? Buffer.from(field) : Buffer.from(await field.arrayBuffer());
  // A page that could not fetch the content from its source sends the HTML that it has.
  view.clipboard = readClipboardContent(content) ?? new Map([['text/html', content]]);
  sendStatus(response, 200);
}
