import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Client } from '../client';
import type { PushTarget } from '../control-client';
import type { Core } from '../core';
import { readBody, sendStatus } from './http';

/** The other end of `ControlClient`. */
export async function answerControl(
  request: IncomingMessage,
  response: ServerResponse,
  action: string,
  core: Core,
): Promise<void> {
  const body = JSON.parse((await readBody(request)).toString());
  const reach = ({ document, viewId }: PushTarget): Client[] =>
    [...core.clients].filter(
      (client) =>
        (document === undefined || client.documentName === document) &&
        (viewId === undefined || client.view?.id === viewId),
    );

  if (action === 'forget') core.received.length = 0;
  else if (action === 'disturb') Object.assign(core.disturbances, body);
  else if (action === 'identity') Object.assign(core.identity, body);
  else if (action === 'drop') for (const client of reach(body)) client.connection.drop();
  else if (action === 'close') await core.close();
  else if (action === 'push') for (const client of reach(body.target)) client.connection.send(frameOf(body));
  else if (action !== 'received') {
    sendStatus(response, 404, 'There is no such action.');
    return;
  }
  response.writeHead(200, { 'Content-Type': 'application/json' });
  response.end(JSON.stringify(action === 'received' ? core.received : null));
}

function frameOf({ text, imageBase64 }: { text: string; imageBase64?: string }): string | Buffer {
  if (imageBase64 === undefined) return text;
  return Buffer.concat([Buffer.from(`${text}\n`), Buffer.from(imageBase64, 'base64')]);
}
