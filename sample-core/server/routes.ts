import type { IncomingMessage, ServerResponse } from 'node:http';
import { basename } from 'node:path';
import type { Core } from '../core';
import { parseDocumentAddress } from '../protocol/document-address';
import { redirectToPage, sendAppPage, takeErrorReport } from './app-page';
import { answerClipboard } from './clipboard';
import { answerControl } from './control-road';
import { sendDownload } from './downloads';
import {
  isFromOwnPage,
  isLocalAddress,
  isLocalRequest,
  readBody,
  readForm,
  sendHtml,
  sendStatus,
} from './http';
import { PollingChannel } from './polling-channel';
import { sendResource } from './resources';
import { startPage } from './start-page';
import { sendPageFile } from './static-pages';
import { takeUpload } from './uploads';

interface Visit {
  request: IncomingMessage;
  response: ServerResponse;
  /** What follows the first piece of the path. */
  path: string;
  parameters: URLSearchParams;
}

type Road = (visit: Visit) => void | Promise<void>;

export function createRoutes(core: Core): (request: IncomingMessage, response: ServerResponse) => void {
  const polling = new PollingChannel(core);

  /** By the method and the first piece of the path. */
  const roads = new Map<string, Road>([
    [
      'GET ',
      async ({ response }) =>
        sendHtml(response, startPage(await core.library.list(), core.options.hasSamples)),
    ],
    [
      'GET open',
      ({ request, response, path, parameters }) =>
        redirectToPage(request, response, 'documents', path, parameters),
    ],
    [
      'GET hosted',
      ({ request, response, path, parameters }) =>
        redirectToPage(request, response, 'hosted', path, parameters),
    ],
    ['GET host', ({ response }) => sendPageFile(response, 'pages', 'host.html')],
    ['GET pages', ({ response, path }) => sendPageFile(response, 'pages', path)],
    [
      'GET browser',
      ({ request, response, path, parameters }) => {
        const [version = '', ...file] = path.split('/');
        if (isEditorPage(path)) return sendAppPage(request, response, parameters, core);
        return sendResource(request, response, version, file.join('/'));
      },
    ],
    [
      'POST browser',
      async ({ request, response, path, parameters }) => {
        if (isEditorPage(path))
          await sendAppPage(request, response, parameters, core, await readForm(request));
        else if (path.endsWith('/logging.html')) takeErrorReport(response, await readBody(request), core);
        else sendStatus(response, 404);
      },
    ],
    // The one for signing lies in folders of its own.
    ['GET services', ({ response, path }) => sendPageFile(response, 'services', basename(path))],
    [
      'GET mivo',
      ({ response, path, parameters }) =>
        sendDownload(response, path, (parameters.get('attachment') ?? '').startsWith('0')),
    ],
    [
      'POST mivo',
      ({ request, response }) => {
        const address = parseDocumentAddress(request.url ?? '');
        if (address?.polling) return polling.answer(request, response, address);
        return takeUpload(request, response, core);
      },
    ],
  ]);
  if (core.options.isControlled) {
    roads.set('POST control', ({ request, response, path }) => answerControl(request, response, path, core));
  }

  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const { pathname, searchParams: parameters } = new URL(`http://localhost${request.url}`);
    const [, first = '', ...rest] = pathname.split('/');
    const road = roads.get(`${request.method} ${first}`);

    if (!isLocalRequest(request)) sendStatus(response, 403, 'This server is for this computer only.');
    // The one place where pages of other servers may come, too.
    else if (pathname === '/mivo/clipboard') await answerClipboard(request, response, parameters, core);
    else if (!road) sendStatus(response, 404, 'There is nothing here.');
    else if (request.method === 'POST' && !isFromOwnPage(request) && !isFromHost(request, pathname))
      sendStatus(response, 403, 'Foreign pages stay out.');
    else await road({ request, response, path: rest.join('/'), parameters });
  };

  return (request, response) => {
    answer(request, response).catch((error: unknown) => {
      // Whoever left in the middle of the request needs no answer.
      if (request.destroyed && !request.complete) return;
      // The rest of the address may hold a token or a key.
      const [road] = /^\/\w*/.exec(request.url ?? '') ?? [];
      console.error(`${request.method} ${road} failed:`, error);
      if (response.headersSent) response.destroy();
      else sendStatus(response, 500, 'Something went wrong. The core has written down what.');
    });
  };
}

/**
 * Host pages post their token to the editor's page: those that this computer serves, and files opened on it, which have no
 * origin.
 */
function isFromHost({ headers: { origin = '' } }: IncomingMessage, pathname: string): boolean {
  const [, first, ...rest] = pathname.split('/');
  return first === 'browser' && isEditorPage(rest.join('/')) && (origin === 'null' || isLocalAddress(origin));
}

/** Under `/browser/`. It has two names, and whoever embeds it uses the second. */
function isEditorPage(path: string): boolean {
  return /^[^/]+\/(app|mivo)\.html$/.test(path);
}
